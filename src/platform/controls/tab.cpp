/*
 * Shows pages in a QTabWidget and turns them with Ctrl+Tab and Ctrl+Shift+Tab. Page numbers count
 * from 1 for callers and from 0 in Qt; selecttab converts between them.
 */
#include "platform/controls/tab.h"

#include "platform/ui/lifecycle.h"

#include <QShortcut>
#include <QTabWidget>

Tab::Tab(ControlOwner *owner, const Design &design) : Control(owner, design, new QTabWidget, 1500, 1000)
{
    // As shortcuts, since lists and texts otherwise keep these keys for themselves.
    const auto turn = [this](QKeyCombination keys, int step) {
        new QShortcut(keys, widget(), this, [this, step] {
            // Adding count keeps the sum from going negative: with 3 pages, back from index 0 is
            // (0 - 1 + 3) % 3 = 2, so page 3.
            if (const int count = pages()->count(); count > 0)
                selecttab((pages()->currentIndex() + step + count) % count + 1);
            Lifecycle::setfirstfocus(*parentwindow(), nullptr);
        });
    };
    turn(Qt::CTRL | Qt::Key_Tab, 1);
    // With Shift held, Qt reports the Tab key as Backtab.
    turn(Qt::CTRL | Qt::SHIFT | Qt::Key_Backtab, -1);
}

QTabWidget *Tab::pages() const { return static_cast<QTabWidget *>(widget()); }

int Tab::selecttab(int page)
{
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
    auto *pages = static_cast<Tab *>(placedon())->pages();
    pages->setTabText(pages->indexOf(widget()), text);
}
