/*
 * Gives a tree its background colour, looks up items by handle and turns clicks and the space bar
 * into check events. Both inputs arrive before the box changes, so clicked and key post the rest
 * of their work, carrying the state from before the change.
 */
#include "uibase/tree/u_tv.h"

#include "platform/ui/application.h"
#include "services/globals.h"

u_tv::u_tv(ControlOwner *owner, const Design &design) : TreeView(owner, design.orelse(846, 820, 10))
{
    if (design.backcolor == Design::OfClass)
        setbackcolor(0xffffff);
}

int u_tv::constructor()
{
    // Replaces the colour set on construction, even one from the design.
    if (useappbkcolor && gnv_app.il_tv_bk_color != NoColour)
        setbackcolor(gnv_app.il_tv_bk_color);
    return 0;
}

int u_tv::of_getlevel(int handle) const
{
    TreeViewItem item;
    return getitem(handle, item) > 0 ? item.level : 0;
}

Value u_tv::of_getdata(int handle) const
{
    TreeViewItem item;
    return getitem(handle, item) > 0 ? item.data : Value("");
}

QString u_tv::of_getlabel(int handle) const
{
    TreeViewItem item;
    getitem(handle, item);
    return item.label;
}

int u_tv::of_getroothandle(int handle) const
{
    if (of_getlevel(handle) == 0)
        return -1;
    // From level 3 this climbs two steps.
    while (of_getlevel(handle) > 1)
        handle = of_getparenthandle(handle);
    return handle;
}

int u_tv::selectitemwithevent(int handle)
{
    if (handle != of_currentitemhandle())
        return selectitem(handle);
    // Selecting the item that is already current would raise no event, so it is raised here.
    if (handle > 0)
        selectionchanged(handle, handle);
    return handle > 0 ? 1 : -1;
}

int u_tv::deleteitems()
{
    // Each round asks for the first root again, since the handle just deleted leads nowhere.
    for (int root; (root = finditem(RootItem, 0)) > 0;)
        deleteitem(root);
    return 1;
}

int u_tv::state(int handle) const
{
    TreeViewItem item;
    getitem(handle, item);
    return item.statepictureindex;
}

// The check box changes after this event.
int u_tv::clicked(int handle)
{
    if (checkboxes())
        post(this, [this, handle, old = state(handle)] { toggled(handle, old); });
    return 0;
}

void u_tv::toggled(int handle, int oldstate)
{
    const int newstate = state(handle);
    if (newstate == oldstate)
        return; // a click on the label
    if (pfc_checkchanging(handle, oldstate, newstate) == 1) {
        // The box already shows the new state, so a refusal has to put the old one back.
        TreeViewItem item;
        getitem(handle, item);
        item.statepictureindex = oldstate;
        setitem(handle, item);
    } else {
        pfc_checkchanged(handle, oldstate, newstate);
    }
    selectitem(handle);
}

int u_tv::key(int key, int)
{
    const int handle = of_currentitemhandle();
    // The new state is worked out, not read: 2 before the key means 1 after it.
    if (checkboxes() && key == SpaceKey && handle > 0)
        post(this,
             [this, handle, ticked = state(handle) == 2] { pfc_checkchanged(handle, ticked ? 2 : 1, ticked ? 1 : 2); });
    return 0;
}
