#pragma once

#include "templates/w_frame_onedw_1.h"

// Money that settles no document: receipts (SK) or payments (FK).
struct other_kind {
    QString window, code, title;
    QString item, items; // heading of the items, and the code list that they come from
};
extern const other_kind other_kinds[2];

// 其他收款, 其他付款: the entries of a month, initially the month of the work date.
class w_kx_other : public w_frame_onedw_1
{
    Q_OBJECT
public:
    explicit w_kx_other(const other_kind &kind);

    int pfc_dw_main_retrieve() override;
    int pfc_validate() override;
    QString pfc_recheck() override;
    int pfc_before_print() override;

private:
    struct entries : u_dw_custom {
        using u_dw_custom::u_dw_custom;
        int pfc_version_control() override;
        int pfc_afterinsertrow(int row) override;
    };

    const other_kind &i_kind;
};
