#pragma once

#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"

// The header of a warehouse document. A new one shows the user's name and the work date.
class depot_header : public document_header
{
public:
    using document_header::document_header;
    int pfc_afterinsertrow(int row) override;
};

// Lines without an amount to be paid. The quantity is calculated from packages and loose units. In a line that already
// has its product the cursor skips the code, so that one quantity after another can be typed.
class depot_lines : public document_lines
{
public:
    using document_lines::document_lines;
    int pfc_afterinsertrow(int row) override;
    int pfc_after_itemchanged(const QString &column, int row) override;

protected:
    Cell of_firstcell(int row) const override;
    QString of_howtocorrect() const override;
};

// How the kinds of warehouse documents differ.
struct depot_kind {
    QString code, title, caption; // such as PDD; of the window; above the lines
    QString table, date;          // of the headers; the column with the day of the posting
    QString header, lines;        // definitions
    QString total, cost;          // columns of the lines' table: the quantity, and where the product's cost goes
    QString nolines;              // message that refuses a document without lines
    QString correction;           // what to do about a mistake in a completed document
};

// What stock-takings, transfers, gains and losses have in common.
//
// They name each product once. Completing them changes the stock and nothing else, and they are never reopened.
class w_depot : public w_frame_twodw_md_3_inf_dj_with_check
{
    Q_OBJECT
public:
    w_depot(const depot_kind &kind, const document_controls &controls);

    const depot_kind &i_kind;

    // --- settings, made in constructors -------------------------------------------

    QStringList i_s_zero_cols;  // columns of the lines' table that are 0 in a new line
    bool i_b_uncounted = false; // a line without packages and loose units has no quantity

    int pfc_btn_add_click() override { return of_choose("w_spxx_tree"); }
    int pfc_validate() override;
    QString of_numbercol(const QString &name) const override;

protected:
    Reading<QList<Value>> of_usualprices() const override; // the costs
    Value of_header(const QString &column) const { return dw_main.getitem(dw_main.getrow(), column); }
    // A title for the print: the caption, then what that cell of the header shows; for a date, only the day.
    QString of_title(const QString &caption, const QString &column) const;
    // Both return `text`, after moving the cursor to what has to be corrected.
    QString of_refuseheader(const QString &column, const QString &text);
    QString of_refuselines(const QString &column, const QString &text);
};
