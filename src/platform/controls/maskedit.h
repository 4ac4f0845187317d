#pragma once

#include "platform/value/value.h"

#include <QClipboard>
#include <QLineEdit>

// A line edit for a number or a date in the form of its mask. The digits of a date are enough: they replace those
// already there, and any character may separate them.
class MaskEdit : public QLineEdit
{
    Q_OBJECT
public:
    explicit MaskEdit(QWidget *parent = nullptr);

    QString mask() const { return mask_; }
    void setmask(const QString &mask); // empties the line
    bool spin() const { return arrows_; }
    void setspin(bool on); // two small arrows; they and the arrow keys step by 1

    Value value() const; // null when blank or not a date
    void setvalue(const Value &value);
    void tidy(); // brings what was typed into the form of the mask

    // Adds to the number, or to the part of the date at the caret.
    void step(int by);

signals:
    void stepped();

protected:
    void resizeEvent(QResizeEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    // The digits of one part of a date: y, m, d, h, n (minute) or s.
    struct Part {
        QChar kind;
        int begin = 0, length = 0;
    };
    void readmoment();
    void readnumber();
    Value moment() const;
    const Part &partat(int place) const;
    bool takesdate() const { return !parts_.isEmpty() && !isReadOnly(); }
    void write(const QString &text);
    bool put(QChar written);
    void pastedate(QClipboard::Mode from);
    void placearrows();

    QString mask_;
    QList<Part> parts_; // empty for a number
    QString written_;   // characters typed into a date since the last other key or click
    int emptied_ = 0;   // Backspaces to ignore, see keyPressEvent
    QWidget *arrows_ = nullptr;
    QPoint pressedat_;
};
