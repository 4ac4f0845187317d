/*
 * Lays out one cell of a status bar: a caption, a picture before it if the style asks for one, and
 * an object that can be opened inside. arrange places picture and caption and has to run after a
 * change of width, style or picture size. A click on the picture reaches the bar through
 * iuo_parentbar and ii_index, which the bar sets once it has made the cell. The running caption is
 * driven by the timer, and setmoving keeps its flags, timer and pointer in step.
 */
#include "uibase/chrome/u_stb_cell.h"

#include "uibase/chrome/u_stb.h"

#include "platform/ui/application.h"
#include "platform/ui/picture.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"
#include "services/globals.h"

namespace
{
const int ii_interval = 30; // milliseconds per pixel
}

u_stb_cell::u_stb_cell(ControlOwner *owner, const Design &design) : u_base(owner, design.orelse(2551, 80, 0))
{
    p_bmp.i_b_transparent_btnface = true;
    arrange();
}

int u_stb_cell::picture::clicked()
{
    const auto &cell = owner<u_stb_cell>();
    // A cell without a bar ignores the click.
    return cell.iuo_parentbar ? cell.iuo_parentbar->pfc_cell_click(cell.ii_index, csbmp) : 0;
}

// A release counts as a click only if the mouse is still inside the cell.
int u_stb_cell::mouseup(int, int x, int y) { return QRect(0, 0, width(), height()).contains(x, y) ? clicked() : 0; }

void u_stb_cell::arrange()
{
    p_bmp.setvisible(ii_cell_style == csbmp);
    p_bmp.setx(xpixtounit(3));
    // Depends on the visibility and place set just above. The caption starts 10 pixels after a
    // visible picture, otherwise 4 pixels from the left edge, and ends 5 pixels before the right
    // one.
    st_caption.setx(p_bmp.visible() ? p_bmp.x() + p_bmp.width() + xpixtounit(10) : xpixtounit(4));
    st_caption.setwidth(width() - xpixtounit(5) - st_caption.x());
}

int u_stb_cell::of_setwidth(int width)
{
    if (width <= 0)
        return -1;
    setwidth(width);
    // Must follow the new width, from which arrange computes the room for the caption.
    arrange();
    return 1;
}

void u_stb_cell::of_set_cell_style(int style)
{
    if (style != csnormal && style != csbmp)
        return;
    ii_cell_style = style;
    arrange();
}

void u_stb_cell::of_set_bmp(const QString &file)
{
    p_bmp.of_set_bmp(file);
    // An image without a size, as when loading fails, leaves the measures as they were. The size
    // is independent of the screen's scale, so an image made for a dense screen does not come out
    // larger.
    if (const QSize size = loadpicture(file).deviceIndependentSize().toSize(); !size.isEmpty()) {
        p_bmp.setsize(xpixtounit(size.width()), ypixtounit(size.height()));
        p_bmp.sety((height() - p_bmp.height()) / 2);
        arrange();
    }
}

// --- the running caption ----------------------------------------------------------

void u_stb_cell::setmoving(bool timing, bool pausing)
{
    ib_timing = timing;
    ib_pausing = pausing;
    // A pause stops only the timer: ib_timing stays set, and the caption waits where it is.
    settimer(timing && !pausing ? ii_interval : 0);
    setpointer(timing ? "HyperLink!" : "Arrow!");
    st_caption.setpointer(pointer());
}

void u_stb_cell::of_beginmove()
{
    // A caption that is paused stays paused, as it still counts as running.
    if (!ib_timing)
        setmoving(true, false);
}

void u_stb_cell::of_pausemove()
{
    // Each call switches between pausing and running on.
    if (ib_timing)
        setmoving(true, !ib_pausing);
}

void u_stb_cell::of_stopmove()
{
    setmoving(false, false);
    // Puts the caption back from wherever the run has left it.
    arrange();
}

// The caption starts again once its end has left the cell, however long it is.
int u_stb_cell::timer()
{
    const int x = unittoxpix(st_caption.x()) - 1;
    // A caption 50 pixels wide is still moved to -50; at -51 it jumps to the right edge of the
    // cell.
    st_caption.setx(x + st_caption.widget()->width() < 0 ? width() : xpixtounit(x));
    return 0;
}

// --- the object -----------------------------------------------------------------------

int u_stb_cell::of_openobject(const QString &classname)
{
    // The old object goes first, so a class that cannot be opened leaves the cell without one.
    of_closeobject();
    iuo_obj = parentwindow()->openuserobject(classname, 0, 0);
    if (!iuo_obj)
        return -1;
    gnv_ext_fun.of_setparent(iuo_obj, this);
    iuo_obj->setpos(st_caption.x(), st_caption.y());
    iuo_obj->setvisible(true);
    return 1;
}

// The pointer is cleared before the object closes, so the cell no longer refers to it meanwhile.
int u_stb_cell::of_closeobject() { return parentwindow()->closeuserobject(std::exchange(iuo_obj, nullptr)); }

Control *u_stb_cell::of_getobject() const { return isinvalid(iuo_obj) ? nullptr : iuo_obj.data(); }

int u_stb_cell::destructor()
{
    of_closeobject(); // otherwise the window keeps an object without a widget
    return 0;
}

// Draws the line between this cell and the next.
int u_stb_cell::paint(QPainter &painter)
{
    // The last cell ends at the grip and has no neighbour to be divided from.
    if (iuo_parentbar && ii_index == iuo_parentbar->of_getitemcount())
        return 0;
    const QRect all = widget()->rect();
    painter.setPen(theme::rule);
    painter.drawLine(all.right(), 2, all.right(), all.bottom() - 2);
    return 0;
}
