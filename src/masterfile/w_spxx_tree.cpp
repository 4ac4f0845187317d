#include "masterfile/w_spxx_tree.h"

#include "uibase/data/n_custom_message.h"

static const QString categoriesquery = "select val, display from t_dict where dictid = 'SPDL'";
static const QString usual = "  "; // the code of the item list: as long as a top category's, and sorted first

w_spxx_tree::w_spxx_tree(const choice_controls &controls) : w_frame_main_tree_and_detail_dw_1_select(controls)
{
    setdefaultbutton(&uo_new);
    tv_main.i_b_init_fill_all = true;
    dw_detail.setdataobject("d_spxx_main_sel");
    dw_detail.i_s_main_link_col_name = "val";
    dw_detail.i_s_detail_link_col_name = "spdl";
    dw_detail.i_b_dddw_defaultvalue = false;
}

tree_query w_spxx_tree::categories::pfc_need_all_data() { return {categoriesquery + " order by 1"}; }

// --- of a customer ----------------------------------------------------------------------

w_spxx_tree_spec_customer::w_spxx_tree_spec_customer() :
    w_spxx_tree({.tree = make<usual_first>, .detail = make<products>}), i_l_khcode(usemessage.longparm)
{
    dw_detail.i_l_modified_data_color = 0;
    dw_detail.modify("dj.visible=0"); // purchase prices are not for every salesperson
    dw_selected_tmp.modify("dj.visible=0");
    dw_spec_customer.setdataobject("d_spxx_main_sel_spec_customer");
    dw_spec_customer.settransobject(sqlca);
}

tree_query w_spxx_tree_spec_customer::usual_first::pfc_need_all_data()
{
    return {categoriesquery + " union select '" + usual + "', '客户商品清单' from dummy order by 1"};
}

int w_spxx_tree_spec_customer::products::pfc_retrieve1(const Value &category)
{
    if (category.text() != usual)
        return choice_rows::pfc_retrieve1(category);
    auto &window = owner<w_spxx_tree_spec_customer>();
    GridCore::reset();
    window.dw_spec_customer.retrieve({window.i_l_khcode});
    window.dw_spec_customer.rowscopy(1, window.dw_spec_customer.rowcount(), Primary, *this, 1, Primary);
    return retrieveend(rowcount());
}

// --- of a warehouse -----------------------------------------------------------------------

w_spxx_tree_spec_ck::w_spxx_tree_spec_ck() :
    w_spxx_tree({.tree = make<categories>, .detail = make<products>}), i_l_ckcode(usemessage.longparm)
{
    dw_detail.setdataobject("d_spxx_main_sel_ck");
    dw_detail.i_l_modified_data_color = 0;
}

int w_spxx_tree_spec_ck::products::pfc_retrieve1(const Value &category)
{
    return retrieve({category, owner<w_spxx_tree_spec_ck>().i_l_ckcode});
}
