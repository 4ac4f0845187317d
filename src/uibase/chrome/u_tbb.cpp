/*
 * Keeps a button's picture, width and look in step with its settings and the mouse. Mouse events
 * and of_refresh go through show, which stores the hover and pressed flags, picks the picture by
 * of_setbmp and reports a change of hover. A press only sets a flag; mouseup decides whether it
 * becomes a click. Entering starts a timer that opens the tooltip, and leaving or pressing stops
 * it.
 */
#include "uibase/chrome/u_tbb.h"

#include "platform/ui/application.h"
#include "platform/ui/colour.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/picture.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"
#include "services/globals.h"
#include "services/messages.h"
#include "services/n_cst_tooltip.h"

#include <QPixmapCache>

namespace
{
const int margin = 8; // after the caption; the pictures have one of their own
const int tipdelay = 500;
const n_cst_tooltip inv_ttp;

constexpr int Grey = INT_MIN; // in place of a colour

// Returns the picture on that colour, or in grey. All buttons share the results, as making one takes longer than
// everything else that a document does with its buttons.
QPixmap converted(const QString &name, int colour)
{
    QPixmap picture = loadpicture(name);
    // Grey is below 0 as well, so it is excluded by name; otherwise a disabled picture with
    // transparency would stay coloured.
    if (colour != Grey && colour < 0 && picture.hasAlphaChannel())
        return picture;
    const QString key = QStringLiteral("button %1 %2").arg(colour).arg(name);
    // A failed search leaves the loaded picture as it was, so a file that gnv_bmpsrv refuses is
    // shown unconverted and is not cached.
    if (QPixmapCache::find(key, &picture) || !gnv_bmpsrv.of_setbmp(name))
        return picture;
    if (colour != Grey) {
        gnv_bmpsrv.of_settransparentcolor(colour);
        gnv_bmpsrv.of_changecolor();
    }
    picture = readpicture(colour == Grey ? gnv_bmpsrv.of_getdisabledbmp() : gnv_bmpsrv.of_getbmp());
    QPixmapCache::insert(key, picture);
    return picture;
}
}

u_tbb::u_tbb(ControlOwner *owner, const Design &design) : u_base(owner, design.orelse(91, 76, 0))
{
    // Null means not given. An empty text that is not null does replace the default.
    if (!design.picturename.isNull())
        is_picnormal = design.picturename;
    if (!design.text.isNull())
        is_text = design.text;
}

int u_tbb::constructor()
{
    i_l_mouseover_color = -1;
    // The state is tested when the key is pressed, not here. A visible but disabled button ignores
    // the key.
    if (!is_keys.isEmpty())
        bindkeys(*this, is_keys, [this] {
            if (visible() && enabled())
                clicked();
            else if (!visible() && is_keys == "Ctrl+F") // what the user types next would replace the current cell
                f_msginfo("这里不能" + is_text + "！");
        });
    return of_refresh();
}

void u_tbb::of_settext(const QString &text)
{
    is_text = text;
    of_refresh();
}

void u_tbb::of_setbmp(int look)
{
    if (look < binormal || look > bidisabled)
        return;
    const bool lit = look == bimouseover && i_l_mouseover_color >= 0;
    // With a mouseover colour of 255 the hovered picture is made on 255; with -1 it keeps
    // i_l_transparent_color. The look bimousedown gives the same picture as binormal.
    i_picture = converted(is_picnormal, look == bidisabled ? Grey : lit ? i_l_mouseover_color : i_l_transparent_color);
    widget()->update();
}

QSize u_tbb::picturesize() const
{
    return ib_originalsize || i_picture.isNull() ? i_picture.deviceIndependentSize().toSize()
                                                 : QSize(picwidth, picheight);
}

int u_tbb::of_refresh()
{
    // The picture has to be loaded before it is measured. With a picture 32 wide and a caption of
    // 24, the width is 32 + 24 + 8 = 64 pixels.
    show(ib_mousein, ib_downclicked);
    const int caption = ii_style == ici_nonetext ? 0 : widget()->fontMetrics().horizontalAdvance(is_text) + margin;
    setwidth(xpixtounit(picturesize().width() + caption));
    return 1;
}

void u_tbb::setenabled(bool enabled)
{
    // Leaving first stops a waiting tooltip timer and closes an open tooltip.
    if (!enabled && ib_mousein)
        mouseleave();
    u_base::setenabled(enabled);
    ib_downclicked = false;
    of_refresh();
}

// The flags and the picture are set before mousein or mouseout runs, so a handler sees the new
// state and may replace the picture. Repeating the same hover state raises no event.
void u_tbb::show(bool over, bool pressed)
{
    const bool before = std::exchange(ib_mousein, over && enabled());
    ib_downclicked = pressed;
    of_setbmp(!enabled() ? bidisabled : ib_mousein ? bimouseover : binormal);
    if (ib_mousein != before)
        ib_mousein ? mousein() : mouseout();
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
    show(true, enabled());
    settimer(0);
    inv_ttp.of_closetooltip(this);
    return 0;
}

// Without i_b_repeats the second press does not set ib_downclicked, so the release after it does
// not click again.
int u_tbb::secondpress(int flags, int x, int y)
{
    if (i_b_repeats)
        mousedown(flags, x, y);
    return enabled() ? doubleclicked(flags, x, y) : 0;
}

// While the button is pressed, the mouse may leave it and come back.
int u_tbb::mousemove(int, int x, int y)
{
    // The far edges are outside: at a width of 91, x counts from 0 to 90. The pressed flag
    // survives leaving.
    const bool inside = x >= 0 && y >= 0 && x < width() && y < height();
    if (inside != ib_mousein)
        show(inside, ib_downclicked);
    return 0;
}

int u_tbb::mouseup(int flags, int x, int y)
{
    // Brings the hover flag up to date, so a release outside the button does not click. The result
    // is taken before show clears the pressed flag.
    mousemove(flags, x, y);
    const bool clicks = ib_mousein && ib_downclicked;
    show(ib_mousein, false);
    if (clicks)
        post(this, [this] { clicked(); });
    return 0;
}

QString u_tbb::tip() const
{
    QStringList parts{ii_style == ici_nonetext ? is_text : QString(), is_tiptext, is_keys};
    // Empty parts would leave stray colons. A hidden caption "复制" with the key "Ctrl+C" and no tip
    // text gives "复制:Ctrl+C".
    parts.removeAll(QString());
    return parts.join(':');
}

int u_tbb::timer()
{
    // Stops the timer, so the tooltip opens once per visit.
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
        const QColor ground = ib_downclicked ? theme::chosen : theme::sunken;
        painter.setBrush(i_l_mouseover_color >= 0 ? fillcolour(i_l_mouseover_color) : ground);
        // The inset of half a pixel centres the one-pixel outline on whole pixels.
        painter.drawRoundedRect(QRectF(all).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
    }
    const QSize size = picturesize();
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(QRect({0, (all.height() - size.height()) / 2}, size), i_picture);
    if (ii_style != ici_nonetext) {
        painter.setPen(enabled() ? theme::ink : theme::faint);
        painter.drawText(all.adjusted(size.width(), 0, 0, 0), Qt::AlignLeft | Qt::AlignVCenter, is_text);
    }
    return 0;
}
