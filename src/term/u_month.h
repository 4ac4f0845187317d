#pragma once

#include "platform/controls/userobject.h"
#include "uipublic/controls.h"

// Twelve months, to pick one: those up to the present month, or the same of other years. So in January, December is
// last month.
class u_month : public UserObject
{
    Q_OBJECT
public:
    explicit u_month(ControlOwner *owner, const Design &design = {});

    void of_set_yyyy(int year);
    void of_set_mm(int month); // shows it in bold and gives it the focus

    virtual int pfc_selected_month(int /*aiyyyy*/, int /*aimm*/) { return 0; }

private:
    struct year : u_cb {
        year(u_month *owner, const Design &design, int step) : u_cb(owner, design), i_i_step(step) { }
        int clicked() override;
        const int i_i_step;
    };
    struct month : u_cb {
        month(u_month *owner, int number);
        int clicked() override;
        int keydown(int key, int flags) override; // Up and Down move by rows
        const int i_i_number;
    };

    int of_yearof(int month) const;

    int i_i_year = 0; // in which the twelve months end
    year cb_prior{this, {.x = 18, .y = 16, .width = 119, .text = "<"}, -1};
    u_st st_year{this, {.x = 146, .y = 28, .width = 654, .alignment = 2}};
    year cb_next{this, {.x = 809, .y = 16, .width = 119, .text = ">"}, 1};
    month cb_months[12] = {{this, 1}, {this, 2}, {this, 3}, {this, 4},  {this, 5},  {this, 6},
                           {this, 7}, {this, 8}, {this, 9}, {this, 10}, {this, 11}, {this, 12}};
};
