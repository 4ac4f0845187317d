#pragma once

#include <QWidget>

#include <functional>

// The grip with which the user moves the split of a grid. It is left of the scroll bar and as wide as the columns that
// stay in place, so that the bar is below the columns that it scrolls.
class SplitHandle : public QWidget
{
public:
    explicit SplitHandle(std::function<void(QPoint global)> dragged);

    void follow(int split); // pixels

private:
    QRect grip() const;

    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;

    std::function<void(QPoint)> dragged_;
    bool held_ = false;
};
