#pragma once

#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"

// The header of a warehouse document: a new one has its number, its writer and the work date.
class depot_header : public document_header
{
public:
    using document_header::document_header;
    int pfc_afterinsertrow(int row) override;
};

// Lines without money to be paid. A product brings along what its list knows of it, and the
// quantity follows from packages and loose units.
class depot_lines : public document_lines
{
public:
    using document_lines::document_lines;
    int pfc_afterinsertrow(int row) override;
    int pfc_after_itemchanged(const QString &column, int row) override;
};

// What tells the documents of the warehouses from one another.
struct depot_kind {
    QString code, title, caption; // PDD …; of the window; above the lines
    QString table, date;          // of the headers; the column with the day of the posting
    QString header, lines;        // definitions
    QString total, cost;          // columns of the lines' table: the quantity, and where the product's cost goes
    QString nolines;              // why one without lines is not saved
};

// What stock-takings, transfers, gains and losses have in common.
//
// They name each product once, change the stock when they are completed and nothing else,
// and are never opened again.
class w_depot : public w_frame_twodw_md_3_inf_dj_with_check
{
    Q_OBJECT
public:
    w_depot(const depot_kind &kind, const document_controls &controls);

    const depot_kind &i_kind;

    // --- settings, made in constructors -------------------------------------------

    QList<std::pair<QString, QString>> i_product_cols; // what a line takes over from the list of products
    QStringList i_s_zero_cols;                         // of the lines' table: 0 in a new line
    bool i_b_uncounted = false;                        // a line without packages and loose units has no quantity

    // A column of the lines' table by its name in dw_detail.
    QString of_linecol(const QString &column) const { return i_kind.table + "detail_" + column; }

    int pfc_btn_add_click() override { return of_choose("w_spxx_tree"); }
    int pfc_validate() override;
    QString wf_getno() override;

protected:
    friend class depot_lines;
    virtual void of_productschanged(int /*first*/, int /*last*/) { } // typed or chosen; their columns are filled

    // 商品: lines for products that the user chooses in that dialog.
    int of_choose(const QString &picker);

    Value of_header(const QString &column) const { return dw_main.getitem(dw_main.getrow(), column); }
    // A title of the print: the caption, and what a cell of the header shows; of a date the day.
    QString of_title(const QString &caption, const QString &column) const;
    // Refusals of wf_check; they lead to where something is missing.
    QString of_refuseheader(const QString &column, const QString &text);
    QString of_refuselines(const QString &column, const QString &text);
    // Moves so much of a line's product, or with direct sets its stock, on the document's day.
    QString of_post(const Value &warehouse, int row, const Value &quantity, bool direct = false);
};
