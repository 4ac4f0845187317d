/*
 * Fills a tree from SELECTs, keeps it in step with the database and passes the selection on to a
 * hidden master grid that drives the details. of_init opens that grid, and nearly everything else
 * relies on it, so it has to run first. i_rowids links each handle to the id of its master row;
 * row numbers would not do, since sorting and deleting move rows. Reading goes through load, which
 * tells known, new and vanished items apart, for the first filling and a refresh alike. The last
 * part sets check boxes up and down the tree.
 */
#include "uibase/tree/u_tv_db.h"

#include "platform/ui/application.h"
#include "platform/ui/messagebox.h"

#include <QScopedValueRollback>

// --- filling -------------------------------------------------------------------------

int u_tv_db::constructor()
{
    u_tv::constructor();
    if (i_b_autoinit)
        of_init();
    return 0;
}

int u_tv_db::destructor()
{
    parentwindow()->closeuserobject(i_u_dw_main);
    return u_tv::destructor();
}

void u_tv_db::of_init()
{
    i_u_dw_main = dynamic_cast<u_dw_main_nonvisual *>(parentwindow()->openuserobject("u_dw_main_nonvisual", 0, 0));
    Q_ASSERT(i_u_dw_main); // registeruibase() has been called
    setredraw(false);
    const bool read = i_b_init_fill_all ? of_fillall(pfc_need_all_data()) >= 0 : of_fillchild(0);
    setredraw(true);
    if (!read) { // an empty tree is not a failure
        closewindow(parentwindow());
        return;
    }
    // The window has to open first, since a selection reads its details.
    post(this, [this] {
        if (const int root = finditem(RootItem, 0); root > 0)
            selectitem(root);
        else
            pfc_null_node();
    });
}

// Two rows with the same identity stand for the same item. The name is left out, so a changed one
// means renaming. The line break keeps code 1 with record 12 apart from code 11 with record 2.
static QString identity(const GridCore &rows, int row)
{
    return rows.getitem(row, 1).text() + '\n' + (rows.columnnumber(3) ? rows.getitem(row, 3).text() : QString());
}

int u_tv_db::load(const tree_query &query, QList<int> &items)
{
    n_ds rows;
    QString error;
    if (!rows.of_getdatafromsql(query.sql, error, query.args)) {
        messagebox("错误:", "无法取得数据 " + error);
        return -1;
    }
    QMultiHash<QString, int> known;
    for (const int handle : std::as_const(items))
        known.insert(identity(*i_u_dw_main, masterrow(handle)), handle);
    // Runs backwards because deleterow shifts the rows behind it. take gives 0 for an unknown
    // identity and uses up one handle per match, so equal rows pair off one by one.
    for (int row = rows.rowcount(); row > 0 && !known.isEmpty(); row--)
        if (const int handle = known.take(identity(rows, row))) {
            rename(handle, rows.getitem(row, 2));
            rows.deleterow(row);
        }
    items = known.values();
    if (i_u_dw_main->rowcount() == 0)
        i_u_dw_main->create(rows.describe("grid.syntax"), error);
    // If nothing new was read, this lies one past the last row, and the callers' loops do not run.
    const int first = i_u_dw_main->rowcount() + 1;
    rows.rowscopy(1, rows.rowcount(), Primary, *i_u_dw_main, first, Primary);
    i_u_dw_main->GridCore::resetupdate();
    return first;
}

int u_tv_db::additem(int parent, int row, bool children)
{
    const Value data = i_u_dw_main->getitem(row, 1);
    // The parent of a root is 0, whose level is 0, so a root gets level and picture 1.
    const int level = of_getlevel(parent) + 1;
    const int handle = insertitemlast(parent,
                                      {.label = label(data.text(), i_u_dw_main->getitem(row, 2).text()),
                                       .data = data,
                                       .children = children,
                                       .pictureindex = level,
                                       .selectedpictureindex = level});
    i_rowids[handle] = i_u_dw_main->getrowidfromrow(row);
    return handle;
}

void u_tv_db::rename(int handle, const Value &name)
{
    TreeViewItem item;
    if (of_getlabel(handle) == name.text() || getitem(handle, item) < 0)
        return;
    item.label = label(item.data.text(), name.text());
    setitem(handle, item);
    i_u_dw_main->setcell(masterrow(handle), 2, name);
}

int u_tv_db::of_fillall(const tree_query &query)
{
    QList<int> gone;
    return fillall(query, gone);
}

int u_tv_db::fillall(const tree_query &query, QList<int> &gone)
{
    QList<int> items = i_rowids.keys();
    if (load(query, items) < 0)
        return -1;
    gone += items;
    // Text codes sort as 01, 0101, 0102, 02, so a parent is met before what belongs below it.
    i_u_dw_main->setsort("#1 a");
    i_u_dw_main->GridCore::sort();
    QHash<qint64, int> handles;
    for (const auto [handle, id] : i_rowids.asKeyValueRange())
        handles.insert(id, handle);
    // The items above the next one, with the length of their codes.
    QList<std::pair<int, qsizetype>> above;
    for (int row = 1; row <= i_u_dw_main->rowcount(); ++row) {
        const int handle = handles.value(i_u_dw_main->getrowidfromrow(row));
        if (items.contains(handle))
            continue;
        const qsizetype length = i_u_dw_main->getitem(row, 1).text().size();
        // In that order, 0102 removes 0101 and lands below 01; then 02 removes both 0102 and 01
        // and becomes a root.
        while (!above.isEmpty() && above.last().second >= length)
            above.removeLast();
        // An item already in the tree is not moved, but still goes on the list so that new ones
        // can be put below it.
        above.append({handle ? handle : additem(above.isEmpty() ? 0 : above.last().first, row, false), length});
    }
    return i_u_dw_main->rowcount();
}

QList<int> u_tv_db::below(int handle) const
{
    QList<int> items;
    for (int child = finditem(ChildItem, handle); child > 0; child = finditem(NextItem, child))
        items.append(child);
    return items;
}

// Only an item with something below it has the button that opens it.
static void markfilled(TreeView &tree, int handle)
{
    TreeViewItem item;
    // Handle 0, above the roots, has no item and is passed over.
    if (tree.getitem(handle, item) > 0) {
        item.children = tree.finditem(ChildItem, handle) > 0;
        tree.setitem(handle, item);
    }
}

bool u_tv_db::of_fillchild(int handle)
{
    QList<int> gone;
    return fillchild(handle, gone);
}

bool u_tv_db::fillchild(int handle, QList<int> &gone)
{
    const int level = of_getlevel(handle);
    const tree_query query = pfc_need_data(handle, level, of_getdata(handle).text());
    if (!query.sql.isEmpty()) {
        QList<int> items = below(handle);
        const int first = load(query, items);
        if (first < 0)
            return false;
        gone += items;
        // With i_i_levelcount 3, opening a root adds items of level 2 with a button (2 < 3);
        // opening one of those adds items of level 3 without.
        for (int row = first; row <= i_u_dw_main->rowcount(); ++row)
            additem(handle, row, i_i_levelcount == 0 || level + 1 < i_i_levelcount);
        if (handle > 0) {
            i_s_lastlevel.clear();
            for (const int child : below(handle))
                i_s_lastlevel.append(of_getdata(child).text());
        }
    }
    markfilled(*this, handle);
    return true;
}

bool u_tv_db::of_refresh(bool keep)
{
    QList<int> gone;
    if (i_b_init_fill_all ? fillall(pfc_need_all_data(), gone) < 0 : !fillchild(0, gone))
        return false;
    for (const int handle : i_b_init_fill_all ? QList<int>() : i_rowids.keys()) {
        TreeViewItem item;
        getitem(handle, item);
        // An unopened item is read when the user opens it. One without a button was found empty
        // before but may have gained items since, so it is read again unless it is on the last
        // level.
        const bool unopened = item.children && finditem(ChildItem, handle) < 0;
        if (!unopened && item.level != i_i_levelcount && !fillchild(handle, gone))
            return false;
    }

    // The selected item is deleted last, so that the selection moves to a neighbour that stays.
    int selected = 0;
    // Climbs to the topmost vanished item on the path and takes the vanished ones out of the list.
    // With keep they all stay; otherwise deleting the topmost one removes the rest with it.
    for (int handle = of_currentitemhandle(); handle > 0; handle = of_getparenthandle(handle))
        if (gone.removeOne(handle))
            selected = handle;
    if (selected && !keep)
        gone.append(selected);
    for (const int handle : std::as_const(gone)) {
        const int parent = of_getparenthandle(handle);
        // This has to come before deleteitem: forget needs the children still in the tree, and
        // without a row selectionchanging asks nothing while the item is deleted.
        forget(handle);
        deleteitem(handle);
        markfilled(*this, parent);
    }
    // No selection is left that could empty the details.
    if (i_rowids.isEmpty())
        i_u_dw_main->of_reset_detail_dw();
    return !selected || !keep;
}

void u_tv_db::forget(int handle)
{
    for (const int child : below(handle))
        forget(child);
    // Looked up only now, since deleting the children's rows may have moved this one.
    const int row = masterrow(handle);
    i_u_dw_main->rowsmove(row, row, Primary, 1, Delete); // which raises no event
    i_u_dw_main->GridCore::resetupdate();
    i_rowids.remove(handle);
}

int u_tv_db::itempopulate(int handle)
{
    TreeViewItem item;
    const bool unread =
        !i_b_init_fill_all && getitem(handle, item) > 0 && item.children && finditem(ChildItem, handle) < 0;
    // Gives 1 only if a read was needed and failed.
    return unread && !of_fillchild(handle);
}

QString u_tv_db::of_getlabel(int handle) const
{
    const QString shown = u_tv::of_getlabel(handle), data = of_getdata(handle).text();
    // Cuts the code and the space after it: with code 01, "01 总部" gives "总部".
    return i_b_showdata && !data.isEmpty() ? shown.mid(data.size() + 1) : shown;
}

int u_tv_db::of_getitem_by_data(const QString &data) const
{
    const qint64 id = i_u_dw_main->getrowidfromrow(i_u_dw_main->findvalue(1, data, 1, i_u_dw_main->rowcount()));
    return i_rowids.key(id, -1);
}

int u_tv_db::of_find(const QString &data) const
{
    if (i_b_init_fill_all)
        return i_u_dw_main->findvalue(1, data, 1, i_u_dw_main->rowcount());
    return int(i_s_lastlevel.indexOf(data)) + 1;
}

// --- details ----------------------------------------------------------------------------

void u_tv_db::of_register(u_dw_detail *detail)
{
    if (detail)
        i_u_dw_main->of_register(detail);
}

void u_tv_db::of_scrolltorowid(qint64 rowid)
{
    const int row = i_u_dw_main->getrowfromrowid(rowid);
    // Scrolling to the current row would raise no event, so the event is called directly; that is
    // how of_retrieve_dw_detail gets the details read again.
    if (row > 0 && row != i_u_dw_main->getrow())
        i_u_dw_main->scrolltorow(row);
    else
        i_u_dw_main->rowfocuschanged(row);
}

int u_tv_db::masterrow(int handle) const { return i_u_dw_main->getrowfromrowid(i_rowids.value(handle)); }

// An item without a row was never chosen, or is being deleted: nothing to ask.
int u_tv_db::selectionchanging(int oldhandle, int newhandle)
{
    const int row = masterrow(oldhandle);
    return row > 0 ? i_u_dw_main->rowfocuschanging(row, masterrow(newhandle)) : 0;
}

int u_tv_db::selectionchanged(int, int newhandle)
{
    // With i_i_begin_retrieve_level 3, levels 1 and 2 empty the details; with the default -1 none
    // does. Both options must be set before the scroll, which reads the details, and are cleared
    // after it.
    i_u_dw_main->of_set_reset_option(of_getlevel(newhandle) < i_i_begin_retrieve_level);
    i_u_dw_main->of_set_nocheck_option(true); // selectionchanging has asked already
    of_scrolltorowid(i_rowids.value(newhandle));
    i_u_dw_main->of_set_nocheck_option(false);
    i_u_dw_main->of_set_reset_option(false);
    return 0;
}

int u_tv_db::of_all_changed_data_no_save()
{
    const int row = i_u_dw_main->getrow();
    return row > 0 ? i_u_dw_main->of_all_changed_data_no_save(row) : 0;
}

void u_tv_db::of_retrieve_dw_detail()
{
    if (const int current = of_currentitemhandle(); current > 0)
        selectionchanged(current, current);
}

void u_tv_db::of_rollback()
{
    i_u_dw_main->of_reset_detail_dw();
    of_retrieve_dw_detail();
}

// --- boxes --------------------------------------------------------------------------------

// Ticking an item ticks all items above and below it; clearing it clears only those below.
int u_tv_db::pfc_checkchanged(int handle, int, int newstate)
{
    // of_checkitems and of_checkitemparent call this method for each box they change. The flag
    // makes those calls return at once here, while overrides in descendants still see them.
    if (i_b_no_trigger)
        return 0;
    const QScopedValueRollback setting(i_b_no_trigger, true);
    if (newstate == 2)
        of_checkitemparent(handle, true);
    return of_checkitems(handle, newstate == 2);
}

bool u_tv_db::setstate(int handle, bool checked)
{
    TreeViewItem item;
    // Also false if the box already has this state, so that callers raise an event only for a real
    // change. A state other than 2 counts as clear.
    if (getitem(handle, item) < 0 || (item.statepictureindex == 2) == checked)
        return false;
    item.statepictureindex = checked ? 2 : 1;
    return setitem(handle, item) > 0;
}

int u_tv_db::of_checkitems(int handle, bool checked)
{
    if (!checkboxes()) {
        messagebox("错误", "TreeView不是Checkboxes样式，请设置");
        return -1;
    }
    // Expanding has unread levels filled first, so that their items exist to be set.
    expandall(handle);
    for (int child = finditem(ChildItem, handle); child > 0; child = finditem(NextItem, child)) {
        if (setstate(child, checked))
            pfc_checkchanged(child, checked ? 1 : 2, checked ? 2 : 1);
        // Goes on even if the child did not change, because boxes below it may differ.
        of_checkitems(child, checked);
    }
    return 1;
}

int u_tv_db::of_checkitemparent(int handle, bool checked)
{
    if (!checkboxes()) {
        messagebox("错误", "TreeView不是Checkboxes样式，请设置");
        return -1;
    }
    while ((handle = of_getparenthandle(handle)) > 0)
        if (setstate(handle, checked))
            pfc_checkchanged(handle, checked ? 1 : 2, checked ? 2 : 1);
    return 1;
}

void u_tv_db::of_unchecked_all()
{
    for (auto item = i_rowids.keyBegin(); item != i_rowids.keyEnd(); ++item)
        setstate(*item, false);
}
