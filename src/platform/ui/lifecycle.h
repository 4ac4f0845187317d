#pragma once

#include "platform/ui/window.h"

// What the layer does to windows and controls between their making and their end.
// Nobody above the layer needs it.
class Lifecycle
{
public:
    // Raises `constructor` on the controls, then `open` and `opened` on the window.
    // False when the window has asked to close meanwhile; it is closed then.
    static bool open(Window &window);
    // The focus that the window begins with: where open has set it, else the first stop.
    static void setfirstfocus(Window &window, QWidget *chosen);
    static void shown(Window &window); // raises the first resize and lets posted calls run
    static void sized(Window &window); // raises resize when the size is a new one
    static bool close(Window &window); // false when the window stays
    // Its two steps: the question, and all else.
    static bool mayclose(Window &window);
    static void end(Window &window);
    static void askclose(Window &window); // by its cancel button when it has one

    // Notices are windows that nothing waits for, so a box or dialog may come or go meanwhile.
    static void outlive(const QWidget &closed);     // what was opened before a box or dialog stays
    static void bringnotices(const Window &dialog); // what came while it opened stands before it
    static QWidget *leave();                        // front(), for a box or dialog; its notices count as left for it
    static void comeback(QWidget *front);           // behind that; to a notice unless the user had left it for front

    // Who has gone on in another program while this one was busy, and has not called it since, must not answer unread
    // what comes forward. A box, a dialog or the frame waits for him.
    static bool isaway();
    static void awaituser();
    inline static bool away = false; // while it waits; false ends that

    static void construct(Control &control);
    static void destruct(Control &control);
    static void closecontrol(Control &control); // one that was opened at run time

    // Deletes a closed object of the window once none of the window's events can
    // still be running: when the event loop that the window was made in works again.
    static void bury(QObject *object, const Window &window);
    static void deleteall(); // the last step of the program: the windows that are left

    // The frame stays out of sight until somebody has logged in: it offers nothing before,
    // and the login comes sooner without it.
    inline static bool holdframe = false;
    static void showframe();

    inline static bool ending = false;       // after quit(): nothing opens any more
    static const QList<Window *> &windows(); // in the order of their making
    static QWidget *front();                 // the top window that the user works in, for what opens before it
    static bool isclosed(const QObject *object);
    static bool isopen(const Window &window); // and posted calls may run

    static Control *controlof(const QObject *widget); // the innermost one that shows the widget
    static Window *windowof(const QObject *object);   // of a widget, a control or a child object
    // To the next stop of Tab, from the control that has the focus unless another is named.
    static bool movefocus(Window &window, bool forward, const Control *from = nullptr);
    static void press(Control &button);

private:
    friend class Window;
    static void born(Window &window);
    static void died(Window &window);
    static void constructall(const ControlOwner &owner);
    static void conceal(Window &window);
    static void settle(); // deletes what may go now
};

bool postedwaiting(); // whether a posted call could run now
void wakeposted();    // lets posted calls run that had to wait for their window
