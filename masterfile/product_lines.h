#pragma once

#include "uibase/u_dw_detail.h"

// Lines that name products: a customer's item list, a promotion.
//
// The list of products in p_spxxb_spdm brings name, specification and units along,
// whether its code is typed, pasted from a spreadsheet or set by code that calls
// of_refreshlink. Rows copied from another header leave out products that stand here.
class product_lines : public u_dw_detail
{
public:
    using u_dw_detail::u_dw_detail;

    QString i_s_product_col; // holds the key of the product

    // Why the lines cannot be saved, or "": one names no product, or two the same.
    QString of_check(bool once);

    int constructor() override;
    int pfc_paste(GridCore &rows) override;

protected:
    bool i_b_pasting = false; // rows that are complete already
};
