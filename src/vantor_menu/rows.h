#pragma once

#include "vantor_menu/menus.h"

#include <span>

// A row of a menu: a window, or a group, whose rows follow it.
struct row {
    enum Way {
        sheet,  // in the frame
        window, // a dialog or a window beside the frame
        free,   // the same, for everybody
    };

    const char *path; // the names of its groups and its own
    const char *text;
    const char *opens = nullptr; // a group opens nothing
    Way way = sheet;
    char key = 0;                                           // of a group in the bar
    const char *tag = "", *picture = "", *downpicture = ""; // for whoever draws the menu
};

// The root is that of the menu's privileges.
std::unique_ptr<m_jxc> makemenu(const QString &name, const QString &root, std::span<const row> rows);
