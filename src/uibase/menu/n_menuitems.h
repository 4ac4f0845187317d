#pragma once

#include "platform/ui/menu.h"

#include <QFontMetrics>
#include <QPointer>

// The items of one level of a menu as a control shows them: the visible ones, numbered from 1. They belong to the menu;
// an item deleted since is grey and does nothing.
class n_menuitems
{
public:
    enum Separators { WithSeparators, WithoutSeparators };

    n_menuitems() = default;
    n_menuitems(const MenuItem &level, Separators separators);

    int of_count() const { return int(i_items.size()); }
    MenuItem *of_item(int index) const { return i_items.value(index - 1); } // null for none
    QString of_text(int index) const;                                       // without the "&" of its access key
    bool of_isenabled(int index) const;
    bool of_isgroup(int index) const;                 // has items of its own
    int of_widest(const QFontMetrics &metrics) const; // of the texts, in pixels
    void of_run(int index) const;                     // calls its clicked, unless it is grey

private:
    QList<QPointer<MenuItem>> i_items;
};
