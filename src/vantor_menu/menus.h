#pragma once

#include "services/m_window.h"

#include <memory>

// The two menus through which all functions of the program are reached. The names of
// their items are the keys of the privileges that company files store, so they stay
// as they are, even when the captions change.
std::unique_ptr<m_jxc> makemainmenu();
std::unique_ptr<m_jxc> makereportmenu();

void registermenus(); // makes them known by name, as m_jxc_main and m_jxc_report
