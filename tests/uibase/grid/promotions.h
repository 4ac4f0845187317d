/*
 * A window with a main grid and two detail grids under it, for tests of linked grids. open()
 * registers the details with the main grid and then reads the promotions. Each detail names its
 * link columns as text, and a chosen product code brings its name and its key into the line.
 */
#pragma once

#include "uibase/grid/u_dw_detail.h"
#include "uibase/grid/u_dw_main.h"

#include "platform/ui/window.h"

// The promotions of customer 7; below them the products of the current one and a second list with its prices.
struct PromotionWindow : Window {
    struct Promotions : u_dw_main {
        using u_dw_main::u_dw_main;
        int constructor() override
        {
            u_dw_main::constructor();
            return settransobject(sqlca);
        }
        int pfc_retrieve() override { return retrieve({7}); }
        int pfc_afterinsertrow(int row) override
        {
            u_dw_main::pfc_afterinsertrow(row);
            // A new promotion gets the same customer that pfc_retrieve asks for, as no user enters
            // it.
            return setitem(row, "khcode", 7);
        }
        // Answers 0 for the two columns that the window fills itself: fplsh from the sequence,
        // khcode in pfc_afterinsertrow. Other columns answer 1.
        int pfc_paste_item(const QString &column, int) override { return column != "fplsh" && column != "khcode"; }
    };

    struct Lines : u_dw_detail {
        using u_dw_detail::u_dw_detail;
        int constructor() override
        {
            u_dw_detail::constructor();
            // Choosing a code copies spmc of its list entry into p_spxxb_spmc of the line.
            of_linktodddw("p_spxxb_spdm", "spmc", "p_spxxb_spmc");
            return settransobject(sqlca);
        }
        int pfc_itemchanged(int row, const QString &column, const QString &data) override
        {
            if (column == "p_spxxb_spdm")
                setitem(row, "p_cx_kh_detail_spcode", lookup(column, data, "spcode"));
            return 0;
        }
    };

    PromotionWindow() : Window({.width = 3100, .height = 2500, .windowtype = WindowType::Popup})
    {
        dw_main.setdataobject("d_cx_kh");
        dw_main.i_b_neededit = dw_main.i_b_needupdate = true;
        // New promotions take their number from the sequence named in the next line.
        dw_main.i_s_fillsequencecol = "fplsh";
        dw_main.i_s_sequence = "pubsequence";

        dw_detail.setdataobject("d_cx_kh_detail");
        // The two lists are matched by position: fplsh with p_cx_kh_detail_fplsh, khcode with
        // p_khspxx_khcode.
        dw_detail.i_s_main_link_col_name = "fplsh,khcode";
        dw_detail.i_s_detail_link_col_name = "p_cx_kh_detail_fplsh,p_khspxx_khcode";
        dw_detail.i_s_autouniquefiltercol = "p_spxxb_spdm";
        dw_detail.i_s_fillrownumcol = "p_cx_kh_detail_detailid";
        dw_detail.i_b_if_zerorow_then_addrow = true;
        dw_detail.i_b_drag_move_row = true;

        dw_prices.setdataobject("d_khspxx");
        dw_prices.i_s_main_link_col_name = "fplsh";
        dw_prices.i_s_detail_link_col_name = "p_khspxx_khcode";
    }

    int open() override
    {
        for (u_dw_detail *detail : {&dw_detail, &dw_prices})
            detail->of_register(&dw_main);
        dw_main.pfc_retrieve();
        return 0;
    }

    // The grids lie below each other without overlapping: 0 to 700, 800 to 1500 and 1600 to 2300,
    // within the window's height of 2500.
    Promotions dw_main{this, {.name = "dw_main", .width = 3000, .height = 700}};
    Lines dw_detail{this, {.name = "dw_detail", .y = 800, .width = 3000, .height = 700}};
    Lines dw_prices{this, {.name = "dw_prices", .y = 1600, .width = 3000, .height = 700}};
};
