#pragma once

#include "uibase/chrome/u_base.h"

// Pages that show one at a time, without tabs. They are opened by class name, numbered from 1 and keep the place and
// size that their class gives them.
//
// Operations return 1, or -1 for a page that does not exist; a selection returns 2 if pfc_pagechanging refuses it.
class u_tab : public u_base
{
    Q_OBJECT
public:
    using u_base::u_base;

    int of_addpage(const QString &classname);   // appended, not selected; -1 for a class that is not a page
    int of_addpages(const QString &classnames); // separated by commas or "#"; stops at the first that fails
    // The current page stays current. If it is dropped itself, the page that takes its place becomes current, or else
    // the last one.
    int of_droppage(int page);
    int of_droppages(); // raises no events

    int of_selectpage(int page);
    int of_sellastpg() { return of_selectpage(ii_currentpage - 1); }
    int of_selnextpg() { return of_selectpage(ii_currentpage + 1); }
    int of_getcurrentpage() const { return ii_currentpage; } // 0 for none
    u_base *of_getpage(int page) const;                      // null for none

    virtual int pfc_pagechanging(int /*oldpage*/, int /*newpage*/) { return 0; } // not 0 refuses
    virtual int pfc_pagechanged(int /*oldpage*/, int /*newpage*/) { return 0; }

    int destructor() override { return of_droppages(); }

protected:
    virtual bool of_adopt(u_base &page);                         // false for an object that cannot be a page here
    virtual void of_tell(u_base & /*page*/, bool /*active*/) { } // called when it becomes current or is left

    QList<QPointer<u_base>> iuo_pages;
    int ii_currentpage = 0;

private:
    void show(int page);
};

class u_pages;

// A page of a u_pages. It starts hidden, or active if its class makes it visible.
class u_page : public u_base
{
    Q_OBJECT
public:
    explicit u_page(ControlOwner *owner, const Design &design = {}) : u_base(owner, design) { setvisible(false); }

    int of_setactive(bool active); // shows or hides it and raises its event; 0 if nothing changes
    int of_setparent(u_pages *pages);

    virtual int pfc_active() { return 0; }
    virtual int pfc_deactive() { return 0; }

    int constructor() override { return visible() ? of_setactive(true) : 0; }

protected:
    QPointer<u_pages> iuo_parent;

private:
    bool ib_active = false; // set by of_setactive only, not when the page is selected
};

// A u_tab for pages of the class u_page, which get events when they become current or are left.
class u_pages : public u_tab
{
    Q_OBJECT
public:
    using u_tab::u_tab;

    bool ib_border = false;

    int of_setpage(int page, u_base *object); // replaces a page, which is hidden but stays on the window

    int constructor() override { return setborder(ib_border), 0; }

protected:
    bool of_adopt(u_base &page) override;
    void of_tell(u_base &page, bool active) override;
};
