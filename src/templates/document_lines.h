#pragma once

#include "uibase/grid/u_dw_detail.h"

// The lines of a document. One is empty while nobody has typed into it, and is never saved. A product
// brings along what its list knows of it.
//
// The next product always has a line of its own. Tab leads there from the end of a line, and a click
// from the empty place below, or beside the cells of an empty line. What is scanned goes there, wherever
// in the window the cursor stands; in a code that was clicked it replaces that one. Keys lead to its
// code, and as long as nobody has touched it, it begins anew whenever it is entered.
class document_lines : public u_dw_detail
{
public:
    explicit document_lines(ControlOwner *owner, const Design &design = {});

    int of_beginline(); // the empty one at the end, or a new one

    // By its whole code or bar code: its code, null for none; nothing when that cannot be read, which the user has
    // read.
    std::optional<Value> of_findproduct(const QString &code);
    int of_enterscan(const QString &code);      // answers 1, or UnknownCode
    int of_toquantity(const QString &quantity); // or to the other one, if the user has hidden that

    Cell nextcell(Cell from, bool forward) const override;
    int clicked(int x, int y, int row, const Item &dwo) override;
    int keydown(int key, int flags) override;
    int rowfocuschanged(int row) override;
    int itemchanged(int row, const Item &dwo, const QString &data) override;
    int pfc_after_itemchanged(const QString &column, int row) override;

protected:
    virtual Cell of_firstcell(int row) const { return nextcell({row, 0}, true); } // in which typing begins
    virtual int of_lineof(const Value &product) const; // where a scan belongs; 0 = it begins one
    bool hasproduct(int row) const;

private:
    bool canbegin() const { return i_b_auto_addrow_when_downarrow && !isreadonly(); }
    bool isempty(int row) const;
    int enterline(int row);
};
