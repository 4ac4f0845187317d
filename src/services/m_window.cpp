#include "services/m_window.h"

#include "platform/ui/window.h"
#include "services/globals.h"

int m_window::clicked()
{
    const QString &window = i_opens.window;
    if (!i_opens.root.isEmpty() && !f_validate_privilege(i_opens.root, classname(), gnv_logininf.of_getuserid(), true))
        return 0;
    if (i_opens.sheet) {
        opensheet(window);
    } else if (Window *existing = findwindow(window)) {
        existing->bringtotop();
        existing->chosen();
    } else {
        openwindow(window);
    }
    return 0;
}
