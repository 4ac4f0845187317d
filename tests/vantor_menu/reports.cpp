/*
 * Opens each report window through its menu item and checks what it shows, prints and opens in
 * turn, against a new company's database or the demo one. foreachreport is the common path: it
 * clicks an item, finds the window by name, hands it with its row of reports() to a callback and
 * closes it again. The tests differ in the data they prepare first and in what their callback asks
 * through query. Several end their period at the latest shsj in p_spxs, so that they depend on the
 * data and not on the present day.
 */
#include "vantor_menu/menus.h"

#include "invoicing/invoicing.h"
#include "services/m_window.h"
#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"
#include "tests/printed.h"
#include "tests/querybook/reading.h"

#include <QProcess>

namespace
{
// Every report, opened through its menu item.
class AllReports : public ReportTest
{
protected:
    // Walks the two levels of the menu, groups and their items. Every item must open a window, but
    // only those listed in reports() reach the callback. A failed ASSERT leaves this function at
    // once, so the remaining items are then not tried.
    void foreachreport(const std::function<void(w_report &, const report &)> &read)
    {
        const std::unique_ptr<Menu> menu = makereportmenu();
        size_t count = 0;
        for (const MenuItem *group : menu->item())
            for (MenuItem *item : group->item()) {
                const QString name = qobject_cast<m_window *>(item)->opens().window;
                SCOPED_TRACE(name.toStdString());
                item->clicked();
                idle();
                Window *window = findwindow(name);
                ASSERT_TRUE(window);
                if (const auto row = std::ranges::find(reports(), name, &report::window); row != reports().end()) {
                    read(static_cast<w_report &>(*window), *row);
                    count++;
                }
                closewindow(window);
                idle();
            }
        // Catches a row of reports() that no menu item leads to, which the loop alone would pass
        // over.
        EXPECT_EQ(count, reports().size());
    }

    // The whole grid as one text, so that two retrievals can be compared with ==. Columns are
    // numbered from 1.
    static QString contents(const GridCore &grid)
    {
        QStringList columns;
        for (int column = 1; column <= grid.definition().columncount(); column++)
            columns.append(grid.definition().column(column).name);
        return rows(grid, columns.join(' '));
    }
    QByteArray bytes() const
    {
        // In SQLite's write-ahead mode a committed change can still be in the -wal file alone, so
        // both files count. One that cannot be opened adds nothing.
        QByteArray all;
        for (const QString &name : {file, QString(file + "-wal")})
            if (QFile stored(name); stored.open(QIODevice::ReadOnly))
                all += stored.readAll();
        return all;
    }
};
}

TEST_F(AllReports, AreEmptyInANewCompany)
{
    foreachreport([](w_report &window, const report &row) {
        // d_yhxx has one row even before anything is booked; the other reports must have none.
        EXPECT_EQ(query(window, today(), today()).rowcount(), row.definition() == "d_yhxx" ? 1 : 0);
    });
}

TEST_F(AllReports, OpenFromTheMainMenuToo)
{
    const std::unique_ptr<Menu> menu = makemainmenu();
    for (const MenuItem *group : menu->item())
        if (group->text() == "查询" || group->text() == "统计")
            for (MenuItem *item : group->item())
                item->clicked();
    // Nothing closes the windows here, so they add up. The number has to change when an item that
    // opens a window joins one of these two groups.
    EXPECT_EQ(Lifecycle::windows().size(), 12);
}

TEST_F(AllReports, ShowTheDemoCompanyAndLeaveItAsItIs)
{
    usedemo();
    const QByteArray before = bytes();
    QDate last;
    // A false result means that the read went well.
    EXPECT_FALSE(sqlca.read("select max(date(shsj)) from p_spxs", {}, {&last}));
    foreachreport([last](w_report &window, const report &row) {
        // Kept as text before the other periods are asked for, and compared after them: a
        // retrieval must not depend on what the same window showed earlier.
        const QString month = contents(query(window, last.addMonths(-1), last));
        EXPECT_GT(query(window, last.addYears(-1), last).rowcount(), 0);
        const int backwards = query(window, last, last.addMonths(-1)).rowcount();
        // With the end before the beginning a report by period must be empty.
        if (window.ddlb_1 && !row.prepare.run) { // prepared ones still show balances and stock
            EXPECT_EQ(backwards, 0);
        }
        EXPECT_EQ(contents(query(window, last.addMonths(-1), last)), month);
    });
    // Compared outside EXPECT_EQ, which would print both files in full on a failure.
    EXPECT_TRUE(bytes() == before);
}

// The worst day for making the demo company: a holiday, a Sunday, and the only day of "this month" so far.
TEST_F(AllReports, OpenWithRowsInADemoCompanyMadeOnNewYearsDay)
{
    const QDate day(2034, 1, 1);
    const QString data = gnv_app.is_apppath() + "/../data/";
    // The file is handed to another process, which fills it for the given day. The connection is
    // closed before that and opened again once execute has returned with exit code 0.
    sqlca.disconnect();
    ASSERT_EQ(QProcess::execute(data + "makeyear", {data + "founded.vtd", file, day.toString(Qt::ISODate)}), 0);
    ASSERT_EQ(sqlca.connect(file), 0);
    // The clock and the work date are set separately, and both before the first window opens.
    setclock(day.startOfDay());
    gnv_logininf.of_setworkdate(day);
    foreachreport([day](w_report &window, const report &) { EXPECT_GT(query(window, day, day).rowcount(), 0); });
    // Three rows of p_cx_kh must have a period that covers the day; between includes both ends.
    EXPECT_EQ(rows("select count(*) from p_cx_kh where ? between date(beginrq) and date(endrq)", {day}), "3");
}

TEST_F(AllReports, IncludeTheFirstAndTheLastDayOfTheirPeriod)
{
    usedemo();
    QDate day; // of the opening stock, which cannot be moved
    EXPECT_FALSE(sqlca.read("select min(date(logtime)) from p_kclog", {}, {&day}));
    // Gives p_paymentother a row in any case, so that the update below has one to date.
    run("insert into p_paymentother (djtype, je, khcode) select 'FK', 9, min(khcode) from p_sprkd");
    // All rows of these tables move to 15:30 of the one day. The time matters: a condition such as
    // shsj <= day, with the day taken as midnight, would lose them.
    for (const char *dates : {"p_spxs set shsj", "p_spxs set payendtime", "p_sprkd set dhrq", "p_payment set djtime",
                              "p_paymentother set djtime", "p_fp set kprq", "p_sppd set pdtime",
                              "p_profitloss set djtime", "p_spdb set dbtime", "p_kclog set logtime"})
        run(QString("update %1 = ?").arg(dates), {QDateTime(day, QTime(15, 30))});
    must(sqlca.commit());

    // Reads three days, from the day before to the day after, and then the day alone. As all rows
    // lie on that day, both texts must be equal; a bound that is left out would make the second
    // one shorter. The first is turned into text before the second read, which fills the same grid
    // again.
    const auto expectall = [day](const std::function<const GridCore &(QDate, QDate)> &read) {
        const QString all = contents(read(day.addDays(-1), day.addDays(1)));
        EXPECT_NE(all, "");
        EXPECT_TRUE(contents(read(day, day)) == all);
    };
    foreachreport([&](w_report &window, const report &) {
        // Windows without ddlb_1 are not tested for their period.
        if (window.ddlb_1)
            expectall([&window](QDate begin, QDate end) -> const GridCore & {
                // The rows are compared after of_toggle(1), and from dw_main. The written return
                // type is needed, since a deduced one would return the grid by value.
                query(window, begin, end).of_toggle(1);
                return window.dw_main;
            });
    });

    // The lists from which documents, and lines to invoice, are chosen.
    registerinvoicing();
    // The kind is both an argument of the list and the beginning of the document numbers in fplsh;
    // the table is where a party with such documents is looked up.
    const struct {
        QString definition, kind, documents;
    } lists[] = {{"d_xsd_sel", "XSD", "p_spxs"},
                 {"d_jhd_sel", "JHD", "p_sprkd"},
                 {"d_kx_sel", "XSK", "p_payment"},
                 {"d_fp_spxs_list", "XSD", "p_spxs"},
                 {"d_fp_spjh_list", "JHD", "p_sprkd"}};
    for (const auto &c : lists) {
        SCOPED_TRACE(c.definition.toStdString());
        // A party that has at least one document of this kind, for instance one like 'XSD%', as an
        // empty list would prove nothing.
        const QString party = rows("select min(khcode) from " + c.documents + " where fplsh like ?", {c.kind + '%'});
        DataStore list;
        list.setdataobject(c.definition);
        list.settransobject(sqlca);
        expectall([&](QDate begin, QDate end) -> const GridCore & {
            // These lists take their dates as text, such as 2024年03月05日.
            const QString b = begin.toString("yyyy年MM月dd日"), e = end.toString("yyyy年MM月dd日");
            // The definitions ending in "sel" want the kind first and the party after the dates;
            // the others want the party first and two more arguments at the end.
            list.retrieve(c.definition.endsWith("sel") ? Arguments{c.kind, b, e, 0, party.toInt(), 0}
                                                       : Arguments{party.toInt(), c.kind, b, e, QStringList(), ""});
            return list;
        });
    }
}

// A new partner, warehouse or account has no part in what happened before.
TEST_F(AllReports, ListNothingThatBelongsToOthers)
{
    usedemo();
    QDate last;
    EXPECT_FALSE(sqlca.read("select max(date(shsj)) from p_spxs", {}, {&last}));
    // One partner of each khlx, because a window offers either the one sort or the other; the
    // callback picks 99998 where the list is a ddw_gys one.
    run("insert into p_khxxb (khcode, khdm, khmc, khlx) values (99998, 'ZZ', '新', '01'), (99999, 'ZZ', '新', '02')");
    run("insert into p_stock (ckcode, ckmc) values (99999, '新')");
    run("insert into t_dict (dictid, val, display) values ('SFKFS', '99', '新')");
    must(sqlca.commit());
    foreachreport([last](w_report &window, const report &row) {
        // Asks again with whatever the window's criteria hold at that moment.
        const auto count = [&] { return query(window, last.addYears(-1), last).rowcount(); };
        if (window.ddlb_kh) {
            window.ddlb_kh->setitem(1, 1, QString(row.panel[0].list).startsWith("ddw_gys") ? 99998 : 99999);
            EXPECT_LE(count(), 1) << "a partner"; // only the partner's own row
            // Cleared again, so that the product below is tried without the partner.
            window.ddlb_kh->setitem(1, 1, Value());
        }
        if (window.sle_b_spdm) {
            // The same code at both ends makes a range that no goods of the demo company should
            // fall into.
            window.sle_b_spdm->settext("zz");
            window.sle_e_spdm->settext("zz");
            EXPECT_EQ(count(), 0) << "a product";
            window.sle_b_spdm->settext("");
            window.sle_e_spdm->settext("");
        }
        for (u_ddlb_sql *list : {window.ddlb_ck, window.ddlb_zh})
            if (list && !row.prepare.run) { // the flow of goods lists all products
                // The last entry is taken to be the one inserted above, which has a high code. The
                // handler is called explicitly after the selection.
                list->selectitem(list->totalitems());
                list->selectionchanged(list->totalitems());
                EXPECT_EQ(count(), 0) << "a warehouse or an account";
            }
    });
}

TEST_F(AllReports, PrintEveryFigureThatTheyShow)
{
    usedemo();
    QDate last;
    EXPECT_FALSE(sqlca.read("select max(date(shsj)) from p_spxs", {}, {&last}));
    foreachreport([last](w_report &window, const report &) {
        const report_rows &grid = query(window, last.addDays(-3), last);
        const QString paper = printed(window.uo_print_manager).join('\n');
        // For each printed numeric object only the text of the last row is looked for, anywhere on
        // the pages.
        for (const auto &object : grid.definition().objects())
            if (isprinted(*object) && object->type != GridObject::Text && object->coltype.isnumeric()) {
                EXPECT_TRUE(paper.contains(grid.displaytext(*object, grid.rowcount()))) << object->name.toStdString();
            }
    });
}

TEST_F(AllReports, OpenTheDocumentOfARow)
{
    usedemo();
    foreachreport([](w_report &window, const report &row) {
        if (!row.drill)
            return;
        report_rows &grid = query(window, QDate(1990, 1, 1), QDate(2100, 1, 1));
        // The first row whose number begins with XSD or JHD, as the windows of these two are known
        // here. find gives 0 when there is none.
        const int line =
            grid.find(QString("left(%1,3) = 'XSD' or left(%1,3) = 'JHD'").arg(row.drill), 1, grid.rowcount());
        ASSERT_GT(line, 0);
        // The search admits two prefixes only, so the first letter is enough to tell which window
        // must open.
        const QString number = grid.getitem(line, row.drill).text();
        grid.doubleclicked(0, 0, line, {});
        Window *document = findwindow(number.startsWith('X') ? "w_kh_wl_xsd" : "w_gys_wl_jhd");
        ASSERT_TRUE(document);
        EXPECT_EQ(static_cast<w_frame_twodw_md_3_inf_dj_with_check *>(document)->i_s_no, number);
    });
}

TEST_F(AllReports, PrintWithTheirTitlesAndTotals)
{
    usedemo();
    QDate last;
    EXPECT_FALSE(sqlca.read("select max(date(shsj)) from p_spxs", {}, {&last}));
    foreachreport([last](w_report &window, const report &row) {
        report_rows &grid = query(window, last.addDays(-20), last);
        grid.of_toggle(1);
        const QStringList pages = printed(window.uo_print_manager);
        // The first line is the title, with the company's name before it where the report wants
        // that; the lines of criteria follow from index 1.
        const QStringList top = pages.first().split('\n');
        EXPECT_EQ(top[0], (row.company ? gnv_logininf.of_getconame() : "") + (row.heading ? row.heading : row.title));
        criteria asked;
        asked.begin = last.addDays(-20);
        asked.end = last;
        // Some lines end with names chosen in lists, which `asked` lacks.
        for (size_t line = 0; line < row.lines.size() && row.lines[line]; line++)
            EXPECT_TRUE(top.value(line + 1).startsWith(row.lines[line](asked))) << top.value(line + 1).toStdString();

        // The last line of the last page, cut into cells. Whole cells are compared, so a total of
        // 12 is not found in a cell with 112.
        const QStringList bottom = pages.last().section('\n', -1).split('|');
        // Totals that show nothing are passed over, as an empty text proves nothing.
        for (const auto &total : grid.definition().objects())
            if (const QString text = total->band == "summary" ? grid.displaytext(*total, 1) : ""; !text.isEmpty()) {
                EXPECT_TRUE(bottom.contains(text)) << total->name.toStdString();
            }
    });
}
