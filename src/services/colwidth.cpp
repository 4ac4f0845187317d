#include "services/colwidth.h"

#include "platform/system/files.h"
#include "platform/system/profile.h"
#include "platform/value/convert.h"

static const QString widthfile = "dwCol.ini", fixed = ".fixed";

// The grids that have loaded their widths and not yet saved them; true if these have been reset since.
static QHash<const GridCore *, bool> outdated;

// The visible columns and computed fields of a grid, which the user can resize; none for a form.
static QList<const GridObject *> widecolumns(const GridCore &grid)
{
    QList<const GridObject *> columns;
    if (!grid.definition().isgridstyle())
        return columns;
    for (const auto &object : grid.definition().objects()) {
        const bool cell = object->type == GridObject::Column || object->type == GridObject::Compute;
        if (cell && object->band == u"detail" && object->is(Prop::Visible) && object->is(Prop::Width))
            columns.append(object.get());
    }
    return columns;
}

void f_loadcolwidth(const QString &id, GridCore &grid)
{
    outdated[&grid] = false;
    QString changes;
    for (const GridObject *column : widecolumns(grid)) {
        const int width = whole(profilestring(widthfile, id, column->name));
        if (width <= 0)
            continue;
        changes += QString(" %1.width=%2").arg(column->name).arg(width);
        // Older versions did not store which columns the user had resized. A changed width shows it, except for columns
        // that stretch.
        const bool drawn = width != whole(column->text(Prop::Width)) && !column->is(Prop::Stretch);
        if (profilestring(widthfile, id, column->name + fixed, drawn ? "yes" : "no") == u"yes")
            changes += QString(" %1.fixed=yes").arg(column->name);
    }
    if (!changes.isEmpty())
        grid.modify(changes);
}

void f_savecolwidth(const QString &id, const GridCore &grid)
{
    if (outdated.take(&grid))
        return;
    QList<std::pair<QString, QString>> widths;
    for (const GridObject *column : widecolumns(grid)) {
        widths.append({column->name, column->text(Prop::Width)});
        widths.append({column->name + fixed, column->is(Prop::Fixed) ? "yes" : "no"});
    }
    setprofilestrings(widthfile, id, widths);
}

void f_resetcolwidths()
{
    deletefile(widthfile);
    std::ranges::fill(outdated, true);
}
