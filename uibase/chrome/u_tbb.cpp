/*
 * Paints a flat button and turns mouse events into clicks, a frame under the mouse and a delayed
 * tip. of_refresh picks the picture for the enabled or disabled state and derives the width from
 * it and the caption, so a change to either must go through it. The mouse handlers keep two flags,
 * inside and pressed, which paint reads.
 */
#include "uibase/chrome/u_tbb.h"

#include "platform/ui/application.h"
#include "platform/ui/picture.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"
#include "services/globals.h"
#include "services/n_cst_tooltip.h"

#include <QPixmapCache>
#include <QShortcut>

namespace
{
const int margin = 8; // behind the caption; the pictures have one of their own
const int tipdelay = 500;
const n_cst_tooltip inv_ttp;

// The picture in grey. Making it takes longer than all else that a document does with its buttons.
QPixmap disabledpicture(const QString &name)
{
    // The prefix keeps the grey picture apart from others cached by name. When of_setbmp fails the
    // empty picture is not cached, so the next call tries again.
    QPixmap picture;
    if (!QPixmapCache::find("disabled " + name, &picture) && gnv_bmpsrv.of_setbmp(name)) {
        picture = readpicture(gnv_bmpsrv.of_getdisabledbmp());
        QPixmapCache::insert("disabled " + name, picture);
    }
    return picture;
}
}

u_tbb::u_tbb(ControlOwner *owner, const Design &design) :
    u_base(owner, design.orelse(0, 136, 0)), is_picnormal(design.picturename), is_text(design.text)
{
}

int u_tbb::constructor()
{
    // The keys are read here only; assigning is_keys later changes the tip but not the shortcut.
    if (!is_keys.isEmpty()) {
        auto *keys = new QShortcut(QKeySequence(is_keys), parentwindow()->widget());
        keys->setContext(Qt::WidgetWithChildrenShortcut);
        connect(keys, &QShortcut::activated, this, [this] {
            if (visible() && enabled())
                post(this, [this] { clicked(); });
        });
    }
    return of_refresh();
}

void u_tbb::of_settext(const QString &text)
{
    is_text = text;
    of_refresh();
}

int u_tbb::of_refresh()
{
    i_picture = enabled() ? loadpicture(is_picnormal) : disabledpicture(is_picnormal);
    // A picture of 32 pixels and a caption of 40 make 32 + 40 + 8 = 80 pixels, which are then
    // converted to units.
    const int caption = ii_style == ici_nonetext ? 0 : widget()->fontMetrics().horizontalAdvance(is_text) + margin;
    setwidth(xpixtounit(int(i_picture.deviceIndependentSize().width()) + caption));
    widget()->update();
    return 1;
}

void u_tbb::setenabled(bool enabled)
{
    u_base::setenabled(enabled);
    // Drops a press in progress, so that its release does not click.
    ib_downclicked = false;
    of_refresh();
}

void u_tbb::show(bool mousein, bool pressed)
{
    ib_mousein = mousein;
    ib_downclicked = pressed;
    widget()->update();
}

int u_tbb::mouseenter()
{
    show(true, false);
    settimer(tipdelay);
    return 0;
}

int u_tbb::mouseleave()
{
    show(false, false);
    settimer(0);
    inv_ttp.of_closetooltip(this);
    return 0;
}

int u_tbb::mousedown(int, int, int)
{
    // A disabled button is never marked as pressed, so mouseup finds nothing to click.
    show(true, enabled());
    settimer(0);
    inv_ttp.of_closetooltip(this);
    return 0;
}

// With the button held the mouse may leave and come back.
int u_tbb::mousemove(int, int x, int y)
{
    const bool inside = x >= 0 && y >= 0 && x < width() && y < height();
    if (inside != ib_mousein)
        show(inside, ib_downclicked);
    return 0;
}

int u_tbb::mouseup(int flags, int x, int y)
{
    // The release may come at another place than the last move, so the inside flag is brought up
    // to date first.
    mousemove(flags, x, y);
    const bool clicks = ib_mousein && ib_downclicked;
    show(ib_mousein, false);
    if (clicks)
        post(this, [this] { clicked(); });
    return 0;
}

QString u_tbb::tip() const
{
    // A visible caption need not be repeated, so only the keys are shown; otherwise the tip reads
    // like "Save:Ctrl+S".
    if (ii_style != ici_nonetext)
        return is_keys;
    return is_keys.isEmpty() ? is_text : is_text + ":" + is_keys;
}

int u_tbb::timer()
{
    // Stopped at the first tick, so that one stay of the mouse opens one tip.
    settimer(0);
    if (enabled())
        inv_ttp.of_opentooltip(this, tip(), 0, 0);
    return 0;
}

int u_tbb::paint(QPainter &painter)
{
    const QRect all = widget()->rect();
    if (enabled() && ib_mousein) {
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(ib_downclicked ? theme::accent : theme::frame);
        painter.setBrush(ib_downclicked ? theme::chosen : theme::sunken);
        painter.drawRoundedRect(QRectF(all).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
    }
    const QSizeF size = i_picture.deviceIndependentSize();
    painter.drawPixmap(QPointF(0, int(all.height() - size.height()) / 2), i_picture);
    if (ii_style != ici_nonetext) {
        painter.setPen(enabled() ? theme::ink : theme::faint);
        painter.drawText(all.adjusted(int(size.width()), 0, 0, 0), Qt::AlignLeft | Qt::AlignVCenter, is_text);
    }
    return 0;
}
