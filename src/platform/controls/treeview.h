#pragma once

#include "platform/ui/control.h"
#include "platform/value/value.h"

struct TreeViewItem {
    QString label = {};
    Value data = {};
    int level = 0;         // 1 = root; known to the tree alone
    bool children = false; // shows the expand button before there are any
    int pictureindex = 0, selectedpictureindex = 0, statepictureindex = 0; // 0 = none
};

enum TreeFind { CurrentItem, RootItem, ChildItem, NextItem, PreviousItem, ParentItem };

// Items in levels. An item is known by its handle, a number above 0 that no other
// item ever gets; as a parent 0 is the root level, -1 means none.
//
// The selection moves only when selectionchanging allows it, whatever moves it.
class TreeView : public Control
{
    Q_OBJECT
public:
    explicit TreeView(ControlOwner *owner, const Design &design = {});

    int getitem(int handle, TreeViewItem &item) const; // 1, or -1 for no item; so all others
    int setitem(int handle, const TreeViewItem &item);
    int finditem(TreeFind which, int handle) const;
    int insertitemlast(int parent, const TreeViewItem &item); // the new handle
    int insertitemsort(int parent, const TreeViewItem &item); // before the first greater label
    int selectitem(int handle);
    int expanditem(int handle);
    int expandall(int handle);  // fills what is not filled yet
    int deleteitem(int handle); // with all below; a neighbour is selected when it held the selection
    int sort(int parent);       // its children, by label

    // Pictures have numbers in the order of their adding.
    int addpicture(const QString &name);
    int addstatepicture(const QString &name);

    // State picture 1 is a clear box and 2 a ticked one. A click on it and the space
    // bar change it, after the event; new items start with 1.
    bool checkboxes() const { return checkboxes_; }
    void setcheckboxes(bool on) { checkboxes_ = on; }
    void setredraw(bool on);

    virtual int selectionchanging(int /*oldhandle*/, int /*newhandle*/) { return 0; } // 1 keeps the old one
    virtual int selectionchanged(int /*oldhandle*/, int /*newhandle*/) { return 0; }
    // Before it is expanded for the first time. 1 keeps it closed, and the next time asks again.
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
