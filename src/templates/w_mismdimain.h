#pragma once

#include "platform/ui/frame.h"
#include "platform/ui/menu.h"
#include "uibase/chrome/u_stb.h"

#include <QDateTime>

// The program's main window: the menu bar, the open windows, the status bar.
//
// Until somebody has logged in, the bar has only the program's own menu.
class w_mismdimain : public Frame
{
    Q_OBJECT
public:
    w_mismdimain();

    Menu m_mdimain{{.name = "m_mdimain"}};
    u_stb uo_statusbar{this};

    // After the login: brings the business menus into the bar, and their panel to the front.
    void wf_opensysmenu();
    void wf_showlogin(); // in the status bar: who works, on which date and for which company

    int sheetchanged(Window *sheet) override;
    int useracts() override;

private:
    MenuItem *m_sysmain, *m_sheet;
    // The last day on which the user knew what date new documents get; none if he has chosen another than that day's.
    QDate i_d_known;
    QDateTime i_dt_acted; // when he did something last
};
