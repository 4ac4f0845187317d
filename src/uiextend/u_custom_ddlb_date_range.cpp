/*
 * Pairs period names with functions that compute the first day from the work date, and builds the
 * list from one such table plus a last entry for the dialog. A choice sets both dates and passes
 * them to pfc_date_range_changed; the dialog exchanges them through usemessage.
 */
#include "uiextend/u_custom_ddlb_date_range.h"

#include "platform/ui/window.h"
#include "uibase/data/n_custom_message.h"

namespace
{
// last<3> on 10 March adds -2 and gives 8 March, three days in all.
template <int days> QDate last(QDate day) { return day.addDays(1 - days); } // including the day itself
QDate monday(QDate day) { return day.addDays(1 - day.dayOfWeek()); }
QDate month(QDate day) { return QDate(day.year(), day.month(), 1); }
// Integer division finds the quarter: August gives 7 / 3 * 3 + 1 = 7, so 1 July.
QDate quarter(QDate day) { return QDate(day.year(), (day.month() - 1) / 3 * 3 + 1, 1); }

// The order must match the enum in the header, which numbers these entries from 1.
const named_period shortperiods[] = {
    {"今天", last<1>},    {"前三天", last<3>},        {"从本周一到今天", monday}, {"前7天", last<7>},
    {"前10天", last<10>}, {"从本月1日到今天", month}, {"前30天", last<30>},
};
const named_period longperiods[] = {
    {"本月1号到今天", month},     {"前30天", last<30>}, {"前60天", last<60>},
    {"本季度1号到今天", quarter}, {"前90天", last<90>}, {"前180天", last<180>},
};
}

u_custom_ddlb_date_range::u_custom_ddlb_date_range(ControlOwner *owner, const Design &design,
                                                   std::span<const named_period> periods) :
    u_custom_ddlb(owner, design),
    i_periods(periods)
{
    for (const named_period &period : periods)
        additem(period.name);
    additem("选择范围...");
}

u_custom_ddlb_date_range::u_custom_ddlb_date_range(ControlOwner *owner, const Design &design) :
    u_custom_ddlb_date_range(owner, design, shortperiods)
{
}

u_custom_ddlb_date_range_large::u_custom_ddlb_date_range_large(ControlOwner *owner, const Design &design) :
    u_custom_ddlb_date_range(owner, design, longperiods)
{
}

int u_custom_ddlb_date_range::constructor()
{
    u_custom_ddlb::constructor();
    selectitem(1);
    return selectionchanged(1);
}

int u_custom_ddlb_date_range::selectionchanged(int index)
{
    const int periods = int(i_periods.size());
    if (index >= 1 && index <= periods) {
        i_d_end_date = gnv_logininf.of_getworkdate();
        i_d_begin_date = i_periods[index - 1].begin(i_d_end_date);
    } else if (index == periods + 1 && !askrange()) {
        return 0;
    }
    return pfc_date_range_changed(i_d_begin_date, i_d_end_date);
}

bool u_custom_ddlb_date_range::askrange()
{
    usemessage.dateparm = i_d_begin_date;
    usemessage.dateparmex = i_d_end_date;
    // Cleared so that an "OK" left from earlier use is not taken for this dialog's answer.
    usemessage.stringaction.clear();
    openwindow("w_term_date_range");
    if (usemessage.stringaction != "OK")
        return false;
    i_d_begin_date = usemessage.dateparm;
    i_d_end_date = usemessage.dateparmex;
    return true;
}
