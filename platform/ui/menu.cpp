#include "platform/ui/menu.h"

#include "platform/ui/application.h"

#include <QMenu>
#include <QMenuBar>

namespace
{
// Groups are filled when they open, and so show the present state.
template <class Where> void fill(Where &where, const MenuItem &menu)
{
    where.clear();
    for (MenuItem *item : menu.item()) {
        if (!item->visible())
            continue;
        QAction *action = nullptr;
        if (item->text() == "-") {
            action = where.addSeparator();
        } else if (item->item().isEmpty()) {
            action = where.addAction(item->text());
            QObject::connect(action, &QAction::triggered, item,
                             [item] { callevent([item] { return item->clicked(); }); });
        } else {
            QMenu *group = where.addMenu(item->text());
            QObject::connect(group, &QMenu::aboutToShow, item, [group, item] { fill(*group, *item); });
            action = group->menuAction();
        }
        action->setEnabled(item->enabled());
        action->setStatusTip(item->microhelp());
    }
}
}

QString MenuItem::classname() const { return parent() ? parent()->classname() + '.' + name() : name(); }

void MenuItem::additem(MenuItem *item)
{
    if (!item->parent())
        item->setParent(this);
    items_.append(item);
    connect(item, &MenuItem::changed, this, &MenuItem::changed);
    connect(item, &QObject::destroyed, this, [this, item] {
        items_.removeOne(item);
        emit changed();
    });
    emit changed();
}

void MenuItem::settext(const QString &text)
{
    design_.text = text;
    emit changed();
}

void MenuItem::setvisible(bool visible)
{
    design_.visible = visible;
    emit changed();
}

void MenuItem::setenabled(bool enabled)
{
    design_.enabled = enabled;
    emit changed();
}

int MenuItem::popmenu()
{
    QMenu menu;
    fill(menu, *this);
    return menu.exec(QCursor::pos()) ? 1 : 0;
}

void showmenu(MenuItem &menu, QMenuBar &bar)
{
    fill(bar, menu);
    QObject::connect(&menu, &MenuItem::changed, &bar, [&menu, &bar] { fill(bar, menu); });
}
