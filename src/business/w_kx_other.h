#pragma once

#include "templates/w_frame_onedw_1.h"

// Money that settles no document: receipts (SK) or payments (FK).
struct other_kind {
    QString window, code, title;
    QString item, items; // heading of the items, and the code list that they come from
    QString goods;       // where payments for goods belong
};
extern const other_kind other_kinds[2];

// 其他收款, 其他付款: the entries of a month, initially the month of the work date.
//
// Once the entries are read, the cursor is in a new one below them, so that what is typed next changes no other. Nobody
// is asked to save it while it is untouched.
//
// The item that the user chooses in a new entry brings the account that it had last time, unless the user has already
// chosen one. While the entry has an account other than the first that nobody has chosen, the toolbar says so.
class w_kx_other : public w_frame_onedw_1
{
    Q_OBJECT
public:
    explicit w_kx_other(const other_kind &kind);

    int pfc_dw_main_retrieve() override;
    int pfc_btn_new_click() override { return of_accept() ? of_begin() : -1; }
    int pfc_validate() override;
    QString pfc_recheck() override;
    int pfc_before_print() override;

private:
    struct entries : u_dw_custom {
        using u_dw_custom::u_dw_custom;
        int pfc_version_control() override;
        int pfc_afterinsertrow(int row) override;
        int rowfocuschanged(int row) override;
        int dwndropdown() override;
        int pfc_after_itemchanged(const QString &column, int row) override;
    };
    int of_begin();                  // moves the cursor to a new entry, in place of an untouched last one
    Value of_firstaccount() const;   // of the list, which an entry gets that follows no other
    bool isproposed(int row) const;  // the account of this new entry, which nobody has chosen
    void of_proposeaccount(int row); // that of the last entry for the same item
    void of_inform(); // in the toolbar: which month is shown, or what is to be checked in the current entry

    const other_kind &i_kind;
    qint64 i_l_looked = 0; // the entry in which the user has last opened the list of accounts
};
