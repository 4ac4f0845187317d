#pragma once

#include "platform/ui/control.h"
#include "platform/value/value.h"

struct TreeViewItem {
    QString label = {};
    Value data = {};
    int level = 0;         // 1 = root; set by the tree
    bool children = false; // shows the expand button before there are any
    int pictureindex = 0, selectedpictureindex = 0, statepictureindex = 0; // 0 = none
};

enum TreeFind { CurrentItem, RootItem, ChildItem, NextItem, PreviousItem, ParentItem };

// Items in levels. An item is identified by its handle, a number above 0 that is never reused. As a parent, 0 is the
// root level; -1 means no item.
//
// The selection moves only when selectionchanging allows it, whatever moves it.
class TreeView : public Control
{
    Q_OBJECT
public:
    explicit TreeView(ControlOwner *owner, const Design &design = {});

    int getitem(int handle, TreeViewItem &item) const; // returns 1, or -1 for no item, like the others
    int setitem(int handle, const TreeViewItem &item);
    int finditem(TreeFind which, int handle) const;
    int insertitemlast(int parent, const TreeViewItem &item); // returns the new handle
    int insertitemsort(int parent, const TreeViewItem &item); // before the first greater label
    int selectitem(int handle);
    int expanditem(int handle);
    int expandall(int handle);  // populates items that are still empty
    int deleteitem(int handle); // with all below it; a neighbour takes over the selection
    int sort(int parent);       // sorts its children by label

    // Pictures are numbered from 1 in the order in which they were added.
    int addpicture(const QString &name);
    int addstatepicture(const QString &name);

    // State picture 1 is an empty box and 2 a ticked one. A click on the box and the space bar toggle it, after the
    // event; new items start with 1.
    bool checkboxes() const { return checkboxes_; }
    void setcheckboxes(bool on) { checkboxes_ = on; }
    void setredraw(bool on);

    virtual int selectionchanging(int /*oldhandle*/, int /*newhandle*/) { return 0; } // 1 keeps the old one
    virtual int selectionchanged(int /*oldhandle*/, int /*newhandle*/) { return 0; }
    // Raised before an item is first expanded. 1 keeps it closed, and the next attempt raises this again.
    virtual int itempopulate(int /*handle*/) { return 0; }
    virtual int clicked(int /*handle*/) { return 0; }
    virtual int key(int /*key*/, int /*flags*/) { return 0; }
    virtual int rbuttondown(int /*handle*/) { return 0; }
    using Control::rbuttondown;
    int keydown(int key, int flags) override { return this->key(key, flags); }

protected:
    bool isentry() const override { return true; }

private:
    class Node;
    class Selection;
    class Widget;

    Widget *tree() const;
    Node *node(int handle) const; // null for none
    int insert(int parent, int place, const TreeViewItem &item);
    bool move(int handle); // the selection, if that is allowed
    bool populate(int handle);
    void show(Node &node);
    void toggle(int handle);

    QHash<int, Node *> nodes_;
    QList<QString> pictures_, statepictures_;
    int lasthandle_ = 0;
    bool checkboxes_ = false;
};
