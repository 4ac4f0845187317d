#pragma once

#include "platform/ui/window.h"

class QMainWindow;
class QMdiArea;
class QMenuBar;

// The program's main window: a menu bar, the sheets below it, and a status bar along the lower edge. openwindow() does
// not wait for it to close. Closing it asks every other window first, the sheet in front before the rest. If one
// refuses, all stay open; otherwise they close, and the program quits.
class Frame : public Window
{
    Q_OBJECT
public:
    explicit Frame(const WindowDesign &design = {});
    static Frame *current(); // null before it is made

    QMenuBar *menubar() const;
    void setstatusbar(Control *control); // keeps its height

    QList<Window *> sheets() const; // in the order in which they were opened, also those outside the frame
    Window *activesheet() const;    // the one in front, null for none
    void cascade();
    void tile();

    virtual int sheetchanged(Window * /*sheet*/) { return 0; } // now in front, or chosen again; null for none
    // The user presses a key or a mouse button, which has had no effect yet. 1 swallows it.
    virtual int useracts() { return 0; }
    int closequestion() override;
    bool haspending() override; // in any other window
    int close() override;

private:
    Frame(const WindowDesign &design, QMainWindow *widget);
    friend Window *opensheet(const QString &classname, SheetChoice choice);
    void addsheet(Window &sheet);
    void arrange();
    void noticesheet();
    void tidymenubar();
    QList<Window *> others() const; // the sheet in front, then the newest
    bool eventFilter(QObject *object, QEvent *event) override;

    QMdiArea *area_;
    QPointer<Control> statusbar_;
    QPointer<Window> front_;
};
