#pragma once

#include "uibase/u_stb_angle.h"
#include "uibase/u_stb_cell.h"

// The status bar: cells with texts, the last one up to the grip at the right end.
//
//     uo_statusbar.ii_itemcount = 4; // in the window's constructor
//     gw_sysmdi->uo_statusbar.of_settext(2, "用户：" + name);
//
// The cells stand from the constructor event on. Operations answer -1 for a cell that
// is not there.
class u_stb : public u_base
{
    Q_OBJECT
public:
    explicit u_stb(ControlOwner *owner, const Design &design = {});

    int ii_itemcount = 1; // to begin with
    QString is_itemtext;  // of all cells, with # between

    int of_setitemcount(int count); // cells that come back have their texts again
    int of_getitemcount() const { return int(iu_items.size()); }
    int of_settext(int index, const QString &text);
    QString of_gettext(int index) const; // null for none
    int of_setalltext(const QString &texts);
    QString of_getalltext() const { return is_itemtext; }
    int of_clear(); // back to one cell

    int of_setwidth(int width);
    int of_setdefaultwidth(int width); // of every cell but the last

    int of_openobject(const QString &classname, int index); // a control inside the cell
    int of_closeobject(int index);

    virtual int pfc_cell_click(int /*index*/, int /*style*/) { return 0; } // on the cell's picture

    int constructor() override;
    int resize(int sizetype, int width, int height) override;
    int paint(QPainter &painter) override;

private:
    u_stb_cell *cell(int index) const { return iu_items.value(index - 1); }
    QString text(int index) const; // remembered for the cell
    void arrange();

    u_stb_angle uo_angle{this};
    QList<u_stb_cell *> iu_items;
    int ii_defaultwidth = 780;
};
