#pragma once

#include "templates/w_frame_main_tree_and_detail_dw_1.h"

// The warehouses, and below each of them all categories of products. Items show only their names; their data is the key
// of the warehouse or the code of the category.
class warehouse_tree : public code_tree
{
public:
    explicit warehouse_tree(ControlOwner *owner, const Design &design = {});
    tree_query pfc_need_data(int parenthandle, int parentlevel, const QString &parentdata) override;
};
