#pragma once

#include "uibase/grid/u_dw_main.h"

// The header of a document. Windows derive theirs from it.
//
// Tab passes by the buttons beside its cells. So the key in the tag of one clicks it too,
// wherever in the window the focus is, and the main window's menu offers them all.
class document_header : public u_dw_main
{
public:
    explicit document_header(ControlOwner *owner, const Design &design = {});
    QList<const GridObject *> of_getbuttons() const; // those shown
    void of_press(const QString &button);

    int constructor() override;
    int pfc_afterinsertrow(int row) override; // a new document gets its number
    int pfc_retrieve() override;              // the document that the window shows
    int pfc_deleting(int row) override;
    int scanned(const QString &code) override;
    int wm_paint(QPainter &painter) override; // stamps a completed one
};
