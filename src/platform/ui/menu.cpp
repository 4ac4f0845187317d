/*
 * Turns a tree of MenuItem objects into Qt menus and keeps the two in step. fill() makes the
 * actions of one level; a group stays empty until Qt is about to show it, when its opening event
 * runs and its list is built afresh. Text and enabled state reach an existing action through
 * changed, while a bar is rebuilt on listchanged. For the keyboard, onmenukey() leaves a place in
 * keyedplace, which popmenu() takes during the same event.
 */
#include "platform/ui/menu.h"

#include "platform/ui/application.h"
#include "platform/ui/control.h"

#include <QApplication>
#include <QMenu>
#include <QMenuBar>
#include <QScopedValueRollback>
#include <QShortcut>

namespace
{
std::optional<QPoint> keyedplace; // set while the menu key is handled, until a menu has opened there

// The place on the screen below the current item, cell or caret; at the nearest edge if that is scrolled away.
QPoint belowcurrent(const QWidget &focus)
{
    const QPoint corner = focus.inputMethodQuery(Qt::ImCursorRectangle).toRect().bottomLeft();
    // bottomLeft() still lies inside the rectangle, hence the 1: a cell 20 high at y 40 ends at
    // 59, and the menu starts at 60.
    return focus.mapToGlobal(QPoint(qBound(0, corner.x(), focus.width()), qBound(0, corner.y() + 1, focus.height())));
}

void refresh(QAction &action, const MenuItem &item)
{
    // With the key O, the text Open becomes Open(&O).
    action.setText(item.key() ? item.text() + "(&" + item.key() + ')' : item.text());
    action.setEnabled(item.enabled());
    action.setStatusTip(item.microhelp());
}

template <class Where> void fill(Where &where, const MenuItem &menu);

QAction *addgroup(QMenu &group, MenuItem &item)
{
    // Filled each time it opens, so that it shows the current state.
    QObject::connect(&group, &QMenu::aboutToShow, &item, [&group, &item] {
        // Comes before the filling, as the event may hide, add or disable items.
        callevent([&item] { return item.opening(); });
        fill(group, item);
    });
    return group.menuAction();
}

template <class Where> void fill(Where &where, const MenuItem &menu)
{
    // Clearing removes a submenu's action but not the submenu, which would otherwise pile up with
    // each refill.
    for (const QAction *former : where.actions())
        if (former->menu())
            former->menu()->deleteLater();
    where.clear();
    for (MenuItem *item : menu.item()) {
        if (!item->visible())
            continue;
        if (item->text() == "-") {
            where.addSeparator();
            continue;
        }
        QAction *action =
            item->isgroup() ? addgroup(*where.addMenu(item->text()), *item) : where.addAction(item->text());
        refresh(*action, *item);
        // Bound to the action, so that the connection ends when a refill deletes it.
        QObject::connect(item, &MenuItem::changed, action, [action, item] { refresh(*action, *item); });
        if (!item->isgroup())
            QObject::connect(action, &QAction::triggered, item,
                             [item] { callevent([item] { return item->clicked(); }); });
    }
}
}

QString MenuItem::classname() const { return parent() ? parent()->classname() + '.' + name() : name(); }

void MenuItem::additem(MenuItem *item, MenuItem *before)
{
    if (!item->parent())
        item->setParent(this);
    items_.insert(before ? items_.indexOf(before) : items_.size(), item);
    connect(item, &MenuItem::visiblechanged, this, &MenuItem::listchanged);
    // The list holds bare pointers, so a deleted item must leave each menu that shows it, not only
    // its parent.
    connect(item, &QObject::destroyed, this, [this, item] {
        items_.removeOne(item);
        emit listchanged();
    });
    emit listchanged();
}

void MenuItem::settext(const QString &text)
{
    design_.text = text;
    emit changed();
}

void MenuItem::setvisible(bool visible)
{
    design_.visible = visible;
    emit visiblechanged();
}

void MenuItem::setenabled(bool enabled)
{
    design_.enabled = enabled;
    emit changed();
}

int MenuItem::popmenu(std::optional<QPoint> place)
{
    // Taken out, so that a second menu in the same event opens at the mouse pointer.
    if (!place)
        place = std::exchange(keyedplace, {});
    QMenu menu;
    callevent([this] { return opening(); });
    fill(menu, *this);
    const QList<QAction *> actions = menu.actions();
    const auto usable = [](const QAction *action) { return action->isEnabled() && !action->isSeparator(); };
    if (const auto first = std::ranges::find_if(actions, usable); place && first != actions.end())
        menu.setActiveAction(*first);
    return menu.exec(place.value_or(QCursor::pos())) ? 1 : 0;
}

void showmenu(MenuItem &menu, QMenuBar &bar)
{
    fill(bar, menu);
    // Deeper groups need no such link, as they are filled whenever they open.
    QObject::connect(&menu, &MenuItem::listchanged, &bar, [&menu, &bar] { fill(bar, menu); });
}

void onmenukey(Control &control, const std::function<int()> &event)
{
    const auto pressed = [&control, event] {
        // Restores the former value afterwards, so that an event without a menu leaves no place
        // behind for a later one.
        const QScopedValueRollback keyed(keyedplace, std::optional(belowcurrent(*QApplication::focusWidget())));
        control.raise(event);
    };
    for (const QKeyCombination key : {QKeyCombination(Qt::Key_Menu), Qt::SHIFT | Qt::Key_F10})
        new QShortcut(key, control.widget(), &control, pressed, Qt::WidgetWithChildrenShortcut);
}
