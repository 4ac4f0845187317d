#pragma once

#include "platform/system/keycodes.h"

#include <QList>
#include <QObject>
#include <QPointer>
#include <QString>
#include <QWidget>

#include <functional>

class Control;
class Window;

// Every property that a control is given when it is placed. One struct serves all controls; each takes the fields that
// concern it. Written by name, in this order:
//
//     u_cb cb_ok{this, {.x = 887, .y = 412, .width = 274, .taborder = 20, .text = "确定"}};
struct Design {
    static constexpr int OfClass = -32768; // the default of the control's class

    QString name = {}; // grids only; others need none
    int x = 0, y = 0;  // layout units, like all sizes
    int width = OfClass, height = OfClass;
    int taborder = OfClass; // 0 = Tab does not stop here
    QString text = {};
    QString picturename = {};
    bool visible = true, enabled = true;
    int backcolor = OfClass, textcolor = OfClass;
    int border = OfClass;
    int alignment = OfClass; // 0 left, 1 right, 2 centre
    QString facename = {};
    int textsize = OfClass, weight = OfClass;
    QString tag = {};
    QString pointer = {};                   // picture or name of the mouse pointer
    bool checked = false, lefttext = false; // check boxes and radio buttons
    bool password = false, autohscroll = true, readonly = false;
    int limit = 0;     // characters, 0 = any number
    QString mask = {}; // of an EditMask
    bool spin = false;
    QList<QString> items = {};                      // of a list
    int beginx = 0, beginy = 0, endx = 0, endy = 0; // of a line
    int linecolor = 0, linethickness = 0, fillcolor = OfClass;
    bool checkboxes = false, hasbuttons = true;  // of a tree
    bool hscrollbar = false, vscrollbar = false; // of a grid or a text
    QString url = {};

    // A copy with the class's values for what this one leaves open.
    Design orelse(int widthofclass, int heightofclass, int taborderofclass = OfClass) const;
};

// Whatever controls are placed on: a window, a user object or a page of a tab.
class ControlOwner
{
public:
    const QList<Control *> &controls() const { return controls_; } // in the order in which they were placed
    virtual QWidget *surface() const = 0;                          // the Qt widget that holds them
    virtual Window *ownerwindow() const = 0;                       // the window itself, or the one around it

protected:
    ControlOwner() = default;
    virtual ~ControlOwner();
    void deletecontrols(); // those that were opened at run time; the others are members

private:
    friend class Control;
    friend class Lifecycle;
    QList<Control *> controls_;
    QList<Control *> closed_; // have had their destructor event and wait to be deleted
};

// Anything placed on a window. It owns a Qt widget instead of being one, so that its operations and events can have the
// names that windows use.
//
// A control is a member of its window or user object. Its C++ constructor only sets properties; `constructor` follows
// once the whole window exists. Sizes and places are in layout units, colours are numbers (see colour.h).
class Control : public QObject
{
    Q_OBJECT
public:
    ~Control() override;

    QWidget *widget() const { return widget_; }
    virtual QString classname() const; // the name given in its design, otherwise its class's
    Window *parentwindow() const;
    QObject *getparent() const; // user object, page or window
    ControlOwner *placedon() const { return owner_; }

    // The innermost window or user object around it that is a T; there has to be one.
    template <class T> T &owner() const
    {
        for (ControlOwner *o = owner_; o; o = above(o))
            if (T *found = dynamic_cast<T *>(o))
                return *found;
        Q_UNREACHABLE();
    }

    int x() const { return x_; }
    int y() const { return y_; }
    int width() const { return width_; }
    int height() const { return height_; }
    void setx(int x) { setpos(x, y_); }
    void sety(int y) { setpos(x_, y); }
    void setwidth(int width) { setsize(width, height_); }
    void setheight(int height) { setsize(width_, height); }
    void setpos(int x, int y);
    void setsize(int width, int height); // a negative size shows as 0

    bool visible() const { return visible_; }
    void setvisible(bool visible);
    bool enabled() const { return enabled_; }
    virtual void setenabled(bool enabled);
    int backcolor() const { return backcolor_; }
    virtual void setbackcolor(int colour);
    int textcolor() const { return textcolor_; }
    virtual void settextcolor(int colour);
    virtual QString text() const { return text_; }
    virtual void settext(const QString &text) { text_ = text; }
    QString tag() const { return tag_; }
    void settag(const QString &tag) { tag_ = tag; }
    int taborder() const { return taborder_; }
    void settaborder(int order);
    QString pointer() const { return pointer_; }
    void setpointer(const QString &pointer);
    int border() const { return border_; }
    virtual void setborder(int border);
    QString facename() const { return facename_; }
    void setfacename(const QString &name);
    int textsize() const { return textsize_; } // points when negative
    void settextsize(int size);
    int weight() const { return weight_; }
    void setweight(int weight);

    void bringtotop();
    virtual int setfocus();
    void settimer(int milliseconds); // raises timer again and again; 0 stops it
    void showtip(const QString &text);
    void hidetip();

    virtual int constructor() { return 0; }
    virtual int destructor() { return 0; }
    virtual int getfocus() { return 0; }
    virtual int losefocus() { return 0; }
    virtual int resize(int /*sizetype*/, int /*width*/, int /*height*/) { return 0; }
    virtual int other(int /*wparam*/, int /*lparam*/) { return 0; } // message.number says which
    virtual int keydown(int /*key*/, int /*flags*/) { return 0; }   // 1 swallows the key
    virtual int scanned(const QString &code); // while it has the focus; asks its window by default
    virtual int mousemove(int /*flags*/, int /*x*/, int /*y*/) { return 0; }
    virtual int mousedown(int /*flags*/, int /*x*/, int /*y*/) { return 0; }
    virtual int secondpress(int flags, int x, int y) { return mousedown(flags, x, y); } // of a double click
    virtual int mouseup(int /*flags*/, int /*x*/, int /*y*/) { return 0; }
    virtual int mouseenter() { return 0; }
    virtual int mouseleave() { return 0; }
    virtual int rbuttondown(int /*flags*/, int /*x*/, int /*y*/) { return 0; }
    virtual int timer() { return 0; }

    // How the layer raises the events of a control: none comes after its destructor.
    int raise(const std::function<int()> &event);
    // The same for keydown; a control with an open list keeps keys for itself.
    virtual int askkeydown(int key, int flags);

protected:
    // Derived classes pass the widget that shows the control, and its default size.
    Control(ControlOwner *owner, const Design &design, QWidget *widget, int width, int height);

    virtual void fontchanged();   // face, size or weight; sets the widget's font
    virtual void colourchanged(); // sets the widget's colours
    // The least size of the widget, in pixels. A control designed with less height keeps its centre, one with less
    // width its left edge; width or height 0 still shows nothing.
    void setleast(int width, int height);
    virtual int shownheight() const { return height_; } // less than height() for a drop-down list
    // Whether a click gives it the focus even without a tab order, as in controls to type in.
    virtual bool isentry() const { return false; }
    void watchmouse(QWidget *on); // raises the control's mouse events for this part of its widget, too

private:
    friend class Lifecycle; // raises constructor and destructor, moves the focus
    static ControlOwner *above(ControlOwner *owner);
    void place();
    void applyfocuspolicy();
    void mouseevent(QWidget *on, QMouseEvent *event);
    bool eventFilter(QObject *object, QEvent *event) override; // turns Qt's events into those above
    void timerEvent(QTimerEvent *event) override;

    ControlOwner *owner_ = nullptr;
    QPointer<QWidget> widget_;
    QString name_, text_, tag_, pointer_, facename_;
    int x_ = 0, y_ = 0, width_ = 0, height_ = 0, taborder_ = 0;
    int backcolor_ = 0, textcolor_ = 0, border_ = 0, textsize_ = -9, weight_ = 400;
    int leastwidth_ = 0, leastheight_ = 0;
    int timer_ = 0;
    bool visible_ = true, enabled_ = true;
    bool constructed_ = false, destructed_ = false;
};
