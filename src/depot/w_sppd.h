#pragma once

#include "depot/w_depot.h"

// 商品盘点 and 商品期初盘点: what was found in a warehouse becomes its stock on that day.
// A line that nobody has counted changes nothing.
//
// A normal one shows the books of its day beside the count, and is not completed against others
// than it shows. An opening one starts from nothing, and what is dated before it no longer changes
// the products that it has counted. Once either is completed, the difference between count and
// books is what it has changed in the stock.
class w_sppd : public w_depot
{
    Q_OBJECT
public:
    static inline const QString i_s_qcpd = "01", i_s_zcpd = "02"; // opening, normal
    explicit w_sppd(const QString &type);

    const QString i_s_pdtype;

    // Book quantity and cost of a line, with 0 of all. What is right already stays unchanged.
    void wf_refresh_total(int alrow);

    int open() override;
    // Goods that lie in two places may have two lines until 完成.
    int pfc_validate() override { return dw_detail.rowcount() ? 0 : w_depot::pfc_validate(); }
    QString wf_check() override;
    QString wf_recheck(bool completing) override;
    int pfc_full_update() override;
    QString wf_oper() override;
    int pfc_before_print() override;

protected:
    bool isedited() override; // not by new books alone
    void of_productschanged(int first, int last) override { of_showbooks(first, last); }

private:
    struct header : depot_header {
        using depot_header::depot_header;
        int pfc_afterinsertrow(int row) override;
        int pfc_after_itemchanged(const QString &column, int row) override;
    };
    struct lines : depot_lines {
        using depot_lines::depot_lines;
        int retrieveend(int rowcount) override;
        int of_lineof(const Value &product) const override;
    };

    using stock = QHash<std::pair<qint64, qint64>, Decimal>; // by warehouse and product

    static Reading<stock> of_readstock();
    using quantities = QHash<qint64, Decimal>; // by product

    enum which { all, counted };
    // These lines show the books. Answers what they have shown instead.
    Reading<quantities> of_book(int first, int last, which lines = all);
    quantities of_showbooks(int first, int last, which lines = all); // the same; none also after a message
    QString of_changed();                                            // a refusal that names what i_former has, or ""
    Value of_counted(int row) const { return dw_detail.getitem(row, "p_sppddetail_pdtotal"); }
    QString of_heldback(); // a refusal, or ""
    QString of_doubtful(); // the same, once for the same doubts
    QSet<QString> i_told;  // those, while document, warehouse and day stay the same
    quantities i_former;   // the books that counts were made against, where others have changed them since
};
