/*
 * Runs tables of cases through the comparison, arithmetic and conversion of Value, and through the
 * reading of dates and typed entries. A row holds input beside the expected result, so a new rule
 * mostly needs just a new row. Two outcomes must be kept apart: a null Value is a valid answer,
 * while an empty optional means that the input was refused. Tests that depend on the day set a
 * clock shared by now() and today(), and let it run again at their end.
 */
#include "tests/platform/print.h"

#include "platform/value/clock.h"

// Convert expects 2.35 to be 235000000 units, so one has 100000000 and a half 50000000.
static const Decimal half = Decimal::fromunits(Decimal::one / 2);

TEST(ValueComparison, OrdersTextsNumbersAndDatesButNotNull)
{
    const Value null;
    const QDate day(2004, 2, 10);
    const auto less = std::partial_ordering::less, equal = std::partial_ordering::equivalent,
               greater = std::partial_ordering::greater, none = std::partial_ordering::unordered;
    // A text beside a number or a date is compared as one: "10" is greater than 9, but less than
    // "9", since two texts go by their characters. A text that cannot be read so, like "ten"
    // beside 9, has no order.
    const struct {
        Value a, b;
        std::partial_ordering order;
    } cases[] = {
        {null, null, none},
        {null, 0, none},
        {"", null, none},
        {"a", "a ", less},
        {"a", "B", greater},
        {u"\uff5e", u"\U00020000", less}, // the second is stored as two units, both below the first
        {1, half, greater},
        {1, half + half, equal},
        {"10", 9, greater},
        {"10", "9", less},
        {9, "ten", none},
        {day, QDateTime(day, QTime(0, 0)), equal},
        {day, QDateTime(day, QTime(8, 30)), less},
        {day, "2004/2/9", greater},
        {QTime(8, 30), "08:30", equal},
        {QTime(8, 30), day, none},
        {day, 20040210, none},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(testing::PrintToString(c.a) + " beside " + testing::PrintToString(c.b));
        EXPECT_TRUE((c.a <=> c.b) == c.order);
        EXPECT_EQ(c.b > c.a, c.order == less);
        // Without an order != must be false too, so null != 0 does not hold. An operator derived
        // from == would give true here.
        EXPECT_EQ(c.a != c.b, c.order == less || c.order == greater);
    }
}

TEST(ValueArithmetic, GivesNullWithNull)
{
    // Null spreads through every operation, and so does an operand that is no number or a division
    // by 0. Whole numbers do not wrap around: the largest qint64 plus 1 goes on as a Decimal.
    const struct {
        Value result, expected;
    } cases[] = {
        {Value("a") + "b", "ab"},
        {Value("a") + Value(), {}},
        {Value(2) + 3, 5},
        {Value(2) * half, half + half},
        {Value(2) - "0.5", half * 3},
        {Value(2) * "x", {}},
        {Value(1) / 2, half},
        {Value(1) / 0, {}},
        {-Value(half), -half},
        {Value(std::numeric_limits<qint64>::max()) + 1, Decimal(std::numeric_limits<qint64>::max()) + 1},
    };
    for (const auto &c : cases)
        EXPECT_SAME(c.result, c.expected);
}

TEST(Convert, FitsValuesToColumns)
{
    const QDate day(2004, 2, 10);
    const QDateTime moment(day, QTime(8, 30));
    const auto refused = std::optional<Value>();
    // Narrowing rounds decimals, 2.345 to 2.35, but cuts towards zero for long, -12.9 to -12, and
    // cuts milliseconds, even 999. A blank text becomes null except in a char column, which keeps
    // it.
    const struct {
        Value value;
        const char *type;
        std::optional<Value> expected;
    } cases[] = {
        {{}, "long", Value()},
        {" ", "long", Value()},
        {" ", "char(20)", " "},
        {half, "char(20)", "0.5"},
        {"-12.9", "long", -12},
        {"12x", "long", refused},
        {"99999999999999999999", "long", refused},
        {"2.345", "decimal(2)", Decimal::fromunits(235000000)},
        {"2.345", "numeric(14,4)", Decimal::fromunits(234500000)},
        {day, "number", refused},
        {moment, "date", day},
        {"2004-02-10 08:30", "date", day},
        {"2004-02-10", "datetime", QDateTime(day, QTime(0, 0))},
        {moment.addMSecs(999), "datetime", moment},
        {"2004-02-30", "date", refused},
        {20040210, "date", refused},
        {"8:30", "time", QTime(8, 30)},
        {moment, "time", QTime(8, 30)},
        {day, "time", refused},
        {QTime(8, 30), "datetime", refused},
        {half, "any", half},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(testing::PrintToString(c.value) + " to " + c.type);
        const auto result = convert(c.value, ColType::fromtext(QString(c.type)).value());
        // The next line turns a refusal into null, so only this check tells the two apart.
        ASSERT_EQ(result.has_value(), c.expected.has_value());
        EXPECT_SAME(result.value_or(Value()), c.expected.value_or(Value()));
    }
}

TEST(ColTypes, ReadTheSpellingsOfDefinitionsAndTables)
{
    // The second text is the one spelling that is written back: numeric(15,6) keeps just its
    // decimals and becomes decimal(6). An empty one means that no type was read.
    const struct {
        const char *text, *written;
    } cases[] = {
        {"char(20)", "char(20)"},
        {" VarChar ( 100 ) ", "char(100)"},
        {"decimal(4)", "decimal(4)"},
        {"numeric(15,6)", "decimal(6)"},
        {"integer", "long"},
        {"double", "number"},
        {"DATETIME", "datetime"},
        {"blob", ""},
        {"char(x)", ""},
        {"char(20", ""},
    };
    for (const auto &c : cases) {
        const auto type = ColType::fromtext(QString(c.text));
        EXPECT_EQ(type ? type->text() : "", c.written) << c.text;
    }
}

TEST(Dates, AreReadInFourForms)
{
    const QDate day(2004, 2, 10);
    // Both separators must be the same and the year needs four digits; whatever cannot be read
    // completely gives null, not the part before the fault.
    const struct {
        const char *text;
        Value date;
    } cases[] = {
        {"2004-02-10", day},
        {" 2004/2/10 ", day},
        {"20040210", day},
        {"2004年2月10日", day},
        {"2004年02月10日 8:30", QDateTime(day, QTime(8, 30))},
        {"2004-02-10 08:30:15", QDateTime(day, QTime(8, 30, 15))},
        {"2004-02-10 08:30:15.250", QDateTime(day, QTime(8, 30, 15))},
        {"2004-02/10", {}},
        {"2004-02-30", {}},
        {"2004-02-10 25:00", {}},
        {"2004-02-10 x", {}},
        {"04-02-10", {}},
        {"", {}},
    };
    for (const auto &c : cases)
        EXPECT_SAME(todate(c.text), c.date) << c.text;
}

// The tilde is the escape sign, so it has to be doubled itself.
TEST(Quoting, LeavesNoQuoteBare) { EXPECT_EQ(quoted("5\" ~ 6'"), R"("5~" ~~ 6~'")"); }

TEST(Clock, StopsAtAMoment)
{
    const QDateTime moment(QDate(2004, 2, 10), QTime(8, 30));
    setclock(moment);
    EXPECT_EQ(now(), moment);
    EXPECT_EQ(today(), moment.date());
    // Lets the clock run again; otherwise later tests would stay in 2004.
    setclock({});
    EXPECT_GT(today(), moment.date());
}

TEST(Entries, MayLeaveOutTheYearOfANearDate)
{
    // The year is chosen so that the date lies near today: on 2027-01-05, 12-31 was 5 days ago and
    // becomes 2026. 6-30 is 189 days back or 176 ahead, too even to choose, and 2-29 exists in
    // neither year.
    const struct {
        const char *today, *text, *stored;
    } cases[] = {
        {"2027-01-05", "12-31", "2026-12-31"}, {"2027-01-05", " １２／３１ ", "2026-12-31"},
        {"2027-01-05", "1.5", "2027-01-05"},   {"2027-01-05", "3月1日", "2027-03-01"},
        {"2026-12-31", "1-2", "2027-01-02"},   {"2027-01-05", "2026.12.31", "2026-12-31"},
        {"2027-01-05", "6-30", "refused"}, // of last year, or of this one
        {"2027-01-05", "2-29", "refused"},     {"2027-01-05", "31/12", "refused"},
        {"2027-01-05", "26.12.31", "refused"}, {"2027-01-05", "010003", "refused"}, // a product
    };
    for (const auto &c : cases) {
        setclock(todate(c.today).datetime());
        const std::optional<Value> value = entered(c.text, {ColType::Date});
        EXPECT_EQ(value ? totext(*value) : "refused", c.stored) << c.text;
    }
    setclock({});
}

TEST(Entries, TakeUpToNineDigitsOfAnyWidth)
{
    // The limit counts digits before the point: 999999999.5 passes, 1000000000 does not. Commas
    // must separate groups of three, so 1,633.65 is read and 16,33.65 refused. A char column keeps
    // the text as typed, wide digits included.
    const struct {
        QString type, text, stored;
    } cases[] = {
        {"decimal(4)", "999999999.5", "999999999.5"},
        {"decimal(4)", "1000000000", "refused"},
        {"decimal(4)", "-4000000000351", "refused"},
        {"decimal(4)", "－１２。５", "-12.5"},
        {"long", "３０", "30"},
        {"long", "4000000000351", "refused"}, // days until a payment is due
        {"date", "２００４－０２－１０", "2004-02-10"},
        {"datetime", "0026-12-03", "refused"},
        {"time", "08:30", "08:30:00"},
        {"char(20)", "４000000000351", "４000000000351"},
        {"decimal(4)", "1,633.65", "1633.65"},
        {"long", "－１，６３３", "-1633"},
        {"decimal(4)", "1,5", "refused"},
        {"decimal(4)", "16,33.65", "refused"},
        {"char(20)", "1,633", "1,633"},
        {"decimal(4)", "1,250.-", "1250"},
        {"decimal(4)", "1000元", "1000"},
    };
    for (const auto &c : cases) {
        const std::optional<Value> value = entered(c.text, *ColType::fromtext(c.type));
        EXPECT_EQ(value ? totext(*value) : "refused", c.stored);
    }
}
