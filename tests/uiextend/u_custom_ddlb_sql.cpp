/*
 * Tests a drop-down list filled by a select: finding the other columns of the chosen row, keeping
 * the choice when the rows are read again, coping with a failed select, and choosing by typed
 * letters. Most checks go through chosen(), which shows the visible text next to the code in
 * ckcode, so a list whose text and row disagree is noticed.
 */
#include "uiextend/u_custom_ddlb_sql.h"

#include "platform/ui/lifecycle.h"
#include "tests/company.h"

#include <QComboBox>

namespace
{
struct Form : Window {
    Form() : Window({.windowtype = WindowType::Popup}) { ddlb_ck.i_s_display_col_name = "ckmc"; }
    u_custom_ddlb_sql ddlb_ck{this};
};

class SqlList : public CompanyTest
{
protected:
    SqlList()
    {
        openwindow(*form);
        run("delete from p_stock");
        run("insert into p_stock (ckcode, ckmc) values (3, '门市'), (2, 'O''Neill')");
    }
    ~SqlList() override { Lifecycle::deleteall(); }

    // The entry shown, and the code in its row.
    QString chosen() const
    {
        const Value code = list.of_getcurrentbycolnamenum("ckcode");
        // Tells a row whose code is null from having no chosen row, which gives 0.
        return list.text() + ' ' + (code.isnull() ? "null" : code.text());
    }

    Form *form = new Form;
    u_custom_ddlb_sql &list = form->ddlb_ck;
};
}

TEST_F(SqlList, ReturnsValuesOfTheChosenRow)
{
    EXPECT_EQ(chosen(), " 0");
    // The row with the null code comes first in the union and is therefore the one chosen.
    must(list.of_getitemfromsql("select ckcode, ckmc from p_stock union select null, '<所有>'"));
    EXPECT_EQ(chosen(), "<所有> null");

    list.of_selectitembycolnum("ckcode", "3");
    EXPECT_EQ(chosen(), "门市 3");
    // The apostrophe must not end the text that is searched for.
    list.of_selectitembycolstring("ckmc", "O'Neill");
    EXPECT_EQ(chosen(), "O'Neill 2");
    list.of_selectitembycolstring("ckmc", "没有");
    EXPECT_EQ(chosen(), "O'Neill 2");

    // A result that counts as true stands for an error here. The old entries are gone after it,
    // unlike after a failed of_refresh.
    EXPECT_TRUE(list.of_getitemfromsql("select nothing from p_stock"));
    EXPECT_EQ(chosen(), " 0");
}

TEST_F(SqlList, RetriesAFailedSelectWhenItOpens)
{
    auto *box = static_cast<QComboBox *>(list.widget());
    run("alter table p_stock rename to away");
    EXPECT_TRUE(list.of_getitemfromsql("select ckcode, ckmc from p_stock"));
    {
        // The block ends the life of told, which checks that the box has come; the later openings
        // must not show one.
        const Answers told{1};
        box->showPopup();
        EXPECT_EQ(told.texts.join(""), "no such table: p_stock");
    }
    run("alter table away rename to p_stock");
    box->showPopup();
    box->hidePopup();
    EXPECT_EQ(chosen(), "O'Neill 2");
    // Once the select has succeeded, opening the list again must not put the choice back to the
    // first row.
    list.of_selectitembycolnum("ckcode", "3");
    box->showPopup();
    EXPECT_EQ(chosen(), "门市 3");
}

TEST_F(SqlList, KeepsTheChoiceWhenItIsReadAgain)
{
    must(list.of_getitemfromsql("select ckcode, ckmc from p_stock union select null, '<所有>'"));
    EXPECT_TRUE(list.of_refresh());
    EXPECT_EQ(chosen(), "<所有> null");
    list.of_selectitembycolnum("ckcode", "3");
    // Code 1 sorts before 3 and moves it from row 3 to row 4, so the choice has to be found by its
    // value and not by its row number.
    run("insert into p_stock (ckcode, ckmc) values (1, '总仓')");
    EXPECT_TRUE(list.of_refresh());
    EXPECT_EQ(chosen(), "门市 3");
    EXPECT_EQ(list.totalitems(), 4);

    run("alter table p_stock rename to away");
    const Answers told{1};
    EXPECT_FALSE(list.of_refresh());
    EXPECT_EQ(chosen(), "门市 3");
}

TEST_F(SqlList, TakesTypingLikeTheCellsOfGrids)
{
    // Chinese names are found by their pinyin letters, such as ms for 门市 (men shi). Each case
    // starts from the choice of the one before, so their order matters.
    const struct {
        QString typed, chosen;
    } cases[] = {
        {"o'", "O'Neill 2"}, {"ms", "门市 3"},   {"ms", "门市 3"},   // already chosen
        {"zz", "郑州仓 6"},  {"zx", "珠海仓 5"}, {"mm", "马路店 4"}, // the same letter again moves on
    };
    run("insert into p_stock (ckcode, ckmc) values (4, '马路店'), (5, '珠海仓'), (6, '郑州仓')");
    must(list.of_getitemfromsql("select ckcode, ckmc from p_stock"));
    for (const bool open : {true, false})
        for (const auto &c : cases) {
            press(list, F4Key);
            // The first round types into the open list and confirms with Enter; the second closes
            // it with Escape and types into the closed one.
            type(open ? c.typed + '\r' : '\x1b' + c.typed);
            EXPECT_EQ(chosen(), c.chosen) << c.typed.toStdString() << open;
        }
}

TEST_F(SqlList, CanShowTheFirstEntryWithoutChoosingIt)
{
    list.i_b_inititemnochangeselection = true;
    must(list.of_getitemfromsql("select ckcode, ckmc from p_stock"));
    // The text of the first entry shows, but the code is 0 because no row is chosen.
    EXPECT_EQ(chosen(), "O'Neill 0");
}
