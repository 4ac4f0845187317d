#pragma once

#include "uibase/grid/u_dw_main.h"

#include "platform/ui/window.h"

// The header grid behind a tree: never shown, with a row for each item.
class u_dw_main_nonvisual : public u_dw_main
{
    Q_OBJECT
public:
    explicit u_dw_main_nonvisual(ControlOwner *owner, const Design &design = {});

    int destructor() override { return 0; } // there are no column widths to keep
};

struct s_tv_db_data {
    qint64 rowid = 0; // for the caller to use
    QPointer<u_dw_main_nonvisual> dw_main;
};

// Any number of these grids on one window, closed together.
class u_dw_main_nonvisual_array
{
public:
    u_dw_main_nonvisual_array() = default;
    u_dw_main_nonvisual_array(const u_dw_main_nonvisual_array &) = delete;
    u_dw_main_nonvisual_array &operator=(const u_dw_main_nonvisual_array &) = delete;
    ~u_dw_main_nonvisual_array() { of_free_all_dw_main(); }

    void of_init(Window *parent);    // an error box if it is invalid
    s_tv_db_data of_get_next_data(); // a new one; none before of_init
    void of_free_all_dw_main();

private:
    QPointer<Window> i_w_parent;
    QList<s_tv_db_data> s_tv_db_data_array;
};
