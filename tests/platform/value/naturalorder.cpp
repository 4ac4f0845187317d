/*
 * Checks that naturalorder gives strictly rising keys along one sorted list, comparing each code
 * with its predecessor, so a new code goes in at its sorted place.
 */
#include "tests/platform/print.h"

#include "platform/value/naturalorder.h"

TEST(NaturalOrder, IsThatOfTheNumbersInTheCodes)
{
    const QStringList codes{"",     "010001", "02",   "1",      "2",      "2A",    "10",  "10-2", "10-10", "110003",
                            "A-10", "a2",     "A2-1", "A10-01", "A10-03", "A10-2", "AB1", "b",    "品9",   "品10"};
    for (qsizetype i = 1; i < codes.size(); i++)
        EXPECT_LT(naturalorder(codes[i - 1]), naturalorder(codes[i])) << codes[i].toStdString();
}
