/*
 * Checks what a user of a detail grid relies on: finding a product by typing, choosing it from the
 * list, moving, pasting and saving lines, and getting codes and keys filled in. Input goes through
 * real key and mouse events, then the cells are compared with the table. The second half uses
 * StaffWindow, whose grid counts up its codes and whose drop-down boxes share the product search.
 * Its boxes need the list d_products, which the grid of the fixture registers.
 */
#include "platform/ui/opencontrol.h"
#include "tests/uibase/grid/lines.h"
#include "uibase/data/n_custom_message.h"
#include "uibase/grid/u_dw_custom_ddlb.h"
#include "uibase/grid/u_dwinput_excelflag_pop.h"
#include "uibase/uibase.h"

#include <QAbstractScrollArea>
#include <QApplication>
#include <QMouseEvent>

class NewLines : public LinesTest
{
};

TEST_F(NewLines, FindTheirProductWhileTheUserTypes)
{
    const struct {
        QString typed, found;
    } cases[] = {
        {"100", "100 可乐 1"},      // a code, though others begin with it
        {"1001", "1001 雪碧 2"},    // and though it is an earlier product's bar code
        {"k-5", "K-5 可可粉 5"},    // letter case is ignored
        {"Ｋ－５", "K-5 可可粉 5"}, // and so is the width
        {"690200", "1001 雪碧 2"},  // a bar code
        {"ZJ", "0200 纸巾 4"},      // initials
        {"巾", "0200 纸巾 4"},      // a part of the name
        {"'", "A'%_\\ 100%果汁 3"}, // no character is a wildcard
        {"%", "A'%_\\ 100%果汁 3"}, {"_", "A'%_\\ 100%果汁 3"}, {"\\", "A'%_\\ 100%果汁 3"},
    };
    // One new line serves each case, as the next text replaces the product found before.
    dw.insertrow(0);
    for (const auto &c : cases) {
        dw.scrolltorow(4);
        dw.setcolumn("spdm");
        type(dw, c.typed + "\t");
        EXPECT_EQ(rows(dw, "spdm spmc spcode").section('\n', 3), c.found) << c.typed.toStdString();
    }
}

TEST_F(NewLines, KeepTheTypedTextAfterALookAtTheList)
{
    dw.insertrow(0);
    dw.scrolltorow(4);
    dw.setcolumn("spdm");
    type(dw, "1");
    press(dw, DownKey);
    press(dw, CtrlKey); // as for a save
    EXPECT_EQ(dw.gettext(), "100");
    // The text goes on from the typed 1 and not from the code that the list has put in, so the
    // result is 100 and not 10000.
    type("00");
    EXPECT_EQ(dw.gettext(), "100");
    type("1");
    EXPECT_EQ(dw.gettext(), "1001");
    press(dw, DownKey);
    // Shortens the typed 1001 to 100. Looking at the list again and leaving it with Escape must
    // bring this text back.
    type("\b");
    press(dw, DownKey);
    type("\x1b");
    EXPECT_EQ(dw.gettext(), "100");
    press(dw, DownKey); // the list is closed
    EXPECT_EQ(rows(dw, "spdm").section('\n', 3, 3), "100");
}

TEST_F(NewLines, OfferProductsInTheOrderOfTheirNumbers)
{
    GridCore &list = *dw.getchild("spdm");
    // As text 20 would come after 100, as a number it comes before.
    run("update p_spxxb set spdm = '20' where spcode = 5");
    list.retrieve();
    dw.openlist();
    // 1001 and 0200 are missing because other lines have them, while 100 belongs to the current
    // line and stays.
    EXPECT_EQ(rows(list, "spdm"), "20\n100\nA'%_\\");
}

TEST_F(NewLines, LoseNoKeystrokeToAListWithoutProducts)
{
    dw.scrolltorow(2);
    dw.setcolumn("spdm");
    // No product matches, and Escape brings back the code of the line.
    type(dw, "zz\x1b");
    EXPECT_EQ(dw.gettext(), "1001");
    type("\b");
    EXPECT_TRUE(dw.listplace().isNull()) << "in which the next arrow would choose";
    press(dw, F4Key);
    press(dw, DownKey);
    EXPECT_EQ(dw.gettext(), "1001") << "the first that no other line has";
    type("\x1b");
    type("0zz");
    EXPECT_TRUE(dw.listplace().isNull());
    {
        const Answers answers{1};
        // Without a list the arrow tries to leave the cell. The text finds no product, so a box
        // appears and the row stays.
        press(dw, DownKey);
    }
    EXPECT_EQ(dw.getrow(), 2);
    // Selects the two letters z, so that the next key makes the text 01, for which the list has an
    // entry again.
    dw.selecttext(2, 2);
    type("1");
    EXPECT_FALSE(dw.listplace().isNull());
}

TEST_F(NewLines, TakeAnotherProductAfterOneThatWasClicked)
{
    const auto clickinlist = [] {
        // The open list is a window of its own of the tooltip kind. The release near its upper
        // left corner hits the first entry.
        for (QWidget *window : QApplication::topLevelWidgets())
            if (window->isVisible() && window->windowType() == Qt::ToolTip) {
                QWidget *list = static_cast<QAbstractScrollArea *>(window)->viewport();
                QMouseEvent release(QEvent::MouseButtonRelease, QPointF(5, 5), list->mapToGlobal(QPointF(5, 5)),
                                    Qt::LeftButton, {}, {});
                QApplication::sendEvent(list, &release);
            }
    };
    dw.insertrow(0);
    dw.scrolltorow(4);
    dw.setcolumn("spdm");
    press(dw, F4Key);
    clickinlist();
    EXPECT_EQ(rows(dw, "spdm").section('\n', 3), "A'%_\\");
    // Replaces the clicked code. If the text were added to it, no product would be found.
    type("0200\t");
    EXPECT_EQ(rows(dw, "spdm").section('\n', 3), "0200");

    // A click meant for the next line hits the list of a code that has just been typed.
    dw.setcolumn("spdm");
    type("0200");
    clickinlist();
    type("0");
    // The click must not take over the typed code: the next key is appended to 0200.
    EXPECT_EQ(dw.gettext(), "02000");
}

TEST_F(NewLines, FindNewProductsOnceTheListIsReadAgain)
{
    GridCore &list = *dw.getchild("spdm");
    // Kept to compare the list once it is no longer narrowed to the current line.
    const QString all = rows(list, "spdm");
    dw.openlist();
    EXPECT_EQ(rows(list, "spdm"), "100\nA'%_\\\nK-5"); // what no other line has
    dw.closelist();
    run("insert into p_spxxb (spcode, spdm, spmc) values (6, '300', '酱油')");
    // The list holds the products it has read, so it learns of the new one only here.
    list.retrieve();
    type(dw, "酱\t");
    EXPECT_EQ(rows(dw, "spdm spcode").section('\n', 0, 0), "300 6");
    // After the choice the list is complete again, with the new code between the digits and the
    // letters.
    EXPECT_EQ(rows(list, "spdm"), QString(all).replace("A'", "300\nA'"));
}

TEST_F(NewLines, AreSavedAsTheScreenShowsThem)
{
    // Each action starts from the lines that the previous one left and saved. detailid is part of
    // the key and follows the order on the screen, so moved lines exchange their keys and a save
    // must get through without a duplicate.
    const struct {
        const char *action;
        std::function<void()> act;
        QString shown;
    } cases[] = {
        {"drag down",
         [&] {
             dw.clicked(0, 0, 1, {"column", "spmc", 2, "char(100)", "detail"});
             dw.dragdrop(&dw, 3, {});
         },
         "1001 2\n0200 3\n100 1"},
        {"drag up by keys", [&] { press(dw, UpKey, WithCtrl); }, "1001 2\n100 1\n0200 3"},
        {"swap products",
         [&] {
             dw.setcolumn("spdm");
             // For a moment both lines have the code 1001, which must be allowed for a swap to be
             // typed at all.
             type(dw, "1001");
             dw.scrolltorow(1);
             type(dw, "100");
         },
         "100 2\n1001 1\n0200 3"},
        {"delete and insert in the middle",
         [&] {
             // The new line takes the place of the deleted one, and so also its number in the key.
             dw.deleterow(2);
             dw.insertrow(2);
             dw.scrolltorow(2);
             dw.setcolumn("spdm");
             type(dw, "k-5");
         },
         "100 2\nK-5 null\n0200 3"},
        {"paste from a spreadsheet",
         [&] {
             const Answers agreed{1, 1};
             setclipboardtext("0200\n\n1001\n");
             dw.setcolumn("spdm");
             dw.pfc_pastefromexcel();
             // The empty first line leaves row 1 as it is, and the amount goes to row 2. Currency
             // sign, thousands separator and unit are dropped, giving 1000.5.
             setclipboardtext("\n¥ 1,000.5 元\n");
             dw.moveto(1, dw.columnnumber("zjsl"));
             dw.pfc_pastefromexcel();
         },
         "100 2\nK-5 1000.5\n0200 3\n1001 null"},
        {"an empty line", [&] { dw.insertrow(1); }, "null null\n100 2\nK-5 1000.5\n0200 3\n1001 null"},
    };
    for (const auto &c : cases) {
        c.act();
        EXPECT_EQ(dw.update(), 1) << c.action;
        EXPECT_EQ(shown(), c.shown) << c.action;
        // The empty line stays on the screen but is absent from the stored lines.
        EXPECT_EQ(stored(), QString(c.shown).remove("null null\n")) << c.action;
    }
}

namespace
{
// Staff, whose codes count up and whose department comes from a code list.
struct StaffWindow : Window {
    struct Staff : u_dw_custom {
        using u_dw_custom::u_dw_custom;
        int constructor() override
        {
            u_dw_custom::constructor();
            return settransobject(sqlca);
        }
    };

    StaffWindow() : Window({.windowtype = WindowType::Popup})
    {
        registerdefinition("d_staff", R"(grid(processing=1)
            table(updatetable=p_yhxxb select="select yhdm, yhmc, yhbm, yhcode from p_yhxxb order by yhdm")
            column(name=yhdm coltype=char(20) title="编码") column(name=yhmc coltype=char(20) title="姓名")
            column(name=yhbm coltype=char(20) title="部门") column(name=yhcode coltype=long key=yes visible=0))");
        dw_main.setdataobject("d_staff");
        // The code goes on from those in use, while the key yhcode comes from the sequence. The
        // fill type 3 gives each row a number of its own.
        dw_main.i_s_autoinccol = "yhdm";
        dw_main.i_s_fillsequencecol = "yhcode";
        dw_main.i_s_sequence = "pubsequence";
        dw_main.i_i_sequencefilltype = 3;
        // The box shows the name of a product and returns its key.
        ddlb_kh.i_s_dddw = "d_products";
        ddlb_kh.i_s_datacolumn = "spcode";
        ddlb_kh.i_s_displaycolumn = "spmc";
    }

    Staff dw_main{this, {.name = "dw_main", .width = 2000}};
    u_dw_custom_ddlb ddlb_kh{this, {.name = "ddlb_kh", .y = 1000, .width = 1262, .height = 92}};
    u_dw_custom_ddlb ddlb_any{this, {.name = "ddlb_any", .y = 1200, .width = 1262, .height = 92}}; // lists customers
};
}

TEST_F(NewLines, GetCodesDefaultsAndKeys)
{
    run("insert into p_yhxxb (yhcode, yhdm, yhmc, yhbm) values (2, '07', '林芳', '03'), (3, '08', '徐静', '02')");
    run("insert into pubsequence (sequence, val) values (3, 1)");
    must(sqlca.commit());
    auto &staff = *new StaffWindow;
    openwindow(staff);
    u_dw_custom &dw = staff.dw_main;
    dw.reset();
    dw.insertrow(0);
    EXPECT_EQ(rows(dw, "yhdm yhbm"), "null 01"); // nothing above: the first department

    dw.retrieve();
    // Row 3 is 08, so the new line comes behind 07 and takes 09 as the next free code. Its
    // department 03 is copied from the row above, and the line added at the end likewise gets 10
    // and 02.
    dw.insertrow(3); // after 07, and 08 is taken
    dw.insertrow(0);
    EXPECT_EQ(rows(dw, "yhdm yhbm"), "00 null\n07 03\n09 03\n08 02\n10 02");
    EXPECT_EQ(dw.update(), 1);
    EXPECT_EQ(rows("select count(*) from p_yhxxb"), "3"); // defaults are not an edit

    dw.setfilter("yhdm < '08'");
    dw.filter();
    // The filter leaves 00 and 07 in view, but the next code must be free among the hidden rows
    // too.
    dw.insertrow(0); // 08 to 10 are taken, though hidden
    EXPECT_EQ(rows(dw, "yhdm"), "00\n07\n11");
    dw.setfilter({});
    dw.filter();

    dw.setitem(3, "yhmc", "陈晓明");
    EXPECT_EQ(dw.update(), 1);
    // The second value is the result of the comparison: 1 means that the key is the last number
    // drawn from the sequence. Of the new rows only the edited one is saved.
    EXPECT_EQ(rows("select yhdm, yhcode = (select max(sequence) from pubsequence) from p_yhxxb where yhmc = '陈晓明'"),
              "09 1");
    closewindow(&staff);
}

TEST_F(NewLines, GetTheKeysThatTheyLack)
{
    // The counter starts at 10, so the first number given is 11.
    run("insert into pubsequence (sequence, val) values (10, 1)");
    run("insert into p_stock (ckcode, ckmc) values (50, '总仓')");
    const auto counter = u_dw_custom::of_fillautoinc, sequence = u_dw_custom::of_fillsequence;
    // Type 3 gives each row without a key its own number, type 2 gives them one in common, and
    // type 1 serves only the row passed last. A 0 counts as a key and stays. With type 2 an
    // existing key is shared: 5 goes to the other rows and no number is drawn. Blanks around the
    // name are ignored, a blank name answers 0, and an unknown type or table answers -1 and
    // changes no key.
    const struct {
        decltype(counter) fill;
        QString from;
        int type;
        Value second; // the key of row 2; rows 1 and 3 have none
        int answer;
        QString keys;
    } cases[] = {
        {counter, "pubsequence", 3, 0, 1, "11 0 12"},  {counter, "pubsequence", 2, 5, 1, "5 5 5"},
        {counter, "pubsequence", 2, 0, 1, "13 0 13"},  {counter, " pubsequence ", 1, {}, 1, "null null 14"},
        {counter, " ", 3, {}, 0, "null null null"},    {counter, "pubsequence", 0, {}, -1, "null null null"},
        {counter, "nothing", 3, 7, -1, "null 7 null"}, {sequence, "p_stock", 3, 7, 1, "51 7 52"},
        {sequence, "p_stock", 2, {}, 1, "53 53 53"},   {sequence, "p_spxs", 3, 7, -1, "null 7 null"},
    };
    for (const auto &c : cases) {
        for (const int row : {1, 2, 3})
            dw.setcell(row, "ckcode", row == 2 ? c.second : Value());
        // Emptied for each case, since the check below expects a message exactly when the answer
        // is -1.
        usemessage.stringparm.clear();
        EXPECT_EQ(c.fill(dw, "ckcode", c.from, c.type, 3), c.answer) << c.keys.toStdString();
        EXPECT_EQ(rows(dw, "ckcode").replace('\n', ' '), c.keys);
        EXPECT_EQ(usemessage.stringparm.isEmpty(), c.answer != -1);
    }
    // The last number drawn is 14, so the refused calls used up none. In p_stock the highest key
    // is still 50, although 51 to 53 were given out.
    EXPECT_EQ(rows("select (select max(sequence) from pubsequence), max(ckcode) from p_stock"), "14 50");
}

TEST_F(NewLines, ShowCodeListsInTheSizeOfTheirEntries)
{
    auto &staff = *new StaffWindow;
    openwindow(staff);
    u_dw_custom &dw = staff.dw_main;
    // Two lists share the name two, so the name alone does not tell which one is meant.
    run("insert into t_dictlist (dictid, fname) values ('A', 'one'), ('B', 'two'), ('C', 'two')");
    // Seven entries still show five lines and a scroll bar, eight show eight. A column of 400 is
    // too narrow for the texts: the list opens at 133 percent, about 532 units, and at 151
    // percent, 604 units, when the scroll bar needs room as well.
    const struct {
        int entries, width;
        QString list; // lines, scroll bar, percent, width of the texts
    } cases[] = {{5, 600, "5 no 100 467"},
                 {5, 400, "5 no 133 400"},
                 {7, 400, "5 yes 151 400"},
                 {8, 400, "8 yes 151 400"},
                 {0, 200, "5 no 100 400"}};
    for (const auto &c : cases) {
        run("delete from t_dict where dictid = 'A'");
        for (int entry = 1; entry <= c.entries; entry++)
            run("insert into t_dict (dictid, val, display) values ('A', ?, '一二三四五')", {100 + entry});
        dw.modify(QString("yhbm.width=%1").arg(c.width));
        EXPECT_EQ(dw.of_set_dict("yhbm", "one"), 1);
        const QStringList list{dw.describe("yhbm.dddw.lines"), dw.describe("yhbm.dddw.vscrollbar"),
                               dw.describe("yhbm.dddw.percentwidth"), dw.getchild("yhbm")->describe("display.width")};
        EXPECT_EQ(list.join(' '), c.list);
    }
    // A width in percent cannot be computed from a column of width 0.
    dw.modify("yhmc.width=0");
    EXPECT_EQ(dw.of_set_dict("yhmc", "one"), -1);
    EXPECT_EQ(dw.of_set_dict("nothing", "one"), -1);
    // An ambiguous name and an unknown one both answer 0, and the column gets no list.
    EXPECT_EQ(dw.of_set_dict("yhdm", "two"), 0);
    EXPECT_EQ(dw.of_set_dict("yhdm", "none"), 0);
    EXPECT_FALSE(dw.getchild("yhdm") || dw.getchild("yhmc"));
    closewindow(&staff);
}

TEST_F(NewLines, HaveAButtonOnlyInTheCurrentCell)
{
    registeruibase();
    dw.of_openinputpop();
    // of_openinputpop adds the button to the window, where it is the last control.
    auto &button = *qobject_cast<u_dwinput_excelflag_pop *>(window.controls().last());
    dw.setcolumn("zjsl");
    dw.of_resetpoppos();
    // The block is given as left, top, right and bottom, here column 4 in row 1 alone.
    const s_rect cell = button.of_place({4, 1, 4, 1});
    EXPECT_TRUE(button.visible());
    // The button must lie in the left half of the cell and within its height.
    EXPECT_TRUE(button.x() >= cell.left && button.x() + button.width() < (cell.left + cell.right) / 2);
    EXPECT_TRUE(button.y() >= cell.top && button.y() + button.height() <= cell.bottom);
    type(dw, "123456789.125");
    EXPECT_FALSE(button.visible()) << "it hides no digit";
    dw.canceledit();

    // -1 on the left means that no block is selected.
    EXPECT_EQ(dw.of_getselection().left, -1);
    // 0 presses the key and 2 releases it, so the click between them is made with Shift held.
    sendkey(ShiftKey, 0);
    idle();
    dw.clicked(0, 0, 3, dw.of_getdwofromname("ckcode"));
    sendkey(ShiftKey, 2);
    idle();
    const s_rect block = dw.of_getselection();
    // The block reaches from the cursor in column 4, row 1 to the click in column 3, row 3, and is
    // told with the smaller column on the left.
    EXPECT_EQ(std::tuple(block.left, block.top, block.right, block.bottom), std::tuple(3, 1, 4, 3));

    // Acts inside the dialog that the button opens, since clicked() returns only after it has been
    // closed.
    const InDialogs box([](Window &) { type("7\t\r"); });
    button.clicked();
    EXPECT_EQ(totext(dw.getitem(1, "zjsl")), "7") << "in the place of what the cell held";
}

TEST_F(NewLines, LoseTheirButtonWhenTheirGridCloses)
{
    registeruibase();
    // Counted before the grid and its button are added. Closing the grid must take away both.
    const qsizetype placed = window.controls().size();
    auto *grid = opencontrol<u_dw_custom>(window);
    grid->of_openinputpop();
    window.closeuserobject(grid);
    EXPECT_EQ(window.controls().size(), placed);
}

TEST_F(NewLines, ShareTheirSearchWithADropDownList)
{
    run("insert into p_khxxb (khcode, khdm, khmc, khlx) values (7, '007', '李四超市', '02')");
    auto &staff = *new StaffWindow;
    openwindow(staff);
    u_dw_custom_ddlb &ddlb = staff.ddlb_kh;
    EXPECT_TRUE(ddlb.of_getvalue().isnull());
    // The initials of 雪碧 are enough, without Tab: the box returns the key 2 and shows the name.
    type(ddlb, "xb");
    EXPECT_EQ(totext(ddlb.of_getvalue()) + " " + ddlb.of_gettext(), "2 雪碧");
    press(ddlb, DownKey);
    // The arrow key adds no row here, as it would below the last row of a grid.
    EXPECT_EQ(ddlb.rowcount(), 1);
    type(staff.ddlb_any, "007");
    EXPECT_EQ(staff.ddlb_any.of_gettext(), "李四超市");
    ddlb.reset();
    // Resetting leaves one empty row to type in, not a box without rows.
    EXPECT_EQ(rows(ddlb, "f_a"), "null");
    EXPECT_EQ(ddlb.of_gettext(), "");
    closewindow(&staff);
}
