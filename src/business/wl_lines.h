#pragma once

#include "templates/document_lines.h"

// The lines of a purchase or sales document, in which quantity, discount and amount follow from one another.
//
// The window's notice says which lines violate a stock limit, and which discounts were dropped.
class wl_lines : public document_lines
{
public:
    using document_lines::document_lines;

    // The quantity to check against the stock limits after an edit of `column`, named without its table.
    virtual Value of_stockchange(int row, const QString &column) const;
    void of_retestlimits(int row); // call after code has changed the row's quantity: its warning may be obsolete

    int pfc_version_control() override;
    int pfc_afterinsertrow(int row) override;
    int pfc_after_itemchanged(const QString &column, int row) override;
    int itemchanged(int row, const Item &dwo, const QString &data) override;
    int retrieveend(int rowcount) override;
    void of_shownotice(bool rowschanged = true);   // see w_wl::of_notice
    void of_forgetdropped() { i_dropped.clear(); } // the notice then no longer names them

protected:
    QString of_explaininvalid(int column, const QString &data) const override; // also how to type a rate as a discount
    void rowschanged() override;

private:
    void of_testlimits(int row, const QString &column);
    QString of_dropped() const;

    struct warning {
        qint64 line; // the id of its row
        Value product;
        QString text;
    };
    QHash<qint64, Value> i_dropped; // discounts that the last edits have dropped, by row id
    QList<warning> i_warnings;      // for lines that violate a stock limit, the latest first
};
