/*
 * Turns a sheet of gains and losses in one warehouse into stock movements. The constructor
 * configures w_depot with the table, grids and texts in kind, and the overrides fill in what is
 * special here. wf_check refuses an incomplete sheet, wf_questions words doubtful lines as a
 * question about their effect on the stock, and wf_oper passes the lines to of_move. All three
 * read the quantities from dw_detail, where the sign alone tells a gain from a loss.
 */
#include "depot/w_sy.h"

#include "platform/value/convert.h"

static const depot_kind kind = {.code = "SYD",
                                .title = "商品损溢处理",
                                .caption = "损溢商品清单(输入正数报溢，输入负数报损)，例如坏了 5 瓶，散件数填 -5",
                                .table = "p_profitloss",
                                .date = "djtime",
                                .header = "d_symain",
                                .lines = "d_sydetail",
                                .total = "sltotal",
                                .cost = "price",
                                .nolines = "没有输入商品数据!不能保存!",
                                .correction = "录错了的，请照样再开一张，把正数改成负数，负数改成正数。"};

w_sy::w_sy() : w_depot(kind, {.main = make<depot_header>, .detail = make<depot_lines>})
{
    i_s_zero_cols = QStringList{"zjsl", "sjsl", "sltotal"};
    uo_autocheck.setvisible(false);
    uo_print_manager.titlebandheight = 180;
    uo_print_manager.i_i_title_level_count = 1;
    uo_print_manager.i_i_footer_level_count = 0;
}

QString w_sy::wf_check()
{
    if (of_header("ckcode").isnull())
        return of_refuseheader("ckcode", "请指定仓库!");
    if (dw_detail.rowcount() == 0)
        return of_refuselines({}, "没有指定具体商品!");
    // Adds up absolute quantities, so that a sheet with 5 gained and 5 lost counts as 10 moved and
    // not as an empty one.
    Decimal moved;
    int blank = 0;
    // Runs from the last row to the first, so blank ends up as the topmost row without a quantity.
    // A typed 0 is not blank: it passes as long as another line moves something.
    for (int row = dw_detail.rowcount(); row > 0; row--) {
        const Value quantity = dw_detail.getitem(row, "p_profitlossdetail_sltotal");
        moved += quantity.number().abs();
        blank = quantity.isnull() ? row : blank;
    }
    if (moved == 0)
        return of_refuselines("zjsl", "没有指定数量!");
    return blank ? of_refuse(dw_detail, blank, of_linecol("zjsl"), QString(" 第 %1 行必须输入数量!").arg(blank)) : "";
}

// Many type what is broken or lost without a minus, or bottles into the packages, and this document is final.
SqlError w_sy::wf_questions(QList<question> &questions) const
{
    // Read once for all lines. If it fails, the method returns before it has added anything to
    // questions.
    const Reading<stock> held = of_readstock();
    if (held.failed())
        return held.error();
    question changes{.heading = "完成以后，库存会这样变：",
                     .advice = "坏了、少了的要填负数；不满一件的要填在“散件数”里。",
                     .isusual = true};
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        const line_numbers line = of_numbers(row);
        const Decimal packages = line.zjsl.number(), loose = line.sjsl.number(), total = line.sltotal.number();
        // True for a package count whose loose count is 0 or has the opposite sign, unless a
        // package is a single piece. Packages 3, loose 0, total 36 qualifies, because 3 pieces may
        // have been meant; packages 3, loose 0, total 3 does not, since both readings give the
        // same.
        const bool maybepieces = packages != 0 && packages * loose <= 0 && total != packages + loose;
        // Losses typed only as loose pieces are left out: with packages 0 and total -5,
        // maybepieces is false.
        if (total <= 0 && !maybepieces)
            continue;
        const QString typed = of_linecol(packages != 0 ? "zjsl" : "sjsl");
        const Decimal there =
            held->value({of_header("ckcode").whole64(), dw_detail.getitem(row, i_s_line_key).whole64()});
        // With 10 in stock, a total of -24 is short because 10 < 24; a total of -10 is not, as it
        // just empties the stock.
        const bool isshort = total < 0 && there < -total;
        // One gain or one shortage among the listed lines makes the whole question unusual; later
        // lines cannot set it back to true.
        changes.isusual &= total < 0 && !isshort; // losses in packages are ordinary
        const QString unit = ' ' + dw_detail.getitem(row, "p_spxxb_spdw").text();
        changes.lines.append({typed,
                              dw_detail.describe(typed + "_t.text") + ' ' + dw_detail.getitem(row, typed).text() +
                                  (total > 0 ? "，库存增加 " : "，库存减少 ") + total.abs().text() + unit +
                                  (isshort ? "，现在只有 " + there.text() + unit : QString()),
                              row});
    }
    questions.append(changes);
    return w_depot::wf_questions(questions);
}

QString w_sy::wf_oper()
{
    QList<n_cst_spec::movement> goods;
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        goods.append({of_header("ckcode"), dw_detail.getitem(row, i_s_line_key),
                      dw_detail.getitem(row, "p_profitlossdetail_sltotal")});
    // The quantities go in as signed changes. A stock-taking passes true as second argument,
    // because its quantities are counts.
    return of_move(goods);
}

int w_sy::pfc_before_print()
{
    uo_print_manager.maintitle = quoted(gnv_logininf.of_getconame() + "损溢单");
    uo_print_manager.lefttitle1 = of_title("单号:", "fplsh");
    uo_print_manager.centertitle1 = of_title("仓库:", "ckcode");
    uo_print_manager.righttitle1 = of_title("日期:", "djtime");
    return 0;
}
