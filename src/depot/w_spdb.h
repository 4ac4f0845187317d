#pragma once

#include "depot/w_depot.h"

// 商品调拨: moves goods from one warehouse to another. What is posted is the quantity really moved, shtotal, not the
// one asked for.
class w_spdb : public w_depot
{
    Q_OBJECT
public:
    w_spdb();

    int pfc_btn_add_click() override; // offers what the sending warehouse holds
    int wf_autocheck() override;      // copies the quantities asked for to shtotal
    QString wf_check() override;
    bool wf_agreed() override;
    QString wf_oper() override;
    int pfc_before_print() override;

protected:
    Reading<QHash<qint64, Value>> of_stock() const override { return of_stockin("dcckcode"); }
    QList<Value> of_warehouses(int) const override { return {of_header("dcckcode"), of_header("drckcode")}; }

private:
    // The stock of the lines' products in the warehouse of that header column.
    Reading<QHash<qint64, Value>> of_stockin(const QString &warehouse) const;

    struct header : depot_header {
        using depot_header::depot_header;
        int pfc_afterinsertrow(int row) override;
    };
};
