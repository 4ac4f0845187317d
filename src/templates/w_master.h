#pragma once

#include "platform/ui/window.h"
#include "services/messages.h"

// The base class of all windows of the program.
//
// pfc_open is called after `open`; the window reads its first data there. It is skipped if the window is closing by
// then.
class w_master : public Window
{
    Q_OBJECT
public:
    using Window::Window;

    int opened() override { return pfc_open(); }
    int close() override { return pfc_close(); }
    int unknownscanned(const QString &code) override { return f_msginfo("没有找到商品 " + code + "！"); }

    virtual int pfc_open() { return 0; }
    virtual int pfc_close() { return 0; }
    Q_INVOKABLE virtual int pfc_exit() { return closewindow(this); } // the user wants to leave it
};
