/*
 * Checks how the text of a definition becomes a grid or a form, how it is changed and how it is
 * written out again. Tests build one with create(), alter it with modify() and read the outcome
 * back as text through describe(), often joined by the helpers of the fixture. Much of what is
 * expected stands nowhere in the texts: positions, widths, formats, tab order and styles are
 * filled in by rules, and the numbers follow from those.
 */
#include "platform/grid/datastore.h"
#include "tests/platform/print.h"

#include <gtest/gtest-spi.h>

namespace
{
// The hidden key has no title and so gets no heading; ckmc gets the text ckmc_t.
const QString warehouses = R"x(
// the warehouses
grid(processing=1)
table(updatetable=p_stock select="select ckcode, ckmc from p_stock order by ckcode")
column(name=ckcode coltype=long key=yes visible=0)
column(name=ckmc coltype=char(50) title="仓库名称" width=600)
)x";

// Needs the delimiter x, as the quote after sum(compute_1) would end a plain raw string. The
// columns stand in the order of the SELECT, and #1 to #8 count them.
const QString saleslines = R"x(
grid(processing=1)
table(updatetable=p_spxsdetail arguments="fplsh string"
  select="select d.fplsh, d.detailid, d.spcode, p.spdm, p.spmc, d.ckcode, d.sltotal, d.price
          from p_spxsdetail d left join p_spxxb p on p.spcode = d.spcode
          where d.fplsh = :fplsh order by d.detailid")
column(name=p_spxsdetail_fplsh coltype=char(20) key=yes visible=0)
column(name=p_spxsdetail_detailid coltype=long key=yes title="行号" protect=1)
column(name=p_spxsdetail_spcode coltype=long visible=0)
column(name=p_spxxb_spdm coltype=char(20) dbname=p_spxxb.spdm title="商品编号" tabsequence=40
  dddw.name=d_spxx_hide dddw.datacolumn=spdm dddw.displaycolumn=spdm dddw.allowedit=yes)
column(name=p_spxxb_spmc coltype=char(100) dbname=p_spxxb.spmc title="品名" width=700)
column(name=p_spxsdetail_ckcode coltype=long title="仓库"
  dddw.name=ddw_ck dddw.datacolumn=ckcode dddw.displaycolumn=ckmc)
column(name=p_spxsdetail_sltotal coltype=decimal(4) title="数量")
column(name=p_spxsdetail_price coltype=decimal(4) title="单价")
compute(name=compute_1 expression="p_spxsdetail_price * p_spxsdetail_sltotal" title="金额" format="0.00")
compute(name=compute_2 band=summary under=compute_1 expression="sum(compute_1)")
)x";

// With processing=0 this is a form, where labels stand beside their fields. line=2 puts remark on
// a second line, and stat and the button follow it there.
const QString payment = R"x(
grid(processing=0)
table(updatetable=p_payment arguments="fplsh string"
  select="select fplsh, khcode, djtime, remark, stat from p_payment where fplsh = :fplsh")
column(name=fplsh coltype=char(20) key=yes title="单号：" protect=1)
column(name=khcode coltype=long title="客户：" width=900
  dddw.name=ddw_kh dddw.datacolumn=khcode dddw.displaycolumn=khmc dddw.allowedit=yes)
column(name=djtime coltype=datetime title="日期：" format="yyyy年mm月dd日")
column(name=remark coltype=char(100) title="备注：" line=2 width=1800)
column(name=stat coltype=long initial=0 title="状态：" values="未完成~t0/已完成~t100" protect=1)
button(name=b_pay text="付款")
)x";

class Definitions : public testing::Test
{
protected:
    DataStore grid;

    // A failure is reported with its text but does not stop the test, which goes on with the
    // definition it had.
    void create(const QString &text)
    {
        QString error;
        EXPECT_EQ(grid.create(text, error), 1) << error.toStdString();
    }
    // What describe() returns for each of these paths; blanks separate paths and results.
    QString ask(const QString &paths) const
    {
        // Paths are split at blanks, so an evaluate() whose expression contains one has to go to
        // describe() directly.
        QStringList answers;
        for (const QString &path : paths.split(' '))
            answers += grid.describe(path);
        return answers.join(' ');
    }
    QString askeach(const QString &objects, const QString &properties) const
    {
        QStringList lines;
        for (const QString &object : objects.split(' ')) {
            QStringList answers{object};
            for (const QString &property : properties.split(' '))
                answers += grid.describe(object + '.' + property);
            lines += answers.join(' ');
        }
        return lines.join('\n');
    }
};
}

// Visible columns start at 5 with gaps of 5: detailid takes 5 to 355, so the next one starts at
// 360. A missing width follows from the type, 720 for char(20) and 350 for numbers. Hidden columns
// have gaps of 100: compute_1 ends at 2855 + 350 = 3205, so fplsh is at 3305, ends at 4025 and
// puts spcode at 4125.
TEST_F(Definitions, FillInWhatAGridLeavesOut)
{
    create(saleslines);
    // Hidden columns are to the right of the last visible one. Columns of joined tables are not saved.
    EXPECT_EQ(askeach("#1 #2 #3 #4 #7 compute_1 compute_1_t compute_2", "x width alignment"),
              "#1 3305 720 0\n#2 5 350 1\n#3 4125 350 1\n#4 360 720 0\n#7 2145 350 1\n"
              "compute_1 2855 350 1\ncompute_1_t 2855 350 2\ncompute_2 2855 350 1");
    // Without a dbname, the name of the table is split off the front of the column's name. The tab
    // order is ten times the column number, 80 for the eighth, but 0 for columns that are hidden,
    // protected or not saved. A number in the text, such as 40, wins over both.
    EXPECT_EQ(askeach("#1 #2 #4 #5 #8", "dbname update tabsequence edit.style"),
              "#1 p_spxsdetail.fplsh yes 0 edit\n#2 p_spxsdetail.detailid yes 0 edit\n"
              "#4 p_spxxb.spdm no 40 dddw\n#5 p_spxxb.spmc no 0 edit\n#8 p_spxsdetail.price yes 80 edit");
    // An object is 60 high with 8 above and below it, which makes 76.
    EXPECT_EQ(ask("grid.detail.height grid.summary.height compute_1.band compute_1_t.band compute_1.coltype"),
              "76 76 detail header number");
    // It states no format of its own and takes that of the object it stands under.
    EXPECT_EQ(ask("compute_2.format"), "0.00");
}

// A label is 185 wide with a gap of 5, and 40 separate a field from the next label: 32 + 185 + 5 =
// 222, then 222 + 720 + 40 = 982. The second line is at 8 + 72 + 16 = 96, and 96 + 72 gives the
// detail height of 168. Fields that can be edited have border 5, the protected one has 0.
TEST_F(Definitions, FillInWhatAFormLeavesOut)
{
    create(payment);
    EXPECT_EQ(askeach("fplsh_t fplsh khcode_t khcode djtime remark_t remark b_pay", "x y width height border"),
              "fplsh_t 32 8 185 72 0\nfplsh 222 8 720 72 0\nkhcode_t 982 8 185 72 0\nkhcode 1172 8 900 72 5\n"
              "djtime 2302 8 420 72 5\nremark_t 32 96 185 72 0\nremark 222 96 1800 72 5\nb_pay 2642 96 130 72 0");
    EXPECT_EQ(ask("grid.detail.height grid.header.height stat.edit.style stat_t.band"), "168 0 ddlb detail");
}

TEST_F(Definitions, ReportTheLineAndReasonOfAMistake)
{
    const struct {
        QString text, error;
    } cases[] = {
        {"", "line 1: no grid( clause"},
        {"grid(processing=2)", "line 1: processing cannot be 2"},
        {"grid()\ntable(\n select='x)", "line 3: the value of select is never closed"},
        {"grid()\n// the first\ncolumn(name=a", "line 3: column( is never closed"},
        {"grid()\ncolumn(name=a\n colour=1)", "line 3: column has no colour"},
        {"grid()\ncolumn(name=a\n coltype=money)", "line 3: a.coltype cannot be money"},
        {"grid()\ncolumn(name=a)\ntext(name=A)", "line 3: A exists already"},
        {"grid()\ncolumn(coltype=long)", "line 2: \"\" is not a name"},
        {"grid()\ncolumn(name=a)\ncompute(name=b under=c)", "line 3: no column c"},
        {"grid()\ngroup(level=1\n by=('c'))", "line 2: no column c"},
        {"grid()\ncolunm(name=a)", "line 2: unknown clause colunm"},
        {"grid()\ntext(band=top)", "line 2: no band top"},
        {"grid()\ngroup()", "line 2: a group needs a level above 0 and a column"},
        {"grid()\nline(title=a)", "line 2: line has no title"},
    };
    create(warehouses);
    for (const auto &c : cases) {
        QString error;
        EXPECT_EQ(grid.create(c.text, error), -1);
        EXPECT_EQ(error, c.error);
    }
    EXPECT_EQ(grid.describe("#2.name"), "ckmc"); // the grid is as before
}

// Every form in which windows and the print engine change a grid.
TEST_F(Definitions, TakeModificationsInAllTheirForms)
{
    // Numbers count the columns alone, so #3 is sjsl and #5 is khcode. The group supplies the band
    // header.1.
    create(R"x(grid(processing=0) table(updatetable=t) group(level=1 by=('a'))
        column(name=a) column(name=ckmc) column(name=sjsl coltype=decimal(4)) column(name=dj coltype=decimal(4))
        column(name=khcode coltype=long) column(name=kxxm) column(name=sel title="品名") column(name=f_left)
        column(name=p_spxs_fktj visible=0) text(name=p_spxs_fktj_t visible=0) line(name=a_LLine band=header))x");
    // The cases share one grid and build on each other. A value may hold a default, a tab and an
    // expression; quotes around the default are dropped, so '#' reads back as #. Inside quotes ~'
    // is a quote and ~~ a tilde, which turns ~'~~~'~' into '~''. The answer is ! for an object or
    // property that does not exist and ? for a property without a value.
    const struct {
        QString statements, asked, answers;
        QString error = "";
    } cases[] = {
        {" p_spxs_fktj.visible = 1  p_spxs_fktj_t.visible = 1 ", "p_spxs_fktj.visible p_spxs_fktj_t.visible", "1 1"},
        {"sel_t.text = '赠品数' sel.protect = 1\r\na.protect=yes", "sel_t.text sel.protect a.protect", "赠品数 1 1"},
        {"sel.protect = '1\tif (inited = 1,1,0)' ", "sel.protect", "1\tif (inited = 1,1,0)"},
        {" ckmc.Color='0\tif(  (ckmc <> ckmc.Original and not(isnull(ckmc) or isnull(ckmc.Original)) )  or "
         "(isRowNew()) ,16711680,0)' ",
         "ckmc.color",
         "0\tif(  (ckmc <> ckmc.Original and not(isnull(ckmc) or isnull(ckmc.Original)) )  or "
         "(isRowNew()) ,16711680,0)"},
        {" #3.Background.Color='0\tif(mod( getrow(), 2 ) = 1,16777215,rgb(237,237,220)) '  #3.Background.Mode = 0 ",
         "sjsl.background.color #3.background.mode", "0\tif(mod( getrow(), 2 ) = 1,16777215,rgb(237,237,220)) 0"},
        {"dj.format=\"'#'\tif(abs(round(dj,0 ) - dj) < 0.000001,'#########0','#########0.####' )\" ", "dj.format",
         "#\tif(abs(round(dj,0 ) - dj) < 0.000001,'#########0','#########0.####' )"},
        {"sjsl.Edit.Format = '~'#~'\tif(int(sjsl) = sjsl,~'0~',~'0.0###~')' ", "sjsl.edit.format",
         "#\tif(int(sjsl) = sjsl,'0','0.0###')"},
        {"#5.DDDW.Name = ddw_kh_withnull #5.dddw.datacolumn = khcode #5.dddw.displaycolumn = khmc",
         "khcode.dddw.name khcode.dddw.datacolumn khcode.dddw.displaycolumn khcode.edit.style",
         "ddw_kh_withnull khcode khmc dddw"},
        {"kxxm.dddw.name='d_dict_normal' kxxm.dddw.allowedit=no kxxm.dddw.Lines=8 kxxm.dddw.PercentWidth=133 ",
         "kxxm.dddw.name kxxm.dddw.percentwidth", "d_dict_normal 133"},
        {"khcode.dddw.showlist = \"no\" #5.dddw.useasborder=yes "
         "kxxm.tag=\"select val,display from T_Dict where DictID='SRXM' order by Val\"",
         "khcode.dddw.useasborder kxxm.tag", "yes select val,display from T_Dict where DictID='SRXM' order by Val"},
        {" f_left.values = \"日期\t日期/单号\t单号\"", "f_left.values f_left.edit.style", "日期\t日期/单号\t单号 ddlb"},
        {"a.x=\"12\" a.y = 12.5 a.color=0 a_LLine.Pen.Width=8 a_LLine.Y2=300",
         "a.x a.y a.color a_LLine.pen.width a_lline.y2", "12 12.5 0 8 300"},
        {"create compute(band=Detail  Visible='0' alignment='0' border='0' x='0' y='0' height='68' width='100' "
         "format='[general]'  name=c_1  expression='if(a = ~'~~~'~',1,0)'  background.mode='1' "
         "background.color='16777215')",
         "c_1.type c_1.band c_1.visible c_1.expression", "compute detail 0 if(a = '~'',1,0)"},
        {" create line(band=header.1 name = a_t_LLine x1=\"5\" y1=\"0\"  x2=\"5\" y2=\"300\" pen.style=\"0\" "
         "pen.width=\"1\tif(getrow() = long(describe('grid.lastrowonpage')) , 8 , 1)\" pen.color=\"0\"  "
         "background.mode=\"2\" background.color=\"16777215\" ) create line(band=header.1 x1=\"7\" y1=\"0\") ",
         "a_t_LLine.y2 a_t_LLine.pen.width", "300 1\tif(getrow() = long(describe('grid.lastrowonpage')) , 8 , 1)"},
        {" destroy sel_t  create compute(band=header.1  Visible='1' name=sel_t font.charset='134'  "
         "expression='~\"品名~\"' ) ",
         "sel_t.type sel_t.expression sel_t.coltype", "compute \"品名\" char(255)"},
        {" grid.header.height=0 grid.header.1.height=336 grid.print.paper.size=9 grid.printer='PDF' ",
         "grid.header.height grid.header.1.height grid.print.paper.size grid.printer", "0 336 9 PDF"},
        // A bad statement changes nothing, and the others are applied.
        {"none_t.text='x' a.x=1 a.x=wide a.y=2", "a.x a.y", "1 2", "line 1: no object none_t"},
        {"a.x\n a.width=2) create text(name=a) b.x==3 create text(name=b\n top=1)destroy a a.x=4", "a.x a.width b.x",
         "4 2 !", "line 1: no = after a.x"},
        {"a.x=5 a.tag='x~", "a.x a.tag", "5 ?", "line 1: the value of a.tag is never closed"},
        {"a.text=1", "a.text", "!", "line 1: a has no text"},
        {"grid.syntax=''", "grid.processing", "0", "line 1: grid has no syntax to change"},
    };
    for (const auto &c : cases) {
        const auto modify = [&] { EXPECT_EQ(grid.modify(c.statements), c.error) << c.statements.toStdString(); };
        if (c.error.isEmpty())
            modify();
        else
            EXPECT_NONFATAL_FAILURE(modify(), c.error.toStdString()); // its warning makes any test fail
        EXPECT_EQ(ask(c.asked), c.answers);
    }
}

TEST_F(Definitions, LoseNothingWhenTheyAreExported)
{
    // Contents that could break the text when it is read back: the opening of a clause, quotes,
    // tildes, tabs and line breaks inside values, and values that are empty.
    const QString changes[] = {
        "",
        "#4.visible=0 #5.width=123.5 grid.header.height=80 grid.readonly=yes",
        "create text(name=over band=detail text='text( ~~ ~\" ~' 列\t' x=400) create line(band=summary x1=700 x2=900)",
        "#4.values='' #5.format='~'#~'\tif(1=1,~'0~',~'~~~'~')' #3.tag=\"a\nb\"",
        "#5.editmask.mask='0.00' #4.checkbox.on=2 #2.initial=7",
        "create text(name=empty text='' width=0) create compute(name=cell under=#2 expression=#2)",
    };
    for (const QString &definition : {saleslines, payment}) {
        create(definition);
        // Slash, tab and tilde have a meaning of their own in the written list of values, so here
        // they have to be escaped.
        grid.setvalues(5, {{"a/b", "1"}, {"c\td~", "~"}});
        // The changes add up, as the definition is not created anew between them.
        for (const QString &change : changes) {
            grid.modify(change);
            const QString text = grid.describe("grid.syntax");
            DataStore copy;
            QString error;
            EXPECT_EQ(copy.create(text, error), 1) << error.toStdString();
            EXPECT_EQ(copy.describe("grid.syntax"), text);
            // Equal texts do not show what was lost before both were written, so the values are
            // compared as well.
            EXPECT_EQ(copy.definition().column(5).values, grid.definition().column(5).values);
        }
    }
}

// As the print engine does it: the text of a grid becomes that of a form with groups.
TEST_F(Definitions, TakeTheGroupThatThePrintEngineInserts)
{
    create(warehouses);
    // Puts text(, column( and compute( inside values. The search for text( below must still find
    // the first clause, or the group would land in the middle of a value.
    grid.modify("#2.tag='select text(1), column(2), compute(3)' grid.select='select text(ckcode) from p_stock'");
    QString text = grid.describe("grid.syntax");
    // Works only because processing and band are written without quotes.
    text.replace("processing=1", "processing=0 ").replace("band=header", "band=header.1");
    // The group is inserted ahead of c_page, by which it groups, so a definition has to accept a
    // name that is declared further on.
    text.insert(text.indexOf("text("),
                " group(level=1 header.height=0 trailer.height=0 by=('c_page' ) newpage=yes header.color='536870912' "
                "trailer.color='536870912' )  compute(band=detail alignment='0' expression='ceiling(getrow()/30)' "
                "border='0' color='0' x='905' y='8' height='76' width='0' visible='0' format='[general]'  name=c_page  "
                "font.face='Arial' font.height='-12' font.weight='400'  font.family='2' font.pitch='2' "
                "font.charset='0' background.mode='2' background.color='99999999') ");
    create(text);
    EXPECT_EQ(ask("ckmc_t.band grid.header.1.height c_page.expression ckcode.x"),
              "header.1 0 ceiling(getrow()/30) 705");
    ASSERT_EQ(grid.definition().groups().size(), 1);
    EXPECT_EQ(grid.definition().groups().first().by, QStringList{"c_page"});
    EXPECT_TRUE(grid.definition().groups().first().newpage);

    const QString grouped = grid.describe("grid.syntax");
    create(grouped);
    EXPECT_EQ(grid.describe("grid.syntax"), grouped);
}

TEST_F(Definitions, KeepColumnsSideBySide)
{
    // total names its column with under, while note belongs to b only by its place: 120 lies
    // between 110 and 310.
    create(R"x(grid() column(name=a width=100) column(name=b width=200 title=b) column(name=c width=300 title=c)
        compute(name=total band=summary under=b expression="1") text(name=note band=summary x=120 width=50))x");
    // At first b is at 5 + 100 + 5 = 110 and c at 110 + 200 + 5 = 315. Setting b.x has no effect,
    // but a new width moves what follows. With b hidden, c ends at 110 + 300 = 410, b goes to 510,
    // and note keeps its distance of 10 at 520. Width 0 works like hiding: c comes first and ends
    // at 305, a goes to 405 and b to 505.
    const struct {
        QString statements, places;
    } cases[] = {
        {"", "a 5 100\nb 110 200\nb_t 110 200\nc 315 300\ntotal 110 200\nnote 120 50"},
        {"b.width=250 b.x=9 c_t.x=9", "a 5 100\nb 110 250\nb_t 110 250\nc 365 300\ntotal 110 250\nnote 120 50"},
        // What belongs to a hidden column moves to the far right with it.
        {"b.visible=0", "a 5 100\nb 510 250\nb_t 510 250\nc 110 300\ntotal 510 250\nnote 520 50"},
        {"a.width=0", "a 405 0\nb 505 250\nb_t 505 250\nc 5 300\ntotal 505 250\nnote 515 50"},
        {"b.visible=1 a.width=100", "a 5 100\nb 110 250\nb_t 110 250\nc 365 300\ntotal 110 250\nnote 120 50"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(grid.modify(c.statements), "");
        EXPECT_EQ(askeach("a b b_t c total note", "x width"), c.places) << c.statements.toStdString();
    }
}

TEST_F(Definitions, EvaluateExpressions)
{
    // own refers to itself, which has to end in an error and not in endless recursion.
    create("grid() column(name=a coltype=long) column(name=b coltype=any) compute(name=twice expression='a * 2') "
           "compute(name=own expression='own + 1')");
    for (const int value : {3, 4})
        grid.setitem(grid.insertrow(0), "a", value);
    grid.setitem(2, "b", "x");
    // The rows have 3 and 4 in a, so sum(twice) is 6 + 8 = 14, and row 0 will do for it. A row
    // outside the grid gives an empty text for a; a broken expression, a missing row number or a
    // circle gives !.
    const struct {
        QString path, answer;
    } cases[] = {
        {" Evaluate('a + 1',2) ", "5"}, {"evaluate(\"sum(twice)\",0)", "14"},
        {"evaluate('a',0)", ""},        {"evaluate('a',3)", ""},
        {"evaluate('a +',1)", "!"},     {"evaluate('a')", "!"},
        {"evaluate('own',1)", "!"},     {"evaluate('if(a = 3,~'~~~'~',~'~')',1)", "'"},
        {"b.coltype", "char(255)"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(grid.describe(c.path), c.answer) << c.path.toStdString();
}

// Expressions that were compiled before an object changed must not be used any more.
TEST_F(Definitions, EvaluatePropertiesForEachRow)
{
    // With 3 and 4 in a, twice is 6 and 8. Only the second is above 6, hence "01".
    create("grid() column(name=a coltype=long protect='0\tif(twice > 6,1,0)') compute(name=twice expression='a * 2')");
    for (const int value : {3, 4})
        grid.setitem(grid.insertrow(0), "a", value);
    const auto isprotected = [this] {
        const GridObject &a = grid.definition().column(1);
        return totext(grid.property(a, Prop::Protect, 1)) + totext(grid.property(a, Prop::Protect, 2));
    };
    EXPECT_EQ(isprotected(), "01");
    // Now twice is 9 and 12, both above 6. protect itself was not touched, but its result depends
    // on the changed object.
    grid.modify("twice.expression='a * 3'");
    EXPECT_EQ(isprotected(), "11");
    grid.modify("destroy twice");
    EXPECT_EQ(isprotected(), "00"); // what cannot be computed leaves the default
    // The old expression of protect must find the new object by its name; 7 - a * 0 is 7 in both
    // rows.
    grid.modify("create compute(name=twice expression='7 - a * 0')");
    EXPECT_EQ(isprotected(), "11");
    grid.modify("a.protect=0");
    EXPECT_EQ(isprotected(), "00");
}

TEST_F(Definitions, AreFoundByName)
{
    registerdefinition("d_test", warehouses);
    // Names are found regardless of case, but dataobject() returns the name as it was given.
    EXPECT_EQ(grid.setdataobject("D_Test"), 1);
    grid.modify("ckmc.width=100");
    // An unknown name must leave the grid as it is, with its changed width and its former name.
    EXPECT_EQ(grid.setdataobject("d_none"), -1);
    EXPECT_EQ(ask("ckmc.width") + grid.dataobject(), "100D_Test");
    EXPECT_EQ(grid.setdataobject("d_test"), 1); // as written, whatever was changed before
    EXPECT_EQ(ask("ckmc.width"), "600");
    grid.setdataobject("");
    EXPECT_EQ(ask("grid.column.count"), "0");
}

// Fixes the text to the letter, as it is also edited as a plain string. processing, band and name
// go without quotes, the other values have them. The title of ckmc has become the text ckmc_t, and
// values that were filled in, such as the tab order 20, are written out.
TEST_F(Definitions, AreWrittenAsThePrintEngineExpectsThem)
{
    create(warehouses);
    EXPECT_EQ(
        grid.describe("grid.syntax"),
        uR"x(grid(processing=1 color="16777215" readonly="no" printer="" zoom="100" print.newrow="no" print.paper.size="0" print.orientation="0" print.margin.top="151" print.margin.bottom="151" print.margin.left="173" print.margin.right="173" )
header(height="76" )
detail(height="76" )
summary(height="0" )
footer(height="0" )
table(select="select ckcode, ckmc from p_stock order by ckcode" arguments="" updatetable="p_stock" updatewhere="0" updatekeyinplace="yes" )
text(band=header name=ckmc_t visible="1" x="5" y="8" width="600" height="60" color="33554432" background.color="536870912" background.mode="1" alignment="2" border="0" font.face="宋体" font.height="-9" font.weight="400" font.italic="0" font.underline="0" font.charset="134" font.family="0" font.pitch="2" text="仓库名称" )
column(band=detail name=ckcode visible="0" x="705" y="8" width="350" height="60" color="33554432" background.color="536870912" background.mode="1" alignment="1" border="0" font.face="宋体" font.height="-9" font.weight="400" font.italic="0" font.underline="0" font.charset="134" font.family="0" font.pitch="2" coltype="long" format="[general]" dbname="p_stock.ckcode" key="yes" update="yes" protect="0" tabsequence="0" edit.style="edit" )
column(band=detail name=ckmc visible="1" x="5" y="8" width="600" height="60" color="33554432" background.color="536870912" background.mode="1" alignment="0" border="0" font.face="宋体" font.height="-9" font.weight="400" font.italic="0" font.underline="0" font.charset="134" font.family="0" font.pitch="2" coltype="char(50)" format="[general]" dbname="p_stock.ckmc" key="no" update="yes" protect="0" tabsequence="20" edit.style="edit" )
)x");
}
