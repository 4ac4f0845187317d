#pragma once

#include "depot/warehouse_tree.h"

// 库存查询: the stock of one warehouse or of all, of all products or of one category.
//
// Costs are not even read for users who may not see them. If that right cannot be read, an error box says so, and the
// costs are left out too.
class w_kc_query : public w_frame_main_tree_and_detail_dw_1
{
    Q_OBJECT
public:
    w_kc_query();

    int pfc_before_print() override;

private:
    int of_rereadrows() override;

    struct warehouses : warehouse_tree {
        using warehouse_tree::warehouse_tree;
        tree_query pfc_need_data(int parenthandle, int parentlevel, const QString &parentdata) override;
    };
    struct stock : code_rows {
        using code_rows::code_rows;
        int pfc_version_control() override;
        int pfc_retrieve1(const Value &category) override;

        bool i_b_hidecosts = false;
    };
};
