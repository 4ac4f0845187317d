#pragma once

#include "depot/warehouse_tree.h"

// 商品期初: what each warehouse holds when the firm begins with the program, by category.
//
// It becomes the stock through 建账. From then on, or as soon as a document has moved
// something there, the opening stock of that warehouse can only be read. Until then there is
// one, whatever the work date: it may be typed in December and set up in January, or the other way round.
class w_ckspqc : public w_frame_main_tree_and_detail_dw_1
{
    Q_OBJECT
public:
    w_ckspqc();

    // Leaves one row for each product in that warehouse, year and period, and commits: "" or the error.
    // What is not yet set up comes along from another year. A warehouse that was deleted meanwhile gets none.
    QString wf_refresh_sp(qint64 alckcode, int aiyear, int aiqj);

    int pfc_open() override;
    int scanned(const QString &code) override; // its product is counted next
    void of_activated() override;              // rows for the warehouses and products that were made meanwhile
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
        int itemchanged(int row, const Item &dwo, const QString &data) override;
        int pfc_after_itemchanged(const QString &column, int row) override;
    };

    bool of_refresh_all(); // false after a message
    void of_make();

    quint32 i_l_refreshed = 0; // version of the company file when the rows were made

public:
    u_tbbr &uo_make = of_addbutton(uo_exit, "uo_make", "建账", "make", [this] { of_make(); });
};
