#pragma once

#include "depot/w_depot.h"

// 商品损溢处理: what a warehouse has gained or, with a negative quantity, lost outside a stock-taking.
class w_sy : public w_depot
{
    Q_OBJECT
public:
    w_sy();

    QString wf_check() override;
    SqlError wf_questions(QList<question> &questions) const override; // also about gains, and about whole packages
    QString wf_oper() override;
    int pfc_before_print() override;

protected:
    QList<Value> of_warehouses(int) const override { return {of_header("ckcode")}; }
};
