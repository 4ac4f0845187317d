#pragma once

#include "uibase/u_base.h"

#include <QPixmap>

class u_stb;

// One cell of a status bar, which makes it: a text, a picture before it if so wished,
// and room for a control.
class u_stb_cell : public u_base
{
    Q_OBJECT
public:
    enum { csnormal = 1, csbmp = 2 }; // text alone; picture and text

    explicit u_stb_cell(ControlOwner *owner, const Design &design = {});

    u_stb *iuo_parentbar = nullptr;
    int ii_index = 0;

    void settext(const QString &text) override;
    void of_setfontcolor(int colour) { settextcolor(colour); }
    int of_setwidth(int width); // -1 below 1
    void of_set_cell_style(int style);
    void of_set_bmp(const QString &picture);

    // The text runs through the cell from right to left, for what must not be missed.
    void of_beginmove();
    void of_pausemove(); // and goes on at the next call
    void of_stopmove();

    int of_openobject(const QString &classname); // in the place of a former one; -1 when it does not open
    int of_closeobject();                        // -1 without one

    int mouseup(int flags, int x, int y) override;
    int timer() override;
    int paint(QPainter &painter) override;

private:
    int textplace() const; // its left edge in pixels

    int ii_cell_style = csnormal;
    QPixmap i_picture;
    QPointer<Control> iuo_obj;
    bool ib_timing = false, ib_pausing = false;
    int i_i_moved = 0; // pixels to the left
};
