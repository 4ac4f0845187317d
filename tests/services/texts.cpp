/*
 * Runs tables of inputs through three text functions, which count up codes, shorten names to
 * initials and measure category codes.
 */
#include "services/texts.h"

#include "tests/platform/print.h"

TEST(Texts, IncrementCodes)
{
    // Only the digits at the end count up: they keep their zeros, grow by a digit after 999, and
    // start with 1 if there are none.
    const struct {
        QString code, next;
    } cases[] = {
        {"KH009", "KH010"}, {"KH999", "KH1000"}, {"999", "1000"}, {"XSD040210007", "XSD040210008"},
        {"A", "A1"},        {"A9B", "A9B1"},     {"", ""},
    };
    for (const auto &c : cases)
        EXPECT_EQ(f_inccode(c.code), c.next) << c.code.toStdString();
}

TEST(Texts, GiveTheInitialsThatNamesAreFoundBy)
{
    // Some characters are read by their neighbours: 重 gives c in 重庆 but z in 重型.
    const struct {
        QString name, initials;
    } cases[] = {
        {"A4红茶", "a4hc"},
        {"李四（超市） No.1", "lscsno1"},
        {"Ａ４纸", "a4z"},         // as an input method writes them
        {"绿豆 250ml", "ld250ml"}, // ü
        {"长粒香米", "clxm"},
        {"重庆长安商行", "cqcash"},
        {"厦门银行会计", "xmyhkj"},
        {"重型自行车", "zxzxc"},
        {"大晟番茄酱", "dsfqj"},
        {"%_'\"", ""},
    };
    for (const auto &c : cases)
        EXPECT_EQ(f_getfirstletter(c.name), c.initials) << c.name.toStdString();
}

TEST(Texts, KnowTheLengthOfCategoryCodes)
{
    // Each digit is the length of one level, and the result is their sum: level 2 of "233" is 2 +
    // 3 = 5. Levels outside the text give 0.
    const struct {
        QString lengths;
        int level, length;
    } cases[] = {
        {"233", 1, 2}, {"233", 2, 5}, {"233", 3, 8}, {"233", 4, 0}, {"233", 0, 0}, {"", 1, 0},
    };
    for (const auto &c : cases)
        EXPECT_EQ(f_getlevellen(c.lengths, c.level), c.length) << c.level;
}
