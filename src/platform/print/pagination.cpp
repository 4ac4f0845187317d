/*
 * Distributes the bands of a grid over pages in one pass through its rows. For each row, Paginator
 * closes the groups that ended before it, begins a page if the row does not fit, and adds the new
 * group headers and the row itself; the last trailers and the summary follow at the end. All
 * methods share y_, the next free position on the last page. The free functions hold the rules on
 * what is printed, which the choice of paper and the drawing use too.
 */
#include "platform/print/pagination.h"

#include "platform/value/convert.h"

using namespace Qt::StringLiterals;

namespace
{
const QString header = u"header"_s, detail = u"detail"_s, summary = u"summary"_s, footer = u"footer"_s;
QString headerof(const GridGroup &group) { return u"header.%1"_s.arg(group.level); }
QString trailerof(const GridGroup &group) { return u"trailer.%1"_s.arg(group.level); }

class Paginator
{
public:
    Paginator(const GridCore &grid, int height) :
        grid_(grid), definition_(grid.definition()), groups_(definition_.groups()),
        bottom_(height - definition_.bandheight(footer))
    {
        std::ranges::sort(groups_, {}, &GridGroup::level);
        begun_.resize(groups_.size());
        keys_.resize(groups_.size());
        for (const auto &object : definition_.objects()) {
            if (!isprinted(*object))
                continue;
            // Whether a band fits is judged by its lowest object, not by its height: if a band of
            // 100 units has its last object end at 68, then 68 free units are enough, and only
            // empty space hangs over.
            const Decimal lowest = object->type == GridObject::Line
                ? std::max(object->number(Prop::Y1), object->number(Prop::Y2))
                : object->number(Prop::Y) + object->number(Prop::Height);
            needs_[object->band] = std::max(needs_.value(object->band), int(lowest.whole()));
        }
    }

    QList<Page> pages()
    {
        const int rows = lastprintedrow(grid_);
        if (!rows)
            beginpage(0, groups_.size());
        for (int row = 1; row <= rows; row++)
            addrow(row);
        // In a form the trailer of the outermost group is held back here and added after the
        // summary.
        const bool isform = !groups_.isEmpty() && groups_.front().newpage;
        endgroups(isform ? 1 : 0, rows);
        // The summary sees the first row of the last page, or the last row if that page holds only
        // what follows the rows.
        addbelowrows(summary, pages_.back().firstrow ? pages_.back().firstrow : rows, rows);
        if (isform)
            addbelowrows(trailerof(groups_.front()), begun_.front(), rows);
        return pages_;
    }

private:
    void addrow(int row)
    {
        const qsizetype first = firstnewgroup(row);
        // Must come before the loop below overwrites begun_, since the trailers are shown with the
        // row that began their group.
        if (row > 1)
            endgroups(first, row - 1);
        bool newpage = row == 1;
        int headers = 0;
        for (qsizetype i = first; i < groups_.size(); i++) {
            begun_[i] = row;
            newpage |= groups_[i].newpage;
            headers += definition_.bandheight(headerof(groups_[i]));
        }
        // The new headers are counted together with the row, so that no header is left at the foot
        // of a page without a row. beginpage repeats only the groups outside `first`; the loop
        // below adds the others.
        if (newpage || y_ + headers + needs_.value(detail) > bottom_)
            beginpage(row, first);
        for (qsizetype i = first; i < groups_.size(); i++)
            add(headerof(groups_[i]), row);
        add(detail, row);
        Page &page = pages_.back();
        page.lastrow = row;
        if (!page.firstrow)
            page.firstrow = row;
    }

    // Returns the outermost group that begins with the row, or the number of groups if none does.
    qsizetype firstnewgroup(int row)
    {
        qsizetype first = groups_.size();
        // Runs through all groups without stopping early, since each key must be stored for the
        // comparison with the next row. The last match is the outermost: if group 0 changes and
        // group 1 keeps its value, the result is 0, and addrow begins both anew.
        for (qsizetype i = groups_.size() - 1; i >= 0; i--) {
            QStringList key;
            for (const QString &name : groups_[i].by) {
                const GridObject &by = *definition_.find(name);
                key += by.id ? totext(grid_.getcell(row, by.id)) : grid_.displaytext(by, row);
            }
            if (std::exchange(keys_[i], key) != key)
                first = i;
        }
        return first;
    }

    void endgroups(qsizetype outermost, int lastrow)
    {
        for (qsizetype i = groups_.size() - 1; i >= outermost; i--)
            addbelowrows(trailerof(groups_[i]), begun_[i], lastrow);
    }

    void addbelowrows(const QString &band, int row, int lastrow)
    {
        // A band too high for any page stays on a page that has only its headers so far (y_ equal
        // to top_); a further page would give it no more room.
        if (needs_.contains(band) && y_ + needs_[band] > bottom_ && y_ > top_)
            beginpage(lastrow, groups_.size());
        add(band, row);
    }

    // Repeats the headers of the first `continued` groups.
    void beginpage(int row, qsizetype continued)
    {
        pages_.append(Page());
        // The footer goes to its fixed place first; y_ then returns to the top for the other
        // bands.
        y_ = bottom_;
        add(footer, row);
        y_ = 0;
        add(header, row);
        for (qsizetype i = 0; i < continued; i++)
            add(headerof(groups_[i]), row);
        top_ = y_;
    }

    void add(const QString &band, int row)
    {
        const int height = definition_.bandheight(band);
        if (height > 0)
            pages_.back().parts.append({band, row, y_});
        y_ += std::max(height, 0);
    }

    const GridCore &grid_;
    const Definition &definition_;
    QList<GridGroup> groups_; // the outermost first
    QList<int> begun_;        // the row with which each group has begun
    QList<QStringList> keys_;
    QHash<QString, int> needs_; // height of each band down to its lowest object
    QList<Page> pages_;
    // bottom_ is where the footer begins, top_ the position below the repeated headers.
    int bottom_, top_ = 0, y_ = 0;
};
}

QList<Page> paginate(const GridCore &grid, int height) { return Paginator(grid, height).pages(); }

int lastprintedrow(const GridCore &grid)
{
    const int rows = grid.rowcount();
    // A grid with neither header nor groups is no table, and its new row is printed.
    const bool istable = grid.definition().bandheight(header) > 0 || !grid.definition().groups().isEmpty();
    const bool isnew = rows && grid.getitemstatus(rows, 0, Primary) == New;
    return istable && isnew && grid.definition().setting(u"print.newrow"_s) != "yes"_L1 ? rows - 1 : rows;
}

int pageheightfor(const Definition &definition, int rows)
{
    int height = rows * definition.bandheight(detail);
    for (const QString &band : {header, summary, footer})
        height += definition.bandheight(band);
    for (const GridGroup &group : definition.groups())
        height += definition.bandheight(headerof(group)) + definition.bandheight(trailerof(group));
    return height;
}

bool isprinted(const GridObject &object)
{
    // An expression may show the object on some rows only, so it counts as printed here, and
    // Printout::fill decides for each row.
    const bool visible = object.is(Prop::Visible) || !object[Prop::Visible].expression.isEmpty();
    return visible && !object.isbehind() && object.type != GridObject::Button &&
        (object.type == GridObject::Line || object.number(Prop::Width) > 0);
}
