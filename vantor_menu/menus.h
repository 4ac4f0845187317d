#pragma once

#include "platform/ui/menu.h"

#include <memory>

// The two menus through which all functions of the program are reached. The names of
// their items are the keys of the privileges that company files store, so they stay
// as they are, whatever the items are called.
std::unique_ptr<Menu> makemainmenu();
std::unique_ptr<Menu> makereportmenu();

void registermenus(); // makes them known by name, as m_jxc_main and m_jxc_report
