#pragma once

#include "platform/ui/application.h"
#include "platform/ui/menu.h"

#include <memory>

// The program. Its start leaves the frame open and a company file chosen, but not
// connected; the login comes next. The command line is the path of the company file,
// by default that of the demo company.
class vantor : public Application
{
public:
    int open(const QString &commandline) override;
    int close() override;

private:
    std::unique_ptr<Menu> i_main, i_report; // m_jxc_main and m_jxc_report point to them
};
