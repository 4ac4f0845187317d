/*
 * Adds, changes and deletes codes, each along one path: settle unsaved details, ask the user, let
 * the window's pfc_ function write its table, commit through finish, and only then touch the tree.
 * An entry lives in three places, the tree item, a row of the master grid and the handle's row id
 * in i_rowids, and these have to change together.
 */
#include "uibase/tree/u_tv_db_ex.h"

#include "platform/grid/messageboxes.h"
#include "services/messages.h"

u_tv_db_ex::u_tv_db_ex(ControlOwner *owner, const Design &design) :
    u_tv_db(owner, design), menuedit(std::make_unique<m_edit_tree>(*this))
{
}

int u_tv_db_ex::rbuttondown(int pointed)
{
    if (!i_b_canedit)
        return 0;
    const int boxes = messageboxes; // answering one moves the pointer, and the menu would open there
    // Without a selected item, or once a message box has appeared, no menu opens.
    if (pointed > 0 && (selectitem(pointed) != 1 || boxes != messageboxes))
        return 0;
    const int handle = of_currentitemhandle();
    const bool leaf = finditem(ChildItem, handle) < 0;
    // With "233" an item of level 3 gets no child, as 3 < 3 is false; level 2 still may.
    menuedit->m_addc.setenabled(handle > 0 && of_getlevel(handle) < i_s_level_len.size());
    // A text typed into a cell is an unsaved change too.
    const bool saved = of_get_dw_main()->of_all_accept_text() == 1 && !of_get_dw_main()->of_all_child_need_update();
    menuedit->m_edit.setenabled(handle > 0 && saved);
    menuedit->m_delete.setenabled(handle > 0 && leaf);
    return menuedit->popmenu();
}

// Offers the dialog every code in i_rowids as taken, except the entry's own, so that a change may
// keep its code. The code is locked while items hang below, because theirs begin with it.
std::optional<code_entry> u_tv_db_ex::ask(int level, const QString &front, const code_entry &entry, bool end)
{
    QStringList taken;
    for (int handle : i_rowids.keys())
        if (const QString code = of_getdata(handle).text(); code != entry.code)
            taken.append(code);
    // Levels count from 1: level 2 of "233" takes the character at index 1, so 3 digits.
    return f_edit_code({.front = front,
                        .digits = i_s_level_len.mid(level - 1, 1).toInt(),
                        .entry = entry,
                        .locked = !end,
                        .taken = taken});
}

// The argument is the result of a pfc_ call that has already run. Only an empty one leads to the
// commit; after an error the window has rolled back and there is nothing to commit.
bool u_tv_db_ex::finish(const QString &what, QString error)
{
    if (error.isEmpty())
        error = sqlca.of_finish();
    if (!error.isEmpty())
        f_msgerr(what + "数据出现错误!\r\n\r\n" + error);
    return error.isEmpty();
}

int u_tv_db_ex::insert(int parent, const code_entry &entry)
{
    GridCore &master = *of_get_dw_main();
    const int row = master.GridCore::insertrow(0);
    master.setcell(row, 1, entry.code);
    master.setcell(row, 2, entry.name);
    // The window has already stored this row, so its change flags are cleared; otherwise it would
    // count as unsaved.
    master.GridCore::resetupdate();
    const int level = of_getlevel(parent) + 1;
    const int handle = insertitemsort(parent,
                                      {.label = label(entry.code, entry.name),
                                       .data = entry.code,
                                       .pictureindex = level,
                                       .selectedpictureindex = level});
    // The row id is kept, not the row number, which shifts when other rows are deleted or sorted.
    i_rowids[handle] = master.getrowidfromrow(row);
    return handle;
}

void u_tv_db_ex::of_addbrother(int handle)
{
    // A root has no parent handle, and 0 stands for the top of the tree.
    const int parent = qMax(0, of_getparenthandle(handle));
    if (of_all_changed_data_no_save() == 1)
        return;
    of_refresh(true); // others may have taken the next code
    const auto entry = ask(of_getlevel(parent) + 1, of_getdata(parent).text(), {}, true);
    if (entry && finish("增加", pfc_addbrother(entry->code, entry->name)))
        selectitem(insert(parent, *entry));
}

void u_tv_db_ex::of_addchild(int handle)
{
    if (of_all_changed_data_no_save() == 1)
        return;
    of_refresh(true);
    // Read stored children first: their codes are taken, and after adding a new one they are never read.
    if (itempopulate(handle) == 1)
        return;
    const QString front = of_getdata(handle).text();
    const auto entry = ask(of_getlevel(handle) + 1, front, {}, true);
    if (!entry || !finish("增加", pfc_addchild(front, of_getlabel(handle), entry->code, entry->name)))
        return;
    insert(handle, *entry);
    expanditem(handle);
    // The parent ends up selected here, not the new item as in of_addbrother.
    selectitemwithevent(handle);
}

void u_tv_db_ex::of_modify(int handle)
{
    if (of_all_changed_data_no_save() == 1)
        return;
    const code_entry old{of_getdata(handle).text(), of_getlabel(handle)};
    const auto entry = ask(of_getlevel(handle), of_getparentdata(handle).text(), old, finditem(ChildItem, handle) < 0);
    if (!entry || !finish("修改", pfc_modifyitem(old.code, old.name, entry->code, entry->name)))
        return;
    TreeViewItem item;
    // Read the whole item first, so that setitem changes label and data and keeps the rest, such
    // as its pictures.
    getitem(handle, item);
    item.label = label(entry->code, entry->name);
    item.data = entry->code;
    setitem(handle, item);
    GridCore &master = *of_get_dw_main();
    master.setcell(masterrow(handle), 1, entry->code);
    master.setcell(masterrow(handle), 2, entry->name);
    master.GridCore::resetupdate();
    // A new code can belong elsewhere among its siblings.
    sort(qMax(0, of_getparenthandle(handle)));
    of_retrieve_dw_detail();
}

void u_tv_db_ex::of_deleteitem(int handle)
{
    if (of_all_changed_data_no_save() == 1)
        return;
    const QString code = of_getdata(handle).text(), name = of_getlabel(handle);
    if (!f_delete_code({code, name}))
        return;
    const bool root = of_getlevel(handle) == 1;
    // True when the parent loses its last child: deleting 01001 under 01 gives true, but false
    // while 01002 is there too.
    const bool only = !root && finditem(NextItem, handle) < 0 && finditem(PreviousItem, handle) < 0;
    if (!finish("删除", pfc_deleteitem(of_getparentdata(handle).text(), of_getparentlabel(handle), code, name, only)))
        return;
    // The row is found through the handle, so it goes before the handle is forgotten.
    of_get_dw_main()->GridCore::deleterow(masterrow(handle));
    of_get_dw_main()->GridCore::resetupdate();
    i_rowids.remove(handle);
    deleteitem(handle);
}
