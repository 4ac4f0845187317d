#pragma once

// How the demo company does business.

#include <QDate>
#include <QHash>

// The year that the tests use, and for which the promotions of demo.sql are dated. enteryear moves all of them.
inline QDate firstday(2026, 1, 2), lastday(2026, 12, 25);

// The warehouse that new lines have by default. It never runs out of anything, so that a user
// who tries the program has something to sell.
inline const QString maindepot = "一号仓库";

// The stock on the first day: up to `packages` packages of each product.
inline const struct {
    QString window, depot, goods;
    int packages;
} openings[] = {
    {"w_ckspqc", "一号仓库", "01 02 03 04", 10},
    {"w_ckspqc", "二号仓库", "01 03", 12},
    {"w_sppd_wsy", "门市部", "03 04", 3},
};

// Which documents are written: one with each of these partners about every `days` days.
struct habit {
    QString window;
    QString partners, goods; // codes; categories
    int days;
    int lines, packages, pieces; // at most; receipts fill the warehouse up to this many packages
    QString depot = {};          // where goods arrive
    QString number = {};         // on the partner's own papers: %1 is the day, %2 a running number
};
inline const habit habits[] = {
    {"w_gys_wl_jhd", "GYS001", "01001 01004", 25, 8, 38, 0, "二号仓库", "QY%1-%2"},
    {"w_gys_wl_jhd", "GYS002", "01002", 42, 4, 34, 0, "二号仓库", "茗%2"},
    {"w_gys_wl_jhd", "GYS003", "01003", 42, 4, 34, 0, "二号仓库", "%1%2"},
    {"w_gys_wl_jhd", "GYS004", "02001", 28, 6, 38, 0, "一号仓库", "No.%2"},
    {"w_gys_wl_jhd", "GYS005", "02002", 28, 4, 38, 0, "一号仓库", "TY-%2"},
    {"w_gys_wl_jhd", "GYS006", "02003001", 60, 4, 32, 0, "一号仓库", "%2"},
    {"w_gys_wl_jhd", "GYS007", "02004", 42, 6, 36, 0, "一号仓库", "HW%1%2"},
    {"w_gys_wl_jhd", "GYS008", "02005", 42, 6, 34, 0, "一号仓库", "XMT/%2"},
    {"w_gys_wl_jhd", "GYS009", "03001", 42, 5, 34, 0, "二号仓库", "RJ%1-%2"},
    {"w_gys_wl_jhd", "GYS010", "03002 03003", 42, 10, 32, 0, "二号仓库", "JB%2"},
    {"w_gys_wl_jhd", "GYS011", "04", 75, 12, 32, 0, "一号仓库", "CS-%1"},
    {"w_gys_wl_jhd", "GYS012", "02003002 02003", 75, 6, 24, 0, "一号仓库"},
    {"w_gys_wl_jzp", "GYS001 GYS007 GYS010", "01004 02004 03003", 130, 1, 2, 0, "门市部"},
    {"w_gys_wl_jth", "GYS008", "02005", 150, 2, 0, 12, "", "XMT/T%2"},
    {"w_gys_wl_jth", "GYS003", "01003", 200, 1, 1, 6},

    {"w_kh_wl_xsd", "KH001 KH005 KH008 KH018 KH021", "01 02 03", 32, 10, 9, 0, "", "DD%1-%2"},
    {"w_kh_wl_xsd", "KH002 KH004 KH007 KH019 KH022 KH025 KH026 KH038", "01 02004 02005", 75, 7, 6, 0},
    {"w_kh_wl_xsd", "KH003 KH006 KH017 KH020 KH023 KH024 KH039", "01 02 03", 90, 7, 6, 0},
    {"w_kh_wl_xsd", "KH010 KH012 KH013 KH014 KH015 KH033 KH034 KH035", "02001 02002 02003", 80, 6, 8, 0},
    {"w_kh_wl_xsd", "KH009 KH027 KH028 KH037", "04", 75, 8, 6, 10, "", "%2"},
    {"w_kh_wl_xsd", "KH011 KH016 KH029 KH030 KH031 KH032 KH036", "01 02005 03001", 130, 4, 4, 0},
    {"w_kh_wl_xsd", "KH040", "03 04", 25, 3, 0, 9},
    {"w_kh_wl_xzp", "KH001 KH002 KH008 KH018", "01003 02005", 150, 1, 1, 0},
    {"w_kh_wl_xth", "KH001 KH003 KH005 KH008 KH018 KH021 KH010", "01 02 03", 200, 2, 0, 8},
};

// The demand from January to December; 5 is normal.
inline const std::pair<QString, QString> seasons[] = {
    {"01", "434567997544"},
    {"02", "984444455667"},
    {"04", "296433149533"},
};

// The prices of suppliers from January to December: 3 is the list price, each step 1 percent.
inline const std::pair<QString, QString> prices[] = {
    {"01", "332345665432"}, {"02001", "334455432112"}, {"02002", "344556677665"},
    {"02", "333344445555"}, {"03", "333222111223"},    {"04", "343333455444"},
};

// About every `days` days a warehouse is filled up to `packages` packages from another one.
inline const struct supply {
    QString from, to, goods;
    int days, packages;
} supplies[] = {
    {"二号仓库", "一号仓库", "01 03", 18, 8},
    {"一号仓库", "门市部", "04 02005", 45, 4},
    {"二号仓库", "门市部", "03", 60, 3},
};

// Stock-takings, each entered `late` days after its count.
inline const struct {
    QString depot;
    int month, day, late;
} counts[] = {
    {"一号仓库", 3, 31, 0}, {"门市部", 4, 30, 0},    {"二号仓库", 6, 26, 4},
    {"一号仓库", 9, 25, 4}, {"二号仓库", 11, 30, 0}, {"门市部", 12, 12, 2},
};

// Gains and losses of stock, a different one each month in turn; -1 is a loss.
inline const struct {
    QString depot, goods, remark;
    int sign;
} mishaps[] = {
    {"二号仓库", "01", "搬运破损", -1},
    {"一号仓库", "02004 02005", "过期", -1},
    {"门市部", "03 04", "样品损耗", -1},
    {"一号仓库", "02", "整理货架时找到", 1},
};

// The partners with invoices at the end of each month; with a rate the invoice shows the tax.
inline const struct {
    QString kind, partners, rate = {};
} invoicees[] = {
    {"XSD", "KH001 KH005 KH008", "13"},    {"XSD", "KH010 KH028 KH037"},
    {"XTH", "KH001 KH005 KH008", "13"},    {"XTH", "KH010"},
    {"JHD", "GYS001 GYS003 GYS008", "13"}, {"JHD", "GYS005", "9"},
    {"JTH", "GYS003 GYS008", "13"},
};

// The balances that were open when the company began to use the program.
inline const struct {
    QString window, partner, item, amount;
} balances[] = {
    {"w_gys_wl_jod", "GYS003", "期初", "6280"},   {"w_gys_wl_jod", "GYS007", "期初", "4135.5"},
    {"w_gys_wl_jod", "GYS012", "预付款", "-500"}, {"w_kh_wl_xod", "KH001", "期初", "3260"},
    {"w_kh_wl_xod", "KH002", "期初", "5874.4"},   {"w_kh_wl_xod", "KH010", "期初", "8120"},
    {"w_kh_wl_xod", "KH014", "期初", "2946.8"},   {"w_kh_wl_xod", "KH028", "预付款", "-1000"},
};

// How many days late some partners pay.
inline const QHash<QString, int> latepayers{{"KH006", 45},  {"KH010", 20}, {"KH014", 30}, {"KH015", 70},
                                            {"KH023", 120}, {"KH026", 40}, {"KH033", 60}};

// Money that settles no document, on a day of each month: `amount` and up to `more` on top.
inline const struct {
    QString window, item;
    int day, amount, more;
    QString account, partner = {};
} entries[] = {
    {"w_kx_other_fk", "房租", 5, 1800, 0, "银行存款"},
    {"w_kx_other_fk", "运费", 8, 260, 180, "现金", "顺达物流"},
    {"w_kx_other_fk", "工资", 10, 2600, 300, "银行存款"},
    {"w_kx_other_fk", "水电费", 18, 240, 160, "银行存款"},
    {"w_kx_other_fk", "办公费", 21, 40, 90, "现金", "宏图广告公司"},
    {"w_kx_other_fk", "运费", 24, 220, 200, "现金", "顺达物流"},
    {"w_kx_other_sk", "废品收入", 15, 60, 80, "现金"},
    {"w_kx_other_sk", "利息收入", 20, 8, 9, "银行存款"},
};
