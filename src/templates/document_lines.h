#pragma once

#include "uibase/grid/u_dw_detail.h"

// The lines of a document. A line with neither product nor quantity is empty, and is never saved. Entering a product
// fills in its other columns from the product list.
//
// The next product always gets a line of its own. Tab at the end of a line moves the cursor there, and so does a click
// below the lines or on the read-only part of an empty line. A scanned product goes there too, wherever in the window
// the cursor is, and so does one whose code is typed into another cell; but a scan replaces a product code that the
// user has clicked. With the keyboard the cursor enters an empty line at its product code. An untouched line gets its
// defaults again each time the cursor enters it.
class document_lines : public u_dw_detail
{
public:
    explicit document_lines(ControlOwner *owner, const Design &design = {});

    int of_beginline(); // moves the cursor to the empty line at the end, or to a new one

    // Finds a product by whole code or bar code. Returns its code, null if there is none, nullopt after an error box.
    std::optional<Value> of_findproduct(const QString &code);
    int of_enterscan(const QString &code); // returns 1 or UnknownCode
    // Whether a product's code was typed into a different cell of the window. Then of_entertyped is posted, which gives
    // the product a line. If the text makes sense in that cell too, the user decides; short ones then stay there.
    bool of_takecode(const QString &typed, bool makessense);
    bool of_takerefused(const QString &typed, bool fromlist); // the same for what a cell refuses: names will do, too
    void of_entertyped();
    int of_toquantity(const QString &quantity); // moves the cursor there or, if that is hidden, to another quantity

    Cell nextcell(Cell from, bool forward) const override;
    int clicked(int x, int y, int row, const Item &dwo) override;
    int keydown(int key, int flags) override;
    int rowfocuschanged(int row) override;
    int itemchanged(int row, const Item &dwo, const QString &data) override;
    int itemerror(int row, const Item &dwo, const QString &data) override;
    int pfc_after_itemchanged(const QString &column, int row) override;

protected:
    virtual Cell of_firstcell(int row) const { return nextcell({row, 0}, true); } // where typing begins
    virtual int of_lineof(const Value &product) const; // the line for a scanned product; 0 = a new one
    // For a completed document that cannot be reopened: a paragraph that says how to correct it, or "".
    virtual QString of_howtocorrect() const { return {}; }
    bool hasproduct(int row) const;

private:
    bool canbegin() const { return i_b_auto_addrow_when_downarrow && !isreadonly(); }
    bool isempty(int row) const;
    Value of_listed(const QString &code); // the product's own code
    QString of_codeof(const QString &letters);
    int of_enterproduct(const QString &code, const QString &quantity);    // which gets the cursor
    bool ismistake(int row, const QString &column, Decimal number) const; // if it were typed there
    int enterline(int row);

    QString i_s_typed; // a product's code that waits for its line
};
