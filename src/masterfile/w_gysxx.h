/*
 * Declares a one-grid window limited to suppliers, with a grid type that hooks into inserting,
 * editing, deleting and saving rows.
 */
#pragma once

#include "masterfile/record_mistakes.h"
#include "templates/w_frame_onedw_1.h"

// 供应商信息: the suppliers. One that documents name cannot be deleted.
class w_gysxx : public w_frame_onedw_1
{
    Q_OBJECT
public:
    w_gysxx();

    // The same constant is written to khlx in new rows, so reading and inserting agree.
    int pfc_dw_main_retrieve() override { return dw_main.retrieve({gci_provider}); }
    bool wf_agreed() override { return i_mistakes.agreed(dw_main); }
    int pfc_before_print() override;

private:
    struct main : u_dw_custom {
        using u_dw_custom::u_dw_custom;
        int pfc_afterinsertrow(int row) override;
        int pfc_itemchanged(int row, const QString &column, const QString &data) override;
        int pfc_beforedeleterow(int row) override;
        int pfc_beforeupdate(bool accept, bool resetflag) override;
    };

    record_mistakes i_mistakes{"khdm", "khmc", f_wrongcells("khdm", "khmc")};
};
