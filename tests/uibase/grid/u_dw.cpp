/*
 * Checks the behaviour that the grids inherit from their common base, using the three lines of
 * LinesTest. Keys, clicks and menu choices are sent as a user would, then the cursor, the cells,
 * the message boxes and the order of events are compared. Most tests change the grid's settings or
 * definition first, which is possible because every test gets a fresh window. The helper menu()
 * plays the user of the context menu, and the stand-alone cases run through tables.
 */
#include "tests/columns.h"
#include "tests/uibase/grid/lines.h"
#include "uibase/data/n_custom_message.h"
#include "uibase/grid/u_dw_srv.h"

#include "platform/grid/messageboxes.h"
#include "platform/ui/frame.h"
#include "platform/ui/menu.h"

#include <QApplication>
#include <QMenu>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QTimer>

class Lines : public LinesTest
{
protected:
    // The enabled commands in the menu of a row. The user chooses the one named `chosen`.
    QString menu(int row = 1, const QString &chosen = {}, const Item &cell = {})
    {
        QStringList offered;
        QTimer user;
        // The menu must be read and closed while it is open, so a timer does it as soon as events
        // are processed, be it in the menu's own loop or in idle().
        QObject::connect(&user, &QTimer::timeout, [&] {
            QWidget *popup = QApplication::activePopupWidget();
            // Without a popup the timer simply tries again on its next tick. If none ever opens,
            // the result stays empty.
            if (!popup)
                return;
            for (QAction *action : popup->actions())
                if (action->isEnabled() && !action->isSeparator()) {
                    // Cuts off what follows a bracket in the text, so that only the name of the
                    // command is compared.
                    offered.append(action->text().section('[', 0, 0));
                    if (offered.last() == chosen)
                        action->trigger();
                }
            popup->close();
        });
        user.start();
        EXPECT_EQ(dw.rbuttonup(0, 0, row, cell), 1);
        idle();
        return offered.join(' ');
    }
};

TEST_F(Lines, RaiseTheirEventsInOrder)
{
    // The column is set before the trace begins, so that its events stay out of the first
    // comparison.
    dw.setcolumn("zjsl");
    GridTrace trace = tracegrid(dw);

    type(dw, "5\t");
    // Indented lines are events raised within the one above. The quantity 5 leads to the total 5 *
    // 24 = 120 inside pfc_after_itemchanged, before the cursor moves on. As the total is
    // protected, Tab goes to the next row.
    EXPECT_EQ(trace.take(), R"(editchanged(1, zjsl, "5")
  pfc_modified()
keydown(9)
  keyup(9, 0)
  = 0
itemchanged(1, zjsl, "5")
  pfc_itemchanged(1, "zjsl", "5")
  pfc_after_itemchanged("zjsl", 1)
    accepttext() = 1
    pfc_itemchanged(1, "sltotal", "120")
  = 0
rowfocuschanging(1, 2) = 0
rowfocuschanged(2)
itemfocuschanged(2, spdm))");

    press(dw, DownKey);
    EXPECT_EQ(trace.take(), R"(keydown(40)
  keyup(40, 0)
  = 0
rowfocuschanging(2, 3) = 0
rowfocuschanged(3)
itemfocuschanged(3, spdm))");

    EXPECT_EQ(dw.update(), 1);
    // The numbers count inserted, updated and deleted rows: one line was updated.
    EXPECT_EQ(trace.take(), R"(pfc_beforeupdate(1, 1) = 0
updateend(0, 1, 0)
  pfc_nomodified()
pfc_afterupdate())");

    // A key without a value makes the save fail, and the trace shows the cursor going from row 3
    // to row 2, where the value is missing.
    dw.setitem(2, "fplsh", Value());
    EXPECT_EQ(dw.update(), -1);
    const QString refusal = R"((-195, "column 'fplsh' of table 'p_spxsdetail' must have a value",)"
                            R"( "update p_spxsdetail set fplsh = ? where fplsh = ? and detailid = ?", 0, 2))";
    EXPECT_EQ(trace.take(),
              R"(pfc_modified()
pfc_itemchanged(2, "fplsh", "")
pfc_beforeupdate(1, 1) = 0
dberror)" + refusal +
                  "\n  pfc_dberror" + refusal + R"( = 0
  rowfocuschanging(3, 2) = 0
  rowfocuschanged(2)
  itemfocuschanged(2, spdm)
  = 1)");

    // Row 0 stands for the current row, which is row 2 after the failed save.
    EXPECT_EQ(dw.deleterow(0), 1);
    EXPECT_EQ(trace.take(), "pfc_beforedeleterow(2) = 0");

    // Three rows again, because the deletion was not saved.
    EXPECT_EQ(dw.retrieve({"X"}), 3);
    EXPECT_EQ(trace.take(), R"(retrievestart() = 0
rowfocuschanged(1)
retrieveend(3)
  pfc_nomodified())");
}

// The user right-clicks line 1 while the cursor is in the code of line 3.
TEST_F(Lines, TakeATextTypedAfterTheMenuOnlyInTheClickedCell)
{
    const struct {
        QString pointed, lines;
    } cases[] = {
        {"zjsl", "100 5\n1001 2\n0200 3"}, // a quantity
        {"spmc", "100 1\n1001 2\n0200 3"}, // where nothing can be typed
    };
    for (const auto &c : cases) {
        // Reads the lines afresh, so that the quantity of the first case does not reach the
        // second.
        dw.retrieve({"X"});
        dw.moveto(3, dw.columnnumber("spdm"));
        const int left = dw.columnedges(dw.columnnumber(c.pointed)).first;
        // 30 units below the header lies the first line, and 50 to the right of the column's edge
        // is inside its cell.
        click(dw, left + 50, dw.describe("grid.header.height").toInt() + 30, Qt::RightButton);
        type("5\t"); // also a part of a code
        EXPECT_EQ(shown(), c.lines) << c.pointed.toStdString();
    }
}

TEST_F(Lines, GetNewRowsFromTheKeyboardAlone)
{
    enum { Enter = 13, Left = 37, Right = 39, Down = 40 };
    // Tells the current row, the number of rows and the current column in one text.
    const auto place = [&] {
        return QString("%1 of %2, %3").arg(dw.getrow()).arg(dw.rowcount()).arg(dw.getcolumnname());
    };
    // The cases build on each other: the row added behind the last cell is the fourth, and the
    // next case adds the fifth. Row 0 stands for a grid without rows, and boxes is the number of
    // messages expected.
    const struct {
        const char *action;
        int row;
        QString column, typed;
        int key;
        QString place;
        int boxes = 0;
    } cases[] = {
        {"Enter goes on to the next cell", 1, "spdm", "", Enter, "1 of 3, ckcode"},
        {"and to the next row", 1, "zjsl", "", Enter, "2 of 3, spdm"},
        {"the arrows leave a cell at the edges of its text", 2, "ckcode", "", Left, "2 of 3, spdm"},
        {"", 2, "ckcode", "3", Right, "2 of 3, zjsl"},
        {"a refused text adds no row", 3, "zjsl", "x", Enter, "3 of 3, zjsl", 1},
        {"", 3, "zjsl", "x", Down, "3 of 3, zjsl", 1},
        {"behind the last cell a row begins", 3, "zjsl", "7", Enter, "4 of 4, spdm"},
        {"and below the last row", 4, "ckcode", "", Down, "5 of 5, spdm"},
        {"and where there is none", 0, "", "", Enter, "1 of 1, spdm"},
        {"", 0, "", "", Down, "1 of 1, spdm"},
        {"or by what is typed there", 0, "", "1001", Enter, "1 of 1, ckcode"},
    };
    for (const auto &c : cases) {
        const std::string action = c.action + (" " + c.column).toStdString();
        // Empties the grid for the cases that begin without a row.
        if (c.row == 0)
            dw.reset();
        dw.scrolltorow(c.row);
        dw.setcolumn(c.column);
        type(dw, c.typed);
        {
            // Any number of boxes is answered here, since they are counted by the difference in
            // messageboxes.
            setmessageboxhook([](const MessageBoxCall &) { return 1; });
            const int before = messageboxes;
            press(dw, c.key);
            EXPECT_EQ(messageboxes - before, c.boxes) << action;
            setmessageboxhook(unexpectedbox);
        }
        EXPECT_EQ(place(), c.place) << action;
        // Drops a refused text, which would otherwise hold the cursor in its cell during the next
        // case.
        dw.canceledit();
    }

    // In a read-only grid neither key adds a row, so the one left by the last case stays alone.
    dw.modify("grid.readonly=yes");
    dw.setcolumn("zjsl");
    press(dw, Down);
    press(dw, Enter);
    EXPECT_EQ(dw.rowcount(), 1);
}

TEST_F(Lines, ExplainWhatTheDatabaseRefuses)
{
    const struct {
        QString column;
        Value value;
        QString explanation;
    } cases[] = {
        {"fplsh", {}, "有些项目必须输入，请仔细检查!"},
        {"detailid", 1, "不允许重复的值出现重复！"},
    };
    // Otherwise the save would number the lines itself and so remove the duplicate that the test
    // puts in.
    dw.i_s_fillrownumcol.clear();
    // Gives the column a name for the user, which the last message of this test must contain.
    run("insert into t_sql_manage_field values ('p_spxsdetail', 'detailid', '行号')");
    must(sqlca.commit());
    for (const auto &c : cases) {
        dw.retrieve({"X"});
        dw.setitem(2, c.column, c.value);
        EXPECT_EQ(dw.update(), -1);
        // The explanation is followed by a marker with the row number, and the cursor goes to that
        // row.
        EXPECT_EQ(usemessage.stringparm.section("\r\n", 0, 0), c.explanation + "@@@出错行号=2");
        EXPECT_EQ(dw.getrow(), 2);
        sqlca.rollback();
    }
    dw.setitem(3, "detailid", Value());
    // Undoes the duplicate left by the last case, so that the missing number in row 3 is the only
    // thing to refuse.
    dw.setitem(2, "detailid", 2);
    EXPECT_EQ(dw.update(), -1);
    EXPECT_EQ(usemessage.stringparm.section("@@@", 0, 0), "行号必须输入，请仔细检查!");
    EXPECT_EQ(sqlca.sqldbcode, Transaction::MissingValue);
}

TEST_F(Lines, DoNotCutATextThatIsTooLong)
{
    // Opens the name for typing, and 15 puts it after the code with its 10 in the tab order.
    dw.modify("spmc.protect=0 spmc.tabsequence=15");
    dw.setcolumn("spmc");
    // One character more than the 100 that the column takes.
    const QString typed(101, 'x');
    const Answers answers{1};
    type(dw, typed + "\t");
    // The message quotes only the first 40 characters, while the cell keeps the whole text for the
    // user to shorten.
    EXPECT_EQ(answers.texts.join('|'),
              "数据 " + typed.left(40) + "… 太长，最多 100 个字!如果要取消输入请按取消键(ESC)");
    EXPECT_EQ(dw.gettext(), typed);
    // The x replaces the whole selection and the backspace removes it, so Tab leaves an empty
    // cell.
    type("x\b\t"); // the refused text is selected
    EXPECT_EQ(dw.getcolumnname(), "ckcode");
}

TEST_F(Lines, ObeyTheWindowsSettingsForKeys)
{
    dw.of_setentertotab(false);
    press(dw, EnterKey);
    EXPECT_EQ(dw.getrow(), 2) << "Enter leads down";
    EXPECT_EQ(dw.getcolumnname(), "spdm");

    dw.i_b_dont_scrollrow = true;
    // With this setting the arrow key no longer changes the row.
    press(dw, DownKey);
    EXPECT_EQ(dw.getrow(), 2);
}

TEST_F(Lines, TakeTheTextOrTheCodeOfAnEntry)
{
    // The second entry shows 7 but is stored as 8, so the test can tell whether a text is taken as
    // a display text or as a code.
    registerdefinition("d_places", R"(grid(processing=1) table(select="select 7, '总仓' union select 8, '7'")
        column(name=code coltype=long) column(name=name))");
    dw.modify("ckcode.dddw.name=d_places ckcode.dddw.datacolumn=code ckcode.dddw.displaycolumn=name"
              " ckcode.dddw.allowedit=yes zjsl.values='半件~t0.5/一件~t1'");
    const struct {
        int column;
        // Column 3 is ckcode, 4 is zjsl and 5 is sltotal, which has no list. The displayed text
        // goes first: 7 becomes 8. A text that no entry shows is tried as a code without its
        // blanks, so " 8 " gives 8, while 9 is neither and is refused.
        QString text, stored;
    } cases[] = {{3, "总仓", "7"}, {3, " 8 ", "8"},    {3, "7", "8"}, {3, "9", ""},
                 {5, "", ""},      {4, "半件", "0.5"}, {4, "1", "1"}, {4, "2", ""}};
    for (const auto &c : cases) {
        // Emptied first, so that a refused text can be seen to store nothing.
        dw.setitem(2, c.column, Value());
        EXPECT_EQ(dw.of_setitem(2, c.column, c.text), c.stored.isEmpty() ? -1 : 1) << c.text.toStdString();
        EXPECT_EQ(dw.getitem(2, c.column).text(), c.stored) << c.text.toStdString();
    }
    EXPECT_EQ(dw.of_setitem(2, 99, "7"), -1);
}

TEST_F(Lines, TakeTheEntryThatATypedTextMeans)
{
    // The entries compete on purpose: 南仓二 comes before 南仓, and the digit 2 both begins 2号仓 and is
    // the hidden code of 总仓.
    registerdefinition("d_places", R"(grid(processing=1)
        table(select="select 2, '总仓' union select 7, '2号仓' union select 8, '南仓二' union select 9, '南仓'")
        column(name=code coltype=long visible=0) column(name=name))");
    dw.modify("ckcode.dddw.name=d_places ckcode.dddw.datacolumn=code ckcode.dddw.displaycolumn=name"
              " spmc.protect=0 spmc.tabsequence=15 spmc.values='现金~t01/银行存款~t02/01号卡~t03'");
    // An exact text wins over an earlier entry that only begins with it: 南 takes the first match
    // 8, but 南仓 takes 9. Wide digits and the initials of the words are understood as well. In the
    // fixed list of spmc a code can be typed, so 01 is 现金 although 01号卡 begins with it.
    const struct {
        const char *column, *typed, *stored;
        int boxes = 0;
    } cases[] = {
        {"ckcode", "南", "8"},  {"ckcode", "南仓", "9"}, {"ckcode", "２", "7"},
        {"ckcode", "2", "7"},   // users do not know that 总仓 is stored as 2
        {"ckcode", "9", "", 1}, // nor 南仓 as 9
        {"ckcode", "z c", "2"}, // an input method has separated the letters
        {"spmc", "01号", "03"}, {"spmc", "01", "01"},    {"spmc", "YH", "02"},
    };
    for (const auto &c : cases) {
        dw.scrolltorow(1);
        dw.setcell(1, c.column, Value());
        dw.setcolumn(c.column);
        // With no answers prepared, a box would be unexpected, so the other cases must pass
        // without one.
        const Answers refused = c.boxes ? Answers{1} : Answers{};
        type(dw, QString(c.typed) + '\t');
        EXPECT_EQ(dw.getcell(1, c.column).text(), c.stored) << c.typed;
        dw.canceledit();
    }
}

TEST_F(Lines, AreSearchedAndReplaced)
{
    EXPECT_EQ(dw.of_fulltextfind("纸"), 3);
    // Each line holds X in fplsh, but the search covers only what can be seen.
    EXPECT_EQ(dw.of_fulltextfind("X"), 0) << "hidden";
    EXPECT_EQ(dw.of_getdwofromname("zjsl").id, 4);
    // This lookup respects letter case and gives the id 0 for an unknown name, unlike the next
    // one, which ignores case.
    EXPECT_EQ(dw.of_getdwofromname("ZJSL").id, 0);
    EXPECT_EQ(dw.of_getcolnamebyfieldname("SPMC"), "spmc");
    EXPECT_EQ(dw.of_getdisplay(1, "nothing") + dw.of_getdddwitemany(1, "spdm", "nothing"), "");

    EXPECT_EQ(dw.of_dddwshow(), "");
    dw.openlist();
    // The place of the list is told as text with both edges, and the right one must not be zero.
    EXPECT_TRUE(QRegularExpression("^left:\\d+right:[1-9]\\d*$").match(dw.of_dddwshow()).hasMatch());
    dw.closelist();

    QString error;
    // The refused query leaves the three lines, while the next one replaces the definition along
    // with the rows.
    EXPECT_FALSE(dw.of_getdatafromsql("selec 1", error));
    EXPECT_EQ(dw.rowcount(), 3);
    EXPECT_TRUE(dw.of_getdatafromsql("select yhdm from p_yhxxb", error));
    EXPECT_EQ(rows(dw, "yhdm"), "00");
}

TEST_F(Lines, OfferInTheirMenuWhatCanBeDone)
{
    EXPECT_EQ(menu(), "") << "without a frame";
    const auto frame = std::make_unique<Frame>(); // never closed, as that quits the program
    EXPECT_EQ(menu(), "打印 列设置");

    // The two copy settings add their commands to the menu.
    dw.i_b_can_copy = dw.i_b_can_copyfromexcel = true;
    EXPECT_EQ(menu(1, "复制"), "打印 列设置 复制 粘贴自Excel");
    // 粘贴 is offered only now, after lines have been copied.
    EXPECT_EQ(menu(3, "粘贴"), "打印 列设置 复制 粘贴 粘贴自Excel");
    EXPECT_EQ(shown(), "100 1\n1001 2\n100 1\n1001 2\n0200 3");

    // Nothing may be added to a read-only grid, so both ways of pasting vanish and copying stays.
    dw.modify("grid.readonly=yes");
    // The QPointer becomes null when the menu is destroyed, which shows who owns it and for how
    // long.
    const QPointer<Menu> own = new Menu;
    EXPECT_EQ(dw.of_changepopup(std::unique_ptr<Menu>(own)), 1);
    EXPECT_EQ(menu(), "打印 列设置 复制") << "still the grid's";
    // Null is refused and keeps the present menu, whereas another menu replaces and destroys it.
    EXPECT_EQ(dw.of_changepopup(nullptr), -1);
    EXPECT_TRUE(own);
    dw.of_changepopup(std::make_unique<Menu>());
    EXPECT_FALSE(own);
}

TEST_F(Lines, ShowTheMenuForTheCellUnderThePointer)
{
    const auto frame = std::make_unique<Frame>();
    const Item quantity = dw.of_getdwofromname("zjsl");
    dw.i_b_can_copyfromexcel = true;
    setclipboardtext("7");
    {
        const Answers agreed{1};
        // The cell under the pointer decides where the clipboard goes: 7 lands in the quantity of
        // row 2, wherever the cursor was.
        menu(2, "粘贴自Excel", quantity);
    }
    EXPECT_EQ(shown(), "100 1\n1001 7\n0200 3");

    dw.selectrow(1, true);
    dw.selectrow(3, true);
    // Row 3 belongs to the selection, so the click must not make it the current row.
    menu(3, {}, quantity);
    EXPECT_EQ(dw.getrow(), 2) << "for all that are chosen";
    dw.selectrow(0, false);

    // No number, so the edit cannot be accepted. The user gets one box, no menu opens and the
    // cursor stays.
    dw.edittext("x");
    {
        const Answers refused{1};
        EXPECT_EQ(menu(1), "");
        EXPECT_EQ(dw.getrow(), 2);
    }
    dw.canceledit();

    setclipboardtext("K-5");
    const Answers agreed{1};
    menu(0, "粘贴自Excel"); // below the lines
    EXPECT_EQ(shown(), "100 1\n1001 7\n0200 3\nK-5 null");
}

TEST_F(Lines, AreSortedByTheirHeadings)
{
    // The quantities identify the lines: 1 is 100, 2 is 1001 and 3 is 0200. Codes sort as text, so
    // the first click gives 0200, 100, 1001 and the second reverses it. After another column the
    // order begins ascending again, and an unknown heading changes nothing.
    const struct {
        bool on;
        QString clicked, order;
    } cases[] = {{false, "spdm_t", "1 2 3"}, {true, "spdm_t", "3 1 2"}, {true, "spdm_t", "2 1 3"},
                 {true, "zjsl_t", "1 2 3"},  {true, "spdm_t", "3 1 2"}, {true, "other_t", "3 1 2"}};
    for (const auto &c : cases) {
        dw.i_b_doubleclicksort = c.on;
        dw.doubleclicked(0, 0, 0, {"text", c.clicked, 0, {}, "header"});
        EXPECT_EQ(rows(dw, "zjsl").replace('\n', ' '), c.order) << c.clicked.toStdString();
        // The cursor stays with the line of product 100 as its row number changes.
        EXPECT_EQ(dw.getitem(dw.getrow(), "spdm").text(), "100");
    }
}

TEST_F(Lines, ShowTheColumnsThatTheUserTicks)
{
    u_dw_srv service;
    service.of_registerdw(&dw);
    dw.modify("ckcode_t.text='仓~n库'"); // in two lines
    // The column is found under its name without the line break.
    togglecolumn(dw, "仓库");
    // With column 3 hidden the next one after 2 is 4. Once it is back, the search from 1 that
    // skips protected columns stops at 3.
    EXPECT_EQ(service.of_findnextvisiblecol(2, false), 4);
    togglecolumn(dw, "仓库");
    EXPECT_EQ(service.of_findnextvisiblecol(1, true), 3) << "past the protected name";
    // Only hidden columns follow the fifth, hence 0.
    EXPECT_EQ(service.of_findnextvisiblecol(5, false), 0);
}

TEST_F(Lines, HaveTheBackgroundOfAllGridsUnlessTheyKeepTheirOwn)
{
    // The colour is a global setting, so it is put back when the test ends.
    const QScopedValueRollback ground(gnv_app.il_dw_bk_color, 255);
    for (const bool shared : {true, false}) {
        auto &other = *new LinesWindow;
        // Set before the window opens, as the fixture's own window is already open and has its
        // colour.
        other.dw_detail.useappbkcolor = shared;
        openwindow(other);
        EXPECT_EQ(other.dw_detail.describe("grid.color"), shared ? "255" : "16777215");
        closewindow(&other);
    }
}
