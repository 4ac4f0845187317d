#pragma once

#include "platform/gridview/gridsheet.h"

#include <QAbstractScrollArea>
#include <QDate>

class Grid;

// Puts a window below a cell, or above it if there is no room below, and never beyond an edge of the screen.
void placebelow(QWidget &window, const QRect &cell, QSize size); // all in pixels of the screen

// The open list of the current cell: the rows of its child or its fixed values. The cell keeps the focus.
class CellList : public QAbstractScrollArea
{
public:
    explicit CellList(Grid &grid, QWidget *parent);
    ~CellList() override;

    void open(const QRect &cell); // or updates it after a change

private:
    const GridCore &source(); // what the list shows
    bool measure();
    void place();
    int rowat(QPoint at) const;

    void paintEvent(QPaintEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;

    Grid &grid_;
    GridCore values_; // the fixed values, as rows
    const GridCore *shown_ = nullptr;
    std::unique_ptr<GridSheet> sheet_;
    QRect cell_;
    int hovered_ = 0;
};

// The calendar of a date cell: one month, with the days around it. The cell keeps the focus.
class CellCalendar : public QWidget
{
public:
    explicit CellCalendar(Grid &grid, QWidget *parent);

    void open(const QRect &cell);
    GridCore::Key keypressed(int code); // as GridCore::listkey()
    void leave();                       // closes it; a day reached with the keys is taken as typed

private:
    void moveto(QDate date);
    void pick(QDate date);
    QString stored(QDate date) const;
    QDate firstday() const; // in the top left corner
    QRect placeof(int week, int weekday) const;

    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

    Grid &grid_;
    QDate date_;
    bool moved_ = false;  // otherwise Enter and Tab pick nothing
    bool chosen_ = false; // with the keys; the mouse turns months or picks at once
};
