#pragma once

#include "platform/ui/waittext.h"

// The running program: where it is installed and which company file it works on.
class n_cst_appmanager
{
public:
    QString is_apppath() const; // the application folder, without a separator at the end

    // How this machine is set up: "" if it works on its own company files, "client" if they are
    // on a server, "server" if this machine is the server.
    QString of_getnetwork() const;

    QString i_s_dbfile; // the company file in use, empty when there is none

    void pfc_open(const QString &commandline); // once, at the start
    void pfc_close() { of_closewait(); }       // once, at the end

    // A text on the screen while long work runs.
    void of_showwait(const QString &text) const { showwait(text); }
    void of_closewait() const { closewait(); }

    int il_dw_bk_color = -1, il_tv_bk_color = -1; // for grids and trees made from now on; -1 keeps their own
};
