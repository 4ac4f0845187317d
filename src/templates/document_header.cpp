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
    const ColType type = definition().column(dwo.id).coltype;
    const bool isentry = getchild(dwo.id) || type.ismoment(), makessense = !type.isnumeric() || !data.startsWith('0');
    return !isentry && linesof(*this).of_takecode(data, makessense) ? 2 : u_dw_main::itemchanged(row, dwo, data);
}

int document_header::itemerror(int row, const Item &dwo, const QString &data)
{
    return linesof(*this).of_takerefused(data, getchild(dwo.id)) ? 3 : u_dw_main::itemerror(row, dwo, data);
}

int document_header::wm_paint(QPainter &painter)
{
    const auto &window = owner<document>();
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    if (window.of_islocked())
        stamp(painter);
    else if (const QString undone = window.of_undone(); !undone.isEmpty())
        note(painter, undone);
    painter.restore();
    return u_dw_main::wm_paint(painter);
}

void document_header::stamp(QPainter &painter) const
{
    const QString column = owner<document>().i_s_main_stat_fieldname;
    const QString status = displaytext(definition().column(columnnumber(column)), getrow());
    const QRect stamp(-52, -19, 104, 38);
    painter.translate(widget()->width() - stamp.width() * 3 / 4, widget()->height() - stamp.height());
    painter.rotate(-8);
    painter.setPen(QPen(theme::stamp, 2.5));
    painter.setBrush(Qt::NoBrush);
    painter.drawRoundedRect(stamp, 5, 5);
    painter.setFont(makefont({}, -17, 700));
    painter.drawText(stamp, Qt::AlignCenter, status);
}

// To the right of the cells, below the button 完成: what has not happened yet, in bold, and how it is done.
void document_header::note(QPainter &painter, const QString &text) const
{
    const QFont bold = makefont({}, -12, 700), plain = makefont({}, -10);
    const QString what = text.section('\n', 0, 0), how = text.section('\n', 1);
    const int width = std::max(QFontMetrics(bold).horizontalAdvance(what), QFontMetrics(plain).horizontalAdvance(how));
    QRect box(0, 0, width + 24, 52);
    box.moveTo(std::min(890, widget()->width() - box.width() - 8), widget()->height() - box.height() - 6);
    painter.setPen(QPen(theme::accent, 1.5));
    painter.setBrush(theme::chosen);
    painter.drawRoundedRect(box, 5, 5);
    painter.setPen(theme::ink);
    box.adjust(12, 4, -12, -5);
    painter.setFont(bold);
    painter.drawText(box, Qt::AlignLeft | Qt::AlignTop, what);
    painter.setFont(plain);
    painter.drawText(box, Qt::AlignLeft | Qt::AlignBottom, how);
}
