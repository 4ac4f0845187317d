#pragma once

#include "uibase/chrome/u_base.h"

#include <QPixmap>

// A toolbar button: a picture, a caption beside it, and as wide as both need. It
// never takes the focus, so what is being typed stays as it is.
//
// `clicked` comes after a press and a release on the button, once the mouse event
// is over. The settings may be assigned in constructors; later of_refresh shows them.
class u_tbb : public u_base
{
    Q_OBJECT
public:
    enum { ici_nonetext = 0, ici_righttext = 1 }; // ii_style

    explicit u_tbb(ControlOwner *owner, const Design &design = {});

    QString is_picnormal; // pic\32\save.bmp
    QString is_text;
    QString is_keys; // "Ctrl+S" clicks it too, wherever in the window the focus is
    int ii_style = ici_nonetext;

    void of_settext(const QString &text);
    int of_refresh();

    Q_INVOKABLE virtual int clicked() { return 0; }

    void setenabled(bool enabled) override;
    int constructor() override;
    int mouseenter() override;
    int mouseleave() override;
    int mousedown(int flags, int x, int y) override;
    int mousemove(int flags, int x, int y) override;
    int mouseup(int flags, int x, int y) override;
    int timer() override;
    int paint(QPainter &painter) override;

private:
    void show(bool mousein, bool pressed);
    QString tip() const;

    QPixmap i_picture;
    bool ib_mousein = false, ib_downclicked = false;
};

// The one that windows place, with its caption.
class u_tbbr : public u_tbb
{
    Q_OBJECT
public:
    explicit u_tbbr(ControlOwner *owner, const Design &design = {}) : u_tbb(owner, design) { ii_style = ici_righttext; }
};
