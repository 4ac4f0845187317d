#pragma once

#include "depot/warehouse_tree.h"
#include "masterfile/record_mistakes.h"

// 商品期初: what each warehouse holds when the firm starts to use the program, by category.
//
// 建账 turns it into the stock. After that, or once a document has moved goods in a warehouse, its opening stock is
// read-only. Until then it is the same for every work date: it may be typed in December and set up in January, or the
// other way round.
class w_ckspqc : public w_frame_main_tree_and_detail_dw_1
{
    Q_OBJECT
public:
    w_ckspqc();

    // Makes sure that each product has one row in that warehouse, year and period, and commits. Returns "" or the
    // error. Opening stock of other years that is not set up yet moves to this year. A deleted warehouse gets no rows.
    QString wf_refresh_sp(qint64 alckcode, int aiyear, int aiqj);

    int pfc_open() override;
    int scanned(const QString &code) override; // moves the cursor to the quantity of its product
    void of_activated() override;              // adds rows for new warehouses and products
    bool wf_agreed() override { return i_mistakes.agreed(dw_detail); }
    QString pfc_recheck() override;
    int pfc_before_print() override;

private:
    struct depots : warehouse_tree {
        using warehouse_tree::warehouse_tree;
        int selectionchanged(int oldhandle, int newhandle) override;
    };
    struct lines : code_rows {
        using code_rows::code_rows;
        int pfc_retrieve1(const Value &category) override;
        Cell nextcell(Cell from, bool forward) const override;
        int itemchanged(int row, const Item &dwo, const QString &data) override;
        int pfc_after_itemchanged(const QString &column, int row) override;
    };

    bool of_refresh_all(); // false after an error box
    void of_make();

    quint32 i_l_refreshed = 0; // version of the company file when the rows were made
    record_mistakes i_mistakes;

public:
    u_tbbr &uo_make = of_addbutton(uo_exit, "uo_make", "建账", "make", [this] { of_make(); });
};
