/*
 * Checks how a grid is turned into printed pages, with its titles, footnotes, groups, hidden
 * columns, paper and stored settings. The fixture registers a small list of goods, opens a window
 * with a grid and a print manager, fills the grid and hands it to the manager. Tests then change
 * the grid or the manager's fields and compare the text of the pages, which printed() produces
 * anew at each call. The last tests look at a manager without a grid and at the engine used
 * without the manager.
 */
#include "platform/system/profile.h"
#include "platform/ui/lifecycle.h"
#include "platform/value/convert.h"
#include "tests/company.h"
#include "tests/printed.h"
#include "uibase/print/uo_printer.h"

#include <QRegularExpression>

namespace
{
struct w_goods : Window {
    w_goods()
    {
        dw.setdataobject("d_goods");
        dw.i_b_twocolor_gridrow = true;
    }
    u_dw dw{this, {.name = "dw"}};
    u_dw_print_manager manager{this};
};

// A list of goods: 茶 and 纸 in the first warehouse, 笔 in the second.
class Print : public CompanyTest
{
protected:
    Print()
    {
        // The drop-down list behind the place column: the grid stores the code and shows the name.
        // The tel column is shown nowhere in the grid, but titles can reach it by the keyword
        // [仓库*电话].
        registerdefinition("ddw_places", R"(grid(processing=1)
            table(select="select 1, '一库', '101' union all select 2, '二库', '102'")
            column(name=code coltype=long) column(name=name title="名称") column(name=tel title="电 话"))");
        registerdefinition("d_goods", definition);
        registerclass<w_goods>("w_goods");
        open();
    }
    ~Print() override { Lifecycle::deleteall(); }

    // Opens a further window and points dw and manager at it. Tests call it again after they
    // change a definition or a stored setting, since the window from the constructor has already
    // loaded the old ones.
    void open()
    {
        auto *window = static_cast<w_goods *>(opensheet("w_goods", Another));
        dw = &window->dw;
        manager = &window->manager;
        dw->settransobject(sqlca);
        ASSERT_EQ(dw->retrieve(), 3);
        manager->of_setinputdw(dw);
    }
    QString pages() { return printed(*manager).join("\n--\n"); }
    // A main title is the first line of the first page, so that line is all that is kept.
    QString maintitle(const QString &text)
    {
        manager->maintitle = text;
        return pages().section('\n', 0, 0);
    }

    // The worth of the rows is 2 × 5 = 10, 3 × 1 = 3 and 4 × 2 = 8, 21 in all, a sum that many
    // tests expect. The titles contain quotes, a blank and a colon on purpose, because syntax and
    // keywords are made from them. The remark is null in each row.
    const QString definition = R"d(grid(processing=1)
        table(select="select '茶', 1, null, 2, 5 union all select '纸', 1, null, 3, 1 union all select '笔', 2, null, 4, 2")
        column(name=goods title="品'名~"")
        column(name=place coltype=long title="仓 库：" dddw.name=ddw_places dddw.datacolumn=code dddw.displaycolumn=name)
        column(name=remark title="备注")
        column(name=pieces coltype=decimal(2) title="数量" editmask.mask="0.0")
        column(name=cost coltype=decimal(2) title="成本" width=300)
        compute(name=worth title="金额" expression="pieces * cost")
        text(band=summary under=goods text="合计：")
        compute(name=costs band=summary under=cost expression="sum(cost)")
        compute(name=total band=summary under=worth expression="sum(worth)"))d";
    u_dw *dw;
    u_dw_print_manager *manager;
};
}

TEST_F(Print, ShowsWhatTheScreenShowsAndChangesNothing)
{
    dw->setitem(2, "pieces", 10);
    dw->setsort("pieces d");
    dw->sort();
    // Everything that printing might disturb in the user's grid: its syntax, the order and values
    // of its rows, the number of changed rows and the current row. It is compared after the pages
    // were made and after of_print.
    const auto state = [&] {
        return dw->describe("grid.syntax") + rows(*dw, "goods pieces") +
            QString("%1 %2").arg(dw->modifiedcount()).arg(dw->getrow());
    };
    const QString before = state();

    // Unsaved values and the sort order of the screen are printed: 纸 with its new 10 pieces comes
    // first. The totals follow, with 10 + 8 + 10 = 28 for the worth and 1 + 2 + 5 = 8 for the
    // cost.
    EXPECT_EQ(pages(), R"(品'名"|仓 库：|备注|数量|成本|金额
纸|一库|10.0|1|10
笔|二库|4.0|2|8
茶|一库|2.0|5|10
合计：|8|28)");
    const Printout printout(manager->dw_output);
    const Printout::Content page = printout.content(1);
    EXPECT_TRUE(page.fills.isEmpty()) << "banded rows";
    for (const Printout::Text &text : page.texts)
        EXPECT_EQ(text.ink, Qt::black) << "the colour of changed cells";
    // Counts the horizontal rules of one thickness; vertical ones are in the same list and have to
    // be left out.
    const auto across = [&](int thickness) {
        return std::ranges::count_if(page.rules[thickness], [](QLineF line) { return line.dy() == 0; });
    };
    EXPECT_EQ(across(1), 3);
    EXPECT_EQ(across(2), 2) << "above the headings and below the last row";

    EXPECT_EQ(uo_printer::uf_getdefaultprinter(), "PDF");
    const Answers told{1};
    QString reason;
    EXPECT_TRUE(manager->of_print(reason));
    EXPECT_EQ(state(), before);
}

TEST_F(Print, LeavesOutHiddenColumnsWithTheirTotals)
{
    const QString expected = "品'名\"|数量|金额\n茶|2.0|10\n纸|3.0|3\n笔|4.0|8\n合计：|21";
    // A name that is no column is ignored. Of the columns to hide if null, remark goes because it
    // has no value at all, while goods has values and stays.
    manager->i_s_hidecols = "place, unknown";
    manager->i_s_hidecolsifnull = "remark,goods";
    // Three ways in which a column counts as hidden, each applied on top of the one before, so the
    // second has to make the column visible again first. Its total in the summary disappears with
    // it, but worth is still calculated from the cost.
    for (const char *hidden : {"cost.visible=0", "cost.visible=1 cost.width=0", "cost.width=73 cost.fixed=yes"}) {
        dw->modify(hidden);
        EXPECT_EQ(pages(), expected) << hidden;
    }
    dw->modify("place.visible=0 remark.visible=0");
    // With this flag the grid is printed as it is and the title is dropped. The columns are hidden
    // in the grid itself beforehand, so that the same text can be expected.
    manager->i_b_orgprint = true;
    manager->maintitle = "无";
    EXPECT_EQ(pages(), expected) << "as it is";
}

TEST_F(Print, PutsTitlesOnEveryPageAndFootnotesWhereTheyBelong)
{
    manager->i_s_hidecols = "place,remark,pieces,cost";
    dw->modify("goods_t.text=H worth_t.visible=0");
    manager->maintitle = "T";
    // The expression is worked out for each page from the rows on it: 一库 on the first, 二库 on the
    // second.
    manager->righttitle2 = R"("在" + lookupdisplay(place))";
    manager->lefttitle3 = "beyond the count";
    manager->leftfootnote1 = QString(300, 'F');
    manager->centerfootnote1 = "f";
    // Puts each page on one line. The 300 letters of the left footnote are cut off with an
    // ellipsis and followed by the centre one; the replacement shortens them to a single F, and at
    // the same time proves that the long note was cut and both were printed.
    const auto outline = [&] { return pages().replace('\n', ' ').replace(QRegularExpression("F+…F+\\|f"), "F"); };

    // Three rows at two a page make two pages, each with the footnote until i_b_footeronsummary
    // keeps it for the last.
    manager->rowsofpage = 2;
    EXPECT_EQ(outline(), "T 在一库 H 茶|10 纸|3 F -- T 在二库 H 笔|8 合计：|21 F");
    manager->i_b_footeronsummary = true;
    EXPECT_EQ(outline(), "T 在一库 H 茶|10 纸|3 -- T 在二库 H 笔|8 合计：|21 F");
    manager->rowsofpage = 1;
    // Grouping by place takes precedence over the row count: 茶 and 纸 share a page though
    // rowsofpage is 1. Without i_b_autogroup the three rows come on one page.
    manager->i_s_groupby = "place";
    EXPECT_EQ(outline(), "T 在一库 H 茶|10 纸|3 -- T 在二库 H 笔|8 合计：|21 F");
    manager->i_b_autogroup = manager->i_b_footeronsummary = false;
    EXPECT_EQ(outline(), "T 在一库 H 茶|10 纸|3 笔|8 合计：|21 F");
    // With no rows there is still one page, on which the title that depends on a row and the total
    // are empty.
    dw->reset();
    manager->i_b_autogroup = true;
    EXPECT_EQ(outline(), "T H 合计： F");
}

TEST_F(Print, KeepsTheGroupsOfItsGrid)
{
    // The group is appended to the usual definition under the same name, so open() has to follow
    // for a grid that has it. Its header and trailer must still be printed after four columns are
    // hidden.
    registerdefinition("d_goods", definition + R"d( group(level=1 header.height=76 trailer.height=76 by=('place'))
        compute(name=where band=header.1 expression="lookupdisplay(place)") text(band=trailer.1 text="完"))d");
    open();
    manager->i_s_hidecols = "place,remark,pieces,cost";
    EXPECT_EQ(pages().replace('\n', ' '), "品'名\"|金额 一库 茶|10 纸|3 完 二库 笔|8 完 合计：|21");
}

TEST_F(Print, HasAsManyRowsOnAFormAsAskedFor)
{
    // insertrow(0) appends, so 37 new rows after the 3 retrieved make 40, or two forms of 20. The
    // first has 3 + 17 of them, which leaves 20 糖 for the second.
    for (int row = 0; row < 37; row++)
        dw->setitem(dw->insertrow(0), "goods", "糖");
    setpaper(dw->parentwindow(), {241, 140});
    dw->modify("grid.print.paper.size=256");
    manager->maintitle = "送货单";
    manager->rowsofpage = 20; // 160 mm
    const QStringList forms = printed(*manager);
    ASSERT_EQ(forms.size(), 2);
    EXPECT_EQ(forms[1].count("糖"), 20);
}

TEST_F(Print, FitsItsColumnsToTheSheet)
{
    // The millimetres from the left margin to the table's right border, and the size of its letters.
    const auto fit = [&] {
        EXPECT_FALSE(pages().contains("…"));
        const Printout printout(manager->dw_output);
        const double right = std::ranges::max(printout.content(1).rules[2], {}, &QLineF::x2).x2();
        const double scale = printout.layout().scale;
        // Rounds to an even number of millimetres, so that small differences in measuring do not
        // matter: 171.6 / 2 = 85.8 becomes 86, which gives 172.
        return QString("%1 %2").arg(qRound(right * scale / pixelspermm / 2) * 2).arg(scale, 0, 'f', 1);
    };
    EXPECT_EQ(fit(), "190 1.0");
    registryset(dwpapersize, manager->i_s_dw_id, "8");
    EXPECT_EQ(fit(), "230 1.0") << "wider, it would turn the sheet";

    setpaper(dw->parentwindow(), {200, 140});
    // Both columns are far wider than the sheet, but their texts are short. The columns are
    // narrowed to what the texts need before the letters are touched; only when the long name
    // below leaves no space to give up does the scale fall to 0.8.
    dw->modify("grid.print.paper.size=256 goods.width=2000 remark.width=2000");
    dw->setitem(2, "remark", QString(20, u'注'));
    EXPECT_EQ(fit(), "172 1.0") << "empty space is given up first";
    dw->setitem(3, "goods", QString(30, u'笔'));
    EXPECT_EQ(fit(), "172 0.8");
}

TEST_F(Print, TakesAnyTextForATitle)
{
    manager->i_b_use_keyword = true;
    manager->of_setkeyworddw(dw);
    manager->of_decodekeywordfromdw(*dw);
    // Keywords are made from the column titles without their blanks and colons, so "仓 库：" becomes
    // [仓库]. The further column of the drop-down list is added behind an asterisk.
    EXPECT_EQ(manager->i_s_keyworddisplay.join(""), "[品'名\"][仓库][仓库*电话][备注][数量][成本]");
    // Keywords take their values from the current row, here 笔 in 二库. Its remark is full of
    // characters with a meaning in expressions or keywords; they must be printed literally, the
    // [数量] in it must not be replaced in turn, and the tab comes out as a blank.
    dw->scrolltorow(3);
    dw->setitem(3, "remark", "\"~'[数量]\t(");
    const struct {
        // A title that is a valid expression is calculated; other texts are printed as they stand,
        // with the known keywords filled in. An unknown keyword such as [没有] stays, and so do %1
        // and %2.
        QString text, printed;
    } cases[] = {
        {"0571-5550100", "0571-5550100"},
        {R"("共" + string(sum(worth),"0.00"))", "共21.00"},
        {R"("共" + sum(worth))", R"("共" + sum(worth))"}, // adds a number to a text
        {R"("第" + string(c_page,"0") + "页")", "第1页"}, // c_page exists only in the copy
        {R"("仓库："+[仓库]+[仓库*电话])", "仓库：二库102"},
        {"[仓库]，\"[仓库]\" O'Neil", "二库，\"二库\" O'Neil"}, // not an expression
        {R"("在[仓库]")", "在二库"},
        {R"("注："+[备注])", "注：\"~'[数量] ("},
        {"~[备注][没有]", "~\"~'[数量] ([没有]"},
        {R"("a") + ("b")", R"("a") + ("b")"},
        {R"("%1 %2")", "%1 %2"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(maintitle(c.text), c.printed);
}

TEST_F(Print, HasTitlesForEachOfItsGrids)
{
    // The section is named after the window and the data object together, so two grids in one
    // window keep separate titles. In the stored text $% stands for a quotation mark. Both
    // settings are written before open(), which loads them.
    setprofilestring("dwTitle.ini", "w_goodsd_goods", "MainTitle", "$%存货$%");
    setprofilestring("dwTitle.ini", "w_goodsd_goods", "DetailHeight", "10");
    open();
    EXPECT_EQ(manager->maintitle, "\"存货\"");
    EXPECT_EQ(manager->of_getdetailheightunit(), 148);

    auto *places = new u_dw(dw->parentwindow());
    places->setdataobject("ddw_places");
    // The new grid has no section of its own, so title and height must go back to their defaults
    // instead of keeping those of the grid before.
    manager->of_setinputdw(places);
    EXPECT_EQ(manager->maintitle, "");
    EXPECT_EQ(manager->of_getdetailheightunit(), 120);
}

TEST_F(Print, SurvivesDamagedSettings)
{
    const QString id = "w_goodsd_goods";
    writebytes("dwTitle.ini",
               QByteArray("\xff\xfe\0[\n=", 6) +
                   "\n[w_goodsd_goods]\nMainTitle=$%half\nDetailHeight=99999999999\nLeftTitle1");
    for (const QString &key : {dwzoompos, dwpapersize, dworientation})
        registryset(key, id, "abc");
    registryset(dwmargin + '\\' + id, "Left", "99999");
    open();
    EXPECT_EQ(pages().count("一库"), 2);
    // The two answers are joined, so "1009" reads as a zoom of 100 and paper size 9, the values
    // used in place of the unreadable ones.
    EXPECT_EQ(manager->dw_output.describe("grid.zoom") + manager->dw_output.describe("grid.print.paper.size"), "1009");
}

TEST_F(Print, NeedsAGrid)
{
    // Unlike open(), this does not call of_setinputdw, so the manager has nothing to print and
    // must say so through reason.
    auto &window = *static_cast<w_goods *>(opensheet("w_goods", Another));
    QString reason;
    EXPECT_FALSE(window.manager.of_print(reason));
    EXPECT_EQ(reason, "无效的打印对象");
}

TEST_F(Print, EngineServesOtherOwnersToo)
{
    n_dw_print_manager engine;
    u_dw &copy = manager->dw_output;
    engine.of_setinputgridview(dw);
    EXPECT_EQ(engine.of_setoutputgridview(nullptr), -1);
    // Cloning needs both grids. It reports failure as a text and success as an empty one, so the
    // same call is repeated once the output grid is set.
    EXPECT_EQ(engine.of_clonedw(), "打印对象没有初始化!(NOT Assigned)");
    engine.of_setoutputgridview(&copy);
    EXPECT_EQ(engine.of_clonedw(), "");
    EXPECT_EQ(engine.of_getoutputdw(), dw);
    engine.of_getobjects(*dw);
    EXPECT_TRUE(engine.i_s_objects.contains("worth_t"));

    const QString syntax = dw->describe("grid.syntax");
    // Without a group in the syntax of_fixedpagerows returns nothing, so of_dwgroup has to be
    // applied first. With one row to a page the three rows then make three pages.
    EXPECT_EQ(engine.of_fixedpagerows(syntax, 1, true), "");
    QString reason;
    ASSERT_EQ(copy.create(engine.of_fixedpagerows(engine.of_dwgroup(syntax, 2, true), 1, true), reason), 1);
    // create() sets up the copy's layout only; its rows come from the grid by sharing.
    dw->sharedata(copy);
    EXPECT_EQ(copy.pagecount(), 3);
}
