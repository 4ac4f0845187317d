/*
 * Finds references in a grid to records that no longer exist. Each factory pairs a column and a
 * word for the message with a query that returns those of the given keys that are still there.
 * f_findgone collects the changed keys, strikes out the ones returned and names the first kind
 * with any left. An empty result means that none is gone; the text of a failed read comes back in
 * the same way.
 */
#include "templates/references.h"

#include "services/globals.h"

reference reference::partner(const QString &column, const QString &what)
{
    return {column, what, "select khcode from p_khxxb where khcode in (:keys)"};
}

reference reference::product(const QString &column)
{
    return {column, "商品", "select spcode from p_spxxb where spcode in (:keys)"};
}

reference reference::staff(const QString &column)
{
    return {column, "职员", "select yhcode from p_yhxxb where yhcode in (:keys)"};
}

reference reference::entry(const QString &column, const QString &what, const QString &list)
{
    // `list` becomes part of the SQL text, so it must contain no quote.
    return {column, what, "select val from t_dict where dictid = '" + list + "' and val in (:keys)"};
}

// Each key once, by its text in capitals.
static QHash<QString, Value> named(const GridCore &grid, int column)
{
    QHash<QString, Value> keys;
    for (const auto &[buffer, count] : {std::pair(Primary, grid.rowcount()), std::pair(Filter, grid.filteredcount())})
        for (int row = 1; row <= count; row++) {
            const RowStatus status = grid.getitemstatus(row, 0, buffer);
            // An untouched new row is skipped, and a stored row counts only if this column
            // changed, so an old reference to a deleted record stops no other edit.
            if (status != NewModified && (status == New || grid.getitemstatus(row, column, buffer) == NotModified))
                continue;
            // 0 and an empty text refer to nothing.
            if (const Value key = grid.getitem(row, column, buffer);
                key.isnumeric() ? key.number() != 0 : !key.text().isEmpty())
                keys.insert(key.text().toUpper(), key);
        }
    return keys;
}

QString f_findgone(const GridCore &grid, std::initializer_list<reference> references)
{
    for (const reference &each : references) {
        QHash<QString, Value> keys = named(grid, grid.columnnumber(each.column));
        if (keys.isEmpty())
            continue;
        const auto found = [&](const Value *key) { keys.remove(key->text().toUpper()); };
        if (const SqlError failed = sqlca.readrows(each.select, {keys.values()}, found))
            return failed.text;
        if (!keys.isEmpty())
            return "该" + each.what + "已经不存在，不能保存！";
    }
    return {};
}
