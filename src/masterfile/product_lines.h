#pragma once

#include "uibase/grid/u_dw_detail.h"

// Lines that name products: a customer's item list, a promotion. The user picks a product, or in a promotion types its
// code; either way the line takes over what it shows of the product. Lines copied from another customer or promotion
// are added at the end, except for products that are already listed.
//
// Prices can be typed down a column: after the last cell of a line Enter moves down if the user began the line there,
// otherwise to the beginning of the next line.
class product_lines : public u_dw_detail
{
public:
    using u_dw_detail::u_dw_detail;

    QString i_s_product_col; // holds the key of the product

    // What a line takes over from its product: columns of the picker, each with the line's own.
    QList<std::pair<QString, QString>> i_product_cols = {{"spdm", "p_spxxb_spdm"}, {"spmc", "p_spxxb_spmc"},
                                                         {"spgg", "p_spxxb_spgg"}, {"spdw", "p_spxxb_spdw"},
                                                         {"spbz", "p_spxxb_spbz"}, {"spbzs", "p_spxxb_spbzs"}};

    // Makes typed codes fill i_product_cols, too. Call it when that list is complete.
    void of_linkproducts();
    // The first line that cannot be saved, 0 for none: it names no product, or with `once` one already named above.
    int of_findwrong(bool once) const;

    int pfc_paste(GridCore &rows) override;
    int keydown(int key, int flags) override;

protected:
    int of_pasterow() const override;

private:
    std::pair<qint64, int> i_tabbed; // record and column to which Tab has moved within a line
};
