/*
 * Puts a real grid into a real window and drives it from outside: a definition goes in through the
 * constructor, addrow fills rows, and type, press and click act as the user. These three call
 * open() first, which opens the window if it is not open yet and lets waiting events run, so a
 * test can add rows before the window opens.
 */
#pragma once

#include "platform/gridview/grid.h"
#include "platform/ui/lifecycle.h"
#include "tests/user.h"

#include <QInputMethodEvent>

// A base class and not a member, because Grid is constructed on the window and bases are
// constructed before members.
class Stage
{
protected:
    Window &window = *new Window({.windowtype = WindowType::Popup});
};

// A grid on a window that opens with the first key or click. Keys, clicks and message boxes are real ones; a text of
// several characters comes from an input method.
class ShownGrid : private Stage, public Grid
{
public:
    ShownGrid() : Grid(&window, {.width = 2000, .height = 800, .taborder = 10}) { }
    explicit ShownGrid(const QString &definition) : ShownGrid()
    {
        QString error;
        EXPECT_EQ(create(definition, error), 1) << error.toStdString();
    }
    ~ShownGrid() override { closewindow(&window); }

    void addrow(const QList<Value> &values)
    {
        const int row = GridCore::insertrow(0);
        for (int column = 1; column <= values.size(); column++)
            setcell(row, column, values[column - 1]);
        setitemstatus(row, 0, Primary, NotModified);
    }

    void type(const QString &text)
    {
        open();
        selecttext(1, 30000);
        if (text.size() == 1)
            return ::type(*this, text);
        // The first event shows the text as still being composed; the second carries no such text,
        // which ends the composition, and commits it.
        QInputMethodEvent composed(text, {}), committed;
        committed.setCommitString(text);
        QApplication::sendEvent(QApplication::focusWidget(), &composed);
        QApplication::sendEvent(QApplication::focusWidget(), &committed);
        idle();
    }
    void press(int code, int flags = 0)
    {
        open();
        ::press(*this, code, flags);
    }
    void click(int row, int column, Qt::MouseButton button = Qt::LeftButton)
    {
        open();
        // Aims at the middle of the row: a header of 80 and rows of 60 give 80 + 120 - 30 = 170
        // for row 2.
        const int top = describe("grid.header.height").toInt(), height = describe("grid.detail.height").toInt();
        const int x = describe(QString("#%1.x").arg(column)).toInt();
        ::click(*this, x + 20, top + height * row - height / 2, button);
    }
    void showbox(const QString &text)
    {
        TraceLine line(*this, "messagebox", text);
        Answers answers{1};
        messagebox("", text);
    }

protected:
    void open()
    {
        if (!Lifecycle::isopen(window))
            openwindow(window);
        idle();
    }
    void showtext(const QString &text) override { showbox(text); }
};
