/*
 * Wraps a QTabWidget as a control whose pages are user objects. A page adds itself to its tab when
 * constructed, and later finds its title again by looking up its own widget.
 */
#include "platform/controls/tab.h"

#include <QTabWidget>

Tab::Tab(ControlOwner *owner, const Design &design) : Control(owner, design, new QTabWidget, 1500, 1000) { }

QTabWidget *Tab::pages() const { return static_cast<QTabWidget *>(widget()); }

int Tab::selecttab(int page)
{
    // Pages count from 1 here and from 0 in Qt, so page 1 is index 0; a number outside 1 to
    // count() answers -1 and changes nothing.
    if (page < 1 || page > pages()->count())
        return -1;
    pages()->setCurrentIndex(page - 1);
    return 1;
}

TabPage::TabPage(Tab *tab, const Design &design) : UserObject(tab, design)
{
    tab->pages()->addTab(widget(), design.text);
}

void TabPage::settext(const QString &text)
{
    Control::settext(text);
    // The cast holds because the constructor takes a Tab as owner.
    auto *pages = static_cast<Tab *>(placedon())->pages();
    pages->setTabText(pages->indexOf(widget()), text);
}
