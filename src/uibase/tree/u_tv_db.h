#pragma once

#include "uibase/data/n_ds.h"
#include "uibase/grid/u_dw_main_nonvisual.h"
#include "uibase/tree/u_tv.h"

// A SELECT whose first column is the code of an item and whose second is its name. A third
// tells records apart whose codes can pass from one to another.
struct tree_query {
    QString sql;
    Arguments args = {};
};

// A tree whose items are rows of the database, and whose choice fills the details of
// its window.
//
// Behind each item stands a row of a hidden master grid. The window registers its
// detail grids with it, `dw_detail.of_register(tv_main.of_get_dw_main())`; choosing an
// item makes its row the current one, and leaving it asks about unsaved details.
class u_tv_db : public u_tv
{
    Q_OBJECT
public:
    using u_tv::u_tv;

    // --- settings, made in constructors -------------------------------------------

    bool i_b_init_fill_all = false;    // the whole tree at once, else each level when it is opened
    int i_i_levelcount = 0;            // no deeper levels are asked for; 0 = any number
    int i_i_begin_retrieve_level = -1; // items above this level empty the details
    bool i_b_showdata = true;          // labels begin with the code
    bool i_b_autoinit = true;          // else the window calls of_init

    // --- what the window answers ------------------------------------------------------

    // The items below one; handle and level 0 and no data for the roots. Without a
    // SELECT there are none.
    virtual tree_query pfc_need_data(int /*parenthandle*/, int /*parentlevel*/, const QString & /*parentdata*/)
    {
        return {};
    }
    // All items. An item belongs below the one before it whose code is shorter.
    virtual tree_query pfc_need_all_data() { return {}; }
    virtual int pfc_null_node() { return 0; } // there is no item

    // --- items ----------------------------------------------------------------------------

    // Fills the tree and selects its first item. When it cannot be read the user reads why, and its
    // window closes.
    void of_init();
    QString of_getlabel(int handle) const override;    // without the code
    int of_getitem_by_data(const QString &data) const; // -1 for none
    // The place of a code among all rows, or among those of the level opened last; 0 for none.
    int of_find(const QString &data) const;

    // Items come, go and change their names, as they are stored now. With `keep` the selected
    // one stays in any case, and so do its details. False when it is not quite up to date.
    bool of_refresh(bool keep);

    // The steps of of_init and of a first opening.
    int of_fillall(const tree_query &query); // the number of items, or -1 and a message
    bool of_fillchild(int handle);           // false after a message

    // Sets the boxes of all items below, or above, with pfc_checkchanged for each
    // change. -1 and a message in a tree without boxes.
    int of_checkitems(int handle, bool checked) override;
    int of_checkitems(int handle) { return of_checkitems(handle, true); }
    int of_checkitemparent(int handle, bool checked);
    void of_unchecked_all(); // without events

    // --- details -----------------------------------------------------------------------

    u_dw_main *of_get_dw_main() const { return i_u_dw_main; }
    void of_register(u_dw_detail *detail);   // one without link columns, read anew at each choice
    void of_register_dw_main(GridCore *) { } // the master is always the tree's own
    void of_scrolltorowid(qint64 rowid);     // of the master; the details are read also when it is current
    int of_all_accept_text() { return i_u_dw_main->of_all_accept_text(); }
    bool of_all_need_update() { return i_u_dw_main->of_all_need_update(); }
    int of_all_update() { return i_u_dw_main->of_all_update(); }
    int of_all_changed_data_no_save(); // asks about unsaved details; 1 = stay
    void of_retrieve_dw_detail();      // for the selected item, anew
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
    // For descendants that fill the tree or its details by themselves. This class always takes
    // the first two columns, and leaves the details to the master.
    int data_col = 1, label_col = 2;
    QList<QPointer<u_dw_detail>> i_dw_detail;

private:
    // A refresh reads level by level and compares: `items` are those shown there, from which each
    // one that is still stored is taken out. The rest is added to `gone`, which of_refresh deletes
    // when all levels are read, the selected item last.

    // The first new row of the master, or -1 and a message. Those of the items that it finds
    // get no second row but their present name, and leave the list.
    int load(const tree_query &query, QList<int> &items);
    int fillall(const tree_query &query, QList<int> &gone); // both add the items that are stored no more
    bool fillchild(int handle, QList<int> &gone);
    void rename(int handle, const Value &name);
    void forget(int handle); // its row, and those of all below it
    int additem(int parent, int row, bool children);
    QList<int> below(int handle) const;
    bool setstate(int handle, bool checked);

    u_dw_main_nonvisual *i_u_dw_main = nullptr;
    QStringList i_s_lastlevel;   // its codes
    bool i_b_no_trigger = false; // boxes are being set
};
