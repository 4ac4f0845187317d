#pragma once

#include "platform/ui/window.h"

// What the layer does to windows and controls from construction to deletion. Only the layer itself needs it.
class Lifecycle
{
public:
    // Raises `constructor` on the controls, then `open` and `opened` on the window.
    // False if one of these events has asked the window to close; it is then closed.
    static bool open(Window &window);
    // Sets the focus that the window begins with: where open has put it, otherwise at the first stop of Tab.
    static void setfirstfocus(Window &window, QWidget *chosen);
    static void shown(Window &window); // raises the first resize and lets posted calls run
    static void sized(Window &window); // raises resize if the size has changed
    static bool close(Window &window); // false when the window stays
    // The two steps of close: the question, and the rest.
    static bool mayclose(Window &window);
    static void end(Window &window);
    static void askclose(Window &window); // presses its cancel button if it has one

    // Notices are windows that nothing waits for, so a box or dialog may come or go while one is open.
    static void outlive(const QWidget &closed);     // keeps notices open that were in front of it
    static void bringnotices(const Window &dialog); // puts in front of it the notices that came while it opened
    static QWidget *leave();                        // returns front(), and notes which notices the user left for it
    static void comeback(QWidget *front);           // activates front, or a notice that the user had not left for it

    // If the user turned to another program while this one was busy, and is still there, keys meant for that program
    // must not answer what pops up here. So a box, a dialog or the frame waits for the user to return.
    static bool isaway();
    static void awaituser();
    inline static bool away = false; // while awaituser waits; setting it to false ends that

    static void construct(Control &control);
    static void destruct(Control &control);
    static void closecontrol(Control &control); // one that was opened at run time

    // Deletes a closed object of the window once none of the window's events can still be running: when the event loop
    // in which the window was made runs again.
    static void bury(QObject *object, const Window &window);
    static void deleteall(); // the last step of the program: deletes the windows that are left

    // The frame stays hidden until the user has logged in: it offers nothing before, and the login appears sooner
    // without it.
    inline static bool holdframe = false;
    static void showframe();

    inline static bool ending = false;       // after quit(): nothing opens any more
    static const QList<Window *> &windows(); // in the order in which they were made
    static QWidget *front();                 // the top window that the user works in, to open others in front of it
    static bool isclosed(const QObject *object);
    static bool isopen(const Window &window); // has opened, so that posted calls may run

    static Control *controlof(const QObject *widget); // the innermost one that shows the widget
    static Window *windowof(const QObject *object);   // of a widget, a control or a child object
    // Moves the focus to the next or previous stop of Tab, counted from `from`, by default the control that has it.
    static bool movefocus(Window &window, bool forward, const Control *from = nullptr);
    static void press(Control &button);

private:
    friend class Window;
    static void born(Window &window);
    static void died(Window &window);
    static void constructall(const ControlOwner &owner);
    static void conceal(Window &window);
    static void settle(); // deletes the closed objects that are no longer in use
};

bool postedwaiting(); // whether a posted call could run now
void wakeposted();    // lets posted calls run that had to wait for their window
