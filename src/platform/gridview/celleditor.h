#pragma once

#include "platform/controls/maskedit.h"
#include "platform/gridview/gridsheet.h"

class Grid;
class GridArea;

// The line edit in which the user types the text of a cell. It is placed so that the text does not move when the cell
// is entered.
class CellEditor : public MaskEdit
{
public:
    CellEditor(Grid &grid, GridArea &area);

    // Shows the current cell there, and selects its text unless that cell was already shown.
    void show(const GridSheet::Place &place, const GridSheet &sheet, const QRect &cell);
    void leave(); // no longer shows a cell
    bool isshown() const { return record_; }
    void hideaway();        // moves out of sight, where it can still have the focus
    void finishcomposing(); // puts text still in the input method into the cell shown
    void clicked();         // selects text that typing should replace
    void refresh();         // shows a text that has changed other than by typing
    void stored();          // selects a number that has been stored

private:
    void dress(const GridSheet::Place &place);
    void stand(const GridSheet::Place &place, const GridSheet &sheet, const QRect &cell);
    QString typed();
    void edited();

    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

    Grid &grid_;
    GridArea &area_;
    qint64 record_ = 0;
    int column_ = 0;
    QString unit_; // behind the number
    QString askedmask_;
    QString known_;    // the text as the grid knows it
    QString composed_; // still in the input method
};
