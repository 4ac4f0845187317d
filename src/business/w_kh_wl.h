#pragma once

#include "business/w_wl.h"

extern const wl_kind customer_kinds[4];

// 销售开单, 赠品销售, 客户退货, 其他往来: the documents of customers, one row of customer_kinds each.
//
// A line is priced by a promotion for the customer, otherwise by the customer's item list, otherwise at the wholesale
// price. Changing the customer reprices all lines.
class w_kh_wl : public w_wl
{
    Q_OBJECT
public:
    explicit w_kh_wl(const wl_kind &kind);

    // These two return "" or the error; after an error no price has changed.
    [[nodiscard]] QString wf_get_khspxx(const Value &alkhcode); // reads the customer's item list
    [[nodiscard]] QString wf_refresh_khspxx(int alrow);         // reprices a line; 0 = all lines
    // Prices the lines whose prices could not be read before, unless the user has typed one meanwhile.
    bool wf_catchup() override;

    void wf_showkcinf(int alrow); // shows the stock of the line's product and its last price above the lines

    void of_activated() override; // new lines will use the item list as it is now
    int pfc_btn_add_click() override;
    int pfc_validate() override; // checks a sale against the customer's credit limits
    QString wf_recheck(bool completing) override;
    QString wf_oper() override;
    void wf_lock(bool locked) override;
    // Agreed prices that lines have lost, and in returns the prices that the customer has paid instead.
    QStringList of_remarks() const override;

protected:
    Reading<QList<Value>> of_usualprices() const override;
    SqlError of_findmistakes(QList<mistake> &mistakes) const override;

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
    [[nodiscard]] QString of_fetchprices(); // for the lines in i_unpriced
    Reading<QHash<qint64, Value>> of_promotions(const QList<Value> &products) const;
    Value of_listprice(int row) const;
    void of_setprice(int row, const Value &promotion);
    QString of_pricenew(int row);
    QString of_terms(int row) const;
    Reading<QString> of_stockinfo(const Value &product); // also fills i_lastprices
    struct credit {
        QString refusal = {}, warning = {};
        bool limited = true; // false: the customer may owe any amount
    };
    credit of_credit() const;
    [[nodiscard]] QString of_notecosts(); // stores what each line's goods cost the firm, for the margin reports

    struct item {
        Value khspcode, khsptxm, dj; // the customer's code, barcode and price
    };
    QHash<qint64, item> i_khspxx; // the item list, by product
    Value i_l_khcode;             // the customer that it belongs to
    bool i_b_listread = true;     // false: it is read again before the next price is set
    QSet<qint64> i_unpriced;      // row ids of the lines that still need a price
    // By row id: the terms set by the program, and those that the user had typed before changing the customer.
    QHash<qint64, QString> i_proposed, i_agreed;
    QHash<qint64, Value> i_lastprices; // that this customer has paid, by product
    bool i_b_limited = false;          // pfc_validate has found a credit limit
};
