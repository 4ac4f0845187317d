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
    int wf_autocheck() override;      // copies the quantities asked for to where shtotal is empty
    QString wf_check() override;
    SqlError wf_questions(QList<question> &questions) const override;
    QString wf_oper() override;
    int pfc_before_print() override;

protected:
    QList<Value> of_warehouses(int) const override { return {of_header("dcckcode"), of_header("drckcode")}; }

private:
    struct header : depot_header {
        using depot_header::depot_header;
        int pfc_afterinsertrow(int row) override;
    };
};
