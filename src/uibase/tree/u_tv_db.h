#pragma once

#include "uibase/data/n_ds.h"
#include "uibase/grid/u_dw_main_nonvisual.h"
#include "uibase/tree/u_tv.h"

// A SELECT whose first column is the code of an item and whose second is its name. If a code can pass from one record
// to another, a third column has to identify the record.
struct tree_query {
    QString sql;
    Arguments args = {};
};

// A tree whose items are rows of the database. Choosing an item fills the details of its window.
//
// Each item has a row in a hidden header grid, the master. The window registers its detail grids with that grid,
// `dw_detail.of_register(tv_main.of_get_dw_main())`; choosing an item makes its row the current one, and leaving it
// asks about unsaved details.
class u_tv_db : public u_tv
{
    Q_OBJECT
public:
    using u_tv::u_tv;

    // --- settings, assigned in constructors ---------------------------------------

    bool i_b_init_fill_all = false;    // reads the whole tree at once, not each level when it is opened
    int i_i_levelcount = 0;            // no deeper levels are asked for; 0 = any number
    int i_i_begin_retrieve_level = -1; // items above this level empty the details
    bool i_b_showdata = true;          // labels begin with the code
    bool i_b_autoinit = true;          // otherwise the window calls of_init

    // --- what the window provides -----------------------------------------------------

    // The items below a parent; for the roots handle and level are 0, data is empty. Without a SELECT there are none.
    virtual tree_query pfc_need_data(int /*parenthandle*/, int /*parentlevel*/, const QString & /*parentdata*/)
    {
        return {};
    }
    // All items. Each belongs below the nearest one before it that has a shorter code.
    virtual tree_query pfc_need_all_data() { return {}; }
    virtual int pfc_null_node() { return 0; } // the tree is empty

    // --- items ----------------------------------------------------------------------------

    // Fills the tree and selects its first item. If reading fails, shows an error box and closes the window.
    void of_init();
    QString of_getlabel(int handle) const override;    // without the code
    int of_getitem_by_data(const QString &data) const; // -1 for none
    // The place of a code among all rows with i_b_init_fill_all, otherwise in the level opened last; 0 for none.
    int of_find(const QString &data) const;

    // Adds, deletes and renames items to match the database. With `keep` the selected item stays even if it is no
    // longer stored, and so do its details. Returns false if the tree is not quite up to date.
    bool of_refresh(bool keep);

    // The steps of of_init, and of opening an item for the first time.
    int of_fillall(const tree_query &query); // the number of items, or -1 after an error box
    bool of_fillchild(int handle);           // false after an error box

    // Set the boxes of all items below, or above, and raise pfc_checkchanged for each change. In a tree without check
    // boxes they return -1 after an error box.
    int of_checkitems(int handle, bool checked) override;
    int of_checkitems(int handle) { return of_checkitems(handle, true); }
    int of_checkitemparent(int handle, bool checked);
    void of_unchecked_all(); // without events

    // --- details -----------------------------------------------------------------------

    u_dw_main *of_get_dw_main() const { return i_u_dw_main; }
    void of_register(u_dw_detail *detail);   // one without link columns is read again at each choice
    void of_register_dw_main(GridCore *) { } // the master is always the tree's own
    void of_scrolltorowid(qint64 rowid);     // of the master; reads the details even if it is current
    int of_all_accept_text() { return i_u_dw_main->of_all_accept_text(); }
    bool of_all_need_update() { return i_u_dw_main->of_all_need_update(); }
    int of_all_update() { return i_u_dw_main->of_all_update(); }
    int of_all_changed_data_no_save(); // asks about unsaved details; 1 = stay
    void of_retrieve_dw_detail();      // reads them again for the selected item
    void of_rollback();                // drops unsaved details and reads them again

    // --- events -----------------------------------------------------------------------

    int constructor() override;
    int destructor() override;
    int itempopulate(int handle) override;
    int selectionchanging(int oldhandle, int newhandle) override;
    int selectionchanged(int oldhandle, int newhandle) override;
    int pfc_checkchanged(int handle, int oldstate, int newstate) override;

protected:
    QString label(const QString &data, const QString &name) const
    {
        return i_b_showdata && !data.isEmpty() ? data + ' ' + name : name;
    }
    int masterrow(int handle) const; // 0 for none

    QHash<int, qint64> i_rowids; // of the master, by handle
    // For descendants that fill the tree or its details by themselves. This class always takes the first two columns,
    // and leaves the details to the master.
    int data_col = 1, label_col = 2;
    QList<QPointer<u_dw_detail>> i_dw_detail;

private:
    // Reads rows into the master, and returns the first new one or, after an error box, -1. `items` are already in the
    // tree: those that are still stored are renamed, not added again, and taken out of the list.
    int load(const tree_query &query, QList<int> &items);
    // Both add items that are no longer stored to `gone`. of_refresh deletes these once all levels are read, the
    // selected one last.
    int fillall(const tree_query &query, QList<int> &gone);
    bool fillchild(int handle, QList<int> &gone);
    void rename(int handle, const Value &name);
    void forget(int handle); // deletes its row and those of all items below it
    int additem(int parent, int row, bool children);
    QList<int> below(int handle) const;
    bool setstate(int handle, bool checked);

    u_dw_main_nonvisual *i_u_dw_main = nullptr;
    QStringList i_s_lastlevel;   // the codes of the level opened last
    bool i_b_no_trigger = false; // while boxes are being set
};
