#pragma once

#include "uibase/grid/u_dw_detail.h"

// Lines that name products: a customer's item list, a promotion. A product is picked, or in
// a promotion its code typed; either brings along what the line shows of it.
// Rows copied from another header come below these, and leave out products that stand here.
//
// Prices may be typed one below the other: Enter leads down where only the last cell of a line was
// entered, and else to the beginning of the next one.
class product_lines : public u_dw_detail
{
public:
    using u_dw_detail::u_dw_detail;

    QString i_s_product_col; // holds the key of the product

    // What a line takes over of its product: columns of the picker, and its own.
    QList<std::pair<QString, QString>> i_product_cols = {{"spdm", "p_spxxb_spdm"}, {"spmc", "p_spxxb_spmc"},
                                                         {"spgg", "p_spxxb_spgg"}, {"spdw", "p_spxxb_spdw"},
                                                         {"spbz", "p_spxxb_spbz"}, {"spbzs", "p_spxxb_spbzs"}};

    // Typed codes fill i_product_cols too. Call it when the columns are complete.
    void of_linkproducts();
    // The first line that cannot be saved, 0 for none: it names no product, or with
    // `once` one that stands above it.
    int of_findwrong(bool once) const;

    int pfc_paste(GridCore &rows) override;
    int keydown(int key, int flags) override;

protected:
    int of_pasterow() const override;

private:
    std::pair<qint64, int> i_tabbed; // record and column to which Tab has led within a line
};
