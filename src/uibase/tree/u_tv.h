#pragma once

#include "platform/controls/treeview.h"

// The base of all trees in the program. For an item that does not exist, functions return fixed values: level 0, data
// and label "", handle -1.
//
// With `checkboxes` the user ticks items, which raises the pfc_check events: state 1 is clear, 2 ticked.
class u_tv : public TreeView
{
    Q_OBJECT
public:
    explicit u_tv(ControlOwner *owner, const Design &design = {});

    bool useappbkcolor = true; // uses the background colour that all trees share, if there is one

    int of_currentitemhandle() const { return finditem(CurrentItem, 0); }
    int of_getlevel(int handle) const; // 1 = root
    Value of_getdata(int handle) const;
    virtual QString of_getlabel(int handle) const;
    int of_getparenthandle(int handle) const { return finditem(ParentItem, handle); }
    Value of_getparentdata(int handle) const { return of_getdata(of_getparenthandle(handle)); }
    QString of_getparentlabel(int handle) const { return of_getlabel(of_getparenthandle(handle)); }
    int of_getroothandle(int handle) const; // the item of level 1 above it

    // Raises selectionchanged once, even if the item is already selected.
    int selectitemwithevent(int handle);
    int deleteitems();                                                        // all of them
    virtual int of_checkitems(int /*handle*/, bool /*checked*/) { return 1; } // descendants set the boxes below

    virtual int pfc_checkchanging(int /*handle*/, int /*oldstate*/, int /*newstate*/) { return 0; } // 1 refuses a click
    virtual int pfc_checkchanged(int /*handle*/, int /*oldstate*/, int /*newstate*/) { return 0; }

    int constructor() override;
    int clicked(int handle) override;
    int key(int key, int flags) override;

private:
    int state(int handle) const;
    void toggled(int handle, int oldstate);
};
