#pragma once

#include <QImage>

// Fits pictures to the background that they are shown on. It holds one picture at a time:
//
//     if (gnv_bmpsrv.of_setbmp(name)) {
//         gnv_bmpsrv.of_settransparentcolor(colour);
//         gnv_bmpsrv.of_changecolor();
//         p_1.setpicture(gnv_bmpsrv.of_getbmp());
//     }
class n_cst_bmpsrv
{
public:
    bool of_setbmp(const QString &file); // false if there is no such picture
    void of_settransparentcolor(int colour) { i_l_color = colour; }
    void of_changecolor(); // gives that colour to all pixels that match the top left one

    QByteArray of_getbmp() const;         // for setpicture
    QByteArray of_getdisabledbmp() const; // the same in grey

private:
    QImage i_picture;
    int i_l_color = -1;
};
