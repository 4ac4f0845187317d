/*
 * Edits invoices that are put together from lines of sales, purchases and returns. One class
 * serves all four kinds; the code in i_s_lb filters the invoices, is stored in new ones and
 * restricts the source documents. The hidden dw_detail holds the real lines, which the window
 * w_fp_sel fills, while dw_show on top of it shows them summed by product and price. Whatever
 * changes the lines must therefore call wf_show_fp_data afterwards. Before saving, wf_recheck
 * compares new and changed lines with their source documents and removes those that no longer
 * agree.
 */
#include "invoicing/w_fp.h"

#include "platform/value/convert.h"
#include "services/messages.h"
#include "uibase/data/n_custom_message.h"
#include "vantor/n_cst_spec.h"

const invoice_kind invoice_kinds[4] = {
    {"w_fp_xsd", "XSD", "发票-销售"},
    {"w_fp_xth", "XTH", "发票-客户退货"},
    {"w_fp_jhd", "JHD", "发票-进货"},
    {"w_fp_jth", "JTH", "发票-退货给供应商"},
};

// --- header -----------------------------------------------------------------------------

int w_fp::header::pfc_afterinsertrow(int row)
{
    document_header::pfc_afterinsertrow(row);
    setitem(row, "yhmc", gnv_logininf.of_getusername());
    setitem(row, "lx", "PTFP");
    setitem(row, "lb", owner<w_fp>().i_s_lb);
    return setitem(row, "kprq", gnv_logininf.of_getworkdate());
}

int w_fp::header::itemchanged(int row, const Item &dwo, const QString &data)
{
    auto &window = owner<w_fp>();
    // Both are taken before the base class handles the change, since afterwards the old partner
    // and the rest of the old header could not be restored.
    const Value party = getitem(row, "khcode");
    const FullState before = getfullstate();
    const int answer = document_header::itemchanged(row, dwo, data);
    // The lines come from documents of one partner, so the partner is fixed while there are any.
    // The comparison uses the cell and not the column name, and so also catches a partner changed
    // through another column.
    if (window.dw_detail.rowcount() && !identical(getitem(row, "khcode"), party)) {
        setfullstate(before);
        f_msginfo("已经有指定单位的发票明细数据，如果要修改，请删除本单或删除明细数据!");
        return 2;
    }
    // Only this type sets a rate; choosing another one leaves the present rate as it is.
    if (dwo.name == "lx" && data == "ZZSFP")
        setitem(row, "slv", 17);
    window.wf_calc_slv(getitem(row, "slv"));
    return answer;
}

int w_fp::header::rowfocuschanged(int row)
{
    // The base class goes first, so that the summary is built from the lines that dw_detail holds
    // after the change of row.
    const int answer = document_header::rowfocuschanged(row);
    owner<w_fp>().wf_show_fp_data();
    return answer;
}

// --- window -----------------------------------------------------------------------------

w_fp::w_fp(const invoice_kind &kind) : w_frame_twodw_md_3_inf_dj_with_check({.main = make<header>}), i_s_lb(kind.code)
{
    settitle(kind.title);
    i_s_no_tablename = "p_fp";
    i_s_where = QString("lb = '%1'").arg(i_s_lb);
    i_s_main_date_fieldname = "kprq";
    i_s_kind = "FAP";
    i_s_line_key = "djfplsh";
    uo_delete_detail.setvisible(false);
    uo_autocheck.setvisible(false);

    dw_main.setdataobject("d_fp");
    dw_main.modify(of_issale() ? "khcode.dddw.name=ddw_kh" : "khcode.dddw.name=ddw_gys");
    dw_main.i_b_auto_set_dict = false;
    dw_main.i_b_detail_must_have_data = true;
    dw_main.i_s_autouniquefiltercol = "khcode";
    dw_main.setheight(372); // three lines

    dw_detail.setdataobject("d_fp_sel");
    dw_detail.setvisible(false);
    dw_detail.i_s_main_link_col_name = dw_detail.i_s_detail_link_col_name = "fplsh";
    dw_detail.i_s_fillrownumcol = "detailid";
    dw_detail.i_s_autouniquefiltercol.clear();
    dw_detail.i_b_dddw_defaultvalue = dw_detail.i_b_if_zerorow_then_addrow = false;
    dw_detail.i_b_auto_addrow_when_downarrow = false; // it is hidden

    dw_show.setdataobject("d_fp_sel");
    dw_show.setnumbered(true);
    dw_show.modify("grid.readonly=yes");
    dw_show.i_b_auto_addrow_when_downarrow = false;
    dw_show.i_l_modified_data_color = -1;
    dw_show.of_linktodddw("spcode", "spgg", "spgg");
    dw_show.of_linktodddw("spcode", "spdw", "spdw");

    uo_print_manager.i_b_use_keyword = true;
    uo_print_manager.maintitle = quoted(kind.title);
    uo_print_manager.lefttitle1 = R"("发票号："+[发票号])";
    uo_print_manager.righttitle1 = R"("开票日期："+[开票日期])";
    uo_print_manager.lefttitle2 = R"("单位："+[单位])";
    uo_print_manager.righttitle2 = R"("发票类型："+[发票类型])";
    uo_print_manager.rightfootnote1 = R"("开票人："+[开票人])";
}

int w_fp::open()
{
    const int answer = w_frame_twodw_md_3_inf_dj_with_check::open();
    dw_show.settransobject(sqlca);
    splitbar.of_register(&dw_show, u_st_splitbar::below);
    // Prints the summary, not the hidden lines.
    uo_print_manager.of_setinputdw(&dw_show);
    return answer;
}

int w_fp::of_arrange()
{
    // The base class must go first: it places dw_detail, whose rectangle dw_show then takes over.
    w_frame_twodw_md_3_inf_dj_with_check::of_arrange();
    dw_show.setpos(dw_detail.x(), dw_detail.y());
    dw_show.setsize(dw_detail.width(), dw_detail.height());
    return 0;
}

int w_fp::pfc_btn_add_click()
{
    if (of_header("khcode").whole64() < 1)
        return f_msginfo(of_refuse(dw_main, dw_main.getrow(), "khcode", "请先指定客户!"));
    // The selection window works directly on dw_detail through the pointer passed below. This copy
    // brings the lines back when it is closed without OK.
    const GridCore::FullState before = dw_detail.getfullstate();
    usemessage.longparm = of_header("khcode").whole64();
    usemessage.stringparm = i_s_lb;
    usemessage.stringparmex = of_storednumber();
    usemessage.powerobjectparm = &dw_detail;
    openwindow("w_fp_sel");
    if (usemessage.stringaction == "OK")
        wf_show_fp_data();
    else
        dw_detail.setfullstate(before);
    return 0;
}

// --- summary ----------------------------------------------------------------------------

void w_fp::wf_show_fp_data()
{
    if (dw_main.getrow() < 1)
        return;
    dw_show.setredraw(false);
    dw_show.reset();
    QHash<std::pair<qint64, QString>, int> rows; // by product and price
    bool reread = false;
    for (int line = 1; line <= dw_detail.rowcount(); line++) {
        const Value product = dw_detail.getitem(line, "spcode"), price = dw_detail.getitem(line, "dj");
        // A new key yields 0, which no row has, as rows count from 1. Because row is a reference,
        // assigning it below also records the row in the hash. Lines of 10 and 5 for one product
        // at 2.5 thus share a row showing 15, while the same product at 2.4 gets its own. Lines
        // without a price are not merged.
        int &row = rows[{product.whole64(), price.text()}];
        if (!row || price.isnull()) {
            row = dw_show.insertrow(0);
            // The exchange allows one reread per call, however many products are missing from the
            // list.
            if (dw_show.lookup("spcode", product, "spcode").isnull() && !std::exchange(reread, true))
                dw_show.getchild("spcode")->retrieve(); // the product is newer than the list
            dw_show.setitem(row, "spcode", product);
            dw_show.setitem(row, "dj", price);
            dw_show.of_refreshlink(row, "spcode", product);
        }
        dw_show.setitem(row, "sltotal",
                        dw_show.getitem(row, "sltotal").number() + dw_detail.getitem(line, "sltotal").number());
    }
    // Comes after all rows are filled, because it also clears their modified state.
    wf_calc_slv(of_header("slv"));
    dw_show.setredraw(true);
}

void w_fp::wf_calc_slv(const Value &adecslv)
{
    for (int row = 1; row <= dw_show.rowcount(); row++)
        dw_show.setitem(row, "slv", adecslv);
    // The summary is derived data, so its cells must not count as changes made by the user.
    dw_show.resetupdate();
}

// --- saving -----------------------------------------------------------------------------

int w_fp::pfc_validate()
{
    usemessage.stringparm = dw_detail.rowcount() ? "" : "没有输入明细数据!不能保存!";
    // Going upwards lets the topmost faulty row have the last word. Without lines the loop does
    // not run and the message about missing data stands.
    for (int row = dw_detail.rowcount(); row > 0; row--)
        if (dw_detail.getitem(row, "sltotal").number() == 0)
            usemessage.stringparm = QString(" 第 %1 行必须输入数量!").arg(row);
    return usemessage.stringparm.isEmpty() ? 0 : -1;
}

// Runs whether the invoice is being completed or only saved, as the argument is ignored. A refusal
// leaves the outdated lines already removed.
QString w_fp::wf_recheck(bool)
{
    const auto cell = [this](int row, const char *column) { return dw_detail.getitem(row, column); };
    QHash<std::pair<QString, int>, int> stale; // rows by document and line, until the line is found unchanged
    QStringList documents;
    // Lines whose quantity is unmodified since they were loaded are not checked again.
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        if (dw_detail.getitemstatus(row, "sltotal", Primary) != NotModified) {
            documents.append(cell(row, "djfplsh").text());
            stale.insert({documents.last(), cell(row, "djdetailid").whole()}, row);
        }
    if (stale.isEmpty())
        return {};

    // The inner sum is what other invoices have already taken from the line; this invoice is left
    // out, or its own saved quantity would count against it. A document that is no longer at stat
    // 100, or now has another partner or kind, returns no rows, so its lines stay stale.
    const QString select = "select d.fplsh, d.detailid, d.spcode, d.%3, d.shtotal,"
                           " coalesce((select sum(f.sltotal) from p_fpdetail f"
                           " where f.djfplsh = d.fplsh and f.djdetailid = d.detailid and f.fplsh <> :invoice), 0)"
                           " from %1 m join %1detail d on d.fplsh = m.fplsh where m.fplsh in (:documents)"
                           " and m.stat = 100 and m.khcode = :party and m.%2 = :kind";
    if (const SqlError failed = sqlca.readrows(
            of_issale() ? select.arg("p_spxs", "saletype", "price") : select.arg("p_sprkd", "rkfplx", "spjj"),
            {of_storednumber(), documents, of_header("khcode"), i_s_lb}, [&](const Value *v) {
                const auto found = stale.constFind({v[0].text(), v[1].whole()});
                const auto same = [&](const Value &now, const char *shown) {
                    // Only the database figure is rounded: 2.50004 now still matches 2.5 in the
                    // grid, but 2.5001 does not.
                    return now.number().rounded(4) == cell(*found, shown).number();
                };
                // The query returns all lines of each document, also those not on this invoice.
                // The test for cend must come first, because same reads the row through found.
                if (found != stale.cend() && v[2] == cell(*found, "spcode") && same(v[3], "dj") &&
                    same(v[4], "shtotal") && same(v[5], "kpsl"))
                    stale.erase(found);
            }))
        return failed.text;
    if (stale.isEmpty())
        return {};
    QList<int> rows = stale.values();
    // Deletes from the bottom up, since removing row 2 first would turn row 5 into row 4.
    std::ranges::sort(rows, std::greater());
    // Read before the deletion. The last entry is the topmost stale row, so the message names its
    // document even if lines of others go too.
    const QString document = cell(rows.last(), "djfplsh").text();
    for (const int row : std::as_const(rows))
        dw_detail.deleterow(row);
    wf_show_fp_data();
    return "单据 " + document + " 已经改变，请重新选择!";
}
