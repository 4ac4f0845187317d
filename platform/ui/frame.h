#pragma once

#include "platform/ui/window.h"

class QMainWindow;
class QMdiArea;
class QMenuBar;

// The program's main window: a menu bar, the sheets below it, and a status bar
// along the lower edge. It opens without waiting. Closing it closes every sheet
// first, one that stays keeps it open; then the program ends.
class Frame : public Window
{
    Q_OBJECT
public:
    explicit Frame(const WindowDesign &design = {});
    static Frame *current(); // null before it is made

    QMenuBar *menubar() const;
    void setstatusbar(Control *control); // keeps its height

    QList<Window *> sheets() const; // in the order of their opening
    Window *activesheet() const;    // the one in front, null for none
    void cascade();
    void tile();

    virtual int sheetchanged(Window * /*sheet*/) { return 0; } // another is in front, null for none

private:
    Frame(const WindowDesign &design, QMainWindow *widget);
    friend Window *opensheet(const QString &classname, SheetChoice choice);
    void addsheet(Window &sheet);
    void arrange();
    void noticesheet();
    void tidymenubar();
    bool closeothers() override;
    bool eventFilter(QObject *object, QEvent *event) override;

    QMdiArea *area_;
    QPointer<Control> statusbar_;
    QPointer<Window> front_;
};
