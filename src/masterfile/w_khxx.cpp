/*
 * Edits customers and the price list of the current one, and prints that list as a quotation.
 * Customers are the rows marked gci_client; the lines below link to them by khcode and come from a
 * product picker. Moving to another customer or editing the current name updates the heading
 * between the grids. Deleting a customer removes its belongings in the database first and then
 * clears the lines on screen. Validation looks for missing or repeated products, and the recheck
 * asks whether the salesperson, customer and products still exist.
 */
#include "masterfile/w_khxx.h"

#include "masterfile/records.h"
#include "platform/value/convert.h"
#include "templates/references.h"
#include "uibase/data/n_custom_message.h"

w_khxx::w_khxx() : w_frame_twodw_md_3_inf({.main = make<customers>, .detail = make<items>})
{
    settitle("客户信息");
    settakesscans(true);
    uo_new.is_text = "增加客户";
    uo_delete_main.is_text = "删除客户";
    uo_add.is_text = "商品清单";
    uo_delete_detail.is_text = "删除商品";
    uo_query.setvisible(false);
    st_main_inf.settext("商品清单");

    dw_main.setdataobject("d_khxx");
    dw_main.setheight(1100);
    dw_main.i_s_fillsequencecol = "khcode";
    dw_main.i_s_sequence = "pubsequence";
    dw_main.i_s_autoinccol = "khdm";
    dw_main.i_s_name_col = "khmc";
    dw_main.i_s_autouniquefiltercol = "handler";
    dw_main.i_b_offer_again = true;
    dw_main.i_b_can_copyfromexcel = true;

    dw_detail.setdataobject("d_khspxx");
    dw_detail.i_s_main_link_col_name = "khcode";
    dw_detail.i_s_detail_link_col_name = "p_khspxx_khcode";
    dw_detail.i_b_auto_addrow_when_downarrow = false; // products come from the picker
    dw_detail.i_b_can_copy = true;
    dw_detail.i_b_autodecimalformat = dw_detail.i_b_enter_stays = true;
    auto &list = static_cast<product_lines &>(dw_detail);
    list.i_s_product_col = "p_khspxx_spcode";
    // The pairs lead from a product's column to the column here that takes it. The wholesale price
    // pfj thus becomes the first proposal for the customer's price, and the product's barcode the
    // customer's barcode.
    list.i_product_cols.emplace_back("spcode", "p_khspxx_spcode");
    list.i_product_cols.emplace_back("txm", "p_khspxx_khsptxm");
    list.i_product_cols.emplace_back("pfj", "p_khspxx_dj");
    list.i_product_cols.emplace_back("p_spxxb_lsj", "p_spxxb_lsj");

    uo_print_manager.maintitle = quoted("客户报价单");
    uo_print_manager.titlebandheight = 180;
    uo_print_manager.footerbandheight = 150;
    uo_print_manager.i_i_title_level_count = 1;
    uo_print_manager.i_i_footer_level_count = 2;
}

// The price list of the current customer.
int w_khxx::pfc_before_print()
{
    Value address, postcode, contact, telephone, fax;
    // The company's details are read before a title is changed. On failure the error text is left
    // in the message and -1 is returned.
    if (const SqlError failed = sqlca.read("select addr, yzbm, lxr, tel, fax from p_dwxxb", {},
                                           {&address, &postcode, &contact, &telephone, &fax})) {
        usemessage.stringparm = failed.text;
        return -1;
    }
    const int row = dw_main.getrow();
    uo_print_manager.maintitle = quoted(gnv_logininf.of_getconame() + "客户报价单");
    // Without a current customer there is no row to take a name from.
    if (row)
        uo_print_manager.lefttitle1 = quoted("客户：" + dw_main.getitem(row, "khmc").text());
    uo_print_manager.leftfootnote1 = quoted("地址：" + address.text());
    uo_print_manager.rightfootnote1 = quoted("邮政编码：" + postcode.text());
    uo_print_manager.leftfootnote2 = quoted("联系人：" + contact.text());
    uo_print_manager.centerfootnote2 = quoted("电话：" + telephone.text());
    uo_print_manager.rightfootnote2 = quoted("传真：" + fax.text());
    return 0;
}

void w_khxx::showname(const QString &name) { st_main_inf.settext("客户名称: " + name); }

// --- customers ------------------------------------------------------------------------

int w_khxx::customers::pfc_afterinsertrow(int row)
{
    u_dw_main::pfc_afterinsertrow(row);
    const GridCore &staff = *getchild("handler");
    if (i_b_dddw_defaultvalue && (row > 1 || staff.rowcount())) // u_dw_custom gives searched lists no default
        setitem(row, "handler", row > 1 ? getitem(row - 1, "handler") : staff.getcell(1, "yhcode"));
    return setitem(row, "khlx", gci_client);
}

int w_khxx::customers::pfc_itemchanged(int row, const QString &column, const QString &data)
{
    // Changes to other rows must not touch the heading, which names the current customer. The new
    // text comes from the argument.
    if (column == "khmc" && row == getrow())
        owner<w_khxx>().showname(data);
    f_trimcode(*this, row, {"khdm"}, column, data);
    return f_setinitials(*this, row, "khmc", column, data);
}

int w_khxx::customers::rowfocuschanged(int row)
{
    const int answer = u_dw_main::rowfocuschanged(row);
    // Row 0 means there is no current customer, so there is no name to read.
    if (row > 0)
        owner<w_khxx>().showname(getitem(row, "khmc").text());
    return answer;
}

int w_khxx::customers::pfc_beforedeleterow(int row) { return f_askdelete("KH", getitem(row, "khcode")); }

int w_khxx::customers::pfc_deleting(int row)
{
    // Done while the row is being deleted, not at the update as in the supplier window. On failure
    // -1 is returned and the item list stays on screen.
    if (f_deletebelongings("KH", {getitem(row, "khcode")}) < 0)
        return -1;
    of_reset_detail_dw(); // the item list has been deleted with the customer
    return 0;
}

// Deleting staff also clears them from their customers. Here that must not look like a change by another desk.
void w_khxx::of_activated()
{
    w_frame_twodw_md_3_inf::of_activated();
    for (int row = 1; row <= dw_main.rowcount(); row++) {
        // The last argument asks for the value as it was read from the database; the second value
        // is what the grid shows now, perhaps an unsaved choice.
        const Value read = dw_main.getitem(row, "handler", Primary, true), shown = dw_main.getitem(row, "handler");
        // Nothing to do where no salesperson was stored, or where the stored one is still in the
        // staff list.
        if (read.number() == 0 || !dw_main.lookup("handler", read, "yhcode").isnull())
            continue;
        // The empty value must be marked NotModified before the unsaved choice returns, so that
        // empty counts as the value read. Say 7 was read and has been deleted: a row showing 7
        // ends up empty, while a row changed to 9 ends up with 9 as a change from empty.
        dw_main.setcell(row, "handler", Value());
        dw_main.setitemstatus(row, "handler", Primary, NotModified);
        if (shown != read)
            dw_main.setcell(row, "handler", shown);
    }
}

// --- what the customer buys --------------------------------------------------------------

int w_khxx::items::pfc_itemchanged(int row, const QString &column, const QString &data)
{
    return f_trimcode(*this, row, {"p_khspxx_khspcode", "p_khspxx_khsptxm"}, column, data);
}

int w_khxx::items::scanned(const QString &code)
{
    const QString price = "p_khspxx_dj";
    // In other columns 0 is returned without a search.
    return getcolumnname() == price ? f_gotoproduct(*this, code, price) : 0;
}

int w_khxx::pfc_btn_add_click()
{
    return of_pick({.picker = "w_spxx_tree",
                    .key = "p_khspxx_spcode",
                    .columns = static_cast<product_lines &>(dw_detail).i_product_cols,
                    .drop_empty = true,
                    .after =
                        [this](int row) {
                            // A product without a wholesale price arrives with an empty customer
                            // price, which becomes 0 here. A price that was brought along is kept.
                            if (dw_detail.getitem(row, "p_khspxx_dj").isnull())
                                dw_detail.setitem(row, "p_khspxx_dj", 0);
                        }}) &&
        dw_detail.setcolumn("p_khspxx_dj");
}

int w_khxx::pfc_validate()
{
    // The argument true also finds repeated products, so the message below has to tell two cases
    // apart: an empty product key means none was given, otherwise the product is there twice.
    const int wrong = static_cast<product_lines &>(dw_detail).of_findwrong(true);
    if (!wrong)
        return 0;
    const QString code = dw_detail.getitem(wrong, "p_spxxb_spdm").text();
    usemessage.stringparm = of_refuse(dw_detail, wrong, "p_spxxb_spdm",
                                      dw_detail.getitem(wrong, "p_khspxx_spcode").isnull()
                                          ? " 第 " + QString::number(wrong) + " 行没有指定商品!"
                                          : "商品 " + code + " 重复，请检查!");
    return -1;
}

QString w_khxx::pfc_recheck()
{
    // The customer's salesperson is looked up first; if that one is gone, the lines are not
    // examined.
    if (const QString gone = f_findgone(dw_main, {reference::staff("handler")}); !gone.isEmpty())
        return gone;
    return f_findgone(dw_detail,
                      {reference::partner("p_khspxx_khcode", "客户"), reference::product("p_khspxx_spcode")});
}
