#include "templates/document_header.h"

#include "platform/ui/font.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/theme.h"
#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"

#include <QPainter>

using document = w_frame_twodw_md_3_inf_dj_with_check;

static document_lines &linesof(const document_header &header)
{
    return static_cast<document_lines &>(header.owner<document>().dw_detail);
}

document_header::document_header(ControlOwner *owner, const Design &design) : u_dw_main(owner, design)
{
    i_b_auto_addrow_when_downarrow = false; // there is only one header
}

QList<const GridObject *> document_header::of_getbuttons() const
{
    QList<const GridObject *> buttons;
    for (const auto &each : definition().objects())
        if (each->type == GridObject::Button && each->is(Prop::Visible))
            buttons.append(each.get());
    return buttons;
}

void document_header::of_press(const QString &button)
{
    const GridObject *object = definition().find(button);
    if (of_getbuttons().contains(object) && owner<document>().of_accept())
        tell("buttonclicked", &Grid::buttonclicked, getrow(), 0, itemof(object));
}

int document_header::constructor()
{
    i_s_name_col = owner<document>().i_s_main_no_fieldname;
    for (const GridObject *each : of_getbuttons())
        bindkeys(*this, each->text(Prop::Tag), [this, name = each->name] { of_press(name); });
    return u_dw_main::constructor();
}

int document_header::pfc_afterinsertrow(int row)
{
    u_dw_main::pfc_afterinsertrow(row);
    auto &window = owner<document>();
    return setitem(row, window.i_s_main_no_fieldname, window.wf_getno());
}

int document_header::pfc_retrieve() { return retrieve({owner<document>().i_s_no}); }

// Another desk may have completed the document while the question was open.
int document_header::pfc_deleting(int)
{
    auto &window = owner<document>();
    return window.isstored() && !window.claim(window.i_i_normal);
}

// A code that no product has may be a partner's label or the number of the partner's document, so it is typed in.
int document_header::scanned(const QString &code)
{
    const int column = getcolumn();
    const GridCore *list = getchild(column);
    if (!istypable(getrow(), column))
        return u_dw_main::scanned(code);
    if (list && list->findvalue("khdm", code, 1, list->rowcount()) > 0)
        return 0;
    if (!list && definition().column(column).coltype.kind == ColType::Char) {
        const auto product = linesof(*this).of_findproduct(code);
        if (!product)
            return 1;
        if (product->isnull())
            return 0;
    }
    return u_dw_main::scanned(code);
}

int document_header::itemchanged(int row, const Item &dwo, const QString &data)
{
    const bool isentry = getchild(dwo.id) || definition().column(dwo.id).coltype.ismoment();
    return !isentry && linesof(*this).of_takecode(data, true) ? 2 : u_dw_main::itemchanged(row, dwo, data);
}

int document_header::itemerror(int row, const Item &dwo, const QString &data)
{
    return linesof(*this).of_takecode(data, false) ? 3 : u_dw_main::itemerror(row, dwo, data);
}

int document_header::wm_paint(QPainter &painter)
{
    const auto &window = owner<document>();
    if (!window.of_islocked())
        return u_dw_main::wm_paint(painter);
    const QString status = displaytext(definition().column(columnnumber(window.i_s_main_stat_fieldname)), getrow());
    const QRect stamp(-52, -19, 104, 38);
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(widget()->width() - stamp.width() * 3 / 4, widget()->height() - stamp.height());
    painter.rotate(-8);
    painter.setPen(QPen(theme::stamp, 2.5));
    painter.setBrush(Qt::NoBrush);
    painter.drawRoundedRect(stamp, 5, 5);
    painter.setFont(makefont({}, -17, 700));
    painter.drawText(stamp, Qt::AlignCenter, status);
    painter.restore();
    return u_dw_main::wm_paint(painter);
}
