/*
 * Moves goods from the warehouse in dcckcode to the one in drckcode. A line has two quantities:
 * sltotal is what was ordered and shtotal what was really moved, and the stock follows shtotal
 * alone. wf_autocheck copies the first into the second where it is empty, wf_check refuses
 * incomplete documents, wf_questions compares the quantities with the stock, and wf_oper books
 * them without checks of its own.
 */
#include "depot/w_spdb.h"

#include "platform/value/convert.h"
#include "uibase/data/n_custom_message.h"

// The window keeps a reference to this, not a copy, so it has to outlive each window; being
// static, it does.
static const depot_kind kind = {.code = "DBD",
                                .title = "商品调拨",
                                .caption = "调拨商品明细",
                                .table = "p_spdb",
                                .date = "dbtime",
                                .header = "dw_spdb",
                                .lines = "dw_spdb_detail",
                                .total = "sltotal",
                                .cost = "cbj",
                                .nolines = "没有输入进货的商品数据!不能保存!",
                                .correction = "调错了的，请照样再开一张，把调出仓库和调入仓库对调。"};

int w_spdb::header::pfc_afterinsertrow(int row)
{
    depot_header::pfc_afterinsertrow(row);
    return setitem(row, "opcode", gnv_logininf.of_getuserid().toInt());
}

w_spdb::w_spdb() : w_depot(kind, {.main = make<header>, .detail = make<depot_lines>})
{
    // shtotal is left out on purpose of meaning: wf_check has to tell an empty cell from a typed
    // 0.
    i_s_zero_cols = QStringList{"zjsl", "sjsl"};
    i_s_scan_quantity = "zjsl";
    i_b_takes_stock = true;
    i_s_undone = "货还没有调拨\n货到了";
    i_s_line_qty += ",p_spdbdetail_shtotal";
    uo_print_manager.maintitle = quoted("商品调拨单");
    uo_print_manager.titlebandheight = 250;
    uo_print_manager.footerbandheight = 180;
    uo_print_manager.i_i_title_level_count = 3;
}

int w_spdb::pfc_btn_add_click()
{
    // Tells the selection window which warehouse the goods leave, so it has to be set before that
    // window is opened.
    usemessage.longparm = of_header("dcckcode").whole64();
    return of_choose("w_spxx_tree_spec_ck");
}

int w_spdb::wf_autocheck()
{
    // Only empty cells are filled, so a typed quantity stays, even a 0. A line without an ordered
    // quantity remains empty, and wf_check then refuses it.
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        if (const Value ordered = dw_detail.getitem(row, "p_spdbdetail_sltotal");
            !ordered.isnull() && dw_detail.getitem(row, "p_spdbdetail_shtotal").isnull())
            dw_detail.setitem(row, "p_spdbdetail_shtotal", ordered);
    return 0;
}

QString w_spdb::wf_check()
{
    if (of_header("dcckcode").isnull())
        return of_refuseheader("dcckcode", "请指定调出仓库!");
    if (of_header("drckcode").isnull())
        return of_refuseheader("drckcode", "请指定调入仓库!");
    if (of_header("dcckcode") == of_header("drckcode"))
        return of_refuseheader("drckcode", "调出仓库和调入仓库为同一个仓库！");
    if (dw_detail.rowcount() == 0)
        return of_refuselines({}, "没有指定调拨商品!");
    // A 0 means that nothing was moved. In a line that was forgotten, or added after 自动核对, the cell is empty.
    Decimal moved;
    int blank = 0;
    // Runs upward so that blank ends as the first empty row: with rows 2 and 5 empty it becomes 5,
    // then 2. It stays 0 if no row is empty.
    for (int row = dw_detail.rowcount(); row > 0; row--) {
        const Value quantity = dw_detail.getitem(row, "p_spdbdetail_shtotal");
        moved += quantity.number();
        blank = quantity.isnull() ? row : blank;
    }
    const bool isordered = blank && dw_detail.getitem(blank, "p_spdbdetail_sltotal").number() != 0;
    const QString hint = isordered ? of_howtodeliver() : "";
    // Tested before the empty rows, so a document in which nothing was entered gets the general
    // message and not one about a single line.
    if (moved == 0)
        return of_refuselines("shtotal", "没有指定调拨数量!" + hint);
    return blank
        ? of_refuse(dw_detail, blank, "p_spdbdetail_shtotal", QString(" 第 %1 行必须输入数量!").arg(blank) + hint)
        : "";
}

// Also asks whether the two warehouses are in the wrong cells: only the receiving one holds the goods. If the sending
// one has less than nothing, its deliveries have not been entered yet.
SqlError w_spdb::wf_questions(QList<question> &questions) const
{
    const Reading<stock> held = of_readstock();
    if (held.failed())
        return held.error();
    question reversed{.heading = "调出仓库里没有这么多，调入仓库里却有，这 %1 行都是这样：",
                      .advice = "两个仓库可能填反了。",
                      .header = "dcckcode"};
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        const qint64 product = dw_detail.getitem(row, i_s_line_key).whole64();
        const Decimal moved = dw_detail.getitem(row, "p_spdbdetail_shtotal").number(),
                      there = held->value({of_header("dcckcode").whole64(), product}),
                      here = held->value({of_header("drckcode").whole64(), product});
        // Example: with 5 to move, 2 in the sending and 8 in the receiving warehouse, the line
        // counts as reversed. With 5 or more in the sending one it does not.
        if (there >= 0 && there < moved && moved <= here)
            reversed.lines.append(mistake{.row = row});
    }
    // One line that does not fit the pattern is enough to drop the question.
    if (reversed.lines.size() == dw_detail.rowcount())
        questions.append(reversed);
    return w_depot::wf_questions(questions);
}

QString w_spdb::wf_oper()
{
    QList<n_cst_spec::movement> goods;
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        const Value product = dw_detail.getitem(row, i_s_line_key),
                    moved = dw_detail.getitem(row, "p_spdbdetail_shtotal");
        // A line with 5 becomes +5 for the receiving and -5 for the sending warehouse, so the sum
        // over both stays the same. All pairs go to of_move in one list.
        goods += {{of_header("drckcode"), product, moved}, {of_header("dcckcode"), product, -moved}};
    }
    return of_move(goods);
}

int w_spdb::pfc_before_print()
{
    const auto title = [this](const QString &caption, const QString &column) {
        // An empty cell gives no title at all; otherwise the caption would be printed with nothing
        // after it.
        return of_header(column).isnull() ? QString() : of_title(caption, column);
    };
    uo_print_manager.lefttitle1 = title("调拨单号：", "fplsh");
    uo_print_manager.lefttitle2 = title("调拨时间：", "dbtime");
    uo_print_manager.lefttitle3 = title("备注：", "remark");
    uo_print_manager.righttitle1 = title("调出仓库：", "dcckcode");
    uo_print_manager.righttitle2 = title("调入仓库：", "drckcode");
    uo_print_manager.leftfootnote1 = title("开单时间：", "optime");
    uo_print_manager.rightfootnote1 = title("制单：", "opname");
    return 0;
}
