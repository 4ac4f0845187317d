#pragma once

#include "platform/print/printout.h"

#include <QAbstractScrollArea>

// Covers the widget of a grid with the pages that it prints, one at a time.
//
// The wheel and the arrow keys scroll, and turn the page at its ends; PageUp, PageDown,
// Home and End turn it at once.
class PageView : public QAbstractScrollArea
{
public:
    explicit PageView(Grid &grid);

    void forget(); // the grid has changed

    int pagecount() const { return printout().pagecount(); }
    int page() const { return std::min(page_, pagecount()); }
    void showpage(int page);
    void setzoom(int percent); // of the size on paper; 0 shows the whole page

private:
    const Printout &printout() const;
    double factor() const;
    QSize sheetsize() const;
    void setranges();
    bool turnatend(int direction);

    bool eventFilter(QObject *object, QEvent *event) override;
    void resizeEvent(QResizeEvent *) override { setranges(); }
    void paintEvent(QPaintEvent *) override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

    Grid &grid_;
    mutable std::optional<Printout> printout_;
    int page_ = 1, zoom_ = 0;
    int wheeled_ = 0; // beyond the end of the page; a touchpad sends many small steps
};
