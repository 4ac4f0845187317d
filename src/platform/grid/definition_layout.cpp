#include "platform/grid/definitionparts.h"

using namespace Qt::StringLiterals;

// Places the objects of a grid. In grid style the cells of the detail band are side by side; everything else belongs to
// one of them and moves with it.

static constexpr int gap = 5;         // between two columns, and before the first
static constexpr int behindgap = 100; // between hidden columns, right of the visible ones
static constexpr int labelgap = 40;   // before a label in a form
static constexpr int margin = 32;     // left of a form
static constexpr int firstline = 8, lineheight = 88;

bool Definition::isplaced(const GridObject &object) const
{
    return gridstyle_ && object.band == "detail" &&
        (object.type == GridObject::Column || object.type == GridObject::Compute);
}

// The cell of which this is the heading, or null.
const GridObject *Definition::headed(const GridObject &heading) const
{
    if (!gridstyle_ || heading.band != "header" || !heading.name.endsWith("_t", Qt::CaseInsensitive))
        return nullptr;
    const GridObject *cell = object(QStringView(heading.name).chopped(2));
    return cell && isplaced(*cell) ? cell : nullptr;
}

static bool ishidden(const GridObject &cell)
{
    const Setting &visible = cell[Prop::Visible];
    return (visible.expression.isEmpty() && visible.number == 0) || cell.number(Prop::Width) <= 0;
}

void Definition::arrange()
{
    moved_ = false;
    for (const auto &object : objects_)
        object->behind_ = object->behind_ && isplaced(*object);
    if (!gridstyle_)
        return;

    struct Place {
        GridObject *cell;
        Decimal order; // the old x; without one, that of the cell before it in the definition
        Decimal oldx, newx, oldwidth;
        bool hadplace, hidden;
    };
    std::vector<Place> places;
    Decimal order = std::numeric_limits<qint64>::min();
    for (const auto &object : objects_) {
        if (!isplaced(*object))
            continue;
        const bool hidden = ishidden(*object), hadplace = !object->text(Prop::X).isNull();
        // The place of a hidden cell says nothing about the order.
        if (hadplace && !hidden && !object->behind_)
            order = object->number(Prop::X);
        places.push_back({object.get(), order, object->number(Prop::X), {}, object->placedwidth_, hadplace, hidden});
    }
    std::stable_sort(places.begin(), places.end(), [](const Place &a, const Place &b) {
        return a.hidden != b.hidden ? b.hidden : a.order < b.order;
    });

    Decimal edge = 0;
    for (Place &place : places) {
        place.newx = edge + (place.hidden ? behindgap : gap);
        edge = place.newx + std::max(place.cell->number(Prop::Width), Decimal(0));
        if (!place.hadplace)
            place.oldx = place.newx;
        derive(*place.cell, Prop::X, place.newx);
        place.cell->placedwidth_ = place.cell->number(Prop::Width);
        place.cell->behind_ = place.hidden;
    }

    // An object belongs to the last cell at or left of it; a visible one wins over a hidden one.
    std::stable_sort(places.begin(), places.end(), [](const Place &a, const Place &b) {
        return a.oldx != b.oldx ? a.oldx < b.oldx : a.hidden && !b.hidden;
    });
    for (const auto &object : objects_) {
        if (isplaced(*object))
            continue;
        if (const GridObject *cell = headed(*object)) {
            derive(*object, Prop::X, cell->number(Prop::X));
            derive(*object, Prop::Width, cell->number(Prop::Width));
            object->behind_ = cell->behind_;
            continue;
        }
        const Prop edgeprop = object->type == GridObject::Line ? Prop::X1 : Prop::X;
        const Decimal x = object->number(edgeprop);
        const auto next = std::upper_bound(places.begin(), places.end(), x,
                                           [](Decimal left, const Place &place) { return left < place.oldx; });
        if (next == places.begin())
            continue;
        const Place &place = *std::prev(next);
        object->behind_ = place.hidden;
        const Decimal shift = place.newx - place.oldx;
        derive(*object, edgeprop, x + shift);
        if (object->type == GridObject::Line)
            derive(*object, Prop::X2, object->number(Prop::X2) + shift);
        else if (object->number(Prop::Width) == place.oldwidth)
            derive(*object, Prop::Width, place.cell->number(Prop::Width));
    }
}

void Definition::flow(std::vector<Draft> &drafts)
{
    struct Band {
        int line = 1;
        QHash<int, Decimal> edges; // right of the last object of each line
    };
    QHash<QString, Band> bands;
    const auto place = [&bands](GridObject &object, int gapbefore) {
        Band &band = bands[object.band];
        const auto edge = band.edges.constFind(band.line);
        if (!object[Prop::X].given)
            derive(object, Prop::X, edge == band.edges.constEnd() ? Decimal(margin) : *edge + gapbefore);
        if (!object[Prop::Y].given)
            derive(object, Prop::Y, firstline + lineheight * Decimal(band.line - 1));
        band.edges[band.line] = object.number(Prop::X) + object.number(Prop::Width);
    };
    for (Draft &draft : drafts) {
        if (draft.object->type == GridObject::Line)
            continue;
        if (draft.line > 0)
            bands[draft.object->band].line = draft.line;
        if (draft.label)
            place(*draft.label, labelgap);
        place(*draft.object, draft.label ? gap : labelgap);
    }
}

void Definition::placeunder(const std::vector<Draft> &drafts)
{
    for (const Draft &draft : drafts) {
        if (draft.under.isEmpty())
            continue;
        const GridObject &column = *object(draft.under);
        const Setting &format = column[Prop::Format];
        if (draft.object->type == GridObject::Compute && format.given && !(*draft.object)[Prop::Format].given)
            draft.object->settings[size_t(Prop::Format)] = format; // a total looks like what it adds up
        if (isplaced(*draft.object))
            continue;
        derive(*draft.object, Prop::X, column.number(Prop::X));
        derive(*draft.object, Prop::Width, column.number(Prop::Width));
        draft.object->behind_ = column.behind_;
    }
}

void Definition::deriveheights()
{
    Decimal lowest = 0;
    bool hassummary = false;
    for (const auto &object : objects_) {
        hassummary |= object->band == "summary";
        if (object->band == "detail")
            lowest = std::max(lowest, object->number(Prop::Y) + object->number(Prop::Height));
    }
    const auto fill = [this](const QString &path, const QString &height) {
        if (!settings_.contains(path))
            settings_.insert(path, height);
    };
    fill(u"header.height"_s, gridstyle_ ? u"76"_s : u"0"_s);
    fill(u"detail.height"_s, gridstyle_ ? u"76"_s : lowest.text());
    fill(u"summary.height"_s, gridstyle_ && hassummary ? u"76"_s : u"0"_s);
    fill(u"footer.height"_s, u"0"_s);
}
