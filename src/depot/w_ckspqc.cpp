/*
 * Edits the opening stock of one warehouse and category at a time. The rows have to exist before
 * they can be shown: of_refresh_all makes them through wf_refresh_sp when the window opens, when
 * it is activated after sqlca.version() has changed, and before the 建账 dialog. A choice in the
 * tree then leads to pfc_retrieve1, which reads the lines and locks the grid if the warehouse is
 * set up. pfc_recheck asks the same question again before a save.
 */
#include "depot/w_ckspqc.h"

#include "masterfile/records.h"
#include "platform/value/convert.h"
#include "services/messages.h"
#include "templates/mistakes.h"
#include "templates/of_calc_line.h"
#include "vantor/n_cst_spec.h"

#include <QScopeGuard>

// --- tree -------------------------------------------------------------------------------

int w_ckspqc::depots::selectionchanged(int oldhandle, int newhandle)
{
    owner<w_ckspqc>().pfc_setinformation("请点仓库下面的商品类别"); // until its lines appear
    return warehouse_tree::selectionchanged(oldhandle, newhandle);
}

// --- lines ------------------------------------------------------------------------------

int w_ckspqc::lines::pfc_retrieve1(const Value &category)
{
    auto &window = owner<w_ckspqc>();
    // Only the category is passed in. The warehouse is the root above the current item of the
    // tree; without a root nothing is read.
    const int root = window.tv_main.of_getroothandle(window.tv_main.of_currentitemhandle());
    if (root < 1)
        return 0;
    const qint64 warehouse = window.tv_main.of_getdata(root).whole64();
    const int year = gnv_logininf.of_getworkyear();
    const Reading<bool> inited = gnv_spec.of_already_init_depot(year, warehouse);
    if (inited.failed()) {
        // The lines of the previous choice are cleared, or they would stay on show under the new
        // one.
        reset();
        f_msgerr(inited.error().text);
        return -1;
    }
    // Set anew at each reading, because the same grid shows warehouses in both states.
    modify(*inited ? "grid.readonly=yes" : "grid.readonly=no");
    window.pfc_setinformation(*inited ? "本仓库已经建帐，漏掉的库存请用“仓库 → 期初商品盘点”补"
                                      : "本仓库还未建帐，全部录完以后请按“建账”");
    return retrieve({warehouse, category, year, 0});
}

// Tab skips the proposed price, which changes no cost. Otherwise the next quantity would land there.
GridCore::Cell w_ckspqc::lines::nextcell(Cell from, bool forward) const
{
    // The second step starts from the skipped cell and keeps the direction, so moving backward
    // passes over the price as well.
    const Cell next = code_rows::nextcell(from, forward);
    return next.column == columnnumber("p_spqcb_qcjg") ? code_rows::nextcell(next, forward) : next;
}

int w_ckspqc::lines::itemchanged(int row, const Item &dwo, const QString &data)
{
    const QString refusal = of_checkpackages(dwo.name, data, getitem(row, "p_spxxb_spbzs"));
    return refusal.isEmpty() ? code_rows::itemchanged(row, dwo, data) : f_msginfo(refusal);
}

int w_ckspqc::lines::pfc_after_itemchanged(const QString &column, int row)
{
    code_rows::pfc_after_itemchanged(column, row);
    if (column != "p_spqcb_zjsl" && column != "p_spqcb_sjsl")
        return 0;
    for (const char *count : {"p_spqcb_zjsl", "p_spqcb_sjsl"}) // the total depends on both, so both are saved with it
        setitemstatus(row, count, Primary, DataModified);
    return setitem(
        row, "p_spqcb_sltotal",
        of_calc_total(getitem(row, "p_spqcb_zjsl"), getitem(row, "p_spxxb_spbzs"), getitem(row, "p_spqcb_sjsl")));
}

// --- window -----------------------------------------------------------------------------

// Pieces typed as packages, or the next product's quantity as loose units.
static const QList<mistake_rule> mistakes{
    {"p_spqcb_zjsl", "p_spqcb_sltotal",
     [](const record_cells &value) {
         const line_numbers line{
             .zjsl = value("p_spqcb_zjsl"), .sjsl = value("p_spqcb_sjsl"), .spbzs = value("p_spxxb_spbzs")};
         return f_maybepieces(line) || !findmistakes(line, {}).isEmpty();
     },
     "整件数量 %1，一共就是 %2"},
};

w_ckspqc::w_ckspqc() :
    w_frame_main_tree_and_detail_dw_1({.tree = make<depots>, .detail = make<lines>}),
    i_mistakes("p_spxxb_spdm", "p_spxxb_spmc", mistakes)
{
    settitle("商品期初");
    settakesscans(true);
    i_s_nullmsg = "请先填“仓库基础信息”！";
    // Rows come from wf_refresh_sp, one for each product, so lines are neither added nor deleted
    // by hand.
    uo_add.setvisible(false);
    uo_delete_detail.setvisible(false);

    tv_main.i_i_begin_retrieve_level = 2;
    tv_main.addpicture("pic\\16\\bag.bmp");
    tv_main.addpicture("pic\\16\\book.bmp");

    dw_detail.setdataobject("dw_spqc");
    dw_detail.i_s_main_link_col_name = "#1";
    dw_detail.i_s_detail_link_col_name = "p_spxxb_spdl";
    dw_detail.i_b_auto_addrow_when_downarrow = false;
    dw_detail.i_b_enter_stays = true;
    dw_detail.i_b_auto_set_dict = false;
    dw_detail.i_s_fillsequencecol = "p_spqcb_id";
    dw_detail.i_s_sequence = "pubsequence";
    dw_detail.i_i_sequencefilltype = 3;
}

int w_ckspqc::pfc_open()
{
    w_frame_main_tree_and_detail_dw_1::pfc_open();
    // After a failure the tree is left alone: the error has been shown, and the window may already
    // be closing.
    if (of_refresh_all())
        tv_main.expanditem(tv_main.finditem(RootItem, 0)); // the lines appear once a category is chosen
    return 0;
}

int w_ckspqc::scanned(const QString &code) { return f_gotoproduct(dw_detail, code, "p_spqcb_sjsl"); }

void w_ckspqc::of_activated()
{
    w_frame_main_tree_and_detail_dw_1::of_activated();
    // The order of the tests matters. An unchanged version spares the work; after a change the
    // rows are made even if there are unsaved entries, but the lines are read again only if
    // nothing is pending or unsaved, so that typing is not lost.
    if (i_l_refreshed != sqlca.version() && of_refresh_all() && !dw_detail.ispending() && !of_need_save())
        dw_detail.of_reread([this] { tv_main.of_retrieve_dw_detail(); });
}

// Opening stock saved after 建账 would never be posted.
QString w_ckspqc::pfc_recheck()
{
    // The lock on the grid dates from the last reading, and 建账 may have been done since. A failed
    // check also returns a text, so it stops the save too.
    const Value warehouse = tv_main.of_getdata(tv_main.of_getroothandle(tv_main.of_currentitemhandle())).whole64();
    const Reading<bool> inited = gnv_spec.of_already_init_depot(gnv_logininf.of_getworkyear(), warehouse);
    if (inited.failed())
        return inited.error().text;
    return *inited ? "本仓库已经建帐，不能保存！\r\n请用“仓库 → 期初商品盘点”录入。" : "";
}

QString w_ckspqc::wf_refresh_sp(qint64 alckcode, int aiyear, int aiqj)
{
    const Arguments period{aiyear, alckcode, aiqj};
    const QString place = " ckcode = :ckcode and qjxh = :period";
    // A warehouse with any row in p_spkcb counts as set up, and its rows of other years are then
    // neither deleted nor moved.
    const QString notsetup = place + " and not exists (select * from p_spkcb where ckcode = :ckcode)";
    const QString rows = " from p_spqcb where synd = :year and" + place;
    // The program used to keep one row per year, and such rows may still exist. The latest year wins, but a 0 from
    // after this year loses: opening the window with a mistyped work date was enough to create it.
    const QString rank = "case when synd > :year and sltotal = 0 then -synd else synd end";
    // The order is needed: first one row per product is left, then that row moves to :year, so the
    // move cannot create duplicates. Then rows of deleted products go and missing ones are added
    // with 0. Example for :year 2024: a row of 2023 with 5 and one of 2025 with 0 rank 2023 and
    // -2025, so the 2025 row is deleted and the 2023 row becomes 2024. With 7 in the 2025 row it
    // would rank 2025 and win. The columns in rank have no prefix, so inside the subquery they
    // belong to q.
    return sqlca.of_finish(sqlca.execall({
        {"delete from p_spqcb where " + rank + " < (select max(" + rank +
             ") from p_spqcb q where q.spcode = p_spqcb.spcode and" + place + ") and" + notsetup,
         period},
        {"update p_spqcb set synd = :year where synd <> :year and" + notsetup, period},
        {"delete" + rows + " and spcode not in (select spcode from p_spxxb)", period},
        {"insert into p_spqcb (synd, ckcode, qjxh, spcode, zjsl, sjsl, sltotal, qcjg)"
         " select :year, :ckcode, :period, spcode, 0, 0, 0, dj from p_spxxb"
         " where exists (select * from p_stock where ckcode = :ckcode) and spcode not in (select spcode" +
             rows + ") order by spcode",
         period},
    }));
}

bool w_ckspqc::of_refresh_all()
{
    const int year = gnv_logininf.of_getworkyear();
    QList<qint64> warehouses;
    int missing = 0;
    // For each warehouse the query gives the number of products less its rows for this year. The
    // sum only decides about the waiting message: 6000 products and 200 rows add 5800, which is
    // above the limit.
    if (const SqlError failed = sqlca.readrows(
            "select ckcode, (select count(*) from p_spxxb) - (select count(*) from p_spqcb q"
            " where q.ckcode = w.ckcode and q.synd = :year and q.qjxh = 0) from p_stock w order by ckcode",
            {year}, [&](const Value *v) {
                warehouses.append(v[0].whole64());
                missing += v[1].whole();
            })) {
        f_msgerr(failed.text);
        if (!i_l_refreshed) // the window is opening and has nothing to show
            closewindow(this);
        return false;
    }
    // Both guards act at each return below, also after an error. So the version is taken after the
    // rows were made, and a failed attempt is not repeated at activation until the version changes
    // again.
    const auto noted = qScopeGuard([this] { i_l_refreshed = sqlca.version(); });
    const auto waited = qScopeGuard([] { gnv_app.of_closewait(); });
    if (missing > 5000) // a large firm's first time in a year; otherwise it is quick
        gnv_app.of_showwait("正在处理期初商品数据，请耐心稍候...");
    // Stops at the first warehouse that fails. Those before it keep their new rows, since each
    // call commits its own work.
    for (const qint64 warehouse : std::as_const(warehouses))
        if (const QString error = wf_refresh_sp(warehouse, year, 0); !error.isEmpty()) {
            f_msgerr("无法处理期初商品数据!\r\n" + error);
            return false;
        }
    return true;
}

// The dialog uses what is stored, so the user is asked to save first.
void w_ckspqc::of_make()
{
    if (!of_ask_save() || !of_refresh_all())
        return;
    openwindow("w_ckinit");
    pfc_rollback();
}

int w_ckspqc::pfc_before_print()
{
    const int item = tv_main.of_currentitemhandle(), warehouse = tv_main.of_getroothandle(item);
    uo_print_manager.maintitle = quoted(gnv_logininf.of_getconame() + "商品期初");
    uo_print_manager.lefttitle1 = quoted("仓库：" + tv_main.of_getlabel(warehouse));
    // If the warehouse itself is the current item there is no category to name, and the title
    // stays empty.
    uo_print_manager.centertitle1 = item == warehouse ? QString() : quoted("类别：" + tv_main.of_getlabel(item));
    uo_print_manager.righttitle1 = quoted(QString("年度：%1").arg(gnv_logininf.of_getworkyear()));
    return 0;
}
