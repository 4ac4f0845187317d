/*
 * Grants menu items to users: the left tree lists departments with their staff, the right one the
 * catalogue of menu items, and ticks are stored under the user's code. The catalogue is read from
 * p_privilege, which refresh() fills from the program's two menus.
 */
#include "masterfile/w_privilege.h"

#include "platform/ui/menu.h"
#include "services/menutosql.h"
#include "services/messages.h"

w_privilege::w_privilege() : w_frame_main_tree_and_detail_dw_1_d_tree({.tree = make<users>, .grants = make<menuitems>})
{
    settitle("权限设置");
    pfc_setinformation("请先在左边选择职员，再打勾");
    i_s_nullmsg = "请先输入职员信息!";
    i_s_tv_detail_data_col_name = "itemid";
    tv_main.i_i_levelcount = 2;
    tv_detail.i_b_showdata = false;
    dw_detail.setdataobject("d_user_privilege");
    dw_detail.i_s_main_link_col_name = "#1";
    dw_detail.i_s_detail_link_col_name = "yhdm";
    of_addbutton(uo_query, "cb_1", "刷新", "make", [this] { refresh(); });
}

int w_privilege::pfc_open()
{
    // Each tree may have several roots, so the loop goes from one to the next until no handle is
    // left.
    for (u_tv *tree : {static_cast<u_tv *>(&tv_main), static_cast<u_tv *>(&tv_detail)})
        for (int root = tree->finditem(RootItem, 0); root > 0; root = tree->finditem(NextItem, root))
            tree->expanditem(root);
    return w_frame_main_tree_and_detail_dw_1_d_tree::pfc_open();
}

// Grants are stored under the user's code, which may belong to another user by now.
QString w_privilege::pfc_recheck()
{
    const u_dw_main &items = *tv_main.of_get_dw_main();
    int same = 0;
    // Columns 1 and 3 are yhdm and yhcode, in the order users::pfc_need_data selects them. Both
    // must match: if code 012 has passed from yhcode 5 to yhcode 8, the count is 0 and saving is
    // refused.
    if (const SqlError failed =
            sqlca.read("select count(*) from p_yhxxb where yhdm = ? and yhcode = ?",
                       {items.getitem(items.getrow(), 1), items.getitem(items.getrow(), 3)}, {&same}))
        return failed.text;
    return same ? "" : "该职员已经不存在或已经改变了编码，不能保存！";
}

tree_query w_privilege::users::pfc_need_data(int, int parentlevel, const QString &parentdata)
{
    // Departments have no yhcode; the 0 gives both levels the same three columns.
    if (parentlevel == 0)
        return {"select val, display, 0 yhcode from t_dict where dictid = 'YHBM' order by val"};
    return {"select yhdm, yhmc, yhcode from p_yhxxb where yhbm = :department order by naturalorder(yhdm)",
            {parentdata}};
}

// In the catalogue both roots have the program's name.
tree_query w_privilege::menuitems::pfc_need_all_data()
{
    return {"select itemid, case itemid when :main then '业务菜单' when :report then '报表' else itemtext end itemtext"
            " from p_privilege",
            {mainroot, reportroot}};
}

void w_privilege::refresh()
{
    QString error = f_menutosql(*m_jxc_main, "Vantorel", mainroot);
    if (error.isEmpty())
        error = f_menutosql(*m_jxc_report, "Vantorel", reportroot);
    // The two menus succeed or fail together: the second is stored if the first went well, and an
    // error in either undoes both.
    error = error.isEmpty() ? sqlca.of_finish() : sqlca.of_undo(error);
    if (!error.isEmpty())
        f_msgerr(error);
}
