#pragma once

#include "depot/w_depot.h"

// 商品盘点 and 商品期初盘点: what was found in a warehouse becomes its stock on that day.
// A line that nobody has counted changes nothing.
//
// A normal one shows the books beside the count, and is not completed against others than it
// shows. An opening one starts from nothing, and what is dated before it no longer changes
// the products that it has counted. Once either is completed, the difference between count
// and books is what it has changed in the stock.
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
    void of_activated() override; // lines to come show the books as they are now
    QString wf_check() override;
    QString wf_recheck(bool completing) override;
    QString wf_oper() override;
    int pfc_before_print() override;

protected:
    void of_productchanged(int row) override { wf_refresh_total(row); }

private:
    struct header : depot_header {
        using depot_header::depot_header;
        int pfc_afterinsertrow(int row) override;
        int pfc_after_itemchanged(const QString &column, int row) override;
    };
    struct lines : depot_lines {
        using depot_lines::depot_lines;
        int retrieveend(int rowcount) override;
    };

    using place = std::pair<qint64, qint64>; // warehouse and product

    QString of_readstock(); // "" or the error
    bool of_takestock();    // the same for the screen: without it the window closes
    place of_place(int row) const;
    Decimal of_stock(int row) const { return i_stock.value(of_place(row)); }
    Decimal of_booked(int row) const { return i_s_pdtype == i_s_qcpd ? 0 : of_stock(row); }
    Value of_counted(int row) const { return dw_detail.getitem(row, "p_sppddetail_pdtotal"); }
    QString of_heldback(); // these two answer a refusal, or ""
    QString of_rebook();

    QHash<place, Decimal> i_stock; // as last read
};
