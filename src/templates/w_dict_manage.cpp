/*
 * Lets the user choose a code list in a tree and add, change or delete its entries in the grid
 * beside it. Choosing a list runs entries::pfc_retrieve1, which sets i_s_dictid and i_s_levellen,
 * and the work with levels and prefixes rests on these two. A change is settled in a dialog first,
 * without a lock. Then claim opens a transaction and compares the stored entry with the one shown,
 * and store writes, finishes and reads the list again. A successful claim leaves its transaction
 * open, so store has to follow it directly.
 */
#include "templates/w_dict_manage.h"

#include "services/messages.h"
#include "services/texts.h"

w_dict_manage::w_dict_manage()
{
    for (button *each : {&uo_save, &uo_rollback, &uo_print, &uo_preview})
        each->setvisible(false);
    tv_dictlist.i_i_levelcount = 1;
    tv_dictlist.i_b_showdata = false;
    dw_dict_manage.setdataobject("d_dict_detail");
    dw_dict_manage.i_s_main_link_col_name = "#1";
    dw_dict_manage.i_s_detail_link_col_name = "dictid";
}

int w_dict_manage::open()
{
    dw_dict_manage.settransobject(sqlca);
    dw_dict_manage.of_register(tv_dictlist.of_get_dw_main());
    splitbar.of_register(&tv_dictlist, u_st_splitbar::left);
    splitbar.of_register(&dw_dict_manage, u_st_splitbar::right);
    return w_frame::open();
}

int w_dict_manage::of_arrange()
{
    const int left = of_arrangetree(tv_dictlist, splitbar), top = uo_toolbar.height();
    dw_dict_manage.setpos(left, top);
    dw_dict_manage.setsize(width() - left, height() - top);
    return 0;
}

tree_query w_dict_manage::lists::pfc_need_data(int, int, const QString &)
{
    return {"select dictid, cname from t_dictlist where dictid in (" + owner<w_dict_manage>().i_s_wherelist +
            ") order by orderid nulls first, dictid"};
}

// show calls this too, to read the same list again. The level lengths are read before the rows,
// since the buttons and the code dialog depend on them.
int w_dict_manage::entries::pfc_retrieve1(const Value &list)
{
    auto &window = owner<w_dict_manage>();
    window.i_s_dictid = list.text();
    if (const SqlError failed =
            sqlca.read("select levellen from t_dictlist where dictid = ?", {list}, {&window.i_s_levellen})) {
        window.i_s_levellen.clear(); // so no code is valid
        reset();
        f_msgerr(failed.text);
        return -1;
    }
    return u_dw_detail::pfc_retrieve1(list);
}

int w_dict_manage::entries::rowfocuschanged(int row)
{
    auto &window = owner<w_dict_manage>();
    // Without a current row, row is 0 and these three buttons are disabled. With i_s_levellen "23"
    // an entry of level 1 can have children, but one of level 2 cannot, because 2 < 2 is false.
    window.uo_addchild.setenabled(row && window.levelof(window.current().code) < window.i_s_levellen.size());
    window.uo_edit.setenabled(row);
    window.uo_delete.setenabled(row);
    return u_dw_detail::rowfocuschanged(row);
}

// --- entries --------------------------------------------------------------------------------

code_entry w_dict_manage::entryof(int row) const
{
    if (!row)
        return {};
    return {dw_dict_manage.getitem(row, "val").text(), dw_dict_manage.getitem(row, "display").text()};
}

// Level 1 is the top level, also returned for an empty code.
int w_dict_manage::levelof(const QString &code) const
{
    // With "23" the codes are 2 and 5 digits long: "01" stays at level 1 because 2 < 2 is false,
    // and "01002" goes on to level 2. The first condition stops at the last level, so a code that
    // is too long gets that level.
    int level = 1;
    while (level < i_s_levellen.size() && f_getlevellen(i_s_levellen, level) < code.size())
        level++;
    return level;
}

// Whether the code has entries below it, or is used by records.
Reading<bool> w_dict_manage::isneeded(const QString &code) const
{
    static const struct {
        QString list, records;
    } uses[] = {
        {"YHBM", "p_yhxxb where yhbm = :code"},
        {"SFKFS", "p_payment where zhcode = :code"},
        {"SFKFS", "p_paymentother where zhcode = :code"},
        {"SRXM", "p_paymentother where djtype = 'SK' and kxxm = :code"},
        {"ZCXM", "p_paymentother where djtype = 'FK' and kxxm = :code"},
    };
    int below = 0;
    if (const SqlError failed = sqlca.read("select count(*) from t_dict where dictid = :list and val <> :code and "
                                           "substr(val, 1, length(:code)) = :code",
                                           {i_s_dictid, code}, {&below}))
        return failed;
    if (below > 0)
        return true;
    // SFKFS has two lines, so a match must not end the loop before both tables have been searched.
    for (const auto &use : uses) {
        if (use.list.compare(i_s_dictid, Qt::CaseInsensitive))
            continue;
        int records = 0;
        if (const SqlError failed = sqlca.read("select count(*) from " + use.records, {code}, {&records}))
            return failed;
        if (records > 0)
            return true;
    }
    return false;
}

std::optional<code_entry> w_dict_manage::ask(int level, const code_entry &entry, const QString &front)
{
    QStringList taken;
    // The entry's own code is left out so that an edit may keep it.
    for (int row = 1; row <= dw_dict_manage.rowcount(); row++)
        if (const QString code = dw_dict_manage.getitem(row, "val").text(); code != entry.code)
            taken.append(code);
    // A new entry cannot be in use. For an existing one the answer only locks the code; claim asks
    // again inside the transaction, as records may be added while the dialog is open.
    const Reading<bool> needed = entry.code.isEmpty() ? false : isneeded(entry.code);
    if (needed.failed()) {
        f_msgerr(needed.error().text);
        return {};
    }
    return f_edit_code({.front = front,
                        .digits = i_s_levellen.mid(level - 1, 1).toInt(),
                        .entry = entry,
                        .locked = *needed,
                        .taken = taken});
}

// Takes the write lock. Returns false, after a message box, if the entry is no longer stored as shown, or if it is in
// use and `ifneeded` is not empty.
bool w_dict_manage::claim(const code_entry &entry, const QString &ifneeded)
{
    // of_undo runs before the message box opens, so the transaction does not wait for the user.
    if (const SqlError failed = sqlca.exec("begin"))
        return !f_msgerr(sqlca.of_undo(failed));
    // Code and name must both still match; coalesce lets a null display equal an empty name.
    const Reading<int> same =
        sqlca.readone<int>("select count(*) from t_dict where dictid = ? and val = ? and coalesce(display, '') = ?",
                           {i_s_dictid, entry.code, entry.name});
    if (same.failed())
        return !f_msgerr(sqlca.of_undo(same.error()));
    if (!*same) {
        f_msginfo(sqlca.of_undo("该数据已经在别处被修改或删除，不能保存！"));
        show(entry.code);
        return false;
    }
    const Reading<bool> needed = ifneeded.isEmpty() ? false : isneeded(entry.code);
    if (needed.failed())
        return !f_msgerr(sqlca.of_undo(needed.error()));
    return !*needed || !f_msginfo(sqlca.of_undo(ifneeded));
}

void w_dict_manage::add(bool child)
{
    const QString code = current().code;
    // child counts as 1. With "23", a sibling of "01002" gets level 2 and the front "01", and so
    // does a child of "01".
    const int level = levelof(code) + child;
    const QString front = code.left(f_getlevellen(i_s_levellen, level - 1));
    // Taken before show reads the rows again, so that claim compares the parent with what the user
    // saw. A front that is not found becomes row 0 and gives an empty parent.
    const code_entry parent =
        entryof(std::max(0, dw_dict_manage.findvalue("val", front, 1, dw_dict_manage.rowcount())));
    if (!show(code)) // others may have taken the next code
        return;
    if (const auto entry = ask(level, {}, front); entry && (parent.code.isEmpty() || claim(parent)))
        store("insert into t_dict (dictid, val, display) values (:list, :code, :name)",
              {i_s_dictid, entry->code, entry->name}, entry->code);
}

void w_dict_manage::edit()
{
    const code_entry old = current();
    const int level = levelof(old.code);
    const auto entry = ask(level, old, old.code.left(f_getlevellen(i_s_levellen, level - 1)));
    // The empty text lets a name be changed even if the entry is in use.
    if (entry && claim(old, entry->code == old.code ? "" : "该数据已经被使用，不能修改编码！"))
        store("update t_dict set val = :code, display = :name where dictid = :list and val = :old",
              {entry->code, entry->name, i_s_dictid, old.code}, entry->code);
}

void w_dict_manage::remove()
{
    const code_entry entry = current();
    if (f_delete_code(entry) && claim(entry, "该数据已经被使用，不能删除！"))
        store("delete from t_dict where dictid = :list and val = :code", {i_s_dictid, entry.code}, {});
}

// The values in args stand in the order in which the named parameters first appear in sql.
void w_dict_manage::store(const QString &sql, const Arguments &args, const QString &code)
{
    // theend is 1 for an entry without longer codes that begin with its own. The whole list is
    // recalculated because a change also affects the entries above: when "01002" was the last one
    // below "01", deleting it turns theend of "01" from 0 into 1.
    const QString ends = "update t_dict set theend = case when exists (select 1 from t_dict below"
                         " where below.dictid = t_dict.dictid and length(below.val) > length(t_dict.val)"
                         " and substr(below.val, 1, length(t_dict.val)) = t_dict.val) then 0 else 1 end"
                         " where dictid = :list";
    SqlError failed = sqlca.exec(sql, args);
    const bool taken = failed.code == Transaction::DuplicateKey;
    if (!failed)
        failed = sqlca.exec(ends, {i_s_dictid});
    const QString error = sqlca.of_finish(failed);
    if (!error.isEmpty())
        f_msgerr(taken ? f_codetaken(code) : error);
    // After a duplicate key the list is read again too, so that the entry holding the code can
    // appear. After other errors the grid keeps its rows.
    if (taken || error.isEmpty())
        show(code);
}

bool w_dict_manage::show(const QString &code)
{
    bool read = false;
    dw_dict_manage.of_reread([&] { read = dw_dict_manage.pfc_retrieve1(i_s_dictid) >= 0; });
    dw_dict_manage.scrolltorow(dw_dict_manage.findvalue("val", code, 1, dw_dict_manage.rowcount()));
    return read;
}
