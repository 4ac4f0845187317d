#pragma once

#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"

// The header of a warehouse document: a new one has its writer and the work date.
class depot_header : public document_header
{
public:
    using document_header::document_header;
    int pfc_afterinsertrow(int row) override;
};

// Lines without money to be paid. The quantity follows from packages and loose units. Where the
// products stand already, whoever types one count after the other goes from line to line.
class depot_lines : public document_lines
{
public:
    using document_lines::document_lines;
    int pfc_afterinsertrow(int row) override;
    int pfc_after_itemchanged(const QString &column, int row) override;

protected:
    Cell of_firstcell(int row) const override;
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

    QStringList i_s_zero_cols;  // of the lines' table: 0 in a new line
    bool i_b_uncounted = false; // a line without packages and loose units has no quantity

    int pfc_btn_add_click() override { return of_choose("w_spxx_tree"); }
    int pfc_validate() override;

protected:
    Value of_header(const QString &column) const { return dw_main.getitem(dw_main.getrow(), column); }
    // A title of the print: the caption, and what a cell of the header shows; of a date the day.
    QString of_title(const QString &caption, const QString &column) const;
    // Refusals of wf_check; they lead to where something is missing.
    QString of_refuseheader(const QString &column, const QString &text);
    QString of_refuselines(const QString &column, const QString &text);
};
