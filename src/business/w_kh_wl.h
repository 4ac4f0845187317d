#pragma once

#include "business/w_wl.h"

extern const wl_kind customer_kinds[4];

// 销售开单, 赠品销售, 客户退货, 其他往来: the documents of customers, one row of customer_kinds each.
//
// A line costs what a promotion for the customer says, else what the customer's own item
// list says, else the wholesale price. Another customer gives all lines new prices.
class w_kh_wl : public w_wl
{
    Q_OBJECT
public:
    explicit w_kh_wl(const wl_kind &kind);

    // These two answer "" or the error, and leave the prices alone then.
    [[nodiscard]] QString wf_get_khspxx(const Value &alkhcode); // reads the customer's item list
    [[nodiscard]] QString wf_refresh_khspxx(int alrow);         // prices a line anew; 0 = all lines
    // A line whose price could not be found out then gets it now, unless somebody has typed one.
    bool wf_catchup() override;

    void wf_showkcinf(int alrow); // above the lines: the stock of the product, and its last price

    void of_activated() override; // lines to come take the item list as it is now
    int pfc_btn_add_click() override;
    int pfc_validate() override; // a sales delivery stays within the customer's credit
    QString wf_recheck(bool completing) override;
    QString wf_oper() override;
    void wf_lock(bool locked) override;
    QString of_lostterms() const override;

private:
    struct header : wl_header {
        using wl_header::wl_header;
        int pfc_afterinsertrow(int row) override;
        int pfc_itemchanged(int row, const QString &column, const QString &data) override;
        int rowfocuschanged(int row) override;
    };
    struct lines : wl_lines {
        using wl_lines::wl_lines;
        int pfc_version_control() override;
        int pfc_retrieve1(const Value &link) override;
        int pfc_after_itemchanged(const QString &column, int row) override;
        int rowfocuschanged(int row) override;
    };
    int of_customer(int row, const Value &customer);
    [[nodiscard]] QString of_fetchprices(); // of the lines that wait for one
    Reading<Value> of_promotion(const Value &product) const;
    void of_setprice(int row, const Value &promotion);
    QString of_pricenew(int row);
    QString of_terms(int row) const;
    Reading<QString> of_stockinfo(const Value &product) const;
    struct credit {
        QString refusal = {}, warning = {};
        bool limited = true; // else the customer may owe anything
    };
    credit of_credit() const;
    [[nodiscard]] QString of_notecosts(); // what each line's goods cost the firm, for the reports of margins

    struct item {
        Value khspcode, khsptxm, dj; // the customer's code, barcode and price
    };
    QHash<qint64, item> i_khspxx; // the item list, by product
    Value i_l_khcode;             // of this customer
    bool i_b_listread = true;     // else it is read before the next price
    QSet<qint64> i_unpriced;      // lines that wait for their price, by the ids of their rows
    // By the same: the terms that they have got here, and those agreed on before another customer replaced them.
    QHash<qint64, QString> i_proposed, i_agreed;
    bool i_b_limited = false; // this save has found a credit limit
};
