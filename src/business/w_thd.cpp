/*
 * Builds a pick list from the sales documents ticked in the main grid. A changed tick posts
 * wf_makethd, which passes the numbers of all ticked documents to the detail grid in one
 * retrieval. of_activated reads both grids again when the database version differs from i_read,
 * and wf_catchup relies on it before a print.
 */
#include "business/w_thd.h"

#include "platform/value/convert.h"

w_thd::w_thd() : w_frame_twodw_md_3({.main = make<documents>, .detail = make<goods>})
{
    settitle("提货开单");
    dw_main.setdataobject("d_xsd_msel");
    dw_main.i_b_needupdate = dw_detail.i_b_needupdate = false;
    dw_main.i_b_auto_addrow_when_downarrow = dw_detail.i_b_auto_addrow_when_downarrow = false;
    dw_detail.setdataobject("d_thd");
    dw_detail.i_s_main_link_col_name = dw_detail.i_s_detail_link_col_name = "#1";
    dw_detail.i_b_autodecimalformat = true;
    dw_main.setheight(860); // room for all documents of a day
    for (u_tbbr *button : std::initializer_list<u_tbbr *>{&uo_new, &uo_delete_main, &uo_save, &uo_rollback, &uo_add,
                                                          &uo_delete_detail, &uo_query})
        button->setvisible(false);
    // The warehouse column is hidden because lefttitle1 prints it above each group.
    uo_print_manager.i_s_groupby = uo_print_manager.i_s_hidecols = "p_spxsdetail_ckcode";
}

int w_thd::documents::itemchanged(int row, const Item &dwo, const QString &data)
{
    const int answer = u_dw_main::itemchanged(row, dwo, data);
    if (dwo.name == "sel")
        post(this, [this] { owner<w_thd>().wf_makethd(); }); // once the cell has the new tick
    return answer;
}

QStringList w_thd::of_ticked() const
{
    QStringList numbers;
    for (int row = 1; row <= dw_main.rowcount(); row++)
        if (dw_main.getitem(row, "sel") == 1)
            numbers.append(dw_main.getitem(row, "fplsh").text());
    return numbers;
}

void w_thd::wf_makethd()
{
    // A failed read empties i_read, so the next activation reads again.
    const QStringList numbers = of_ticked();
    if (numbers.isEmpty())
        dw_detail.reset();
    else if (dw_detail.retrieve({QList<Value>(numbers.begin(), numbers.end())}) < 0)
        i_read.reset();
}

void w_thd::of_activated()
{
    w_frame_twodw_md_3::of_activated();
    // Taken before reading, so a change that arrives during the read still counts as newer next
    // time.
    const quint32 version = sqlca.version();
    if (i_read == version)
        return;
    // Ticks are kept by document number, as rows may move; a document no longer listed drops out
    // of the pick list.
    const QStringList ticked = of_ticked();
    dw_detail.of_reread([&] {
        // i_read is set before wf_makethd runs, so that a failure there can still clear it.
        dw_main.of_reread([&] { i_read = dw_main.pfc_retrieve() < 0 ? std::nullopt : std::optional(version); });
        for (int each = 1; each <= dw_main.rowcount(); each++)
            if (ticked.contains(dw_main.getitem(each, "fplsh").text()))
                dw_main.setcell(each, "sel", 1);
        wf_makethd();
    });
}

// Another desk may have corrected a sale while the window stayed in front.
bool w_thd::wf_catchup()
{
    of_activated();
    return i_read.has_value();
}

int w_thd::pfc_before_print()
{
    // With nine documents, seven numbers go on the second title line and two on a third, which
    // needs the higher band.
    const QStringList numbers = of_ticked(), further = numbers.mid(7);
    uo_print_manager.maintitle = quoted(gnv_logininf.of_getconame() + "提货单");
    uo_print_manager.lefttitle1 = R"("出货仓库："+lookupdisplay(p_spxsdetail_ckcode))";
    uo_print_manager.lefttitle2 = quoted("销售单号：" + numbers.mid(0, 7).join(','));
    uo_print_manager.lefttitle3 = quoted(QString(10, ' ') + further.join(','));
    uo_print_manager.i_i_title_level_count = further.isEmpty() ? 2 : 3;
    uo_print_manager.titlebandheight = further.isEmpty() ? 180 : 250;
    return 0;
}
