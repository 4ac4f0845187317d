#pragma once

#include "platform/ui/control.h"

class QEventLoop;

enum class WindowType { Main, Sheet, Response, Popup };
enum SheetChoice { Existing, Another };
constexpr int UnknownCode = 2; // see Window::scanned

// Main is the frame; the program quits when it closes.
struct WindowDesign {
    QString title = {};
    int width = 2500, height = 1600; // layout units, without the title bar
    int backcolor = Design::OfClass;
    WindowType windowtype = WindowType::Sheet;
    bool controlmenu = true; // has an x that closes it
    bool resizable = true;
    bool maximized = false;
};

// A window: its controls are members, its C++ constructor places them.
//
// Then the layer raises `constructor` on each control, `open` and `opened` on the
// window, and only then shows it. Closing is a request: closequestion may keep the
// window, objects die after the current event. Windows are made by class name
// through opensheet() and openwindow().
class Window : public QObject, public ControlOwner
{
    Q_OBJECT
public:
    explicit Window(const WindowDesign &design = {});
    ~Window() override;

    QString classname() const { return classname_; } // the name it is registered under
    QWidget *widget() const { return widget_; }
    QWidget *surface() const override { return surface_; }
    Window *ownerwindow() const override { return const_cast<Window *>(this); }

    QString title() const { return title_; }
    void settitle(const QString &title);
    int backcolor() const { return backcolor_; }
    void setbackcolor(int colour);
    WindowType windowtype() const { return windowtype_; }
    void setwindowtype(WindowType type) { windowtype_ = type; } // before it is shown
    bool controlmenu() const { return controlmenu_; }
    void setcontrolmenu(bool on) { controlmenu_ = on; }
    bool takesscans() const { return takesscans_; } // otherwise keys are typed as they come
    void settakesscans(bool on) { takesscans_ = on; }
    int width() const { return width_; }
    int height() const { return height_; }
    void setsize(int width, int height);
    Control *defaultbutton() const { return defaultbutton_; } // pressed by Enter
    void setdefaultbutton(Control *button);
    Control *cancelbutton() const { return cancelbutton_; } // pressed by Esc and every other way to close
    void setcancelbutton(Control *button) { cancelbutton_ = button; }

    int workspacewidth() const;
    int workspaceheight() const;
    int pointerx() const;
    int pointery() const;
    void setredraw(bool on); // a plain switch, not a counter
    void bringtotop();       // brings its sheet or window in front of the others

    // Places a control on the open window; its constructor is raised at once.
    Control *openuserobject(const QString &classname, int x, int y);
    int closeuserobject(Control *object);
    // Puts the child's widget into the other control's; the window still owns the child.
    int setparent(Control *child, Control *control);

    virtual int open() { return 0; }
    virtual int opened() { return 0; }
    virtual int closequestion() { return 0; } // 1 keeps the window
    virtual bool haspending() { return false; } // unsaved work; asks the user nothing, and changes nothing
    virtual int close() { return 0; }
    virtual void chosen() { } // from a menu, while it was open already
    virtual int resize(int /*sizetype*/, int /*width*/, int /*height*/) { return 0; } // 2 = maximised
    virtual int keydown(int /*key*/, int /*flags*/) { return 0; }
    // A scanner has read this code, wherever the cursor is. Return 1 to take it, 0 to have it typed. After UnknownCode,
    // unknownscanned reports it to the user, unless it looks like an amount: that is typed.
    virtual int scanned(const QString & /*code*/) { return 0; }
    virtual int unknownscanned(const QString & /*code*/) { return 0; }

protected:
    // For a window that needs more than a plain widget. The surface is the part on which its controls are placed.
    Window(const WindowDesign &design, QWidget *widget, QWidget *surface);

    bool eventFilter(QObject *object, QEvent *event) override;

private:
    friend class Lifecycle;
    friend class Frame;
    friend Window *opensheet(const QString &classname, SheetChoice choice);
    friend int openwindow(const QString &classname, QObject *parameter);
    friend int openwindow(Window &window, QObject *parameter);
    friend int closewithreturn(Window *window, const QString &text);
    QWidget *shell() const; // including the frame around a sheet
    void show(QWidget *front);

    QString classname_, title_;
    QPointer<QWidget> widget_, surface_;
    QSize sized_; // in pixels, at the last resize event
    int width_ = 0, height_ = 0, backcolor_ = 0;
    WindowType windowtype_ = WindowType::Sheet;
    bool controlmenu_ = true, resizable_ = true, maximized_ = false, takesscans_ = false;
    QPointer<Control> defaultbutton_, cancelbutton_;
    QString returned_;            // by closewithreturn
    QEventLoop *modal_ = nullptr; // openwindow waits in it
    enum { Building, Opening, Open, Closing, Closed } state_ = Building;
    bool closerequested_ = false; // before it was open
    int looplevel_ = 0;           // see Lifecycle::bury
    QPointer<QWidget> leftfor_;   // see Lifecycle::leave
};

// Opens a sheet in the frame. Existing brings one that is open to the front, if there is any; Another always makes a
// new one. Null for an unknown class, or if the sheet closed itself while opening.
Window *opensheet(const QString &classname, SheetChoice choice = Existing);
Window *findwindow(const QString &classname); // the open one of that class, null for none
// Opens a dialog and returns after it has closed, or opens another kind of window and returns at once. The parameter is
// in message.powerobjectparm. Returns 1, or -1 for an unknown class.
int openwindow(const QString &classname, QObject *parameter = nullptr);
int openwindow(Window &window, QObject *parameter = nullptr); // one that is already made; deleted after closing
// For tests: runs for every dialog once it is open, in place of the user.
void setdialoghook(std::function<void(Window &)> hook);
int closewindow(Window *window);
int closewithreturn(Window *window, const QString &text);
