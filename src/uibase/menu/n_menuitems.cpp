#include "uibase/menu/n_menuitems.h"

n_menuitems::n_menuitems(const MenuItem &level, Separators separators)
{
    for (MenuItem *item : level.item())
        if (item->visible() && (separators == WithSeparators || item->text() != "-"))
            i_items.append(item);
}

QString n_menuitems::of_text(int index) const
{
    QString text = of_item(index) ? of_item(index)->text() : QString();
    const qsizetype mark = text.indexOf('&');
    return mark < 0 ? text : text.remove(mark, 1);
}

bool n_menuitems::of_isenabled(int index) const { return of_item(index) && of_item(index)->enabled(); }

bool n_menuitems::of_isgroup(int index) const { return of_item(index) && !of_item(index)->item().isEmpty(); }

int n_menuitems::of_widest(const QFontMetrics &metrics) const
{
    int widest = 0;
    for (int index = 1; index <= of_count(); ++index)
        widest = qMax(widest, metrics.horizontalAdvance(of_text(index)));
    return widest;
}

void n_menuitems::of_run(int index) const
{
    if (of_isenabled(index))
        of_item(index)->clicked();
}
