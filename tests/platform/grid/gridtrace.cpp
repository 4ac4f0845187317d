/*
 * Compares, line by line, the events that a grid raises while text is typed, keys are pressed, a
 * row is clicked or a save runs. The class templates derive from the view under test, so the same
 * handlers run on both types in Views. tracegrid() starts the recording, TraceLine adds the
 * handlers' own lines, and take() returns what has come in since the last take(). Indentation
 * shows what ran inside what, so moving a call within a handler changes the expected text.
 */
#include "tests/platform/database.h"
#include "tests/platform/grid/shown.h"
#include "tests/platform/grid/typist.h"

#include <QRegularExpression>

// The events that a grid raises for what the user does: without a screen, and with real keys on a window. The handlers
// below are small versions of those in the application.

template <class G> class Trace : public DatabaseTest
{
};
using Views = testing::Types<TypedGrid, ShownGrid>;
TYPED_TEST_SUITE(Trace, Views, );

namespace
{

// Lines of a sales document: whole packages of 12, loose units, total and amount.
template <class G> class Lines : public G
{
public:
    Lines() :
        G(R"(grid(processing=1) table()
            column(name=zjsl coltype=decimal(4) tabsequence=10)
            column(name=sjsl coltype=decimal(4) tabsequence=20)
            column(name=sltotal coltype=decimal(4))
            column(name=price coltype=decimal(4))
            column(name=zhje coltype=decimal(2)))")
    {
        // The totals of row 2 fit its quantities: 1 * 12 + 3 = 15 and 15 * 5 = 75. The cursor is
        // on its zjsl before a trace begins.
        this->addrow({1, 0, 12, 5, 60});
        this->addrow({1, 3, 15, 5, 75});
        this->moveto(2, 1);
    }

    int setitem(int row, Col column, const Value &value) override
    {
        // The value is stored first and then traced. The typed cell gets no second line in the
        // traces below, so the grid stores accepted text without coming through here.
        const int answer = GridCore::setitem(row, column, value);
        TraceLine(*this, "pfc_itemchanged", row, column.name(), totext(value));
        return answer;
    }

    int itemchanged(int row, const Item &dwo, const QString &data) override
    {
        TraceLine(*this, "pfc_itemchanged", row, dwo.name, data);
        {
            // The block ends the scope of this line before the box, which is therefore traced one
            // level further out.
            TraceLine line(*this, "pfc_after_itemchanged", dwo.name, row);
            // Stores the typed value, because the sums below read it from the cell: 2 * 12 + 3 =
            // 27 and 27 * 5 = 135. Without this call zjsl would still be 1. It does not raise
            // itemchanged a second time.
            this->accepttext();
            this->setitem(row, "sltotal", this->getcell(row, "zjsl") * 12 + this->getcell(row, "sjsl"));
            this->setitem(row, "zhje", this->getcell(row, "sltotal") * this->getcell(row, "price"));
        }
        this->showbox("库存不足");
        return answer;
    }

    int answer = 0;
};

} // namespace

TYPED_TEST(Trace, ALineChangesItsPackages)
{
    Lines<TypeParam> lines;
    GridTrace trace = tracegrid(lines);
    lines.type("2");
    lines.press(Tab);
    EXPECT_EQ(trace.take(), R"(editchanged(2, zjsl, "2")
keydown(9) = 0
itemchanged(2, zjsl, "2")
  pfc_itemchanged(2, "zjsl", "2")
  pfc_after_itemchanged("zjsl", 2)
    accepttext() = 1
    pfc_itemchanged(2, "sltotal", "27")
    pfc_itemchanged(2, "zhje", "135")
  messagebox("库存不足")
  = 0
itemfocuschanged(2, sjsl))");
    EXPECT_SAME(lines.getcell(2, "zjsl"), Decimal(2));

    // Refused: the cell has its old value again, and no second box follows the handler's.
    lines.answer = 1;
    // The Tab above moved to sjsl, so 4 means loose units: 2 * 12 + 4 = 28 and 28 * 5 = 140. The
    // trace ends without itemfocuschanged, because a refused value keeps the cursor in its cell.
    lines.type("4");
    lines.press(Tab);
    EXPECT_EQ(trace.take(), R"(editchanged(2, sjsl, "4")
keydown(9) = 0
itemchanged(2, sjsl, "4")
  pfc_itemchanged(2, "sjsl", "4")
  pfc_after_itemchanged("sjsl", 2)
    accepttext() = 1
    pfc_itemchanged(2, "sltotal", "28")
    pfc_itemchanged(2, "zhje", "140")
  messagebox("库存不足")
  = 1)");
    EXPECT_SAME(lines.getcell(2, "sjsl"), Decimal(3));
    EXPECT_EQ(lines.gettext(), "4");
}

namespace
{

// A document's header with a partner, found by typing a part of the name.
template <class G> class Header : public G
{
public:
    Header() :
        G(R"(grid(processing=0) table()
            column(name=khcode coltype=long tabsequence=10 dddw.name=ddw_test_kh
              dddw.datacolumn=khcode dddw.displaycolumn=khmc dddw.allowedit=yes)
            column(name=remark coltype=char(100) tabsequence=20))")
    {
        const struct {
            int code;
            const char *name;
        } partners[] = {{11, "王五商店"}, {12, "李四超市"}, {13, "李四超市二店"}};
        // The list's definition has no select, so its rows come from here, and they are in place
        // before the grid gets its first row.
        for (const auto &[code, name] : partners) {
            const int row = list().insertrow(0);
            list().setitem(row, "khcode", code);
            list().setitem(row, "khmc", name);
        }
        this->addrow({11, ""});
    }

    GridCore &list() { return *this->getchild("khcode"); }

    int editchanged(int, const Item &, const QString &data) override
    {
        // Leaves the names that contain the typed text: 李四 keeps 12 and 13, and 12 becomes the
        // current row, whose key itemchanged() takes.
        list().setfilter("khmc like " + quoted(u'%' + data + u'%'));
        return list().filter();
    }

    int itemchanged(int row, const Item &dwo, const QString &) override
    {
        const Value key = list().getcell(list().getrow(), "khcode");
        this->setitem(row, dwo.name, key);
        TraceLine(*this, "pfc_itemchanged", row, dwo.name, totext(key));
        this->accepttext();
        // 2 drops the typed text but lets the cursor move on, so the cell keeps the key set above.
        return 2;
    }
};

} // namespace

TYPED_TEST(Trace, APartnerIsFoundByAPartOfTheName)
{
    // Must be registered before the header is built, whose constructor already fills this list.
    registerdefinition("ddw_test_kh", R"(grid(processing=1) table()
        column(name=khcode coltype=long visible=0) column(name=khmc coltype=char(100)))");
    Header<TypeParam> header;
    GridTrace trace = tracegrid(header);
    header.type("李四");
    header.modify("khcode.dddw.showlist = \"yes\"");
    EXPECT_TRUE(header.islistopen());
    header.press(Tab);
    EXPECT_EQ(trace.take(), R"(editchanged(1, khcode, "李四")
keydown(9) = 0
itemchanged(1, khcode, "李四")
  pfc_itemchanged(1, "khcode", "12")
  accepttext() = 1
  = 2
itemfocuschanged(1, remark))");
    EXPECT_FALSE(header.islistopen());
    EXPECT_SAME(header.getcell(1, "khcode"), 12);
    EXPECT_EQ(header.displaytext(header.definition().column(1), 1), "李四超市");
}

namespace
{

// Documents, and the lines of the current one. A new document is deleted when the user leaves it.
template <class G> class Master : public G
{
public:
    explicit Master(Transaction &transaction) :
        G("grid(processing=1) table() column(name=fplsh coltype=char(20) tabsequence=10)")
    {
        // The detail grid is made ready first, since adding rows below can already call
        // rowfocuschanged(), which retrieves into it.
        QString error;
        detail.create(R"(grid(processing=1) table(arguments="fplsh string"
            select="select spcode from line where fplsh = :fplsh") column(name=spcode coltype=long))",
                      error);
        detail.settransobject(transaction);
        this->addrow({"XSD1"});
        this->addrow({"XSD2"});
        // The new document goes in front, so XSD1 becomes row 2 and XSD2 row 3.
        this->insertrow(1);
        this->moveto(1, 1);
    }

    int rowfocuschanging(int oldrow, int) override
    {
        // A row that is not New may be left freely. For a new one, a failed deletion answers 1 and
        // stops the move.
        if (this->getitemstatus(oldrow, 0, Primary) != New)
            return 0;
        this->showbox("保存吗？");
        return this->deleterow(oldrow) == -1;
    }

    int rowfocuschanged(int row) override { return detail.retrieve({this->getcell(row, "fplsh")}); }

    TypedGrid detail;
};

} // namespace

TYPED_TEST(Trace, AClickOnAnotherDocumentDiscardsANewOne)
{
    // XSD1 has one line and XSD2 two, so retrieveend(2) shows that the lines of the clicked
    // document were read.
    this->run("insert into line values ('XSD1', 1, 10, 1, 1), ('XSD2', 1, 20, 1, 1), ('XSD2', 2, 30, 1, 1)");
    Master<TypeParam> master(this->sqlca);
    GridTrace trace = tracegrid(master);
    trace.follow(master.detail, "detail");
    master.click(3, 1);
    // The click's coordinates depend on the layout and are masked. The row clicked as 3 is
    // reported as 2, because row 1 was deleted in between.
    EXPECT_EQ(trace.take().replace(QRegularExpression("\\d+, \\d+, 3"), "x, y, 3"), R"(clicked(x, y, 3, fplsh) = 0
rowfocuschanging(1, 3)
  messagebox("保存吗？")
  = 0
rowfocuschanged(2)
  detail.retrievestart() = 0
  detail.retrieveend(2)
itemfocuschanged(2, fplsh))");
    EXPECT_EQ(master.gettext(), "XSD2");
}

namespace
{

// The lines of one document, saved as in the application: renumbered first, with errors reported by the caller.
template <class G> class SavedLines : public G
{
public:
    int update(bool accept, bool resetflag) override
    {
        TraceLine line(*this, "update");
        if (accept && this->accepttext() == -1)
            return -1;
        // Setting a number marks the row as changed even if it had that number already.
        for (int row = 1; row <= this->rowcount(); row++)
            this->setitem(row, "detailid", row);
        // The text was accepted above, before the renumbering, so the base class is told not to do
        // it again.
        return line.answer(GridCore::update(false, resetflag));
    }

    // Answer 1 leaves the report to the caller: no messagebox line follows in the trace.
    int dberror(int, const QString &, const QString &, Buffer, int) override { return 1; }
};

} // namespace

TYPED_TEST(Trace, AFailedSaveIsRepeated)
{
    this->run("create unique index line_product on line (fplsh, spcode)");
    this->run("insert into line values ('X', 1, 10, 1, 1), ('X', 2, 20, 1, 1), ('X', 3, 30, 1, 1)");
    // Committed so that the rollback after the failed save undoes that save and not the rows
    // above.
    must(this->sqlca.commit());

    SavedLines<TypeParam> lines;
    QString error;
    lines.create(R"(grid(processing=1)
        table(updatetable=line select="select fplsh, detailid, spcode from line order by detailid")
        column(name=fplsh coltype=char(20) key=yes tabsequence=0)
        column(name=detailid coltype=long key=yes tabsequence=0)
        column(name=spcode coltype=long))",
                 error);
    lines.settransobject(this->sqlca);
    lines.retrieve();
    lines.deleterow(1);
    lines.insertrow(0);
    lines.setitem(3, "fplsh", "X");
    lines.moveto(3, 3);

    GridTrace trace = tracegrid(lines);
    // 20 is the product of another row, so the unique index refuses the insert. The grid keeps its
    // pending changes, the deletion included, for the second attempt.
    lines.type("20");
    EXPECT_EQ(lines.update(true, false), -1);
    EXPECT_EQ(trace.take().replace(QRegularExpression("\"insert .*?\""), "insert"), R"(editchanged(3, spcode, "20")
update()
  itemchanged(3, spcode, "20") = 0
  dberror(-196, "UNIQUE constraint failed: line.fplsh, line.spcode", insert, 0, 3) = 1
  = -1)");
    this->sqlca.rollback();
    EXPECT_EQ(this->rows("select detailid, spcode from line order by detailid"), "1 10\n2 20\n3 30");

    // 10 belongs to the deleted row, so this works only if the delete is sent before the insert.
    // updateend counts 1 inserted, 2 renumbered and 1 deleted row.
    lines.type("10");
    EXPECT_EQ(lines.update(true, false), 1);
    EXPECT_EQ(trace.take(), R"(editchanged(3, spcode, "10")
update()
  itemchanged(3, spcode, "10") = 0
  updateend(1, 2, 1)
  = 1)");
    EXPECT_EQ(this->rows("select detailid, spcode from line order by detailid"), "1 20\n2 30\n3 10");
    EXPECT_EQ(lines.modifiedcount(), 3); // until the caller has committed
    EXPECT_EQ(lines.resetupdate(), 1);
    EXPECT_EQ(lines.modifiedcount() + lines.deletedcount(), 0);
}
