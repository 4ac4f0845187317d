/*
 * Shows a tree of items that callers address by handle: nodes_ leads from a handle to its Node, 0
 * means the root and -1 no item. Requests to select, whether from the mouse, the keyboard or
 * selectitem, meet in move, which asks the handler before jumpto changes the selection. Opening an
 * item runs populate, which lets a handler fill it first. Handlers may delete items, so a handle
 * is looked up again after an event. Ticks are drawn by show, which works its way up from a
 * changed item to its ancestors.
 */
#include "platform/controls/treeview.h"

#include "platform/ui/clicks.h"
#include "platform/ui/menu.h"
#include "platform/ui/picture.h"
#include "platform/ui/theme.h"

#include <QHeaderView>
#include <QTreeWidget>

namespace
{
const int picturesize = 16, gap = 4;

// The state picture and the item's own side by side; Qt's trees have room for one.
QPixmap sidebyside(const QPixmap &state, const QPixmap &own)
{
    if (state.isNull() || own.isNull())
        return state.isNull() ? own : state;
    // At a ratio of 2 the pixmap holds 72 by 32 real pixels, but the painter below still works in
    // 36 by 16.
    const qreal ratio = state.devicePixelRatio();
    QPixmap both(QSize(2 * picturesize + gap, picturesize) * ratio);
    both.setDevicePixelRatio(ratio);
    both.fill(Qt::transparent);
    QPainter painter(&both);
    painter.drawPixmap(QRect(0, 0, picturesize, picturesize), state);
    painter.drawPixmap(QRect(picturesize + gap, 0, picturesize, picturesize), own);
    return both;
}

// Indexes count from 1; one outside the list, such as 0, gives an empty name.
QPixmap picture(const QList<QString> &names, int index) { return loadpicture(names.value(index - 1)); }
}

// An item of the tree together with its handle and content. handleof casts Qt's items to this type
// unchecked, so nothing else may be put into the tree.
class TreeView::Node : public QTreeWidgetItem
{
public:
    Node(int number, const TreeViewItem &content) : handle(number), item(content) { }

    const int handle;
    TreeViewItem item;
    // Set once itempopulate has been raised, so that it is not raised at every opening.
    bool populated = false;
    bool whole = false; // ticked with all below it; otherwise a tick shows as a dash
};

// The selected item is always the current one. Qt changes it only through setCurrentIndex, which asks the control
// first; separate selection is switched off.
class TreeView::Selection : public QItemSelectionModel
{
public:
    explicit Selection(Widget &tree);

    // Changes the selection without asking. It names the base class because the overrides below
    // would ask again or do nothing. An invalid index leaves nothing selected.
    void moveto(const QModelIndex &index)
    {
        QItemSelectionModel::select(QItemSelection(index, index), ClearAndSelect);
        QItemSelectionModel::setCurrentIndex(index, NoUpdate);
    }

private:
    void setCurrentIndex(const QModelIndex &index, SelectionFlags) override;
    void select(const QModelIndex &, SelectionFlags) override { }
    void select(const QItemSelection &, SelectionFlags) override { }

    TreeView &view_;
};

class TreeView::Widget : public QTreeWidget
{
public:
    explicit Widget(TreeView &view) : view_(view)
    {
        setHeaderHidden(true);
        setUniformRowHeights(true);
        setIconSize(QSize(2 * picturesize + gap, picturesize));
        setIndentation(18);
        setVerticalScrollMode(ScrollPerPixel);
        header()->setSectionResizeMode(QHeaderView::ResizeToContents);
        header()->setStretchLastSection(false);
        connect(this, &QTreeWidget::itemExpanded, this,
                [this](QTreeWidgetItem *item) { view_.populate(handleof(item)); });
        connect(this, &QTreeWidget::itemCollapsed, this, [this](QTreeWidgetItem *item) { collapsed(item); });
    }

    TreeView &view() const { return view_; }
    static int handleof(const QTreeWidgetItem *item) { return item ? static_cast<const Node *>(item)->handle : -1; }
    int handleof(const QModelIndex &index) const { return handleof(itemFromIndex(index)); }
    // Top-level items have no parent in Qt; the invisible root stands in, so they can be handled
    // like the children of any other item.
    QTreeWidgetItem *rootoritem(Node *node) const { return node ? node : invisibleRootItem(); }
    void jumpto(Node *node)
    {
        static_cast<Selection *>(selectionModel())->moveto(indexFromItem(node));
        viewport()->update(); // the whole rows; by default Qt redraws only their texts
    }

private:
    // A hidden item must not stay selected.
    void collapsed(QTreeWidgetItem *item)
    {
        // Looks upwards from the current item for the one that was closed. setCurrentItem ends in
        // move, so the handler is asked here as well.
        for (QTreeWidgetItem *above = currentItem(); above; above = above->parent())
            if (above->parent() == item)
                return setCurrentItem(item);
    }

    // The selection reaches from edge to edge.
    void drawRow(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        // Filled before the row is drawn, so that picture and text end up on top.
        if (index == currentIndex())
            painter->fillRect(0, option.rect.top(), viewport()->width(), option.rect.height(), theme::chosen);
        QTreeWidget::drawRow(painter, option, index);
    }

    // Text that was shortened at the edge may have room now.
    void scrollContentsBy(int dx, int dy) override
    {
        QTreeWidget::scrollContentsBy(dx, dy);
        if (dx)
            viewport()->update();
    }

    // By default Qt selects the first item when the tree gets the focus.
    void focusInEvent(QFocusEvent *) override
    {
        update();
        viewport()->update();
    }

    int boxwidth() const { return view_.checkboxes_ ? picturesize + gap : 0; }

    void mousePressEvent(QMouseEvent *event) override
    {
        const QPoint place = event->position().toPoint();
        QTreeWidgetItem *item = itemAt(0, place.y()); // the row, even beside its text
        const int handle = handleof(item), left = visualItemRect(item).left();
        if (event->button() == Qt::RightButton) {
            // The handle is -1 when the press was below the last item.
            view_.raise([&] { return view_.rbuttondown(handle); });
            return;
        }
        if (event->button() != Qt::LeftButton || !item)
            return;
        // With boxes and an item starting at x = 36, the arrow takes 18 to 35, the box 36 to 55
        // and the label everything from 56. Without boxes the label starts at 36.
        const bool onlabel = place.x() >= left + boxwidth();
        if (!onlabel && isclickedagain()) // a box or an arrow acted on the first of these quick clicks
            return;
        if (place.x() < left) {
            if (place.x() >= left - indentation())
                item->setExpanded(!item->isExpanded());
            return;
        }
        // The handler may delete the item, so from here on only the handle is used; move and
        // toggle do nothing if it is no longer known.
        view_.raise([&] { return view_.clicked(handle); });
        if (onlabel)
            view_.move(handle);
        else
            view_.toggle(handle);
    }
    // On a label the second click opens or closes the item and raises no further clicked event.
    // Anywhere else, or with another button, it is treated as one more press.
    void mouseDoubleClickEvent(QMouseEvent *event) override
    {
        const QPoint place = event->position().toPoint();
        QTreeWidgetItem *item = itemAt(0, place.y()); // the row, even beside its text
        if (item && event->button() == Qt::LeftButton && place.x() >= visualItemRect(item).left() + boxwidth())
            item->setExpanded(!item->isExpanded());
        else
            mousePressEvent(event);
    }
    void mouseMoveEvent(QMouseEvent *) override { } // dragging selects nothing
    void mouseReleaseEvent(QMouseEvent *) override { }
    void keyPressEvent(QKeyEvent *event) override
    {
        if (event->key() == Qt::Key_Space && view_.checkboxes_)
            return view_.toggle(handleof(currentItem()));
        QTreeWidget::keyPressEvent(event);
    }

    TreeView &view_;
};

TreeView::Selection::Selection(Widget &tree) : QItemSelectionModel(tree.model(), &tree), view_(tree.view()) { }

void TreeView::Selection::setCurrentIndex(const QModelIndex &index, SelectionFlags)
{
    // Changes nothing itself: if the handler agrees, move comes back through jumpto and moveto.
    view_.move(view_.tree()->handleof(index));
}

TreeView::TreeView(ControlOwner *owner, const Design &design) :
    Control(owner, design, new Widget(*this), 846, 820), checkboxes_(design.checkboxes)
{
    // Qt does not delete a selection model that is replaced. This one goes at the end of the
    // constructor, when the new one is already in use.
    const std::unique_ptr<QItemSelectionModel> usual(tree()->selectionModel());
    tree()->setSelectionModel(new Selection(*tree()));
    tree()->setRootIsDecorated(design.hasbuttons);
    onmenukey(*this, [this] { return rbuttondown(finditem(CurrentItem, 0)); });
}

TreeView::Widget *TreeView::tree() const { return static_cast<Widget *>(widget()); }

// Null for an unknown handle, and the callers rely on that to notice deleted items.
TreeView::Node *TreeView::node(int handle) const { return nodes_.value(handle); }

int TreeView::getitem(int handle, TreeViewItem &item) const
{
    const Node *found = node(handle);
    if (!found)
        return -1;
    item = found->item;
    // The stored flag may only announce children that are still to come; those already there count
    // too.
    item.children |= found->childCount() > 0;
    return 1;
}

int TreeView::setitem(int handle, const TreeViewItem &item)
{
    Node *found = node(handle);
    if (!found)
        return -1;
    // The level follows from the place in the tree, so the caller's value is not taken over.
    const int level = found->item.level;
    found->item = item;
    found->item.level = level;
    show(*found);
    return 1;
}

int TreeView::finditem(TreeFind which, int handle) const
{
    if (which == CurrentItem)
        return Widget::handleof(tree()->currentItem());
    if (which == RootItem)
        return Widget::handleof(tree()->topLevelItem(0));
    Node *from = node(handle);
    // Handle 0 gives the first top-level item. An unknown handle is turned away here, since
    // rootoritem would take its null for the root.
    if (which == ChildItem)
        return from || handle == 0 ? Widget::handleof(tree()->rootoritem(from)->child(0)) : -1;
    if (!from)
        return -1;
    if (which == ParentItem)
        return Widget::handleof(from->parent());
    const QTreeWidgetItem *parent = tree()->rootoritem(static_cast<Node *>(from->parent()));
    // Before the first and after the last child Qt returns null, which handleof turns into -1.
    return Widget::handleof(parent->child(parent->indexOfChild(from) + (which == NextItem ? 1 : -1)));
}

int TreeView::insertitemlast(int parent, const TreeViewItem &item)
{
    // Without this check an item with an unknown parent would land at the top level.
    if (parent != 0 && !node(parent))
        return -1;
    return insert(parent, tree()->rootoritem(node(parent))->childCount(), item);
}

int TreeView::insertitemsort(int parent, const TreeViewItem &item)
{
    if (parent != 0 && !node(parent))
        return -1;
    const QTreeWidgetItem *above = tree()->rootoritem(node(parent));
    int place = 0;
    // Stops at the first greater label, so the siblings must be in order already. Equal ones stay
    // in front: a new d among b, d, d gets place 3.
    while (place < above->childCount() && above->child(place)->text(0) <= item.label)
        ++place;
    return insert(parent, place, item);
}

int TreeView::insert(int parent, int place, const TreeViewItem &item)
{
    // Handles only count up, so that of a deleted item is not given out again.
    Node *made = new Node(++lasthandle_, item);
    nodes_[made->handle] = made;
    made->item.level = parent ? node(parent)->item.level + 1 : 1;
    if (checkboxes_ && !item.statepictureindex)
        made->item.statepictureindex = 1;
    show(*made);
    tree()->rootoritem(node(parent))->insertChild(place, made);
    // A new child without a tick turns the check mark of its ticked parent into a dash, and show
    // passes that on to the items above.
    if (checkboxes_ && parent)
        show(*node(parent));
    return made->handle;
}

void TreeView::show(Node &node)
{
    static const QList<QString> boxes = {"pic\\uncheck.bmp", "pic\\check.bmp"};
    const bool boxed = statepictures_.isEmpty() && checkboxes_;
    // An item is whole if it is ticked and its children are whole. Only the children's stored
    // results are read, so they must be up to date before their parent is shown.
    node.whole = node.item.statepictureindex == 2;
    for (int i = 0; i < node.childCount() && boxed && node.whole; ++i)
        node.whole = static_cast<const Node *>(node.child(i))->whole;
    // The dash needs a tick of the item's own: an item without one shows an empty box even if all
    // its children are ticked.
    const QPixmap state = boxed && node.item.statepictureindex == 2 && !node.whole
        ? loadpicture("pic\\partcheck.bmp")
        : picture(boxed ? boxes : statepictures_, node.item.statepictureindex);
    const int own = node.item.pictureindex, selected = node.item.selectedpictureindex;
    QIcon icon(sidebyside(state, picture(pictures_, own)));
    // By default Qt shows a paler picture on the selected item.
    icon.addPixmap(sidebyside(state, picture(pictures_, selected ? selected : own)), QIcon::Selected);
    node.setText(0, node.item.label);
    node.setIcon(0, icon);
    // An item that announces children gets its arrow before it has any, so that the user can open
    // it and have it filled.
    node.setChildIndicatorPolicy(node.item.children ? QTreeWidgetItem::ShowIndicator
                                                    : QTreeWidgetItem::DontShowIndicatorWhenChildless);
    // The parent's box depends on this one, so the change climbs to the top level.
    if (boxed && node.parent())
        show(*static_cast<Node *>(node.parent()));
}

// Returns whether the item is selected afterwards. Selecting the current item again raises no
// events.
bool TreeView::move(int handle)
{
    const int old = finditem(CurrentItem, 0);
    if (node(handle) && handle == old)
        return true;
    // A handler that returns 1 refuses the change. It may also have deleted the item, hence the
    // second look.
    if (!node(handle) || raise([&] { return selectionchanging(old, handle); }) == 1 || !node(handle))
        return false;
    tree()->jumpto(node(handle));
    raise([&] { return selectionchanged(old, handle); });
    return true;
}

int TreeView::selectitem(int handle) { return move(handle) ? 1 : -1; }

// Returns false if the item must stay closed.
bool TreeView::populate(int handle)
{
    Node *opened = node(handle);
    // The flag is set before the event, so a handler that opens the item itself does not raise it
    // again. An answer of 1 clears the flag and closes the item, and the next opening asks anew.
    if (!opened || std::exchange(opened->populated, true) || raise([&] { return itempopulate(handle); }) != 1)
        return true;
    if (Node *unfilled = node(handle)) {
        unfilled->populated = false;
        unfilled->setExpanded(false);
    }
    return false;
}

int TreeView::expanditem(int handle)
{
    // Filling comes first; the signal that setExpanded sends then finds the item populated and
    // raises nothing.
    if (!populate(handle) || !node(handle))
        return -1;
    node(handle)->setExpanded(true);
    return 1;
}

int TreeView::expandall(int handle)
{
    if (expanditem(handle) < 0)
        return -1;
    // An item below that refuses to open does not stop its siblings, nor does it change the
    // result.
    for (int child = finditem(ChildItem, handle); child > 0; child = finditem(NextItem, child))
        expandall(child);
    return 1;
}

int TreeView::deleteitem(int handle)
{
    Node *gone = node(handle);
    if (!gone)
        return -1;
    bool selected = false;
    for (const QTreeWidgetItem *item = tree()->currentItem(); item; item = item->parent())
        selected |= item == gone;
    // The heir is the next sibling, else the previous one, else the parent. It has to be found
    // while the item still has its place: for the last of three children it is the second.
    int heir = -1;
    for (TreeFind neighbour : {NextItem, PreviousItem, ParentItem})
        if (heir < 0)
            heir = finditem(neighbour, handle);

    // With no current item, Qt does not choose a new one itself while the rows are removed, which
    // would raise events for its choice.
    if (selected)
        tree()->jumpto(nullptr);
    // Deleting a node deletes all below it, so their handles must leave nodes_ first or they would
    // lead to freed memory.
    for (QList<QTreeWidgetItem *> below = {gone}; !below.isEmpty();) {
        const QTreeWidgetItem *item = below.takeLast();
        nodes_.remove(Widget::handleof(item));
        for (int i = 0; i < item->childCount(); ++i)
            below.append(item->child(i));
    }
    delete gone;
    // The handler is asked as usual, with -1 as the old item; if it refuses, nothing is selected.
    if (selected && heir > 0)
        move(heir);
    return 1;
}

int TreeView::sort(int parent)
{
    if (parent != 0 && !node(parent))
        return -1;
    // The nodes only change places, so their handles stay valid.
    tree()->rootoritem(node(parent))->sortChildren(0, Qt::AscendingOrder);
    return 1;
}

int TreeView::addpicture(const QString &name)
{
    pictures_.append(name);
    return int(pictures_.size());
}

int TreeView::addstatepicture(const QString &name)
{
    // The first picture added here replaces the built-in boxes in whatever show draws from then
    // on.
    statepictures_.append(name);
    return int(statepictures_.size());
}

void TreeView::toggle(int handle)
{
    if (Node *ticked = node(handle)) {
        // Any state but 2 becomes 2. A dash is a tick with something unticked below, so it turns
        // into an empty box; the items below keep their own ticks.
        ticked->item.statepictureindex = ticked->item.statepictureindex == 2 ? 1 : 2;
        show(*ticked);
    }
}

// While this is off, changes still take effect but are not painted; switching it on repaints the
// tree.
void TreeView::setredraw(bool on) { tree()->setUpdatesEnabled(on); }
