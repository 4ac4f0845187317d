#pragma once

#include "uibase/chrome/u_base.h"

// Pages of which one shows at a time, without tabs. They are opened by class name, count
// from 1 and keep the place and size that their class gives them.
//
// Operations answer 1, or -1 for a page that is not there; a selection 2 when
// pfc_pagechanging has refused it.
class u_tab : public u_base
{
    Q_OBJECT
public:
    using u_base::u_base;

    int of_addpage(const QString &classname);   // as the last one, not selected; -1 for a class that is no page
    int of_addpages(const QString &classnames); // between commas, or else between "#"; up to the first that fails
    // The current page stays current. If it goes itself, the one now at its place is, else the last.
    int of_droppage(int page);
    int of_droppages(); // raises nothing

    int of_selectpage(int page);
    int of_sellastpg() { return of_selectpage(ii_currentpage - 1); }
    int of_selnextpg() { return of_selectpage(ii_currentpage + 1); }
    int of_getcurrentpage() const { return ii_currentpage; } // 0 for none
    u_base *of_getpage(int page) const;                      // null for none

    virtual int pfc_pagechanging(int /*oldpage*/, int /*newpage*/) { return 0; } // not 0 refuses
    virtual int pfc_pagechanged(int /*oldpage*/, int /*newpage*/) { return 0; }

    int destructor() override { return of_droppages(); }

protected:
    virtual bool of_adopt(u_base &page);                         // false for what cannot be a page here
    virtual void of_tell(u_base & /*page*/, bool /*active*/) { } // that it is current, or no longer

    QList<QPointer<u_base>> iuo_pages;
    int ii_currentpage = 0;

private:
    void show(int page);
};

class u_pages;

// What a u_pages holds. It begins hidden; one that its class shows begins active.
class u_page : public u_base
{
    Q_OBJECT
public:
    explicit u_page(ControlOwner *owner, const Design &design = {}) : u_base(owner, design) { setvisible(false); }

    int of_setactive(bool active); // shows or hides it, with its event; 0 when it is so already
    int of_setparent(u_pages *pages);

    virtual int pfc_active() { return 0; }
    virtual int pfc_deactive() { return 0; }

    int constructor() override { return visible() ? of_setactive(true) : 0; }

protected:
    QPointer<u_pages> iuo_parent;

private:
    bool ib_active = false; // by of_setactive
};

// The same container for pages of the class u_page, which learn when they are current.
class u_pages : public u_tab
{
    Q_OBJECT
public:
    using u_tab::u_tab;

    bool ib_border = false;

    int of_setpage(int page, u_base *object); // in that one's place, which is hidden but stays the window's

    int constructor() override { return setborder(ib_border), 0; }

protected:
    bool of_adopt(u_base &page) override;
    void of_tell(u_base &page, bool active) override;
};
