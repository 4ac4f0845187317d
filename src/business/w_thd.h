#pragma once

#include "templates/w_frame_twodw_md_3.h"

// 提货开单: the pick list, by warehouse, for the open sales documents that the user ticks.
class w_thd : public w_frame_twodw_md_3
{
    Q_OBJECT
public:
    w_thd();

    void wf_makethd();            // lists the goods of the ticked documents
    void of_activated() override; // reads again if the company file has changed; ticks and cursors stay
    bool wf_catchup() override;   // called before a print; false if reading again failed
    int pfc_before_print() override;

private:
    QStringList of_ticked() const; // numbers of the ticked documents

    std::optional<quint32> i_read; // version of the company file when all was read; none = read again

    struct documents : u_dw_main {
        using u_dw_main::u_dw_main;
        int itemchanged(int row, const Item &dwo, const QString &data) override;
    };
    struct goods : u_dw_detail {
        using u_dw_detail::u_dw_detail;
        int pfc_retrieve1(const Value &) override { return 0; } // wf_makethd reads them
    };
};
