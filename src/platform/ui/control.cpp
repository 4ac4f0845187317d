/*
 * Ties a control, with its position, size, colours and font as numbers, to the Qt widget that
 * shows it. The constructor enters the control in its owner's list, puts the widget on the owner's
 * surface and watches its mouse. Setters store the value first and then apply it to the widget, if
 * there is one. In the other direction, eventFilter() and timerEvent() turn Qt's events into calls
 * of the control's event methods. The filter waits until constructed_ is set, and like raise() it
 * does nothing more once destructed_ is.
 */
#include "platform/ui/control.h"

#include "platform/ui/application.h"
#include "platform/ui/colour.h"
#include "platform/ui/font.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/picture.h"
#include "platform/value/units.h"

#include <QAbstractScrollArea>
#include <QMouseEvent>
#include <QTimerEvent>
#include <QToolTip>
#include <QWindow>

namespace
{
// OfClass marks a value that the design leaves open; any other number, 0 and negative ones
// included, wins over the class's.
int given(int value, int ofclass) { return value == Design::OfClass ? ofclass : value; }

int mouseflags(const QMouseEvent &event)
{
    const auto bit = [](bool set, int value) { return set ? value : 0; };
    // The bits add up: the left button with Ctrl is 1 + 8 = 9. On a release Qt no longer counts
    // the released button, so its bit is missing there.
    return bit(event.buttons() & Qt::LeftButton, 1) | bit(event.buttons() & Qt::RightButton, 2) |
        bit(event.modifiers() & Qt::ShiftModifier, 4) | bit(event.modifiers() & Qt::ControlModifier, 8) |
        bit(event.buttons() & Qt::MiddleButton, 16);
}

QCursor cursorof(const QString &pointer)
{
    static const QHash<QString, Qt::CursorShape> shapes = {
        {"arrow!", Qt::ArrowCursor},        {"hand!", Qt::PointingHandCursor},  {"hyperlink!", Qt::PointingHandCursor},
        {"hourglass!", Qt::WaitCursor},     {"beam!", Qt::IBeamCursor},         {"cross!", Qt::CrossCursor},
        {"sizewe!", Qt::SplitHCursor},      {"sizens!", Qt::SplitVCursor},      {"size!", Qt::SizeAllCursor},
        {"sizenesw!", Qt::SizeBDiagCursor}, {"sizenwse!", Qt::SizeFDiagCursor},
    };
    if (const auto shape = shapes.find(pointer.toLower()); shape != shapes.end())
        return *shape;
    const QPixmap picture = loadpicture(pointer);
    return picture.isNull() ? QCursor() : QCursor(picture);
}
}

// Fills in only what the design leaves open. The result can be passed on to a base class, whose
// own defaults then no longer apply to a value filled here.
Design Design::orelse(int widthofclass, int heightofclass, int taborderofclass) const
{
    Design design = *this;
    design.width = given(width, widthofclass);
    design.height = given(height, heightofclass);
    design.taborder = given(taborder, taborderofclass);
    return design;
}

ControlOwner::~ControlOwner() { deletecontrols(); }

void ControlOwner::deletecontrols()
{
    // The destructor of each control takes it off these lists, which is what ends the loops. The
    // newest control goes first.
    while (!controls_.isEmpty())
        delete controls_.last();
    while (!closed_.isEmpty())
        delete closed_.last();
}

Control::Control(ControlOwner *owner, const Design &design, QWidget *widget, int width, int height) :
    owner_(owner), widget_(widget), name_(design.name), text_(design.text), tag_(design.tag),
    facename_(design.facename), x_(design.x), y_(design.y), width_(given(design.width, width)),
    height_(given(design.height, height)), taborder_(given(design.taborder, 0)),
    backcolor_(given(design.backcolor, ButtonFace)), textcolor_(given(design.textcolor, WindowText)),
    border_(given(design.border, 0)), textsize_(given(design.textsize, -9)), weight_(given(design.weight, 400)),
    visible_(design.visible), enabled_(design.enabled)
{
    owner->controls_.append(this);
    // Setting a parent hides a widget, so it does not appear before setVisible() below.
    widget->setParent(owner->surface());
    widget->setProperty("control", QVariant::fromValue<QObject *>(this));
    watchmouse(widget);
    if (const auto *scrolls = qobject_cast<QAbstractScrollArea *>(widget))
        watchmouse(scrolls->viewport()); // which gets the mouse events

    // Before it is shown, or Qt chooses a size.
    place();
    widget->setVisible(visible_);
    widget->setEnabled(enabled_);
    if (!design.pointer.isEmpty())
        setpointer(design.pointer);
    // No override of a derived class can run inside this constructor, so these two calls apply
    // only what the base class does.
    Control::fontchanged();
    Control::colourchanged();
}

Control::~Control()
{
    owner_->controls_.removeOne(this);
    owner_->closed_.removeOne(this);
    delete widget_;
}

QString Control::classname() const { return name_.isEmpty() ? QString(metaObject()->className()) : name_; }

Window *Control::parentwindow() const { return owner_->ownerwindow(); }

QObject *Control::getparent() const { return dynamic_cast<QObject *>(owner_); }

// One step up in the nesting; null if the owner is not itself a control, as with a window.
ControlOwner *Control::above(ControlOwner *owner)
{
    const auto *control = dynamic_cast<Control *>(owner);
    return control ? control->owner_ : nullptr;
}

void Control::setpos(int x, int y)
{
    x_ = x;
    y_ = y;
    place();
}

void Control::setsize(int width, int height)
{
    if (width == width_ && height == height_)
        return;
    width_ = width;
    height_ = height;
    place();
    // Raised after place(), so the event finds the widget in its new size. While the control is
    // still being constructed there is no event.
    if (constructed_)
        raise([&] { return resize(0, width_, height_); });
}

// Converts units to pixels and enforces the least size. Extra height is split above and below: 20
// pixels designed with a least height of 26 gives 26, moved up by (26 - 20) / 2 = 3, so the
// control stays centred on its line. Extra width goes to the right. A size of 0 or less stays 0
// and is not raised to the least.
void Control::place()
{
    if (!widget_)
        return;
    const int designed = unittoypix(shownheight());
    const int width = width_ > 0 ? qMax(unittoxpix(width_), leastwidth_) : 0;
    const int height = designed > 0 ? qMax(designed, leastheight_) : 0;
    widget_->setGeometry(unittoxpix(x_), unittoypix(y_) - (height - qMax(0, designed)) / 2, width, height);
}

// In pixels, unlike the sizes that setsize() takes.
void Control::setleast(int width, int height)
{
    leastwidth_ = width;
    leastheight_ = height;
    place();
}

void Control::setvisible(bool visible)
{
    visible_ = visible;
    if (widget_)
        widget_->setVisible(visible);
}

void Control::setenabled(bool enabled)
{
    enabled_ = enabled;
    if (!widget_)
        return;
    const QWidget *window = widget_->window(), *focus = window->focusWidget();
    // Asked before the widget is disabled, because that may take the focus away. isAncestorOf() is
    // false for the widget itself, so this means a child had it.
    const bool hadfocus = focus && widget_->isAncestorOf(focus);
    widget_->setEnabled(enabled);
    if (hadfocus && !window->focusWidget()) // Qt moves it on only from the widget itself, not from a child
        Lifecycle::movefocus(*parentwindow(), true, this);
}

void Control::setbackcolor(int colour)
{
    backcolor_ = colour;
    colourchanged();
}

void Control::settextcolor(int colour)
{
    textcolor_ = colour;
    colourchanged();
}

// ButtonFace is what every widget has by default. Disabled texts stay grey.
void Control::colourchanged()
{
    if (!widget_)
        return;
    // Starts empty each time, so going back to a default colour also removes the one set before;
    // roles not set here are inherited.
    QPalette colours;
    const auto set = [&colours](std::initializer_list<QPalette::ColorRole> roles, const QColor &colour) {
        for (QPalette::ColorRole role : roles)
            for (QPalette::ColorGroup group : {QPalette::Active, QPalette::Inactive})
                colours.setColor(group, role, colour);
    };
    if (textcolor_ != WindowText)
        set({QPalette::WindowText, QPalette::Text, QPalette::ButtonText}, textcolour(textcolor_));
    // Compares the resulting colours, not the numbers, so every number that gives the default
    // surface leaves the palette alone.
    if (const QColor fill = fillcolour(backcolor_); fill.isValid() && fill != fillcolour(ButtonFace))
        set({QPalette::Window, QPalette::Base}, fill);
    widget_->setPalette(colours);
}

void Control::setborder(int border) { border_ = border; }

void Control::settaborder(int order)
{
    taborder_ = order;
    applyfocuspolicy();
}

// A click moves the focus only to a control that takes text or is a stop of Tab. So a click on a toolbar button leaves
// it in the grid.
void Control::applyfocuspolicy()
{
    if (widget_)
        widget_->setFocusPolicy(taborder_ > 0 ? Qt::StrongFocus : isentry() ? Qt::ClickFocus : Qt::NoFocus);
}

void Control::setpointer(const QString &pointer)
{
    pointer_ = pointer;
    if (widget_)
        widget_->setCursor(cursorof(pointer));
}

void Control::setfacename(const QString &name)
{
    facename_ = name;
    fontchanged();
}

void Control::settextsize(int size)
{
    textsize_ = size;
    fontchanged();
}

void Control::setweight(int weight)
{
    weight_ = weight;
    fontchanged();
}

void Control::fontchanged()
{
    if (widget_)
        widget_->setFont(makefont(facename_, textsize_, weight_));
}

int Control::raise(const std::function<int()> &event) { return destructed_ ? 0 : callevent(event); }

int Control::scanned(const QString &code) { return parentwindow()->scanned(code); }

int Control::askkeydown(int key, int flags)
{
    return raise([&] { return keydown(key, flags); });
}

void Control::bringtotop()
{
    if (widget_)
        widget_->raise();
}

// Looks only at the control's own flags: one that is enabled and visible itself still returns 1
// when its parent is hidden.
int Control::setfocus()
{
    if (!widget_ || destructed_ || !visible_ || !enabled_)
        return -1;
    widget_->setFocus(Qt::OtherFocusReason);
    return 1;
}

void Control::settimer(int milliseconds)
{
    // At most one timer runs for a control, and 0 or less just stops it.
    if (timer_)
        killTimer(timer_);
    timer_ = milliseconds > 0 ? startTimer(milliseconds) : 0;
}

void Control::timerEvent(QTimerEvent *event)
{
    if (event->timerId() != timer_)
        return QObject::timerEvent(event);
    // Ticks that arrive while the window is not open are dropped, not made up for later.
    if (Lifecycle::isopen(*parentwindow()))
        raise([&] { return timer(); });
}

// A tooltip may cover what the user wants next, and Qt leaves it there for a moment. So clicks go through it.
void Control::showtip(const QString &text)
{
    QToolTip::showText(QCursor::pos() + QPoint(0, 4), text, widget_);
    // Qt makes the tip a direct child of the widget, and it has a window handle only once shown,
    // so it is looked up after showText().
    for (const QWidget *tip : widget_->findChildren<QWidget *>(QString(), Qt::FindDirectChildrenOnly))
        if (tip->windowType() == Qt::ToolTip)
            tip->windowHandle()->setFlag(Qt::WindowTransparentForInput);
}

void Control::hidetip() { QToolTip::hideText(); }

void Control::watchmouse(QWidget *on)
{
    on->installEventFilter(this);
    // Without tracking, moves would arrive only while a button is held down.
    on->setMouseTracking(true);
}

void Control::mouseevent(QWidget *on, QMouseEvent *event)
{
    // The viewport of a scroll area has its own origin, so its positions are mapped to the whole
    // widget before they become units.
    const QPoint place = on == widget_ ? event->position().toPoint() : on->mapTo(widget_, event->position().toPoint());
    const int flags = mouseflags(*event), x = xpixtounit(place.x()), y = ypixtounit(place.y());
    callevent([&] {
        if (event->type() == QEvent::MouseMove)
            return mousemove(flags, x, y);
        if (event->type() == QEvent::MouseButtonRelease)
            return event->button() == Qt::LeftButton ? mouseup(flags, x, y) : 0;
        // Comes before the double-click test, so the second of two quick right presses is a plain
        // rbuttondown again.
        if (event->button() == Qt::RightButton)
            return rbuttondown(flags, x, y);
        if (event->button() != Qt::LeftButton)
            return 0;
        return event->type() == QEvent::MouseButtonDblClick ? secondpress(flags, x, y) : mousedown(flags, x, y);
    });
}

bool Control::eventFilter(QObject *object, QEvent *event)
{
    // An event during construction would reach a derived class that is not finished yet.
    if (!constructed_ || destructed_ || !widget_)
        return false;
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick: // the second press of a quick pair
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove:
        mouseevent(static_cast<QWidget *>(object), static_cast<QMouseEvent *>(event));
        break;
    case QEvent::Enter:
        // The viewport is watched too; without this test, crossing it would raise the event a
        // second time.
        if (object == widget_)
            raise([&] { return mouseenter(); });
        break;
    case QEvent::Leave:
        if (object == widget_)
            raise([&] { return mouseleave(); });
        break;
    default:
        return false;
    }
    // False lets the widget handle the event as well, after the control's own method. destructed_
    // is read after that method has run, so a control that closes itself there must stay in memory
    // until the filter has returned.
    return destructed_; // closed by its own event: nothing is left to press
}
