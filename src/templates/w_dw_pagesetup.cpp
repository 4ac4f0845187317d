/*
 * Fills a dialog with the stored print settings of one id and writes them back on 确定. The margins
 * shown come from the copy in the preview, not from the stored setup. save works on a copy of
 * i_setup and checks zoom and margins before it stores anything; a refused value returns the focus
 * to a field. If the window behind the copy has its own paper, paper and orientation are shown but
 * disabled.
 */
#include "templates/w_dw_pagesetup.h"

#include "platform/print/printers.h"
#include "platform/value/convert.h"
#include "services/messages.h"

static const QString usual = "（默认打印机）";

// The tab order goes by rows, then by columns: em_top at (50, 408) gets 4130, em_bottom at (780,
// 408) gets 4860 and em_left at (50, 528) gets 5330, all below the 9000 of cb_ok.
w_dw_pagesetup::field::field(w_dw_pagesetup *window, int x, int y, const QString &label, const QString &mask,
                             const QString &unit) :
    u_em(window, {.x = x + 260, .y = y, .width = 250, .taborder = 10 * y + x, .alignment = 1, .mask = mask})
{
    new u_st(window, {.x = x, .y = y + 12, .width = 250, .text = label});
    new u_st(window, {.x = x + 530, .y = y + 12, .width = 140, .text = unit});
}

w_dw_pagesetup::w_dw_pagesetup(const QString &id, const u_dw &copy) :
    w_response({.title = "打印设置", .width = 1872, .height = 780}), i_s_id(id), i_dw_copy(copy),
    i_setup(page_setup::load(id)), i_ownpaper(paperof(copy.parentwindow()))
{
    setdefaultbutton(&cb_ok);
    setcancelbutton(&cb_cancel);
}

int w_dw_pagesetup::open()
{
    w_response::open();
    QStringList names = QStringList(usual) + printers();
    const QString chosen = i_setup.printer.isEmpty() ? usual : i_setup.printer;
    if (!names.contains(chosen))
        names += chosen; // a missing printer may come back
    for (const QString &name : std::as_const(names))
        ddlb_printer.additem(name);
    ddlb_printer.selectitem(int(names.indexOf(chosen)) + 1);

    if (i_ownpaper.isEmpty()) {
        // The first paper is selected as a fallback until the stored code turns up, so an unknown
        // code ends on the first entry.
        for (const PaperKind &kind : paperkinds)
            if (const int entry = ddlb_paper.additem(kind.name); entry == 1 || kind.code == i_setup.paper)
                ddlb_paper.selectitem(entry);
    } else {
        ddlb_paper.selectitem(
            ddlb_paper.additem(QString("单据纸张 %1 × %2 毫米").arg(i_ownpaper.width()).arg(i_ownpaper.height())));
        ddlb_paper.setenabled(false);
        ddlb_orientation.setenabled(false);
    }
    ddlb_orientation.selectitem(std::clamp(i_setup.orientation, 0, 2) + 1);
    em_zoom.settext(QString::number(i_setup.zoom));
    for (size_t side = 0; side < i_margins.size(); side++)
        i_margins[side].first->settext(presentmargin(side));
    return 0;
}

QString w_dw_pagesetup::presentmargin(size_t side) const
{
    const int units = whole(i_dw_copy.describe(QString("grid.print.margin.") + page_setup::sides[side]));
    return QString::number(units / i_margins[side].second, 'f', 1);
}

int w_dw_pagesetup::save()
{
    page_setup setup = i_setup;
    setup.printer = ddlb_printer.text() == usual ? QString() : ddlb_printer.text();
    setup.zoom = int(em_zoom.number().whole());
    if (setup.zoom < 10 || setup.zoom > 400) {
        f_msginfo("缩放比例必须在 10% 到 400% 之间！");
        return em_zoom.setfocus();
    }

    QSizeF sheet = i_ownpaper;
    for (const PaperKind &kind : paperkinds) {
        if (ddlb_paper.text() == kind.name) {
            setup.paper = kind.code;
            sheet = QPageSize::size(kind.size, QPageSize::Millimeter);
        }
    }
    for (const Orientation each : {AnyOrientation, Landscape, Portrait})
        if (ddlb_orientation.text() == ddlb_orientation.text(each + 1))
            setup.orientation = each;
    // Only a paper chosen here is turned; the window's own paper is measured as it is.
    if (i_ownpaper.isEmpty() && PageLayout::turns(i_dw_copy.definition(), setup.orientation))
        sheet.transpose();

    const auto millimetres = [](const field &margin) { return margin.text().toDouble(); };
    // leavesroom takes left, top, right, bottom, which is not the order of i_margins.
    if (!PageLayout::leavesroom(
            sheet, {millimetres(em_left), millimetres(em_top), millimetres(em_right), millimetres(em_bottom)})) {
        f_msginfo("页边距不适合这种纸张，请改小！");
        const auto widest = std::ranges::max(i_margins, {}, [&](const auto &each) { return millimetres(*each.first); });
        return widest.first->setfocus();
    }
    // The texts are compared because presentmargin rounds to one decimal: converting an untouched
    // margin back could shift it slightly.
    for (size_t side = 0; side < i_margins.size(); side++)
        if (i_margins[side].first->text() != presentmargin(side)) // unchanged margins stay those of the paper
            setup.margins[side] = qRound(millimetres(*i_margins[side].first) * i_margins[side].second);
    return setup.save(i_s_id) ? answer("OK") : f_msgerr("打印设置无法保存！");
}
