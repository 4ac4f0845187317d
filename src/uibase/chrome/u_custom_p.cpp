/*
 * Shows a picture file in a control after the shared gnv_bmpsrv has changed its colour.
 */
#include "uibase/chrome/u_custom_p.h"

#include "services/globals.h"

void f_showtransparent(Picture &control, const QString &file, int colour, bool btnface)
{
    // Without a colour above 0 or btnface the control keeps its picture; such a colour takes
    // precedence over btnface.
    if (colour <= 0 && !btnface)
        return;
    gnv_bmpsrv.of_setbmp(file);
    gnv_bmpsrv.of_settransparentcolor(colour > 0 ? colour : gnv_ext_fun.of_getsyscolor(15));
    gnv_bmpsrv.of_changecolor();
    control.setpicture(gnv_bmpsrv.of_getbmp());
}
