#pragma once

#include "uibase/chrome/u_base.h"

#include <QPixmap>

// A toolbar button: a picture, a caption beside it, and as wide as both need. It never takes the focus, so what is
// being typed stays as it is.
//
// `clicked` follows a press and a release on the button, once the mouse event is over. It comes once for a double
// click, since many people double-click everything. Settings may be assigned in constructors; later changes need
// of_refresh.
class u_tbb : public u_base
{
    Q_OBJECT
public:
    enum { ici_nonetext = 0, ici_righttext = 1, ici_bottomtext = 2 };        // ii_style; the last two look alike
    enum { binormal = 1, bimouseover = 2, bimousedown = 3, bidisabled = 4 }; // looks of the picture

    explicit u_tbb(ControlOwner *owner, const Design &design = {});

    QString is_picnormal = "copy16.bmp"; // or a path such as pic\32\save.bmp
    int picwidth = 32, picheight = 32;   // pixels
    QString is_text = "复制";
    QString is_tiptext; // in the tooltip, after a caption that is not shown
    QString is_keys;    // "Ctrl+S" clicks it too, wherever in the window the focus is
    int ii_style = ici_nonetext;
    bool i_b_repeats = false;       // a double click clicks it twice, for stepping quickly
    int i_l_transparent_color = -1; // behind the picture; below 0 the button's face
    int i_l_mouseover_color = -1;   // of the button under the mouse; set it after the constructor event

    void of_settext(const QString &text);
    void of_setenabled(bool enabled) { setenabled(enabled); }
    void of_setbmp(int look); // until the look changes by itself; other numbers do nothing
    int of_refresh();
    // For descendants that have several pictures.
    virtual int of_setpicture(const QString & /*pictures*/) { return 1; }
    virtual QString of_getpic(int /*index*/) const { return {}; }

    Q_INVOKABLE virtual int clicked() { return 0; }
    virtual int doubleclicked(int /*flags*/, int /*x*/, int /*y*/) { return 0; }
    virtual int mousein() { return 0; } // not while it is disabled
    virtual int mouseout() { return 0; }

    void setenabled(bool enabled) override;
    int constructor() override;
    int mouseenter() override;
    int mouseleave() override;
    int mousedown(int flags, int x, int y) override;
    int secondpress(int flags, int x, int y) override;
    int mousemove(int flags, int x, int y) override;
    int mouseup(int flags, int x, int y) override;
    int timer() override;
    int paint(QPainter &painter) override;

protected:
    bool ib_originalsize = false; // the picture is not scaled to picwidth and picheight

private:
    void show(bool mousein, bool pressed);
    QString tip() const;
    QSize picturesize() const;

    QPixmap i_picture;
    bool ib_mousein = false, ib_downclicked = false;
};

// The button that windows use, with its caption.
class u_tbbr : public u_tbb
{
    Q_OBJECT
public:
    explicit u_tbbr(ControlOwner *owner, const Design &design = {}) : u_tbb(owner, design.orelse(279, 136, 0))
    {
        ii_style = ici_righttext;
    }
};

// A higher button.
class u_tbbb : public u_tbb
{
    Q_OBJECT
public:
    explicit u_tbbb(ControlOwner *owner, const Design &design = {}) : u_tbb(owner, design.orelse(119, 156, 0))
    {
        ii_style = ici_bottomtext;
    }
};

// A button whose picture keeps its own size.
class u_tbbr_large : public u_tbbr
{
    Q_OBJECT
public:
    explicit u_tbbr_large(ControlOwner *owner, const Design &design = {}) : u_tbbr(owner, design.orelse(325, 140, 0))
    {
        ib_originalsize = true;
    }
};
