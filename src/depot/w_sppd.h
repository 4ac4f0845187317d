#pragma once

#include "depot/w_depot.h"

// 商品盘点 and 商品期初盘点: the quantities counted in a warehouse become its stock on that day. A line without a count
// changes nothing.
//
// A normal sheet shows the books of its day next to the counts, and posts no difference that it has not shown. An
// opening sheet shows 0 instead, and movements dated before it no longer change the stock of what it has counted. Once
// either is completed, the difference between count and books is the change that it has made to the stock.
class w_sppd : public w_depot
{
    Q_OBJECT
public:
    static inline const QString i_s_qcpd = "01", i_s_zcpd = "02"; // opening, normal
    explicit w_sppd(const QString &type);

    const QString i_s_pdtype;

    // Refreshes the book quantity and cost of a line, or of all if `alrow` is 0. Correct cells stay unmodified.
    void wf_refresh_total(int alrow);

    int open() override;
    // Goods kept in two places may have two lines until 完成.
    int pfc_validate() override { return dw_detail.rowcount() ? 0 : w_depot::pfc_validate(); }
    QString wf_check() override;
    QString wf_recheck(bool completing) override;
    int pfc_full_update() override;
    QString wf_oper() override;
    int pfc_before_print() override;

protected:
    bool isedited() override;                                          // not if only the books have changed
    QString of_advice() const override;                                // also where a warehouse's first count belongs
    SqlError of_findmistakes(QList<mistake> &mistakes) const override; // also pieces typed as packages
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

    using quantities = QHash<qint64, Decimal>; // by product

    enum which { all, counted };
    // Shows the books in these lines. Returns the quantities that they showed before, where those differ.
    Reading<quantities> of_book(int first, int last, which lines = all);
    quantities of_showbooks(int first, int last, which lines = all); // the same; empty after an error box
    QString of_changed();                                            // a refusal that lists i_former, or ""; clears it
    Value of_counted(int row) const { return dw_detail.getitem(row, "p_sppddetail_pdtotal"); }
    QString of_heldback();     // a refusal, or ""
    QString of_doubtful();     // the same; shows each doubt only once
    QSet<QString> i_told;      // doubts already shown for this document, warehouse and day
    quantities i_former;       // the books against which counts were made, where they have changed since
    bool i_b_adjusted = false; // the user was told to work these changes into the counts
};
