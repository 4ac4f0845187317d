#pragma once

#include "uicustom/u_custom_ddlb.h"

#include <span>

struct named_period {
    const char *name;
    QDate (*begin)(QDate workdate); // the first day; the last is the work date
};

// A list of named periods up to the work date, and one that the user types in a dialog.
//
// The first entry is chosen when the window opens. Each choice raises pfc_date_range_changed with the first and the
// last day; 取消 in the dialog changes nothing.
class u_custom_ddlb_date_range : public u_custom_ddlb
{
    Q_OBJECT
public:
    // The entries, for selectitem.
    enum {
        i_i_today = 1,
        i_i_p_three_days,
        i_i_p_week,
        i_i_p_seven_days,
        i_i_p_ten_days,
        i_i_p_month,
        i_i_p_thirty_days,
        i_i_custom_dates
    };

    explicit u_custom_ddlb_date_range(ControlOwner *owner, const Design &design = {});

    QDate i_d_begin_date, i_d_end_date; // of the last choice

    int constructor() override;
    int selectionchanged(int index) override;
    virtual int pfc_date_range_changed(QDate /*adbegindate*/, QDate /*adenddate*/) { return 0; }

protected:
    u_custom_ddlb_date_range(ControlOwner *owner, const Design &design, std::span<const named_period> periods);

private:
    bool askrange();

    const std::span<const named_period> i_periods;
};

// The same with longer periods.
class u_custom_ddlb_date_range_large : public u_custom_ddlb_date_range
{
    Q_OBJECT
public:
    enum { i_i_month = 1, i_i_p_thirty_days, i_i_p_sixty, i_i_p_quarter, i_i_p_ninety, i_i_p_180, i_i_custom_dates };

    explicit u_custom_ddlb_date_range_large(ControlOwner *owner, const Design &design = {});
};
