/*
 * Compiles expression texts against a small set of product rows and compares what they give for a
 * row with tables of expected results; another list holds texts that must not compile. Further
 * tests watch the data source itself: the failures reported to it, the cells read from it and the
 * change count that makes a kept total out of date. The fixture builds this data source anew for
 * each test, so a test may alter it.
 */
#include "tests/platform/grid/products.h"

#include "platform/value/clock.h"
#include "tests/platform/print.h"

namespace
{
class Expressions : public testing::Test
{
protected:
    Products products;

    // A text that does not compile becomes a value starting with "refused: ", so the failed
    // comparison shows the reason.
    Value evaluate(const QString &text, int row)
    {
        QString error;
        const auto expression = Expression::compile(text, products, &error);
        return expression ? expression->evaluate(products, row) : Value("refused: " + error);
    }
};
}

TEST_F(Expressions, GiveTheValueOfARow)
{
    setclock(QDateTime(QDate(2004, 2, 10), QTime(23, 0)));
    // Rows 1 to 3 have the prices 12.5, -3 and null, so sum(price) is 9.5 and count(price) * 10 +
    // count(1) is 2 * 10 + 3. Comparing with null gives 0, not null, hence not(price = 0) is 1 in
    // row 3. For -1.5, int gives -2 but ceiling and truncate give -1: -200 - 10 - 1 = -211. In the
    // like case the first character takes two UTF-16 units, yet _ must match it as one.
    const struct {
        const char *expression;
        int row;
        Value result;
    } cases[] = {
        // operator precedence
        {"2 + 3 * 4 - 6 / 3", 1, 12},
        {"10 - 4 - 3", 1, 3},
        {"(2 + 3) * -sold", 1, -20},
        {"- sold + 5 = 1 and 1 = 2 or 1 = 1", 1, 1},
        {"1 = 1 or 1 = 1 and 1 = 2", 1, 1},
        {"not 1 = 0", 1, 1}, // (not 1) = 0
        {"not(sold = 4 and isnull(remark)) or price<=12.5", 1, 1},
        // null
        {"price + 1", 3, {}},
        {"price > 0 or price <= 0 or price <> 0 or price = price", 3, 0},
        {"not(price = 0)", 3, 1},
        {"if(price, 'some', 'none')", 3, "none"},
        {"remark like '%'", 1, 0},
        {"isnull(date) and not isnull(price)", 2, 1},
        {"number(price) + long('x')", 3, 0},
        {"left(remark, 2)", 1, {}},
        // texts mixed with numbers and dates
        {"remark = 7.0", 2, 1},
        {"remark > 1 or remark <= 1", 3, 0},
        {"remark * 2", 2, 14},
        {"'1' + '2'", 1, "12"},
        {"date = '2004/02/10'", 1, 1},
        // names and literals
        {"PRICE <> Price.Original", 1, 1},
        {"#3 + #3.original", 1, 8},
        {"\"it's ~\"~~~t~n\" + 'say ~'\"~(~''", 1, "it's \"~\t\nsay '\"('"},
        {".5+0.25", 1, number("0.75")},
        {"99999999999999999999 > 9999999999999999999", 1, 1},
        {"amount + 1", 1, 51},
        {"SHARE", 1, 1},
        // functions
        {"If(mod( getrow(), 2 ) = 1,16777215,rgb(237,237,220)) ", 2, 237 + 237 * 256 + 220 * 65536},
        {"isRowNew()", 3, 1},
        {"if(abs(round(price,0 ) - price) < 0.000001,'#########0','#########0.####' )", 1, "#########0.####"},
        {"int(0 - 1.5) * 100 + ceiling(-1.5) * 10 + truncate(-1.5, 0)", 1, -211},
        {"round(1234.565, 2) + round(1251, -2)", 1, number("2534.57")},
        {"mod(-7.5, 2)", 1, number("-1.5")},
        {"len(name) * 100 + pos(name, 't~~') * 10 + pos(name, '%')", 3, 540},
        {"left(name, 2) + right(name, 1) + mid(name, 2, 2) + mid(name, 0, 99) + left(name, -1)", 3, "Bo~olBolt~"},
        {"upper(name) + lower(name) + trim('  a b ')", 3, "BOLT~bolt~a b"},
        {"remark like 'a_b' and remark like '%~%%' and not(remark like 'a')", 3, 1},
        {"'𠮷野家' like '_野%' and 'aXbXXc' like '%X%X_'", 1, 1},
        {"string(date, 'yyyy年mm月dd日') + string(sold, '00')", 1, "2004年02月10日04"},
        {"adddays(date, 20)", 1, QDate(2004, 3, 1)},
        {"date <= today() and date('2004年02月11日') > today()", 1, 1},
        {"lookupdisplay(Sold) + describe('grid.color')", 2, "shown 2/3GRID.COLOR"},
        // totals, and row 0, which has no cells
        {"sum(price)", 0, number("9.5")},
        {"sum(if(price < 0,price,0)) * getrow()", 2, -6},
        {"count(price) * 10 + count(1)", 1, 23},
        {"sum(price / sum(price) * 95)", 3, 95},
        {"sum(len(remark))", 0, 4},
        {"sum(if(sold > 9, sold, remark))", 1, 7}, // a text that is not a number is not added
        {"price", 0, {}},
        {"lookupdisplay(sold)", 0, {}},
        {"price", 4, {}},
    };
    for (const auto &c : cases)
        EXPECT_PRED2([](const Value &a, const Value &b) { return a == b || (a.isnull() && b.isnull()); },
                     evaluate(c.expression, c.row), c.result)
            << c.expression;
    // Reached even when a case fails, since EXPECT does not leave the test; otherwise the fixed
    // time would stay set.
    setclock({});
}

TEST_F(Expressions, RefuseInvalidTexts)
{
    // Nested openings of this depth must end in an error; a parser that recursed for each one
    // without a limit would run out of stack.
    const auto many = [](const char *part) { return QString(part).repeated(100000); };
    const QString refused[] = {
        "",
        "1 +",
        "(1",
        "1)",
        "1 2",
        "'open",
        "'open~",
        "price name",
        "1.2.3",
        "= 1",
        "#9",
        "#",
        "nothing",
        "price.name",
        "price.",
        "amount.original",
        "foo(1)",
        "len()",
        "len(1, 2)",
        "if(1, 2)",
        "if(1, 2, 3, 4)",
        "lookupdisplay('price')",
        "sum()",
        "getrow",
        "1 ; 2",
        "hen",
        "egg",
        many("("),
        many("-"),
        many("not "),
        many("len("),
        many("sum("),
        many("if(1,"),
        many("1+("),
    };
    for (const QString &text : refused) {
        QString error;
        EXPECT_EQ(Expression::compile(text, products, &error), nullptr) << text.left(50).toStdString();
        EXPECT_NE(error, "") << text.left(50).toStdString();
    }
    // Length alone is no reason to refuse one: a filter may name thousands of keys.
    EXPECT_EQ(evaluate(many("sold = 5 or ") + "sold = 4", 1), 1);
    // Multiplication binds tighter, so with sold = 4 this is 1 + 99999 * (4 * 1) + 4 * 0 = 399997.
    EXPECT_EQ(evaluate(many("1 + sold * ") + "0", 1), 399997);
}

TEST_F(Expressions, ReportAFailureOnce)
{
    const auto compiled = [&](const char *text) { return Expression::compile(text, products); };
    // Nothing here may fail: if, and and or must skip the division when sold is 0, and calculating
    // with null gives null without a report.
    for (const char *text : {"if(sold = 0, 0, price / sold)", "sold <> 0 and 1 / sold > 0", "sold = 0 or 1 / sold > 0",
                             "price * 2 + len(remark)"}) {
        // Compiles anew for each row, so that a failure in one row cannot silence a report in the
        // next.
        for (int row = 0; row <= 3; ++row)
            compiled(text)->evaluate(products, row);
    }
    EXPECT_EQ(products.failures.join("; "), "");

    for (const char *text : {"price / sold", "1 / 0", "name * 2", "abs(name)", "date(name)", "sum(name)"}) {
        const auto expression = compiled(text);
        // Cleared after compiling, so the list holds only what the two evaluations below report. A
        // second report would make it "1 / 0; 1 / 0".
        products.failures.clear();
        EXPECT_TRUE(expression->evaluate(products, 2).isnull()) << text;
        expression->evaluate(products, 2);
        EXPECT_EQ(products.failures.join("; "), text);
    }
    // This field refers to itself in a way that only shows when it is evaluated.
    products.failures.clear();
    EXPECT_EQ(evaluate("mirror", 1), "");
    EXPECT_EQ(products.failures.join("; "), products.fields["mirror"]);
}

TEST_F(Expressions, KeepTotalsUntilARowChanges)
{
    const auto cells = [&](const Expression &expression) {
        products.cells_read = 0;
        for (int row = 1; row <= 3; ++row)
            expression.evaluate(products, row);
        return products.cells_read;
    };
    const auto total = Expression::compile("sum(sold)", products);
    // The first evaluation reads sold in all three rows; the other two use the kept total, so
    // there are 3 reads and not 9.
    EXPECT_EQ(cells(*total), 3);
    EXPECT_EQ(cells(*total), 0);
    products.rows[1][2] = 10;
    // Writing to rows directly goes unnoticed by the expression; the raised count is what makes it
    // add up again.
    ++products.changes;
    EXPECT_EQ(cells(*total), 3);
    EXPECT_EQ(total->evaluate(products, 1), 16);

    // The total of a printed page changes with the page.
    const auto page_total = Expression::compile("sum(if(getrow() < len(describe('page')), sold, 0))", products);
    // A total that depends on describe is not kept: three evaluations with three reads each make
    // 9, both times.
    EXPECT_EQ(cells(*page_total), 9);
    EXPECT_EQ(cells(*page_total), 9);
}

TEST_F(Expressions, KnowTheirTypeAndWhetherTheyAreEqualities)
{
    // Column 0 means no equality between one column and a constant. The sides may be swapped and
    // the constant calculated, as in -(1 + 2) = -3, but .original, a second column or an "or"
    // rules it out. A comparison has type n, since it gives 1 or 0; ? marks an if whose branches
    // differ in type.
    const struct {
        const char *expression;
        int column; // of an equality, for which a search is faster
        Value constant;
        char type;
    } cases[] = {
        {"sold = 4", 3, 4, 'n'},
        {"(\"a~\"b\" = NAME)", 1, "a\"b", 'n'},
        {"#2 = -(1 + 2)", 2, -3, 'n'},
        {"sold = price", 0, {}, 'n'},
        {"sold.original = 4", 0, {}, 'n'},
        {"sold = 4 or sold = 5", 0, {}, 'n'},
        {"price + sold", 0, {}, 'n'},
        {"name + remark", 0, {}, 't'},
        {"if(sold = 0, date, today())", 0, {}, 'd'},
        {"if(sold = 0, date, name)", 0, {}, '?'},
        {"amount", 0, {}, 'n'},
    };
    for (const auto &c : cases) {
        const auto expression = Expression::compile(c.expression, products);
        const auto equality = expression->equality().value_or(std::pair(0, Value()));
        EXPECT_EQ(equality.first, c.column) << c.expression;
        EXPECT_SAME(equality.second, c.constant) << c.expression;
        EXPECT_EQ(expression->resulttype(), c.type) << c.expression;
    }
}
