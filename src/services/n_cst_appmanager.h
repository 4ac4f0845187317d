#pragma once

#include "platform/ui/waittext.h"

// The running program: where it lies and which company file it works on.
class n_cst_appmanager
{
public:
    QString is_apppath() const; // the application folder, without a separator at the end

    // Where company files are, a setting of the installation: "" on this machine, "client"
    // at a server, "server" when this machine is to be one.
    QString of_getnetwork() const;

    QString i_s_dbfile; // the company file in use, empty when there is none

    void pfc_open(const QString &commandline); // once, at the start
    void pfc_close() { of_closewait(); }       // once, at the end

    // A text on the screen while long work runs.
    void of_showwait(const QString &text) const { showwait(text); }
    void of_closewait() const { closewait(); }

    int il_dw_bk_color = -1, il_tv_bk_color = -1; // of grids and trees made from now on; -1 leaves them their own
};
