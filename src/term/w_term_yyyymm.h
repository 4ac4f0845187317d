#pragma once

#include "templates/w_response.h"
#include "term/u_month.h"

// 选择月份: asks for a month, and closes when the user clicks one.
//
// It begins with the year and month in usemessage.longparm and longparmex, and after
// stringaction "OK" the chosen ones are there.
class w_term_yyyymm : public w_response
{
    Q_OBJECT
public:
    w_term_yyyymm() : w_response({.title = "选择月份", .width = 946, .height = 584}) { }

    int open() override;

private:
    struct picker : u_month {
        using u_month::u_month;
        int pfc_selected_month(int aiyyyy, int aimm) override;
    };

    picker uo_1{this};
};
