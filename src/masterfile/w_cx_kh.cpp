/*
 * Edits the special prices a customer gets in given periods. The current tree item supplies the
 * customer key by which promotions are read, which new promotions receive, and without which
 * neither a promotion nor a price line can be added. Key 0 stands for the root above the customers
 * and locks both grids. Price lines hang on a promotion through fplsh. Before a save goes through,
 * pfc_validate looks for lines without a product in the grid, while pfc_recheck asks the database
 * whether the customer, promotion and products still exist.
 */
#include "masterfile/w_cx_kh.h"

#include "masterfile/records.h"
#include "services/messages.h"
#include "templates/references.h"
#include "uibase/data/n_custom_message.h"

w_cx_kh::w_cx_kh() :
    w_frame_main_tree_and_mddw({.main = make<promotions>, .detail = make<prices>, .tree = make<customers>})
{
    settitle("促销-客户");
    settakesscans(true);
    tv_main->i_i_levelcount = 2;
    tv_main->i_b_showdata = false;
    tv_main->addpicture("pic\\16\\bag.bmp");
    tv_main->addpicture("pic\\16\\book.bmp");

    dw_main.setdataobject("d_cx_kh");
    dw_main.i_b_auto_addrow_when_downarrow = false;
    dw_main.i_b_doubleclicksort = true;
    dw_main.i_b_can_copy = dw_detail.i_b_can_copy = true;
    dw_main.i_s_fillsequencecol = "fplsh";
    dw_main.i_s_sequence = "pubsequence";
    dw_main.i_b_allow_main_modified_changerow = false;

    dw_detail.setdataobject("d_cx_kh_detail");
    // The two lists pair up by position: fplsh with p_cx_kh_detail_fplsh, khcode with
    // p_khspxx_khcode. The second pair matters to prices::pfc_itemchanged, which looks up the
    // usual price by the line's p_khspxx_khcode.
    dw_detail.i_s_main_link_col_name = "fplsh,khcode";
    dw_detail.i_s_detail_link_col_name = "p_cx_kh_detail_fplsh,p_khspxx_khcode";
    dw_detail.i_s_autouniquefiltercol = "p_spxxb_spdm";
    dw_detail.i_s_fillrownumcol = "p_cx_kh_detail_detailid";
    dw_detail.i_b_autodecimalformat = true;
    // In each pair the first name is a column of the chosen product and the second the column of
    // this grid that takes it. pfc_btn_add_click hands the same pairs to the picker.
    auto &lines = static_cast<prices &>(dw_detail);
    lines.i_s_product_col = "p_cx_kh_detail_spcode";
    lines.i_product_cols.emplace_back("spcode", "p_cx_kh_detail_spcode");
    lines.i_product_cols.emplace_back("pfj", "p_spxxb_pfj");
    lines.of_linkproducts();

    uo_print_manager.i_b_use_keyword = true;
    uo_print_manager.of_setkeyworddw(&dw_main);
    uo_print_manager.of_decodekeywordfromdw(dw_main);
    // The quotes inside the raw string belong to the title, which is an expression joining literal
    // text with bracketed keywords.
    uo_print_manager.lefttitle1 = R"("客户："+[客户])";
    uo_print_manager.lefttitle2 = R"("促销期间："+[开始日期]+" 到 "+[结束日期])";
    uo_print_manager.of_addkeyword("khmc", "[客户]");
}

int w_cx_kh::pfc_before_print()
{
    // The customer's name is taken from the tree just before printing, because the current
    // customer may have changed since the window was built.
    uo_print_manager.of_setkeyworddata("khmc", tv_main->of_getlabel(tv_main->of_currentitemhandle()));
    return 0;
}

// --- customers ------------------------------------------------------------------------

tree_query w_cx_kh::customers::pfc_need_data(int, int parentlevel, const QString &)
{
    // The single root has key 0, which hascustomer() takes to mean that no customer is chosen.
    if (parentlevel == 0)
        return {"select 0 khcode, '所有客户' khmc from dummy"};
    return {"select khcode, khmc from p_khxxb where khlx = :type order by naturalorder(khdm) nulls first, khcode",
            {gci_client}};
}

int w_cx_kh::customers::selectionchanged(int oldhandle, int newhandle)
{
    const int answer = header_tree::selectionchanged(oldhandle, newhandle);
    auto &window = owner<w_cx_kh>();
    // Level 1 is the root 所有客户, where a new row would have no customer, so both grids are locked
    // there. Level 2, a customer, unlocks them again.
    const QString readonly = of_getlevel(newhandle) < 2 ? "grid.readonly=yes" : "grid.readonly=no";
    window.dw_main.modify(readonly);
    window.dw_detail.modify(readonly);
    return answer;
}

Value w_cx_kh::customer() const { return tv_main->of_getdata(tv_main->of_currentitemhandle()).whole64(); }

// Relies on f_msginfo() returning nonzero: for customer 0 the notice appears and the negation
// turns its result into false.
bool w_cx_kh::hascustomer() { return !(customer() == 0) || !f_msginfo("增加促销单必须指定客户！"); }

// --- promotions -----------------------------------------------------------------------

int w_cx_kh::pfc_btn_new_click() { return hascustomer() ? w_frame_main_tree_and_mddw::pfc_btn_new_click() : 0; }

int w_cx_kh::promotions::pfc_afterinsertrow(int row)
{
    u_dw_main::pfc_afterinsertrow(row);
    // pfc_retrieve() asks by this same key, so a promotion must carry it to come back under its
    // customer.
    setitem(row, "khcode", owner<w_cx_kh>().customer());
    return setitem(row, "stat", 0);
}

// Deletes all its lines, even if another desk has changed them meanwhile.
int w_cx_kh::promotions::pfc_deleting(int row)
{
    // Works by key in the database, not by the rows on screen. A failure is rolled back and
    // reported, and the lines stay in the grid.
    if (const SqlError failed = sqlca.exec("delete from p_cx_kh_detail where fplsh = ?", {getitem(row, "fplsh")}))
        return f_msgerr(sqlca.of_undo(failed));
    // The stored lines are gone by now, so the grid is cleared to match.
    of_reset_detail_dw();
    return 0;
}

// A copy belongs to the current customer and gets its key when it is saved.
int w_cx_kh::promotions::pfc_paste_item(const QString &column, int) { return column != "khcode" && column != "fplsh"; }

int w_cx_kh::promotions::rbuttonup(int x, int y, int row, const Item &dwo)
{
    // The lines are copied with their promotion, so their flag is set too; their own menu may have cleared it.
    i_b_can_copy = owner<w_cx_kh>().dw_detail.i_b_can_copy = !(owner<w_cx_kh>().customer() == 0);
    return u_dw_main::rbuttonup(x, y, row, dwo);
}

// --- their prices -----------------------------------------------------------------------

int w_cx_kh::scanned(const QString &code)
{
    return hascustomer() ? f_gotoproduct(dw_detail, code, "p_cx_kh_detail_cxj") : 1;
}

int w_cx_kh::pfc_btn_add_click()
{
    if (!hascustomer())
        return 0;
    // Row 0 means that there is no promotion for the lines to belong to.
    if (!dw_main.getrow())
        return f_msginfo("请先新建促销单！");
    // The picker is told the customer through this shared message, so it must be set before
    // of_pick() opens it.
    usemessage.longparm = customer().whole64();
    return of_pick({.picker = "w_spxx_tree_spec_customer",
                    .key = "p_cx_kh_detail_spcode",
                    .columns = static_cast<prices &>(dw_detail).i_product_cols,
                    .keep_twice = false,
                    .drop_empty = true}) &&
        dw_detail.setcolumn("p_cx_kh_detail_cxj");
}

int w_cx_kh::pfc_validate()
{
    // Called with false, unlike in the customer window, where true also finds products entered
    // twice. The refusal here therefore speaks of a missing product alone.
    const int wrong = static_cast<prices &>(dw_detail).of_findwrong(false);
    if (!wrong)
        return 0;
    usemessage.stringparm =
        of_refuse(dw_detail, wrong, "p_spxxb_spdm", " 第 " + QString::number(wrong) + " 行没有指定商品!");
    return -1;
}

QString w_cx_kh::pfc_recheck()
{
    // The customer comes first: if it is gone, that is the answer and the lines are not looked up.
    if (const QString gone = f_findgone(dw_main, {reference::partner("khcode", "客户")}); !gone.isEmpty())
        return gone;
    return f_findgone(dw_detail,
                      {{"p_cx_kh_detail_fplsh", "促销单", "select fplsh from p_cx_kh where fplsh in (:keys)"},
                       reference::product("p_cx_kh_detail_spcode")});
}

int w_cx_kh::prices::insertrow(int before)
{
    // Without a current promotion a line would have no fplsh to link to, so -1 is returned and no
    // row is added.
    if (!owner<w_cx_kh>().dw_main.getrow()) {
        f_msginfo("请先新建促销单！");
        return -1;
    }
    return product_lines::insertrow(before);
}

int w_cx_kh::prices::pfc_itemchanged(int row, const QString &column, const QString &data)
{
    if (column != i_s_product_col)
        return 0;
    Value usual = 0;
    const SqlError failed = sqlca.read("select dj from p_khspxx where spcode = ? and khcode = ?",
                                       {data, getitem(row, "p_khspxx_khcode")}, {&usual});
    // After a failed read the cell is emptied, so that the usual price of the previous product
    // does not stand beside the new one.
    setitem(row, "p_khspxx_dj", failed ? Value() : usual);
    return failed ? f_msgerr(failed.text) : 0;
}

int w_cx_kh::prices::pfc_paste_item(const QString &column, int clipboardrow)
{
    // The line number is filled in by this grid itself, and the usual price is looked up when the
    // product changes, so neither is taken from the copied line.
    if (column == "p_cx_kh_detail_detailid" || column == "p_khspxx_dj")
        return 0;
    return product_lines::pfc_paste_item(column, clipboardrow);
}

int w_cx_kh::prices::rbuttonup(int x, int y, int row, const Item &dwo)
{
    // This overwrites the flag that promotions::rbuttonup sets, which is why that method sets it
    // anew.
    i_b_can_copy = owner<w_cx_kh>().dw_main.getrow() > 0;
    return product_lines::rbuttonup(x, y, row, dwo);
}
