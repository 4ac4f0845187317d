#pragma once

#include "uibase/chrome/u_stb_angle.h"
#include "uibase/chrome/u_stb_cell.h"

// The status bar: cells with texts, of which the last reaches to the grip at the right end.
//
//     uo_statusbar.ii_itemcount = 4; // in the window's constructor
//     gw_sysmdi->uo_statusbar.of_settext(2, "用户：" + name);
//
// The constructor event makes the cells. Operations on them that are called earlier return 2 and run after it.
// Otherwise operations return 1, or -1 for a cell that does not exist and a width or count below 1.
class u_stb : public u_base
{
    Q_OBJECT
public:
    explicit u_stb(ControlOwner *owner, const Design &design = {});

    // The initial cells. Texts are joined by "#"; a cell that is removed and added again gets its text back.
    int ii_itemcount = 1;
    QString is_itemtext;

    static int of_setdefaultwidth(int width); // of cells that any bar adds from now on
    int of_setwidth(int width);
    int of_setitemcount(int count); // returns the count
    int of_getitemcount() const { return ii_itemcount; }
    int of_clear();                          // leaves one new cell
    u_stb_cell *of_getcell(int index) const; // null for none

    int of_settext(int index, const QString &text);
    QString of_gettext(int index) const;     // null for none
    int of_setalltext(const QString &texts); // further cells are emptied
    QString of_getalltext() const { return ib_inited ? is_itemtext : QString(); }

    int of_openobject(const QString &classname, int index); // see u_stb_cell
    template <class T> int of_openobject(int index) { return of_openobject(T::staticMetaObject.className(), index); }
    int of_closeobject(int index);

    virtual int pfc_cell_click(int /*index*/, int /*style*/) { return 0; } // on the picture of a cell

    int constructor() override;
    int destructor() override;
    int resize(int sizetype, int width, int height) override;
    int paint(QPainter &painter) override;

private:
    int wheninited(const std::function<int()> &operation);
    int oncell(int index, const std::function<int(u_stb_cell &)> &operation);
    void keepcells(int count);

    u_stb_angle uo_angle{this};
    QList<u_stb_cell *> iu_items;
    bool ib_inited = false;
};
