#pragma once

#include "platform/ui/frame.h"
#include "platform/ui/menu.h"
#include "uibase/chrome/u_stb.h"

#include <QDateTime>

// The program's main window: the menu bar, the open windows, the status bar.
//
// Until the login the menu bar lacks the business menus.
class w_mismdimain : public Frame
{
    Q_OBJECT
public:
    w_mismdimain();

    Menu m_mdimain{{.name = "m_mdimain"}};
    u_stb uo_statusbar{this};

    // After the login: adds the business menus to the menu bar, and brings their panel to the front.
    void wf_opensysmenu();
    void wf_showlogin(); // shows user, work date and company in the status bar

    int sheetchanged(Window *sheet) override;
    int useracts() override;

private:
    MenuItem *m_sysmain, *m_sheet;
    // The last day on which the user knew the date of new documents; none after a login with a date other than today's.
    QDate i_d_known;
    QDateTime i_dt_acted; // the user's last action
};
