/*
 * Settles the paper, the direction, the margins and the scale of a print, in this order, since
 * each step needs the results before it. A window's own paper is kept as a property of the window
 * and takes precedence over the printer's. The scale comes last and makes the definition fit
 * whatever room is left; height() then tells how many units a page holds at that scale.
 */
#include "platform/print/paper.h"

#include "platform/print/pagination.h"
#include "platform/print/printers.h"
#include "platform/ui/window.h"
#include "platform/value/convert.h"

using namespace Qt::StringLiterals;

static const char paperproperty[] = "paper";

void setpaper(Window *window, QSizeF millimetres)
{
    const QSizeF least(30, 30), most(2000, 2000);
    window->setProperty(paperproperty,
                        millimetres.isEmpty() ? QSizeF() : millimetres.expandedTo(least).boundedTo(most));
}

QSizeF paperof(const Window *window) { return window ? window->property(paperproperty).toSizeF() : QSizeF(); }

// The width up to the rightmost printed object, in millimetres.
static double widthof(const Definition &definition)
{
    // Starts at 1 so that the width is positive even without printed objects; the scale is divided
    // by it.
    Decimal right = 1;
    for (const auto &object : definition.objects())
        if (isprinted(*object))
            right =
                std::max(right,
                         object->type == GridObject::Line ? std::max(object->number(Prop::X1), object->number(Prop::X2))
                                                          : object->number(Prop::X) + object->number(Prop::Width));
    return double(right.whole()) / xunitspermm;
}

PageLayout::PageLayout(const Definition &definition, const Window *window)
{
    const auto setting = [&](const char *path) { return whole(definition.setting(QLatin1String(path))); };
    const int code = setting("print.paper.size");
    const bool unnamed = code == defaultpaper || code == ownpaper;
    // The window's paper is given as it runs through the printer, so the orientation setting is
    // not applied and `turned` stays false. ExactMatch keeps Qt from replacing the size by a
    // similar standard one.
    if (unnamed && !paperof(window).isEmpty()) {
        paper = QPageSize(paperof(window), QPageSize::Millimeter, {}, QPageSize::ExactMatch);
    } else {
        const auto kind = std::ranges::find(paperkinds, code, &PaperKind::code);
        paper = unnamed                    ? printerpaper(definition.setting(u"printer"_s))
            : kind != std::end(paperkinds) ? QPageSize(kind->size)
                                           : QPageSize(QPageSize::A4);
        turned = turns(definition, setting("print.orientation"));
    }

    margins = {setting("print.margin.left") / xunitspermm, setting("print.margin.top") / yunitspermm,
               setting("print.margin.right") / xunitspermm, setting("print.margin.bottom") / yunitspermm};
    // Unusable margins are all replaced by a tenth of the shorter side, at most 10 mm: 10 on A4, 5
    // on a label 50 mm wide.
    if (!leavesroom(size(), margins))
        margins = QMarginsF() + std::min(10., std::min(size().width(), size().height()) / 10);

    const QSizeF room = size().shrunkBy(margins);
    // The zoom is only an upper limit. With 190 mm between the margins, a definition 380 mm wide
    // is printed at 0.5 even if the zoom is 100. The added unit makes up for height() rounding
    // down, so that one row with all other bands still fits.
    scale = std::min({std::clamp(setting("zoom"), 10, 400) / 100., room.width() / widthof(definition),
                      room.height() * yunitspermm / (pageheightfor(definition, 1) + 1)});
}

QSizeF PageLayout::size() const
{
    const QSizeF upright = paper.size(QPageSize::Millimeter);
    return turned ? upright.transposed() : upright;
}

int PageLayout::height() const { return int(size().shrunkBy(margins).height() * yunitspermm / scale); }

bool PageLayout::turns(const Definition &definition, int orientation)
{
    return orientation == Landscape || (orientation != Portrait && widthof(definition) > widestupright);
}

bool PageLayout::leavesroom(QSizeF size, const QMarginsF &margins)
{
    const QSizeF room = size.shrunkBy(margins);
    return std::min({margins.left(), margins.top(), margins.right(), margins.bottom()}) >= 0 &&
        room.width() >= size.width() / 4 && room.height() >= size.height() / 4;
}
