/*
 * Holds the report menu as a table and has makemenu turn it into menu items. Rows without `opens`
 * become the groups of the menu bar, and the rows after them become the windows listed in those
 * groups. Adding a report means adding a row here, and the path decides where it appears.
 */
#include "services/globals.h"
#include "vantor_menu/rows.h"

// The order matters: makemenu finds a group by its path, so the group's row must stand before the
// rows under it, or the lookup yields a null pointer. The last dot of a path splits it:
// "m_系统.m_权限管理" becomes the item m_权限管理 in the group m_系统. What the user reads is `text`, often
// unlike the name: m_进货 is shown as 库存报表. Hence look for a report by its caption or window, and
// rename it by changing `text` alone. Rows without a `way` open as sheets in the frame.
static constexpr row rows[] = {
    {.path = "m_系统", .text = "销售报表", .tag = "5932618", .picture = "pic\\Title1.bmp"},
    {.path = "m_系统.m_人员信息的录入", .text = "商品销售汇总表", .opens = "w_spxs_daily_report_kh", .picture = "p"},
    {"m_系统.m_权限管理", "商品销售明细表", "w_report_sp_spxs_detail"},
    {"m_系统.m_仓库销售汇总表", "仓库销售汇总表", "w_report_ck_spxs_total"},
    {"m_系统.m_仓库销售明细表", "仓库销售明细表", "w_report_ck_spxs_detail"},
    {"m_系统.m_赠品情况统计", "赠品情况统计", "w_zp_total"},
    {"m_系统.m_商品销售汇总表-按日期分布", "商品销售汇总表-按日期分布", "w_spxs_daily_report_rq"},

    {.path = "m_客户销售分析", .text = "客户销售分析", .picture = "pic\\Title1.bmp"},
    {"m_客户销售分析.m_单位信息", "客户商品销售汇总表", "w_report_kh_spxs_total"},
    {"m_客户销售分析.m_字典信息维护", "客户商品销售明细表", "w_report_kh_spxs_detail"},
    {"m_客户销售分析.m_客户商品销售单据汇总表", "客户商品销售单据汇总表", "w_report_kh_spxs_dj_total"},
    {"m_客户销售分析.m_客户销售及分布统计", "客户销售及分布统计", "w_spxs_daily_report_kh_total"},
    {"m_客户销售分析.m_客户销售单据结清数量统计", "客户销售单据结清数量统计", "w_report_xs_payend"},

    {.path = "m_销售毛利报表", .text = "销售毛利报表", .picture = "pic\\Title2.bmp"},
    {"m_销售毛利报表.m_更改密码", "客户商品销售毛利汇总表", "w_report_kh_spxs_ml_total", row::window},
    {"m_销售毛利报表.m_清理数据", "商品销售毛利明细表", "w_report_sp_spxs_ml_detail", row::window},
    {"m_销售毛利报表.m_销售按单毛利计算", "商品销售单据毛利统计表", "w_report_xs_dj_ml_total", row::window},

    {.path = "m_业务员报表", .text = "业务员报表", .picture = "pic\\Title1.bmp"},
    {"m_业务员报表.m_业务员业绩统计", "业务员销售业绩统计", "w_zy_xs_total"},
    {"m_业务员报表.m_业务员销售汇总表", "业务员销售汇总表", "w_report_ywy_xs_total", row::window},
    {"m_业务员报表.m_业务员销售明细表", "业务员商品销售明细表", "w_report_ywy_spxs_detail", row::window},

    {.path = "m_系统管理", .text = "采购报表", .tag = "5932618", .picture = "pic\\Title2.bmp"},
    {"m_系统管理.m_商品信息录入", "供应商供货汇总表", "w_report_gysgh_total"},
    {"m_系统管理.m_仓库设置", "供应商供货明细表", "w_report_gysgh_detail"},
    {"m_系统管理.m_供应商信息录入", "商品进货汇总表", "w_report_spjh_total", row::window},
    {"m_系统管理.m_客户信息录入", "商品进货明细表", "w_report_spjh_detail", row::window},

    {.path = "m_进货", .text = "库存报表", .tag = "11369777", .picture = "pic\\Title1.bmp"},
    {"m_进货.m_仓库库存查询", "仓库库存查询", "w_kc_query"},
    {"m_进货.m_商品盘点、损溢情况统计", "商品盘点、损溢情况统计", "w_sy_query"},

    {.path = "m_仓库管理", .text = "流水账", .tag = "10248497", .picture = "pic\\Title1.bmp"},
    {"m_仓库管理.m_报损登记", "供应商流水账", "w_gys_sp_detail"},
    {"m_仓库管理.m_商品调拨", "客户流水账", "w_kh_sp_detail"},
    {"m_仓库管理.m_客户单据款项流水账", "客户单据款项流水账", "w_report_kh_payment_detail"},

    {.path = "m_客户", .text = "应收应付", .tag = "11369777", .picture = "pic\\Title1.bmp"},
    {"m_客户.m_销售清单", "应收账簿（客户）", "w_report_khys"},
    {"m_客户.m_提货开单", "应付账簿（供应商）", "w_report_gysyf"},
    {"m_客户.m_销售未结款查询", "销售未结款查询", "w_xsk_ws_query"},
    {"m_客户.m_进货未结款查询", "进货未结款查询", "w_jhk_ws_query"},

    {.path = "m_1", .text = "发票报表", .tag = "11369777", .picture = "pic\\Title2.bmp"},
    {"m_1.m_2", "销售发票汇总表", "w_report_fp_total_xsd"},
    {"m_1.m_3", "进货发票汇总表", "w_report_fp_total_jhd"},
    {"m_1.m_4", "客户退货发票汇总表", "w_report_fp_total_xth"},
    {"m_1.m_5", "退货给供应商发票汇总表", "w_report_fp_total_jth"},
    {"m_1.m_销售开票统计", "销售开票统计", "w_report_fp_kptj"},

    {.path = "m_其他", .text = "其他", .picture = "pic\\Title1.bmp"},
    {"m_其他.m_查询账户收支情况", "查询账户收支情况", "w_zh_detail"},
    {"m_其他.m_商品进销存物流表", "商品进销存物流表", "w_wl_report"},
    {"m_其他.m_商品进销存物流明细表", "商品进销存物流明细表", "w_wl_detail_report"},

    {.path = "m_业务管理", .text = "基本资料", .tag = "10248497", .picture = "pic\\Title2.bmp"},
    {"m_业务管理.m_销售款项", "客户资料", "w_report_kh"},
    {"m_业务管理.m_付款登记", "供应商资料", "w_report_gys"},
    {"m_业务管理.m_客户退货付款", "职员资料", "w_report_zy"},
    {"m_业务管理.m_退货给供应商收款", "商品资料", "w_report_sp"},
};

// Each call builds a new menu that the caller owns. No row above is marked `free`, so each window
// gets the menu's root for its privilege.
std::unique_ptr<m_jxc> makereportmenu() { return makemenu("m_jxc_report", reportroot, rows); }
