#pragma once

#include "vantor_menu/menus.h"

#include <span>

// A row of a menu: a window, or a group, whose rows follow it.
struct row {
    enum Way {
        sheet,  // in the frame
        window, // a dialog or a window outside the frame
        free,   // the same, but open to every user
    };

    const char *path; // the names of its groups and its own
    const char *text;
    const char *opens = nullptr; // a group opens nothing
    Way way = sheet;
    char key = 0;                                           // with Alt it opens a group of the menu bar
    const char *tag = "", *picture = "", *downpicture = ""; // for the code that draws the menu
};

// `root` is where the menu's privileges begin: mainroot or reportroot.
std::unique_ptr<m_jxc> makemenu(const QString &name, const QString &root, std::span<const row> rows);
