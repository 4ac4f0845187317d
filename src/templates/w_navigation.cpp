/*
 * Turns menu items into the titles and cards of the navigation panel and paints the ground behind
 * them. w_navigation::pfc_open collects the groups in a menu and hands it to the panel, whose card
 * list gets its captions and pictures from of_getentry. The constructor and resize set the ii_
 * measures in pixels; placing the list and painting the headings read them, so a change to one
 * shifts the others.
 */
#include "templates/w_navigation.h"

#include "platform/ui/colour.h"
#include "platform/ui/font.h"
#include "platform/ui/picture.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"
#include "services/globals.h"
#include "services/m_window.h"

#include <QRegularExpression>

namespace
{
constexpr int barwidth = 188, headheight = 84; // pixels

// Goes down through the first entries until one opens a window; a last entry that opens none gives
// an empty name. A group that begins with the item for w_default gets pic\nav\w_default.bmp.
QString pictureof(const MenuItem &item)
{
    if (const auto *window = qobject_cast<const m_window *>(&item))
        return "pic\\nav\\" + window->opens().window + ".bmp";
    return item.item().isEmpty() ? QString() : pictureof(*item.item().first());
}

QPixmap inked(const QString &name, const QColor &colour)
{
    QPixmap picture = loadpicture(name);
    if (!picture.isNull()) {
        QPainter painter(&picture);
        // SourceIn keeps the shape given by the picture's alpha and replaces its colours, so one
        // bitmap serves a title in every state. A null picture is skipped, since nothing can be
        // painted on it.
        painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
        painter.fillRect(picture.rect(), colour);
    }
    return picture;
}

// White with the given opacity: 24 percent is an alpha of 61, and 0 is invisible.
QColor veil(int percent) { return {255, 255, 255, percent * 255 / 100}; }

Design transparent(Design design)
{
    design.backcolor = Transparent;
    return design;
}
}

u_navigation_lv::u_navigation_lv(ControlOwner *owner, const Design &design) :
    u_panel_menu_lv(owner, transparent(design))
{
    setview(Cards);
}

// Below its caption a card shows what the menu text has in brackets, or the entries of its group.
u_panel_menu_lv::Entry u_navigation_lv::of_getentry(const MenuItem &item, const QString &text) const
{
    // ASCII and full-width brackets both count. The first part is greedy, so the split is at the
    // last opening bracket: "A(B)(C)" gives the caption "A(B)" with "C" below it.
    static const QRegularExpression bracketed("^(.+)[(（](.+)[)）]$");
    if (const auto parts = bracketed.match(text); parts.hasMatch())
        return {parts.captured(1), pictureof(item), parts.captured(2)};
    const n_menuitems below(item, n_menuitems::WithoutSeparators);
    QStringList texts;
    for (int index = 1; index <= below.of_count(); ++index)
        texts.append(below.of_text(index));
    return {text, pictureof(item), texts.join("、")};
}

u_navigation::u_navigation(ControlOwner *owner, const Design &design) : u_panel_menu(owner, design)
{
    ii_m_x = 12;
    // 188 - 2 * 12 = 164, which leaves the same margin on both sides of the bar.
    ii_m_iw = barwidth - 2 * ii_m_x;
    ii_m_y = headheight + 8;
    ii_m_ih = 44;
    ii_m_ili = 6;
    ii_font_size = 11;
    // The list class is given as text, so this must follow if u_navigation_lv is renamed.
    is_listclass = "u_navigation_lv";
}

// On a wide screen the cards keep more distance from the bar, on a low one the titles move closer together.
int u_navigation::resize(int, int, int)
{
    // The arguments are ignored, because the measures below are in the widget's pixels.
    const QSize size = widget()->size();
    ii_i_x = barwidth + size.width() / 40;
    ii_i_y = headheight;
    // Shares the height below ii_m_y among the groups, less the gap, within 26 to 44. At a height
    // of 492 with 10 groups this is (492 - 92) / 10 - 6 = 34. qMax avoids a division by zero while
    // the menu has no groups.
    ii_m_ih = qBound(26, (size.height() - ii_m_y) / qMax(1, im_menu.of_count()) - ii_m_ili, 44);
    if (of_getlist())
        of_placelist(*of_getlist());
    return 0;
}

void u_navigation::of_placelist(u_panel_menu_lv &list)
{
    u_panel_menu::of_placelist(list);
    // The size is worked out from the list's x and y, so the base has to place it first.
    list.setsize(width() - list.x() - xpixtounit(widget()->width() / 120), height() - list.y());
}

// Only the title under the mouse is marked.
int u_navigation::mousemove(int flags, int x, int y)
{
    // The hot area is in pixels and the mouse position in units, hence the conversion. The old
    // mark goes before the base handles the new position.
    if (!of_gethotarea(ii_mouseover).contains(unittoxpix(x), unittoypix(y)))
        mouseleave();
    return u_panel_menu::mousemove(flags, x, y);
}

int u_navigation::mouseleave()
{
    if (std::exchange(ii_mouseover, 0) != 0)
        widget()->update();
    return 0;
}

void u_navigation::of_paintground(QPainter &painter)
{
    const QRect all = widget()->rect(), bar(0, 0, barwidth, all.height());
    // Loaded only when the size changes, not at each painting. The height is rounded down to a
    // multiple of 3 to keep 4:3 exactly: 700 gives 932 by 699.
    if (const QSize size = QSize(4, 3) * (all.height() / 3); i_scene.deviceIndependentSize() != size)
        i_scene = loadpicture("pic\\tatol.jpg", size);
    // On a panel narrower than the scene the width is negative; the scene still ends at the right
    // edge and loses its left part.
    const QSizeF room = all.size() - i_scene.deviceIndependentSize();
    painter.drawPixmap(QPointF(room.width(), room.height()), i_scene);

    QLinearGradient shade(bar.topLeft(), bar.bottomLeft());
    shade.setStops({{0, theme::accent}, {1, theme::accent.darker(135)}});
    painter.fillRect(bar, shade);
    const QRect head(0, 12, all.width(), headheight - 16);
    painter.drawPixmap(ii_m_x + 8, head.center().y() - 16, loadpicture("program.bmp"));
    painter.setFont(makefont({}, -13, 700));
    painter.setPen(theme::base);
    painter.drawText(head.adjusted(ii_m_x + 48, 0, 0, 0), Qt::AlignVCenter, parentwindow()->title());

    painter.setFont(makefont({}, -18, 700));
    painter.setPen(theme::ink);
    painter.drawText(head.adjusted(ii_i_x + 10, 0, 0, 0), Qt::AlignVCenter, im_menu.of_text(of_getgroup()));
    // Otherwise the bold heading font would stay set for whatever is painted next.
    painter.setFont(widget()->font());
}

void u_navigation::of_painttitle(QPainter &painter, int group)
{
    // With a gap of 6, 3 pixels come off above and below, so the boxes stand apart although the
    // mouse area is higher.
    const QRect title = of_gethotarea(group).adjusted(0, ii_m_ili / 2, 0, -ii_m_ili / 2);
    const bool open = group == of_getgroup(), keyed = open && widget()->hasFocus();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    // The open title is a solid box while the panel has the focus, and a 24 percent veil
    // otherwise; one under the mouse gets 10 percent.
    painter.setBrush(keyed ? theme::surface : veil(open ? 24 : group == ii_mouseover ? 10 : 0));
    painter.drawRoundedRect(title, 8, 8);

    const QColor ink = keyed ? theme::accent : veil(open ? 100 : im_menu.of_isenabled(group) ? 88 : 40);
    if (const MenuItem *item = im_menu.of_item(group))
        painter.drawPixmap(title.left() + 8, title.center().y() - 14, inked(item->toolbaritemdownname(), ink));
    painter.setFont(makefont({}, -ii_font_size, open ? 700 : 400));
    painter.setPen(ink);
    painter.drawText(title.adjusted(48, 0, 0, 0), Qt::AlignVCenter, im_menu.of_text(group));
}

int w_navigation::pfc_open()
{
    for (MenuItem *group : m_jxc_main->item())
        m_panel.additem(group);
    // The menu bar has a 报表 item of its own; this second one holds the same entries and adds the
    // title picture.
    auto *reports = new MenuItem({.name = "m_report", .text = "报表", .toolbaritemdownname = "pic\\Title1.bmp"});
    for (MenuItem *group : m_jxc_report->item())
        reports->additem(group);
    m_panel.additem(reports);
    uo_panel.of_setmenu(&m_panel);
    return 0;
}

int w_navigation::resize(int, int width, int height)
{
    uo_panel.setsize(width, height);
    return 0;
}
