#pragma once

#include "templates/w_frame_main_tree_and_detail_dw_1.h"

// The warehouses, and below each of them all categories of products, by name alone. The data of
// an item is its key or code.
class warehouse_tree : public code_tree
{
public:
    explicit warehouse_tree(ControlOwner *owner, const Design &design = {});
    tree_query pfc_need_data(int parenthandle, int parentlevel, const QString &parentdata) override;
};
