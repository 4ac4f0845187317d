// Compares the reports of the demo company with one another.

#include "tests/querybook/reading.h"

#include <QRegularExpression>

namespace
{
// Bounds for a period that is open at one side, as a query takes two dates.
const QDate always(1990, 1, 1), never(2100, 1, 1);

// Opens reports on the demo company and reduces them to sums that can be compared. A test sets
// begin and end first, because shown() and stored() read the period from there. total() keeps the
// reports it has queried, so the period must not change without clearing them.
class Agreement : public ReportTest
{
protected:
    Agreement()
    {
        usedemo();
        // The periods hang on the latest sale, not on today, so they always reach into the demo
        // data.
        EXPECT_FALSE(sqlca.read("select max(date(shsj)) from p_spxs", {}, {&last}));
    }

    // The last year, and a whole month of it.
    using Periods = QList<std::pair<QDate, QDate>>;
    Periods periods() const
    {
        // Three months back the month is surely complete: a last sale on 2004-05-20 gives
        // 2004-02-01 to 2004-02-29. Stepping to the next month and back one day finds its length.
        const QDate month = QDate(last.year(), last.month(), 1).addMonths(-3);
        return {{QDate(last.year(), 1, 1), last}, {month, month.addMonths(1).addDays(-1)}};
    }
    // The rows belong to the opened window, so the reference is good only as long as that is.
    report_rows &shown(const QString &window) const
    {
        w_report &opened = open(window);
        opened.widget()->hide(); // painting all reports would take most of the time
        return query(opened, begin, end);
    }

    // The sum of totals as the reports show them, "w_report_khys.bqys - w_report_khys.bqk", and of figures that
    // stored() reads since no report has them.
    Decimal total(const QString &terms)
    {
        Decimal sum;
        int sign = 1;
        // Terms are split at blanks, so an expression within a term must not contain any. A sign
        // holds for the terms after it until the next sign.
        for (const QString &term : terms.split(' ')) {
            if (term == "+" || term == "-") {
                sign = term == "+" ? 1 : -1;
                continue;
            }
            // Only the first dot separates; the rest may be a whole expression, such as the
            // if(...) of the journals.
            const QString window = term.section('.', 0, 0), column = term.section('.', 1);
            // Many rows of cases name the same reports, so each is queried once for a period.
            if (window.startsWith("w_") && !queried.contains(window))
                queried[window] = &shown(window);
            // Prefers the total that the report itself shows, total_je for je, so that this object
            // is tested too. Only without one are the rows added up here.
            const Decimal value = !window.startsWith("w_") ? stored(term)
                : queried[window]->definition().find("total_" + column)
                ? figure(*queried[window], "total_" + column)
                : figure(*queried[window], "sum(" + column + ')');
            sum += sign * value;
        }
        return sum;
    }

    Decimal stored(const QString &name) const
    {
        // Each select must name its date rq and its amount je, as the query around it filters and
        // adds these.
        static const QHash<QString, QString> selects = {
            {"XOD",
             "select shsj rq, price * shtotal - coalesce(zk, 0) je from v_spxsmd where saletype = 'XOD' and stat = "
             "100"},
            {"JOD",
             "select dhrq rq, spjj * shtotal - coalesce(zk, 0) je from v_spjhmd where rkfplx = 'JOD' and stat = 100"},
            {"SK", "select djtime rq, je from p_paymentother where djtype = 'SK'"},
            {"FK", "select djtime rq, je from p_paymentother where djtype = 'FK'"},
            {"openingcounts",
             "select pdtime rq, pdtotal - coalesce(zctotal, 0) je from p_sppd join p_sppddetail using (fplsh)"
             " where pdtype = '01' and stat = 100"},
        };
        // Serves every name that the table above lacks: invoiced.XSD adds the invoices whose lb is
        // XSD. Lines are rounded one by one before they are added, which can differ from rounding
        // the sum.
        const QString invoiced = "select kprq rq, round(sltotal * dj, 2) je from p_fp join p_fpdetail using (fplsh)"
                                 " where lb = '" +
            name.section('.', 1) + "'";
        Decimal sum;
        EXPECT_FALSE(
            sqlca.read("select sum(je) from (" + selects.value(name, invoiced) + ") where date(rq) between ? and ?",
                       {begin, end}, {&sum}));
        return sum;
    }

    // The sum of an expression for each value of a column, without sums of 0.
    using Sums = QMap<QString, Decimal>;
    static Sums sums(const GridCore &grid, const QString &key, const QString &expression)
    {
        Sums sums;
        for (int row = 1; row <= grid.rowcount(); row++)
            sums[grid.getitem(row, key).text()] += figure(grid, expression, row);
        // One report may list a key with 0 where another leaves it out; without this the maps
        // would differ.
        sums.removeIf([](const Sums::iterator &each) { return *each == 0; });
        return sums;
    }
    // "a - b" with empty cells as 0.
    static QString filled(QString expression)
    {
        // A null in one column would make the whole sum null. Each name is wrapped, "a - b"
        // becoming "if(isnull(a),0,a) - if(isnull(b),0,b)", so the text may hold only column names
        // and operators, no functions.
        return expression.replace(QRegularExpression("([a-z_]+)"), "if(isnull(\\1),0,\\1)");
    }

    QDate last, begin, end;
    // Holds only for the current begin and end; the windows own the rows.
    QHash<QString, report_rows *> queried;
};
}

TEST_F(Agreement, TotalsAreTheSameWhereverTheyShow)
{
    // These reports show sales and returns in separate columns, so the net figure is built as
    // "window.xsje - window.thje".
    const auto trees = [](const QString &sold, const QString &returned) {
        QStringList terms;
        for (const QString window :
             {"w_spxs_daily_report_kh", "w_spxs_daily_report_rq", "w_spxs_daily_report_kh_total"})
            terms.append(QString("%1.%2 - %1.%3").arg(window, sold, returned));
        return terms;
    };
    // Makes one term for each window: je and "zy_xs_total" give "w_zy_xs_total.je".
    const auto column = [](const QString &name, const QString &windows) {
        return windows.split(' ').replaceInStrings(QRegularExpression("(.+)"), "w_\\1." + name);
    };
    const QString withcosts = "report_sp_spxs_ml_detail report_kh_spxs_ml_total";
    const QString withquantities = withcosts +
        " report_kh_spxs_dj_total report_sp_spxs_detail report_ywy_spxs_detail report_ck_spxs_total"
        " report_kh_spxs_total report_kh_spxs_detail report_ck_spxs_detail";
    // The blank in front separates the names when this is appended. A second one would give an
    // empty name, which is no window.
    const QString withoutproducts = " report_xs_dj_ml_total report_ywy_xs_total zy_xs_total";
    const QString purchases = "report_spjh_total report_spjh_detail report_gysgh_detail";

    // The terms of each row are equal.
    const QStringList cases[] = {
        column("je", withquantities + withoutproducts) + trees("xsje", "thje"),
        column("cb", withcosts + withoutproducts) + trees("xscb", "thcb"),
        column("ml", withcosts + withoutproducts) << "w_zy_xs_total.je - w_zy_xs_total.cb",
        column("sl", withquantities + " report_fp_kptj") + trees("xssl", "thsl")
            << "w_report_xs_payend.v_bqfh"
            << "w_wl_report.xs_xs_sl - w_wl_report.xs_th_sl",
        column("je", purchases + " report_gysgh_total"),
        column("sl", purchases) << "w_wl_report.jh_jh_sl - w_wl_report.jh_th_sl",

        {"w_report_khys.bqys", "w_zy_xs_total.je + XOD"},
        {"w_report_gysyf.bqyf", "w_report_gysgh_total.je + JOD"},
        {"w_report_khys.bqk", "w_report_kh_payment_detail.bck"},
        {"w_report_khys.bqzk", "w_report_kh_payment_detail.bczk"},
        {"w_zh_detail.sr - w_zh_detail.zc", "w_report_khys.bqk - w_report_gysyf.bqk + SK - FK"},
        // What the journals list besides documents counts as paid at once.
        {"w_kh_sp_detail.if(left(v_spxsmd_fplsh,1)=\"X\",if(ink=169721,-je,je),0)", "w_report_khys.bqys"},
        {"w_gys_sp_detail.if(left(v_spjhmd_fplsh,1)=\"J\",if(ink=169721,-je,je),0)", "w_report_gysyf.bqyf"},

        {"w_wl_report.brsl", "w_wl_report.bcsl"},
        {"w_zp_total.sl", "w_wl_report.xs_zp_sl"},
        {"w_sy_query.pdsl + w_sy_query.sysl + openingcounts", "w_wl_report.bysl - w_wl_report.bssl"},

        {"w_report_fp_total_xsd.je", "invoiced.XSD"},
        {"w_report_fp_total_xth.je", "invoiced.XTH"},
        {"w_report_fp_total_jhd.je", "invoiced.JHD"},
        {"w_report_fp_total_jth.je", "invoiced.JTH"},
    };
    for (const auto &period : periods()) {
        std::tie(begin, end) = period;
        queried.clear();
        for (const QStringList &terms : cases) {
            const Decimal first = total(terms.first());
            // Two reports that are both empty agree as well, so the year must have figures. A
            // single month may lack some.
            if (period == periods().first()) {
                EXPECT_NE(first, 0) << terms.first().toStdString() << ": the demo company has nothing to compare";
            }
            for (const QString &term : terms.mid(1))
                EXPECT_EQ(total(term), first)
                    << term.toStdString() << " from " << begin.toString(Qt::ISODate).toStdString();
        }
    }
}

TEST_F(Agreement, RowsUnderARowAddUpToIt)
{
    for (const report &each : reports()) {
        if (!each.below.query)
            continue;
        for (const auto &period : periods()) {
            std::tie(begin, end) = period;
            report_rows &grid = shown(each.window);
            ASSERT_GT(grid.rowcount(), 3);
            // Goes upwards because opening a row inserts others beneath it: if row 1 opened first
            // and had four, row 2 would have moved to 6.
            for (int row = 3; row > 0; row--) {
                const int before = grid.rowcount();
                grid.of_toggle(row);
                for (const QString column : {"xssl", "xsje", "xscb", "thsl", "thje", "thcb"}) {
                    Decimal sum;
                    // The rows that toggling added stand directly under the opened one, and their
                    // number is the growth of the grid.
                    for (int below = 1; below <= grid.rowcount() - before; below++)
                        sum += figure(grid, column, row + below);
                    EXPECT_EQ(sum, figure(grid, column, row)) << each.window << ' ' << column.toStdString();
                }
            }
        }
    }
}

TEST_F(Agreement, BalancesCarryOverAndEqualWhatIsUnpaid)
{
    const struct {
        QString ledger, unpaid, journal;
    } sides[] = {{"w_report_khys", "w_xsk_ws_query", "w_kh_sp_detail"},
                 {"w_report_gysyf", "w_jhk_ws_query", "w_gys_sp_detail"}};
    for (const auto &side : sides) {
        for (const auto &period : periods()) {
            std::tie(begin, end) = period;
            const Sums closing = sums(shown(side.ledger), "khdm", "qmje");
            EXPECT_FALSE(closing.isEmpty());
            // The next period starts on the day after, 2004-03-01 after 2004-02-29, and must open
            // with the balances that this one closed with. begin is taken from end before end is
            // overwritten.
            begin = end.addDays(1);
            end = never;
            EXPECT_EQ(sums(shown(side.ledger), "khdm", "qcje"), closing);
            EXPECT_EQ(figure(shown(side.ledger), "total_qmje"), figure(shown(side.unpaid), "total_yk"));
        }
        // end is still never from the loop, so the journal covers all documents, and what they
        // leave open must be the unpaid total.
        begin = always;
        EXPECT_EQ(figure(shown(side.journal), "total_je - total_kx - total_zk"),
                  figure(shown(side.unpaid), "total_yk"));
    }
}

TEST_F(Agreement, GoodsFlowLeadsFromOpeningToClosingStock)
{
    w_report &summary = open("w_wl_report"), &detail = open("w_wl_detail_report");
    auto &stock = open<w_kc_query>("w_kc_query");
    int entry = 0; // place in the lists of warehouses; the detail report's lacks <所有>
    for (int item = stock.tv_main.finditem(RootItem, 0); item > 0; item = stock.tv_main.finditem(NextItem, item)) {
        SCOPED_TRACE(stock.tv_main.of_getlabel(item).toStdString());
        // The first item of the tree stands for all warehouses and is entry 1 in the summary's
        // list. The detail report has no such entry, so its place is one less, and it is skipped
        // while entry is 0.
        summary.ddlb_ck->selectionchanged(entry + 1);
        detail.ddlb_ck->selectionchanged(entry);
        for (const auto &[first, final] : periods() + Periods{{always, last}}) { // the last includes the opening stock
            const GridCore &flow = query(summary, first, final);
            // What came in less what went out; added to the opening stock it must give the closing
            // stock of each product.
            const QString moved = filled("jh_jh_sl + jh_zp_sl + xs_th_sl + bysl + brsl"
                                         " - xs_xs_sl - xs_zp_sl - jh_th_sl - bssl - bcsl");
            EXPECT_EQ(sums(flow, "spdm", filled("qcslsum + ") + moved), sums(flow, "spdm", "bqslsum"));
            if (entry == 0)
                continue;
            const GridCore &lines = query(detail, first, final);
            // The detail report marks its lines with orderflag: 1 for the opening stock, 2 for
            // movements and 3 for the closing stock.
            EXPECT_EQ(sums(lines, "spdm", "if(orderflag = 1,shtotal,0)"), sums(flow, "spdm", "qcslsum"));
            EXPECT_EQ(sums(lines, "spdm", "if(orderflag = 2,shtotal,0)"), sums(flow, "spdm", moved));
            EXPECT_EQ(sums(lines, "spdm", "if(orderflag = 3,shtotal,0)"), sums(flow, "spdm", "bqslsum"));
        }
        // Selecting the item fills dw_detail with the stock of that warehouse, so it must come
        // before the sums are read.
        stock.tv_main.selectitem(item);
        const Sums now = sums(stock.dw_detail, "p_spxxb_spdm", "if(useit = 1,slsum,0)");
        EXPECT_FALSE(now.isEmpty());
        // A period without end closes with everything booked, which must be the stock kept now.
        EXPECT_EQ(sums(query(summary, last, never), "spdm", "bqslsum"), now);
        entry++;
    }
    // Makes sure that the loop met at least two warehouses besides the entry for all.
    EXPECT_GT(entry, 2);
}
