#pragma once

#include "uibase/grid/u_dw_main.h"

// The header of a document. Windows derive their own from it.
//
// Tab skips the buttons beside the cells. So the key in a button's tag clicks it too, wherever in the window the focus
// is, and the main window's menu offers all of them.
class document_header : public u_dw_main
{
public:
    explicit document_header(ControlOwner *owner, const Design &design = {});
    QList<const GridObject *> of_getbuttons() const; // the visible ones
    void of_press(const QString &button);

    int constructor() override;
    int pfc_afterinsertrow(int row) override; // a new document gets its number
    int pfc_retrieve() override;              // the document that the window shows
    int pfc_deleting(int row) override;
    int scanned(const QString &code) override;
    int itemchanged(int row, const Item &dwo, const QString &data) override; // a product's code goes to the lines
    int itemerror(int row, const Item &dwo, const QString &data) override;
    int wm_paint(QPainter &painter) override; // whether the document is completed

private:
    void stamp(QPainter &painter) const;
    void note(QPainter &painter, const QString &text) const;
};
