#pragma once

#include "uibase/chrome/u_base.h"
#include "uibase/chrome/u_custom_p.h"

class u_stb;

// A cell of the status bar: a caption, which can run through it from right to left, a picture before the caption, and
// room for one object.
class u_stb_cell : public u_base
{
    Q_OBJECT
    struct picture : u_ex_p {
        using u_ex_p::u_ex_p;
        int clicked() override; // raises the bar's pfc_cell_click
    };

public:
    enum { csnormal = 1, csbmp = 2 }; // the caption alone, or after the picture

    explicit u_stb_cell(ControlOwner *owner, const Design &design = {});

    QPointer<u_stb> iuo_parentbar;
    int ii_index = 0;
    picture p_bmp{this, {.y = 8, .width = 73, .height = 64, .visible = false}};
    StaticText st_caption{this, {.y = 12, .text = "文本"}};

    int of_setwidth(int width); // -1 unless above 0
    void of_setfontcolor(int colour) { st_caption.settextcolor(colour); }
    void of_set_cell_style(int style); // other numbers change nothing
    void of_set_bmp(const QString &file);

    void of_beginmove(); // does nothing while the caption moves or pauses
    void of_pausemove(); // a second call resumes
    void of_stopmove();

    // Opens an object of that class where the caption begins, in place of the previous one. -1 if there is no such
    // class, or no object to close.
    int of_openobject(const QString &classname);
    int of_closeobject();
    Control *of_getobject() const;

    virtual int clicked() { return 0; } // on the cell itself, not on its caption or picture

    int destructor() override;
    int mouseup(int flags, int x, int y) override;
    int timer() override;
    int paint(QPainter &painter) override;

private:
    void arrange();
    void setmoving(bool timing, bool pausing);

    QPointer<Control> iuo_obj;
    int ii_cell_style = csnormal;
    bool ib_timing = false, ib_pausing = false;
};
