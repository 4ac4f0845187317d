#pragma once

#include "templates/w_frame_twodw_md_3.h"

// 提货开单: ticks open sales documents and shows all their goods in one list, by warehouse.
class w_thd : public w_frame_twodw_md_3
{
    Q_OBJECT
public:
    w_thd();

    void wf_makethd();            // the goods of the documents that are ticked now
    void of_activated() override; // documents may have come, changed or been completed; ticks and cursor stay
    bool wf_catchup() override;   // before a print, too
    int pfc_before_print() override;

private:
    QStringList of_ticked() const; // their numbers

    std::optional<quint32> i_read; // version of the company file when all was read; none = read again

    struct documents : u_dw_main {
        using u_dw_main::u_dw_main;
        int itemchanged(int row, const Item &dwo, const QString &data) override;
    };
    struct goods : u_dw_detail {
        using u_dw_detail::u_dw_detail;
        int pfc_retrieve1(const Value &) override { return 0; } // they follow the ticks
    };
};
