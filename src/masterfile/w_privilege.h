#pragma once

#include "templates/w_frame_main_tree_and_detail_dw_1_d_tree.h"

// 权限设置: which menu items a user may use.
class w_privilege : public w_frame_main_tree_and_detail_dw_1_d_tree
{
    Q_OBJECT
public:
    w_privilege();

    int pfc_open() override;
    QString pfc_recheck() override;

private:
    struct users : code_tree {
        using code_tree::code_tree;
        tree_query pfc_need_data(int parenthandle, int parentlevel, const QString &parentdata) override;
    };

    struct menuitems : grant_tree {
        using grant_tree::grant_tree;
        tree_query pfc_need_all_data() override;
    };

    void refresh(); // the catalogue of menu items
};
