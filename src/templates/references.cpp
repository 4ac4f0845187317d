/*
 * Refuses to save a grid whose cells name records that are no longer stored. The factories pair a
 * column with a query for the keys that still exist. newkeys gathers the cells to check, firstgone
 * strikes out what the query returns, and f_findgone turns a leftover into the refusal, stopping
 * at the first reference that fails.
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

reference reference::warehouse(const QString &column)
{
    return {column, "仓库", "select ckcode from p_stock where ckcode in (:keys)"};
}

reference reference::staff(const QString &column)
{
    return {column, "职员", "select yhcode from p_yhxxb where yhcode in (:keys)", true};
}

reference reference::entry(const QString &column, const QString &what, const QString &list)
{
    return {column, what, "select val from t_dict where dictid = '" + list + "' and val in (:keys)"};
}

Reading<int> reference::firstgone(const QList<Value> &keys) const
{
    QHash<QString, int> places; // the first place of each key, by its text in capitals
    QList<Value> asked;
    for (int place = 1; place <= keys.size(); place++) {
        const Value &key = keys[place - 1];
        const QString text = key.text().toUpper();
        // For the keys 5, 7, 5 the places are 1 and 2, and the second 5 is not asked again.
        if (text.isEmpty() || (key.isnumeric() && (optional ? key <= 0 : key < 0)) || places.contains(text))
            continue;
        places.insert(text, place);
        asked.append(key);
    }
    // Capitals on both sides let a stored "ab1" strike out a typed "AB1".
    const auto found = [&](const Value *key) { places.remove(key->text().toUpper()); };
    if (const SqlError failed = asked.isEmpty() ? SqlError() : sqlca.readrows(select, {asked}, found))
        return failed;
    return places.isEmpty() ? 0 : std::ranges::min(places);
}

static QList<Value> newkeys(const GridCore &grid, int column)
{
    QList<Value> keys;
    // Rows hidden by a filter are checked as well.
    for (const auto &[buffer, count] : {std::pair(Primary, grid.rowcount()), std::pair(Filter, grid.filteredcount())})
        for (int row = 1; row <= count; row++) {
            const RowStatus status = grid.getitemstatus(row, 0, buffer);
            // A NewModified row has all its cells checked, a New one none, and a stored row only
            // its changed cells, so an old row may keep naming a record deleted since.
            if (status != NewModified && (status == New || grid.getitemstatus(row, column, buffer) == NotModified))
                continue;
            if (const Value key = grid.getitem(row, column, buffer); !key.isnumeric() || key.number() != 0)
                keys.append(key);
        }
    return keys;
}

QString f_findgone(const GridCore &grid, std::initializer_list<reference> references)
{
    for (const reference &each : references) {
        const Reading<int> gone = each.firstgone(newkeys(grid, grid.columnnumber(each.column)));
        // A query that failed also blocks the save, with its own error text.
        if (gone.failed())
            return gone.error().text;
        if (*gone)
            return "该" + each.what + "已经不存在，不能保存！";
    }
    return {};
}
