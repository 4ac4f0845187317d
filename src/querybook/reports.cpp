// The report windows, one row each, and what their rows are made of.

#include "querybook/report.h"

#include "vantor/n_cst_spec.h"

#include "platform/value/format.h"
#include "platform/value/naturalorder.h"

// Year first, then month and day, in the pattern that dateformat() uses in sales(). The between
// there compares texts, and 2024年03月05日 sorts before 2024年11月02日 only because month and day have
// two digits. With another pattern here it would pick the wrong rows.
static QString day(QDate date) { return string(date, "yyyy年mm月dd日").text(); }

// The dates go out as texts. The argument a is not among these, as it depends on which controls
// the panel has; w_report::arguments() works it out. What the panel has no control for keeps its
// default, which is null for k, w, z and n.
QHash<QString, Value> criteria::arguments() const
{
    // The SQL compares naturalorder(spdm) with these two, so both ends of the range must go
    // through naturalorder() as well.
    return {{"b", day(begin)},       {"e", day(end)}, {"f", naturalorder(from)},
            {"t", naturalorder(to)}, {"k", party},    {"w", warehouse},
            {"z", account},          {"n", number}};
}

// Equal means that a query would get the same eight values, so the names, partycode and
// allproducts take no part. w_report uses this to tell whether its rows still answer what the
// panel shows.
bool criteria::operator==(const criteria &other) const
{
    const auto mine = arguments(), others = other.arguments();
    // The operator == would not do here: it is false for two nulls, so with all partners chosen no
    // criteria would equal even themselves, and the notice to press the button would never go
    // away. Both hashes have the same keys, so each lookup finds an entry.
    return std::ranges::all_of(mine.keys(), [&](const QString &name) { return identical(mine[name], others[name]); });
}

namespace
{
// --- panels -----------------------------------------------------------------------------

constexpr auto allwarehouses = "select ckcode, ckmc from p_stock union select null, '<所有>' from dummy";

// Controls that several rows share. A row that needs another label or list writes its own term and
// may borrow .label or .list from one of these.
constexpr term codes{term::codes, "商品编号从："};
constexpr term period{term::period, "时间范围："};
constexpr term flowperiod{term::period, "统计时间范围："};
constexpr term days{term::shortperiod, "时间范围："};
constexpr term customer{term::party, "选择客户：", "ddw_kh_withnull"};
constexpr term supplier{term::party, "选择客户：", "ddw_gys_withnull"};
// The null row that the union adds stands for all warehouses. A report that needs one definite
// warehouse, such as w_wl_detail_report, brings a SELECT without that row.
constexpr term warehouse{term::warehouse, "选择仓库：", allwarehouses};
constexpr term account{term::account, "选择账户：",
                       "select val, display from t_dict where dictid = 'SFKFS' union select null, '<所有>' from dummy"};
constexpr term unreceived{term::legend, "到期未收"};
constexpr term unpaid{term::legend, "到期未付"};

// --- prints -----------------------------------------------------------------------------

constexpr report::print_layout ungrouped{.band = 250, .grouped = false};

QString periodline(const criteria &c) { return "统计时间从 " + day(c.begin) + " 到 " + day(c.end); }
QString shortperiodline(const criteria &c) { return "统计时间：" + day(c.begin) + '-' + day(c.end); }
QString flowperiodline(const criteria &c) { return "统计时间: " + day(c.begin) + " - " + day(c.end); }
// An open range is told by allproducts, not by looking at the texts, as blanks can be a code. If
// w_report::findproduct() has replaced a bar code, the product code it found is printed, as in
// 商品编号从 A1 到 A1.
QString codeline(const criteria &c)
{
    return c.allproducts ? "商品编号 所有商品" : "商品编号从 " + c.from + " 到 " + c.to;
}
QString partyname(const criteria &c) { return c.party.isnull() ? "<所有>" : c.partyname; }
QString customerline(const criteria &c) { return "客户: " + partyname(c); }
QString supplierline(const criteria &c) { return "供应商: " + partyname(c); }
QString accountline(const criteria &c) { return "账户:" + c.accountname; }
QString flowwarehouseline(const criteria &c) { return "仓库:" + c.warehousename; }
QString warehouseline(const criteria &c)
{
    return c.warehouse.isnull() ? "仓库：所有仓库" : "仓库：" + c.warehousename + ' ';
}

// --- preparations -------------------------------------------------------------------------

constexpr auto counting = "正在统计数据，请耐心稍候...";
constexpr auto reading = "正在提取数据,请耐心稍候...";

// The preparations return an error text, or "" for success. Here and in payables() the partner
// goes in as partycode, the khdm of the chosen row; settlements() passes party, its khcode, and
// the dates as texts such as 20240305.
QString receivables(const criteria &c) { return gnv_spec.of_kh_ys(c.begin, c.end, c.partycode); }
QString payables(const criteria &c) { return gnv_spec.of_gys_yf(c.begin, c.end, c.partycode); }
QString settlements(const criteria &c)
{
    return gnv_spec.of_khdjjqtj(c.party, c.begin.toString("yyyyMMdd"), c.end.toString("yyyyMMdd"));
}

// Opening stock, closing stock, movements: the first error ends the run and goes back to
// w_report::pfc_dw_main_retrieve(), which then reads no rows. The last step is a template argument
// and not a parameter, so that each instance is a plain function that fits preparation::run.
template <QString (n_cst_spec::*movements)(QDate, QDate, const Value &)> QString goodsflow(const criteria &c)
{
    // The rows that use this have no wait text of their own, so the first one is shown here. The
    // caller closes it, after an error too.
    gnv_app.of_showwait("正在统计期初库存数据...");
    if (const QString error = gnv_spec.of_makekc(c.begin, c.warehouse); !error.isEmpty())
        return error;
    gnv_app.of_showwait("正在统计期末库存成本数据...");
    // The closing stock is asked for by the day after the period: 1 to 31 March gives 1 March for
    // the opening stock and 1 April here, while the movements below get 31 March itself.
    if (const QString error = gnv_spec.of_makekc1(c.end.addDays(1), c.warehouse); !error.isEmpty())
        return error;
    gnv_app.of_showwait("正在统计单据数据...");
    return (gnv_spec.*movements)(c.begin, c.end, c.warehouse);
}

// --- rows under rows ------------------------------------------------------------------------

// The sales of the period that meet a condition, in groups; each row has the columns, then quantity, amount and cost
// of deliveries and of returns, flag and level.
tree_query sales(const QString &columns, const QString &condition, const QString &groups, const QString &order,
                 const criteria &c, const Arguments &more)
{
    // The markers %1 to %4 take SQL text, the names with a colon take values. The inner select
    // works out xsrq so that columns, condition and grouping can all use it. Deliveries and
    // returns are told apart by saletype: an XTH row with sl = -3 adds 0 to the delivered quantity
    // and 3 to the returned one.
    const QString select = R"(
        select %1,
               sum(case saletype when 'XSD' then sl else 0 end), sum(case saletype when 'XSD' then je else 0 end),
               sum(case saletype when 'XSD' then cb else 0 end), sum(case saletype when 'XTH' then -sl else 0 end),
               sum(case saletype when 'XTH' then -je else 0 end), sum(case saletype when 'XTH' then -cb else 0 end),
               3 as flag, 2 as level
        from (select v.*, dateformat(shsj, 'yyyy年mm月dd日') as xsrq from v_spxs_report v) v
        where xsrq between :b and :e and %2
        group by %3 order by %4)";
    // The values carry no names, so they must stand in the order of the colon names in the
    // statement: the two dates, then those of the condition. A colon name among the columns would
    // come before :b and shift them all. This form of arg() fills all markers in one pass, so a %
    // inside a part is left alone.
    return {select.arg(columns, condition, groups, order), Arguments{day(c.begin), day(c.end)} + more};
}

// Used in the select list and in the group by alike, since a column selected without a sum has to
// be grouped. A column added here also needs a filler in customersofproduct().
const QString product = "spcode, spmc, spgg, spdw, spbz, spbzs";

// These rows go into the same grid as those of daysofproduct(), so the eight columns must agree by
// place: khdm sits where the product code belongs, khcode where spcode does, khmc where spmc does.
// The five fillers stand for spgg, spdw, spbz, spbzs and the date.
tree_query customersofproduct(const Value &spcode, const criteria &c)
{
    return sales("khdm, khcode, khmc, '', '', '', null, ''", "spcode = :key", "khcode, khdm, khmc",
                 "naturalorder(khdm) nulls first, khcode nulls first", c, {spcode});
}

// The date fills two places, the first, where the product code belongs, and the last, for the date
// itself. Sorting by its text gives the order of the days, see day().
tree_query daysofproduct(const Value &spcode, const criteria &c)
{
    return sales("xsrq as spdm, " + product + ", xsrq", "spcode = :key", "xsrq, " + product, "xsrq", c, {spcode});
}

// Keeps to the product codes of the query that gave the row above. If they were left open, :a is 1
// and the range has no effect. For A1 to A9, :a is 0, and the spdm in p_spxxb decides, not the one
// in the sales row. The list of values follows the condition: :key, :a, :f, :t.
tree_query productsofcustomer(const Value &khcode, const criteria &c)
{
    return sales("spdm, " + product,
                 "khcode = :key and (:a = 1 or spcode in (select spcode from p_spxxb"
                 " where naturalorder(spdm) between :f and :t))",
                 "spdm, " + product, "naturalorder(spdm) nulls first, spcode", c,
                 {khcode, int(c.allproducts), naturalorder(c.from), naturalorder(c.to)});
}

// --- families -----------------------------------------------------------------------------

report invoices(const char *window, const char *title, const char *kind)
{
    return {.window = window,
            .title = title,
            .grid = "d_report_fp_total",
            .constant = kind,
            .panel = {period},
            .autoquery = false,
            .wait = counting,
            .banded = false,
            .sortable = false,
            .company = false,
            .lines = {periodline},
            .print = ungrouped};
}

report list(const char *window, const char *title, const char *grid, const char *constant, bool keywords = false)
{
    // With an empty panel there is no button and no title line, and w_report sets the title once,
    // in its constructor. The constant is what tells two lists on the same grid apart, as 02 and
    // 01 do for d_khxx.
    return {.window = window,
            .title = title,
            .grid = grid,
            .constant = constant,
            .company = false,
            .print = {.band = 150, .keywords = keywords}};
}
}

// The table is built at the first call and lives until the program ends, which it must, as
// registerquerybook() keeps references to its rows in the factories. Designated initializers have
// to follow the order of the members of report, so a field cannot simply be added at the end of a
// row. Without .grid the name comes from the window: w_zp_total gives d_zp_total. The order in
// .panel is that on the screen; the order of the arguments comes from the grid's definition. Fill
// .lines from the first, as w_report counts only up to the first gap.
std::span<const report> reports()
{
    // clang-format off
    static const report all[] = {
        // Sales.
        {.window = "w_report_kh_spxs_dj_total", .title = "客户商品销售单据汇总表", .panel = {period},
         .banded = false, .lines = {periodline}, .print = ungrouped},
        {.window = "w_report_sp_spxs_detail", .title = "商品销售明细表", .panel = {period},
         .banded = false, .sortable = false, .drill = "fplsh",
         .heading = "客户商品销售单据统计表", .lines = {periodline}, .print = ungrouped},
        {.window = "w_report_sp_spxs_ml_detail", .title = "商品销售毛利明细表", .panel = {period},
         .banded = false, .sortable = false, .lines = {periodline}, .print = ungrouped},
        {.window = "w_report_xs_dj_ml_total", .title = "商品销售单据毛利统计表", .panel = {period},
         .banded = false, .sortable = false, .lines = {periodline}, .print = ungrouped},
        {.window = "w_report_ywy_spxs_detail", .title = "业务员商品销售明细表", .panel = {period},
         .banded = false, .lines = {periodline}, .print = ungrouped},
        {.window = "w_report_ywy_xs_total", .title = "业务员销售汇总表", .grid = "d_report_ywy_spxs_total",
         .panel = {period}, .banded = false, .sortable = false, .lines = {periodline}, .print = ungrouped},
        {.window = "w_report_ck_spxs_total", .title = "仓库销售汇总表", .panel = {period},
         .banded = false, .lines = {periodline}, .print = ungrouped},
        {.window = "w_report_kh_spxs_total", .title = "客户商品销售汇总表", .panel = {codes, period},
         .lines = {codeline, periodline}},
        {.window = "w_report_kh_spxs_ml_total", .title = "客户商品销售毛利汇总表", .panel = {codes, period},
         .lines = {codeline, periodline}},
        {.window = "w_zp_total", .title = "赠品统计", .panel = {codes, period}, .autoquery = false,
         .heading = "赠品统计表", .lines = {codeline, periodline}},
        {.window = "w_zy_xs_total", .title = "业务员销售业绩统计", .panel = {{term::instantperiod, "统计时间范围："}},
         .heading = "业务人员销售业绩统计", .lines = {shortperiodline}},
        {.window = "w_report_kh_spxs_detail", .title = "客户商品销售明细表", .panel = {period, customer},
         .banded = false, .sortable = false, .lines = {periodline}, .print = ungrouped},
        {.window = "w_report_ck_spxs_detail", .title = "仓库商品销售明细表",
         .panel = {period, {term::warehouse, "仓库：", allwarehouses}, {term::exactcodes, codes.label}},
         .banded = false, .sortable = false, .drill = "fplsh", .lines = {periodline}, .print = ungrouped},
        {.window = "w_report_xs_payend", .title = "销售单据结清统计", .panel = {customer, period},
         .autoquery = false, .wait = counting, .prepare = {settlements, "正在提取数据..."},
         .banded = false, .sortable = false, .lines = {periodline}, .print = ungrouped},

        // Sales, with rows that open to further rows.
        {.window = "w_spxs_daily_report_kh", .title = "销售情况统计-客户", .grid = "d_spxs_daily_report",
         .panel = {codes, days}, .autoquery = false, .wait = counting, .sorthint = true,
         .below = {"p_spxxb_spcode", "p_spxxb_spdm", "p_spxxb_flag", "p_spxxb_level", customersofproduct},
         .heading = "每日销售报表-客户", .company = false, .lines = {codeline, periodline}},
        {.window = "w_spxs_daily_report_rq", .title = "销售情况统计-日期", .grid = "d_spxs_daily_report",
         .panel = {codes, days}, .sorthint = true,
         .below = {"p_spxxb_spcode", "p_spxxb_spdm", "p_spxxb_flag", "p_spxxb_level", daysofproduct},
         .heading = "每日销售报表-日期", .company = false, .lines = {codeline, periodline}},
        {.window = "w_spxs_daily_report_kh_total", .title = "客户销售及分布统计", .grid = "d_kh_spxs_total",
         .panel = {codes, days}, .sorthint = true,
         .below = {"p_khxxb_khcode", "p_khxxb_khdm", "v_spxsmd_flag", "v_spxsmd_level", productsofcustomer},
         .company = false, .lines = {codeline, periodline}},

        // Purchases.
        {.window = "w_report_spjh_total", .title = "商品进货汇总表", .panel = {codes, period},
         .lines = {codeline, periodline}},
        {.window = "w_report_spjh_detail", .title = "商品进货明细表", .panel = {codes, period},
         .banded = false, .sortable = false, .drill = "v_spjhmd_fplsh",
         .lines = {codeline, periodline}, .print = {.grouped = false}},
        {.window = "w_report_gysgh_total", .title = "供应商供货汇总表", .panel = {period},
         .banded = false, .sortable = false, .lines = {periodline}, .print = ungrouped},
        {.window = "w_report_gysgh_detail", .title = "供应商供货明细表", .panel = {codes, period},
         .banded = false, .sortable = false, .drill = "v_spjhmd_fplsh", .lines = {codeline, periodline}},

        // Accounts.
        {.window = "w_report_khys", .title = "客户应收账簿", .panel = {customer, period},
         .autoquery = false, .wait = counting, .prepare = {receivables},
         .banded = false, .sortable = false, .lines = {periodline}, .print = ungrouped},
        {.window = "w_report_gysyf", .title = "供应商应付账簿", .panel = {supplier, period},
         .autoquery = false, .wait = counting, .prepare = {payables},
         .banded = false, .sortable = false, .lines = {periodline}, .print = ungrouped},
        {.window = "w_kh_sp_detail", .title = "客户商品、货款流水账", .panel = {customer, period, unreceived},
         .autoquery = false, .wait = reading, .entertotab = false, .drill = "v_spxsmd_fplsh",
         .company = false, .lines = {customerline}},
        {.window = "w_gys_sp_detail", .title = "供应商商品、货款流水账", .panel = {supplier, period, unpaid},
         .autoquery = false, .wait = reading, .drill = "v_spjhmd_fplsh", .company = false, .lines = {customerline}},
        {.window = "w_xsk_ws_query", .title = "销售未结款查询", .grid = "d_xsk_ws", .panel = {customer, unreceived},
         .autoquery = false, .sorthint = true, .drill = "fplsh",
         .heading = "销售未收款表", .company = false, .lines = {customerline}},
        {.window = "w_jhk_ws_query", .title = "进货未结款查询", .grid = "d_jhk_ws",
         .panel = {{term::party, "选择供应商：", supplier.list}, unpaid},
         .autoquery = false, .sorthint = true, .drill = "p_sprkd_fplsh",
         .heading = "进货未收款表", .company = false, .lines = {supplierline}},
        {.window = "w_report_kh_payment_detail", .title = "客户单据款项流水账", .grid = "d_kh_payment_detail",
         .panel = {period, customer, {term::number, "单据号："}}, .autoquery = false, .wait = reading,
         .banded = false, .drill = "v_paymentmd_ywfplsh", .lines = {periodline}, .print = ungrouped},
        {.window = "w_zh_detail", .title = "账户收支情况",
         .panel = {account, {term::party, customer.label, "ddw_khandgys_withnull"}, period},
         .heading = "账户收支情况表", .lines = {accountline, periodline}, .print = {.summary = 80}},

        // Warehouses.
        {.window = "w_wl_report", .title = "商品物流表", .panel = {flowperiod, warehouse}, .autoquery = false,
         .prepare = {goodsflow<&n_cst_spec::of_total>, reading, f_msginfo}, .sorthint = true,
         .heading = "物流统计表", .lines = {flowwarehouseline, flowperiodline}, .print = {.band = 300}},
        {.window = "w_wl_detail_report", .title = "商品物流明细表",
         .panel = {flowperiod, {term::warehouse, warehouse.label, "select ckcode, ckmc from p_stock"}},
         .autoquery = false,
         .prepare = {goodsflow<&n_cst_spec::of_total_detail>, "正在提取数据, 请耐心稍候...", f_msginfo},
         .sortable = false, .drill = "fplsh",
         .heading = "物流明细表", .lines = {flowwarehouseline, flowperiodline}, .print = {.band = 300, .grouped = false}},
        {.window = "w_sy_query", .title = "商品盘点、损溢情况统计", .panel = {warehouse, period},
         .heading = "商品盘点、损溢统计表", .lines = {warehouseline, periodline}},

        // Invoices.
        invoices("w_report_fp_total_xsd", "销售-发票汇总表", "XSD"),
        invoices("w_report_fp_total_xth", "客户退货-发票汇总表", "XTH"),
        invoices("w_report_fp_total_jhd", "进货-发票汇总表", "JHD"),
        invoices("w_report_fp_total_jth", "退货给供应商-发票汇总表", "JTH"),
        {.window = "w_report_fp_kptj", .title = "销售开票统计", .panel = {customer, period},
         .company = false, .lines = {customerline}},

        // Master data.
        list("w_report_kh", "客户资料", "d_khxx", "02"),
        list("w_report_gys", "供应商资料", "d_khxx", "01", true),
        list("w_report_zy", "职员资料", "d_yhxx", "%"),
        list("w_report_sp", "商品资料", "d_spxx_main", "%"),
    };
    // clang-format on
    return all;
}
