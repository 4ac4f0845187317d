#pragma once

#include "platform/controls/maskedit.h"
#include "platform/gridview/gridsheet.h"

class Grid;
class GridArea;

// The line in which the text of a cell is typed. It stands on its cell so that the
// text does not move when the cell is entered.
class CellEditor : public MaskEdit
{
public:
    CellEditor(Grid &grid, GridArea &area);

    // Shows the current cell there. Its text is selected when another cell was shown before.
    void show(const GridSheet::Place &place, const GridSheet &sheet, const QRect &cell);
    void leave(); // shows no cell any more
    bool isshown() const { return record_; }
    void hideaway();        // out of sight; it may have and get the focus there
    void finishcomposing(); // what stands in the input method belongs to the cell shown
    void clicked();         // by a hand that may have trembled
    void refresh();         // the text, when others than the user have changed it
    void stored();          // unless it is still being typed

private:
    void dress(const GridSheet::Place &place);
    void stand(const GridSheet::Place &place, const GridSheet &sheet, const QRect &cell);
    QString typed();
    void edited();

    bool event(QEvent *event) override;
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
    QString askedmask_;
    QString known_;    // the text as the grid knows it
    QString composed_; // stands in the input method
};
