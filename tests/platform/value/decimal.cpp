/*
 * Pins down the decimal number type: eight places after the point, halves rounded away from zero,
 * and results beyond the range held at the greatest value instead of wrapping round. It covers
 * reading and writing text, arithmetic, rounding to places and the exchange with double.
 */
#include "tests/platform/print.h"

#include <cmath>

// Receives the digits as they are written in the source, so no literal passes through a double and
// loses places. A minus sign is not part of the literal but is applied to the result.
static Decimal operator""_d(const char *text) { return Decimal::fromtext(QString(text)).value(); }

// Far out of range, so it becomes the largest number that the type holds,
// 1701411834604692317316873037158.84105727.
static const Decimal greatest = Decimal::fromdouble(1e300);

TEST(DecimalText, ReadsAndWritesTheShortestForm)
{
    // The ninth place decides the rounding, and only once: 0.123456784999 ends in 78, whereas
    // rounding first to 785 and then again would give 79.
    const struct {
        const char *text, *written;
    } cases[] = {
        {" 12.50 ", "12.5"},
        {"-0.3", "-0.3"},
        {"+.5", "0.5"},
        {"7.", "7"},
        {"-0", "0"},
        {"0.00000001", "0.00000001"},
        {"0.123456785", "0.12345679"},
        {"-0.123456784999", "-0.12345678"},
        {"100000000000000000000000000000.00000001", "100000000000000000000000000000.00000001"},
        {"99999999999999999999999999999999999999999", "1701411834604692317316873037158.84105727"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(Decimal::fromtext(QString(c.text)).value().text(), c.written) << c.text;

    // None of these counts as a number, not even with grouping commas, an exponent or a digit from
    // another script.
    for (const char *text : {"", " ", ".", "-", "1,000", "1.2.3", "1e5", "12a", "- 1", "١"})
        EXPECT_FALSE(isnumber(text)) << text;
}

TEST(DecimalArithmetic, RoundsHalfAwayFromZeroAndStaysInRange)
{
    // Half of the smallest step rounds up to a whole step, and below zero down to one.
    EXPECT_EQ(0.00000001_d * 0.5_d, 0.00000001_d);
    EXPECT_EQ(-0.00000001_d * 0.5_d, -0.00000001_d);
    EXPECT_EQ(1234567.89_d * 0.17_d, 209876.5413_d);
    EXPECT_EQ(greatest * 1, greatest);
    EXPECT_EQ(greatest * -2, -greatest);
    EXPECT_EQ(greatest + 1, greatest);
    EXPECT_EQ(-greatest - 1, -greatest);
    // Products and quotients whose steps need more than 128 bits.
    EXPECT_EQ(123456789012345.12345678_d * 1000000000000.5_d, 123456789012406851851286172.56172839_d);
    EXPECT_EQ(quotient(123456789012406851851286172.56172839_d, 123456789012345.12345678_d), 1000000000000.5_d);
    // The true quotient differs from 1 only far beyond the eighth place.
    EXPECT_EQ(quotient(greatest, greatest - 1), 1);
    EXPECT_EQ(quotient(greatest - 1, greatest), 1);
    EXPECT_EQ(quotient(greatest, 3), 567137278201564105772291012386.28035242_d);
    EXPECT_EQ(quotient(1000000000000000000000000000000_d, 1500000000000000000000000000000_d), 0.66666667_d);
    EXPECT_EQ(quotient(greatest, 0.5_d), greatest);
    EXPECT_EQ(quotient(2, -3), -0.66666667_d);
    // Division by zero gives no value at all, unlike an overflow, which gives the greatest.
    EXPECT_EQ(quotient(1, 0), std::nullopt);
}

TEST(DecimalRounding, CutsToPlaces)
{
    // Negative places count to the left of the point: 1250 at -2 rounds to 1300 and truncates to
    // 1200. Places beyond those that the number has change nothing, and -40 leaves 0.
    const struct {
        Decimal number;
        int places;
        Decimal rounded, truncated;
    } cases[] = {
        {2.345_d, 2, 2.35_d, 2.34_d}, {-2.345_d, 2, -2.35_d, -2.34_d}, {0.5_d, 0, 1, 0},  {-0.4_d, 0, 0, 0},
        {1250, -2, 1300, 1200},       {1.5_d, 9, 1.5_d, 1.5_d},        {1250, -40, 0, 0},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(c.number.rounded(c.places), c.rounded);
        EXPECT_EQ(c.number.truncated(c.places), c.truncated);
    }
    EXPECT_EQ((-1.5_d).floor(), -2);
    EXPECT_EQ((-1.5_d).ceiling(), -1);
    EXPECT_EQ((1.5_d).ceiling(), 2);
    // whole() cuts towards zero, so -1.5 gives -1 where floor() gives -2.
    EXPECT_EQ((-1.5_d).whole(), -1);
}

TEST(DecimalDouble, KeepsFifteenDigits)
{
    for (const char *text :
         {"0", "0.1", "1.005", "-29.99", "12345678.12345678", "1234567.12345678", "0.00000001", "999999999999.999",
          "123456789012.34", "-99999999999999.9", "9007199254740991", "123456789012345000000000000000"}) {
        const Decimal number = Decimal::fromtext(QString(text)).value();
        EXPECT_EQ(number.todouble(), QString(text).toDouble()) << text;
        EXPECT_EQ(Decimal::fromdouble(QString(text).toDouble()), number) << text;
    }
    EXPECT_EQ(Decimal::fromdouble(0.1 + 0.2), 0.3_d);
    // The double nearest to 1.005 lies slightly below it, so rounding its exact value would give
    // 1.00.
    EXPECT_EQ(Decimal::fromdouble(1.005, 2), 1.01_d) << "counts as the decimal that it stands for";
    EXPECT_EQ(Decimal::fromdouble(-1e300), -greatest);
    EXPECT_EQ(Decimal::fromdouble(std::nan("")), 0);
}
