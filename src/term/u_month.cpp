/*
 * Offers twelve month buttons for the year that ends with the present month of i_i_year. The
 * arrows shift that year; a click on a month works out its own year and passes both to
 * pfc_selected_month.
 */
#include "term/u_month.h"

#include "platform/value/clock.h"

static const char *const names[] = {"一月", "二月", "三月", "四月", "五月",   "六月",
                                    "七月", "八月", "九月", "十月", "十一月", "十二月"};
constexpr int columns = 4;

u_month::u_month(ControlOwner *owner, const Design &design) : UserObject(owner, design.orelse(946, 584, 10)) { }

void u_month::of_set_yyyy(int year)
{
    i_i_year = year;
    // In May, year 2024 gives a heading from June 2023 to May 2024.
    const QDate last(year, today().month(), 1);
    st_year.settext(last.addMonths(-11).toString("yyyy年M月") + last.toString(" - yyyy年M月"));
}

int u_month::of_yearof(int month) const { return i_i_year - (month > today().month()); }

void u_month::of_set_mm(int month)
{
    // The reverse of of_yearof: i_i_year must hold the year of the month itself on entry. In May,
    // September 2023 moves the end to 2024.
    of_set_yyyy(i_i_year + (month > today().month()));
    for (u_month::month &each : cb_months)
        each.setweight(each.i_i_number == month ? 700 : 400);
    if (month >= 1 && month <= 12)
        cb_months[month - 1].setfocus();
}

int u_month::year::clicked()
{
    auto &picker = owner<u_month>();
    picker.of_set_yyyy(picker.i_i_year + i_i_step);
    return 0;
}

u_month::month::month(u_month *owner, int number) :
    u_cb(owner,
         {.x = 18 + (number - 1) % columns * 229,
          .y = 136 + (number - 1) / columns * 144,
          .width = 223,
          .height = 136,
          .text = names[number - 1]}),
    i_i_number(number)
{
}

int u_month::month::clicked()
{
    auto &picker = owner<u_month>();
    return picker.pfc_selected_month(picker.of_yearof(i_i_number), i_i_number);
}

int u_month::month::keydown(int key, int flags)
{
    if (key != UpKey && key != DownKey)
        return u_cb::keydown(key, flags);
    const int target = i_i_number + (key == UpKey ? -columns : columns);
    // Up from month 3 would be -1, so the focus stays; the key counts as handled all the same.
    if (target >= 1 && target <= 12)
        owner<u_month>().cb_months[target - 1].setfocus();
    return 1;
}
