#include "services/menutosql.h"

#include "services/globals.h"

#include "platform/ui/menu.h"

namespace
{
// The rows of p_privilege for one menu: codes by paths in lower case.
class Catalogue
{
public:
    explicit Catalogue(const QString &root) : root_(root) { }

    SqlError read()
    {
        return sqlca.readrows("select itemname, itemid from p_privilege where rootitemid = ?", {root_},
                              [this](Value *row) { codes_[row[0].text().toLower()] = row[1].text(); });
    }

    // Removes the rows of all other paths.
    SqlError keep(const QSet<QString> &paths)
    {
        QStringList vanished;
        for (auto known = codes_.begin(); known != codes_.end();) {
            if (paths.contains(known.key())) {
                ++known;
            } else {
                vanished.append(*known);
                known = codes_.erase(known);
            }
        }
        if (const SqlError failed = sqlca.exec("delete from p_user_privilege where itemid in (:codes)", {vanished}))
            return failed;
        return sqlca.exec("delete from p_privilege where itemid in (:codes)", {vanished});
    }

    SqlError write(const MenuItem &item, const QString &code, const QString &text)
    {
        const QString path = item.classname();
        if (codes_.contains(path.toLower()))
            return sqlca.exec("update p_privilege set itemtext = ? where itemid = ?", {text, code});
        codes_[path.toLower()] = code;
        return sqlca.exec("insert into p_privilege (itemid, rootitemid, itemname, itemtext) values (?, ?, ?, ?)",
                          {code, root_, path, text});
    }

    // The code that the item has, or its parent's code followed by the first free two-digit number.
    QString codeof(const MenuItem &item, const QString &parent) const
    {
        const QStringList taken = codes_.values();
        QString code = codes_.value(item.classname().toLower());
        for (int n = 1; code.isEmpty(); n++)
            if (const QString free = parent + QString("%1").arg(n, 2, 10, QChar(u'0')); !taken.contains(free))
                code = free;
        return code;
    }

private:
    QString root_;
    QHash<QString, QString> codes_;
};

// The group's own items: its list may also show items of other menus.
QList<const MenuItem *> below(const MenuItem &group)
{
    QList<const MenuItem *> items;
    for (const MenuItem *item : group.item())
        if (item->parent() == &group && item->text() != u"-")
            items.append(item);
    return items;
}

void collect(const MenuItem &item, QSet<QString> &paths)
{
    paths.insert(item.classname().toLower());
    for (const MenuItem *child : below(item))
        collect(*child, paths);
}

SqlError writebelow(Catalogue &catalogue, const MenuItem &group, const QString &code)
{
    for (const MenuItem *item : below(group)) {
        const QString own = catalogue.codeof(*item, code);
        if (const SqlError failed = catalogue.write(*item, own, item->text()))
            return failed;
        if (const SqlError failed = writebelow(catalogue, *item, own))
            return failed;
    }
    return {};
}
}

QString f_menutosql(const MenuItem &menu, const QString &caption, const QString &root)
{
    QSet<QString> paths;
    collect(menu, paths);
    Catalogue catalogue(root);
    if (const SqlError failed = catalogue.read())
        return failed.text;
    if (const SqlError failed = catalogue.keep(paths))
        return failed.text;
    if (const SqlError failed = catalogue.write(menu, root, caption))
        return failed.text;
    return writebelow(catalogue, menu, root).text;
}
