#pragma once

#include <QWidget>

#include <functional>

// The grip by which the user moves the split of a grid. It stands before the scroll bar and
// is as wide as the columns that stay, so that the bar lies below those that it moves.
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
