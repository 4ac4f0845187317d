#pragma once

#include "uibase/chrome/u_stb_angle.h"

#include <QStringList>

// The status bar: cells with texts, the last one up to the grip at the right end.
//
//     uo_statusbar.ii_itemcount = 4; // in the window's constructor
//     gw_sysmdi->uo_statusbar.of_settext(2, "用户：" + name);
class u_stb : public u_base
{
    Q_OBJECT
public:
    explicit u_stb(ControlOwner *owner, const Design &design = {});

    int ii_itemcount = 1;

    int of_settext(int index, const QString &text);                            // -1 for a cell that is not there
    QString of_gettext(int index) const { return i_s_texts.value(index - 1); } // "" for none

    int resize(int sizetype, int width, int height) override;
    int paint(QPainter &painter) override;

private:
    u_stb_angle uo_angle{this};
    QStringList i_s_texts;
};
