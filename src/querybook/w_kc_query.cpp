/*
 * Shows the stock for the item chosen in a tree that has the warehouses at its top level.
 * stock::pfc_retrieve1() takes the warehouse from the root of the branch and the category from the
 * item itself. stock::pfc_version_control() settles whether costs are hidden and keeps that in
 * i_b_hidecosts, which goes along with each retrieve.
 */
#include "querybook/w_kc_query.h"

#include "services/messages.h"
#include "vantor/n_cst_spec.h"

#include "platform/value/convert.h"

w_kc_query::w_kc_query() : w_frame_main_tree_and_detail_dw_1({.tree = make<warehouses>, .detail = make<stock>})
{
    settitle("库存查询");
    pfc_setinformation("请双击数据列标题排序");
    i_s_nullmsg = "还没有输入任何商品，请先输入商品信息";
    for (u_tbb *unused : {&uo_save, &uo_rollback, &uo_query, &uo_add, &uo_delete_detail})
        unused->setvisible(false);
    uo_print_manager.titlebandheight = 200;
    uo_print_manager.righttitle1 = R"("日期："+string(today(),"yyyy年mm月dd日"))";

    tv_main.setwidth(750);
    dw_detail.setdataobject("d_kc");
    dw_detail.i_s_main_link_col_name = "#1";
    dw_detail.i_s_detail_link_col_name = "p_spxxb_spdl";
    dw_detail.i_b_twocolor_gridrow = dw_detail.i_b_doubleclicksort = dw_detail.i_b_autodecimalformat = true;
    dw_detail.i_b_nulldddw_retrieve_when_dropdown = dw_detail.i_b_needupdate = false;
    dw_detail.i_l_modified_data_color = -1;
    dw_detail.sethsplitscroll(true, {"p_spxxb_spdm", "p_spxxb_spmc"});
}

tree_query w_kc_query::warehouses::pfc_need_data(int parenthandle, int parentlevel, const QString &parentdata)
{
    if (parentlevel > 0)
        return warehouse_tree::pfc_need_data(parenthandle, parentlevel, parentdata);
    // The added null code is the root for all warehouses; pfc_retrieve1() finds its data empty.
    return {"select cast(ckcode as varchar(20)), ckmc"
            " from (select ckcode, ckmc from p_stock union all select null, ' <所有> ' from dummy) w"
            " order by w.ckcode nulls first"};
}

int w_kc_query::stock::pfc_version_control()
{
    if (gnv_spec.of_isadmin())
        return 0;
    const Reading<bool> restricted = gnv_spec.of_parm_on(gnv_spec.sp_kc_query_cbj);
    if (restricted.failed()) // the window is still being built
        post(this, [why = restricted.error().text] { f_msgerr(why); });
    else if (!*restricted)
        return 0;
    // Reached after a failed reading too. Hiding the columns is only half of it: the flag also
    // goes into the query.
    i_b_hidecosts = true;
    modify("p_spxxb_cbj.visible=0 compute_2.visible=0");
    return 0;
}

int w_kc_query::stock::pfc_retrieve1(const Value &category)
{
    const code_tree &tree = owner<w_kc_query>().tv_main;
    const int item = tree.of_currentitemhandle();
    if (item < 1)
        return 0;
    const Value code = tree.of_getdata(tree.of_getroothandle(item));
    // Empty must become null, as toLongLong() would turn it into warehouse 0.
    const Value warehouse = code.text().isEmpty() ? Value() : Value(code.text().toLongLong());
    // Level 1 is a warehouse itself, so the category is null and the flag 1. An item below
    // warehouse 5 sends 5, its own category and 0.
    const bool all = tree.of_getlevel(item) == 1;
    const WaitingPointer waiting;
    return retrieve({warehouse, all ? Value() : category, int(all), int(i_b_hidecosts)});
}

int w_kc_query::of_rereadrows()
{
    int read = 0;
    dw_detail.of_reread([&] { read = dw_detail.pfc_retrieve1(tv_main.of_getdata(tv_main.of_currentitemhandle())); });
    return read;
}

int w_kc_query::pfc_before_print()
{
    if (const int root = tv_main.of_getroothandle(tv_main.of_currentitemhandle()); root > 0)
        uo_print_manager.maintitle = quoted(tv_main.of_getlabel(root));
    return 0;
}
