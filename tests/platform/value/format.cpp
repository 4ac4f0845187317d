/*
 * Runs tables of values and masks through string(), for numbers and for dates. A value that the
 * mask does not fit comes back readable rather than as an error, and a null stays null.
 */
#include "tests/platform/print.h"

#include "platform/value/format.h"

TEST(Format, WritesNumbersByTheirMask)
{
    // A 0 in the mask forces a digit and a # allows one, so 7 with "00" gives 07 and 0 with "#"
    // gives nothing. A percent sign multiplies by 100: 0.125 becomes 12.50%.
    const struct {
        Value value;
        const char *mask, *text;
    } cases[] = {
        {"12.5", "", "12.5"},
        {"12.50", "0.0###", "12.5"},
        {12, "0.0###", "12.0"},
        {12, "0.####", "12"}, // no bare point
        {"12.34567", "0.####", "12.3457"},
        {"12.5", "#########0.00##", "12.50"},
        {"12345678901", "##0", "12345678901"}, // digits are never cut
        {7, "00", "07"},
        {0, "#", ""},
        {0, "#0", "0"},
        {"0.5", "#.00", ".50"},
        {"-0.004", "0.00", "0.00"}, // no minus before 0
        {"-0.5", "0", "-1"},
        {"-1234567.891", "#,##0.00", "-1,234,567.89"},
        {123, "#,##0", "123"},
        {"0.125", "0.00%", "12.50%"},
        {"-3", "¥0.00元", "-¥3.00元"},
        {"abc", "0.00", "abc"},
        {"", "0.00", ""},
        {0, "无", "无"},
    };
    for (const auto &c : cases) {
        // Texts that are numbers are first tried as real numbers, then once more as text below;
        // both must look the same. "abc" and the empty text stay as they are.
        const Value number =
            c.value.type() == Value::Text && isnumber(c.value.text()) ? Value(c.value.number()) : c.value;
        EXPECT_SAME(string(number, c.mask), c.text) << c.mask;
        EXPECT_SAME(string(totext(c.value), c.mask), c.text) << "as a text, " << c.mask;
    }
    EXPECT_TRUE(string({}, "0").isnull());
}

TEST(Format, WritesDatesByTheirMask)
{
    const Value moment = QDateTime(QDate(2004, 2, 3), QTime(8, 5, 9));
    // A date without a time counts as midnight, while a time given a date mask is written in its
    // plain form. Numbers such as 20040203 and texts are read as dates first, and "soon", which is
    // none, passes through unchanged.
    const struct {
        Value value;
        const char *mask, *text;
    } cases[] = {
        {moment, "[general]", "2004-02-03 08:05:09"},
        {moment, "[ShortDate]", "2004-02-03"},
        {moment, "[time]", "08:05:09"},
        {moment, "YYYY-MM-DD hh:mm:ss", "2004-02-03 08:05:09"},
        {moment, "hhmm mm", "0805 02"}, // minutes only once, after the hour
        {moment, "yy.m.d", "04.2.3"},
        {moment, "yyyy年01月01日", "2004年01月01日"},
        {moment, "m月d，yyyy", "2月3，2004"},
        {moment, "yyyy年mm月dd日-", "2004年02月03日-"},
        {QDate(2004, 12, 31), "yyyymmdd", "20041231"},
        {QDate(2004, 12, 31), "m/d hh:mm", "12/31 00:00"},
        {QTime(8, 5), "hh:mm", "08:05"},
        {QTime(8, 5), "yyyy-mm-dd", "08:05:00"},
        {"2004/2/3", "yyyy-mm-dd", "2004-02-03"},
        {20040203, "yyyy-mm-dd", "2004-02-03"},
        {"8:05", "hh时mm分", "08时05分"},
        {"soon", "yyyy-mm-dd", "soon"},
        {moment, "0.00", "2004-02-03 08:05:09"},
    };
    for (const auto &c : cases)
        EXPECT_SAME(string(c.value, c.mask), c.text) << c.mask;
}
