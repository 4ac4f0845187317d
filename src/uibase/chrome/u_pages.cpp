/*
 * Keeps a list of pages opened on the parent window and shows one of them at a time. Page numbers
 * start at 1, list indexes at 0, and an ii_currentpage of 0 means that no page is current. A
 * selection first asks pfc_pagechanging; show then swaps the pages and raises the events. Pages
 * enter the list through of_adopt, and u_pages accepts only a u_page there, which is what lets its
 * of_tell cast without a check.
 */
#include "uibase/chrome/u_pages.h"

#include "platform/ui/application.h"
#include "services/globals.h"

u_base *u_tab::of_getpage(int page) const
{
    // value() gives a null pointer for an index outside the list, so page 0 or a page past the end
    // needs no test of its own.
    u_base *object = iuo_pages.value(page - 1);
    return isinvalid(object) ? nullptr : object;
}

bool u_tab::of_adopt(u_base &page) { return gnv_ext_fun.of_setparent(&page, this) == 1; }

int u_tab::of_addpage(const QString &classname)
{
    Control *opened = parentwindow()->openuserobject(classname, 0, 0);
    auto *page = qobject_cast<u_base *>(opened);
    if (!page || !of_adopt(*page)) {
        // An object of the wrong class has been opened all the same, so it is closed again before
        // the failure is reported.
        parentwindow()->closeuserobject(opened);
        return -1;
    }
    iuo_pages.append(page);
    return 1;
}

int u_tab::of_addpages(const QString &classnames)
{
    // A single comma makes the comma the separator of the whole list: "a#b" names two classes, but
    // "a#b,c" names "a#b" and "c".
    for (const QString &name : classnames.trimmed().split(classnames.contains(',') ? ',' : '#', Qt::SkipEmptyParts))
        if (of_addpage(name) != 1)
            return -1;
    return 1;
}

int u_tab::of_selectpage(int page)
{
    if (!of_getpage(page))
        return -1;
    if (page == ii_currentpage)
        return 1;
    if (pfc_pagechanging(ii_currentpage, page) != 0)
        return 2;
    show(page);
    return 1;
}

// Every event may drop pages, so each is looked up when its turn comes.
void u_tab::show(int page)
{
    // pfc_pagechanging may have dropped the page since it was checked; then no page is current.
    const int old = std::exchange(ii_currentpage, of_getpage(page) ? page : 0);
    for (const int each : {old, page})
        if (u_base *object = of_getpage(each))
            object->setvisible(each == page);
    if (u_base *left = of_getpage(old))
        of_tell(*left, false);
    pfc_pagechanged(old, page);
    // Looks up ii_currentpage and not `page`, because a handler that drops an earlier page shifts
    // the numbers.
    if (u_base *entered = of_getpage(ii_currentpage))
        of_tell(*entered, true);
}

int u_tab::of_droppage(int page)
{
    if (page < 1 || page > iuo_pages.size())
        return -1;
    parentwindow()->closeuserobject(iuo_pages.takeAt(page - 1));
    if (page < ii_currentpage) {
        // The same page stays current under a lower number, so no event is raised.
        --ii_currentpage;
    } else if (page == ii_currentpage) {
        ii_currentpage = 0;
        // With three pages and the last one current, dropping it shows min(3, 2) = 2. Dropping
        // page 2 while it is current shows the former page 3, which is now number 2.
        if (!iuo_pages.isEmpty())
            show(qMin(page, int(iuo_pages.size()))); // without pfc_pagechanging, as the page to leave is gone
    }
    return 1;
}

int u_tab::of_droppages()
{
    ii_currentpage = 0;
    // The list is emptied before the first page closes, so that code run by the closing finds no
    // pages.
    for (u_base *page : std::exchange(iuo_pages, {}))
        parentwindow()->closeuserobject(page);
    return 1;
}

int u_page::of_setactive(bool active)
{
    if (std::exchange(ib_active, active) == active)
        return 0;
    setvisible(active);
    active ? pfc_active() : pfc_deactive();
    return 1;
}

int u_page::of_setparent(u_pages *pages)
{
    if (isinvalid(pages))
        return -1;
    iuo_parent = pages;
    return 1;
}

bool u_pages::of_adopt(u_base &object)
{
    auto *page = qobject_cast<u_page *>(&object);
    // The class is checked first, so that an object of another class does not get a new parent.
    return page && u_tab::of_adopt(*page) && page->of_setparent(this) == 1;
}

void u_pages::of_tell(u_base &object, bool active)
{
    auto &page = static_cast<u_page &>(object);
    active ? page.pfc_active() : page.pfc_deactive();
}

int u_pages::of_setpage(int page, u_base *object)
{
    // of_adopt comes last because it changes the object's parent, which must not happen for a page
    // number that is refused.
    if (page < 1 || page > iuo_pages.size() || isinvalid(object) || !of_adopt(*object))
        return -1;
    if (u_base *old = of_getpage(page))
        old->setvisible(false);
    iuo_pages[page - 1] = object;
    if (page == ii_currentpage)
        object->setvisible(true);
    return 1;
}
