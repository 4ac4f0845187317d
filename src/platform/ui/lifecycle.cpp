/*
 * Takes windows and their controls from construction to deletion and raises their events on the
 * way. A window stands in `living` from born to died, while its state and `closerequested_` decide
 * what opening and closing may still do. Closing ends and hides an object and puts it in `buried`;
 * settle deletes it later, once no event loop deeper than the window's own is running. Events may
 * open and close controls, so the loops that raise them on controls run over copies or search
 * again. The rest keeps notices in front of the right window and decides which window gets the
 * keyboard.
 */
#include "platform/ui/lifecycle.h"

#include "platform/ui/application.h"
#include "platform/ui/desktop.h"
#include "platform/ui/input.h"
#include "platform/value/units.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QEventLoop>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QThread>
#include <QWindow>

namespace
{
QList<Window *> living;

struct Buried {
    // Turns null if something else deletes the object first; settle then only drops the entry.
    QPointer<QObject> object;
    int looplevel;
};
QList<Buried> buried;

int looplevel() { return QThread::currentThread()->loopLevel(); }

// The widget of an open notice; null for any other window.
QWidget *noticeof(const Window &window)
{
    const bool stands = window.windowtype() == WindowType::Popup && Lifecycle::isopen(window) && !isinvalid(&window);
    return stands ? window.widget() : nullptr;
}

// Puts the widget in front of a different window, without moving it.
void standbefore(QWidget *front, QWidget &widget)
{
    // Qt hides a widget and resets its position when it gets a new parent, so both are read before
    // and restored after.
    const QPoint place = widget.pos();
    const bool visible = widget.isVisible();
    widget.setParent(front, widget.windowFlags());
    widget.move(place);
    widget.setVisible(visible);
}
}

const QList<Window *> &Lifecycle::windows() { return living; }

QWidget *Lifecycle::front()
{
    // When a box has closed, Qt knows no active window until the desktop has answered, and another box may follow.
    static QPointer<QWidget> last;
    if (QWidget *modal = QApplication::activeModalWidget())
        return modal;
    if (QWidget *active = QApplication::activeWindow(); active && active->isVisible()) // not one that has just closed
        last = active;
    if (last && last->isVisible())
        return last;
    // With nothing active or remembered, the newest visible window counts. For one inside an MDI
    // area, window() gives the top window around it.
    for (auto window = living.crbegin(); window != living.crend(); ++window)
        if ((*window)->widget_ && (*window)->widget_->isVisible())
            return (*window)->widget_->window();
    return nullptr;
}

void Lifecycle::born(Window &window)
{
    if (living.isEmpty()) {
        watchinput();
        // The list can become empty and fill again, but the static makes the connection only once.
        // From then on settle runs whenever the event dispatcher wakes up.
        static const auto connected = QObject::connect(QAbstractEventDispatcher::instance(),
                                                       &QAbstractEventDispatcher::awake, qApp, &Lifecycle::settle);
        Q_UNUSED(connected)
    }
    living.append(&window);
    window.looplevel_ = looplevel();
}

void Lifecycle::died(Window &window) { living.removeOne(&window); }

// The events may open and close controls. If one asks the window to close, no further control is constructed.
void Lifecycle::constructall(const ControlOwner &owner)
{
    const auto isnew = [&owner](const Control *control) {
        return !control->constructed_ && !owner.ownerwindow()->closerequested_;
    };
    // An event may change the list and make an iterator invalid, so the search starts again from
    // the beginning after each control.
    for (auto next = owner.controls_.begin(); next != owner.controls_.end();
         next = std::find_if(owner.controls_.begin(), owner.controls_.end(), isnew))
        construct(**next);
}

void Lifecycle::construct(Control &control)
{
    if (control.constructed_)
        return;
    // Set before any event is raised, so that a search started from within an event does not
    // construct the control twice.
    control.constructed_ = true;
    if (const auto *container = dynamic_cast<ControlOwner *>(&control))
        constructall(*container);
    control.place();
    control.applyfocuspolicy();
    callevent([&] { return control.constructor(); });
}

void Lifecycle::destruct(Control &control)
{
    if (control.destructed_)
        return;
    if (const auto *container = dynamic_cast<ControlOwner *>(&control))
        for (Control *inner : QList(container->controls_))
            destruct(*inner);
    // A control that was never constructed, because the window was asked to close first, gets no
    // destructor event.
    if (control.constructed_)
        callevent([&] { return control.destructor(); });
    control.destructed_ = true;
}

void Lifecycle::closecontrol(Control &control)
{
    destruct(control);
    control.owner_->controls_.removeOne(&control);
    // The control may be closing itself from its own event, so it is only taken out of use here
    // and deleted through bury.
    control.owner_->closed_.append(&control);
    if (control.widget_)
        control.widget_->hide();
    bury(&control, *control.parentwindow());
}

bool Lifecycle::open(Window &window)
{
    window.state_ = Window::Opening;
    constructall(window);
    if (!window.closerequested_)
        callevent([&] { return window.open(); });
    if (!window.closerequested_)
        callevent([&] { return window.opened(); });
    if (!window.closerequested_)
        return true;
    // While the window is opening, end only notes the request. Now that the flag is set and the
    // events are over, close goes through, without raising closequestion.
    close(window);
    return false;
}

void Lifecycle::shown(Window &window)
{
    // Has to come first: sized does nothing until the window is open.
    window.state_ = Window::Open;
    if (Control *focused = controlof(QApplication::focusWidget()); focused && focused->parentwindow() == &window)
        callevent([&] { return focused->getfocus(); });
    sized(window);
    wakeposted();
}

void Lifecycle::showframe()
{
    holdframe = false;
    for (Window *window : std::as_const(living))
        if (window->windowtype_ == WindowType::Main && isopen(*window) && !ending)
            window->show(nullptr);
}

void Lifecycle::sized(Window &window)
{
    const QSize size = window.surface_->size();
    if (window.state_ != Window::Open || size == window.sized_)
        return;
    window.sized_ = size;
    // Keeps the exact design size as long as it matches the size in pixels.
    if (size.width() != unittoxpix(window.width_))
        window.width_ = xpixtounit(size.width());
    if (size.height() != unittoypix(window.height_))
        window.height_ = ypixtounit(size.height());
    callevent([&] { return window.resize(window.shell()->isMaximized() ? 2 : 0, window.width_, window.height_); });
    for (Control *control : QList(window.controls_))
        if (!control->destructed_) {
            message.number = 2001;
            callevent([&] { return control->other(window.width_, window.height_); });
        }
}

bool Lifecycle::close(Window &window)
{
    if (!mayclose(window))
        return false;
    if (holdframe && window.modal_)
        awaituser(); // the login: the frame comes after it, and takes the keyboard
    end(window);
    return true;
}

bool Lifecycle::mayclose(Window &window)
{
    if (window.state_ != Window::Open)
        return true;
    // While the question runs, a nested close asks nothing again and end returns at once, and
    // sized ignores changes. The call to sized below catches up on those. An answer of 1 keeps the
    // window open.
    window.state_ = Window::Closing;
    const int answer = callevent([&] { return window.closequestion(); });
    window.state_ = Window::Open;
    sized(window);
    return answer != 1;
}

void Lifecycle::end(Window &window)
{
    if (window.state_ == Window::Closing || window.state_ == Window::Closed)
        return;
    if (window.state_ != Window::Open && !window.closerequested_) { // still inside open, which has to end first
        window.closerequested_ = true;
        return;
    }
    window.state_ = Window::Closing;
    callevent([&] { return window.close(); });
    for (Control *control : QList(window.controls_))
        destruct(*control);
    window.state_ = Window::Closed;
    conceal(window);
    if (window.modal_)
        window.modal_->quit();
    bury(&window, window);
    if (window.windowtype_ == WindowType::Main)
        quit(true);
}

void Lifecycle::conceal(Window &window)
{
    if (auto *frame = qobject_cast<QMdiSubWindow *>(window.shell())) {
        QMdiArea *area = frame->mdiArea();
        frame->hide();
        if (area)
            area->removeSubWindow(frame);
        return;
    }
    window.widget_->hide();
    outlive(*window.widget_);
}

void Lifecycle::outlive(const QWidget &closed)
{
    QWidget *behind = closed.parentWidget();
    while (behind && !behind->isVisible()) // closed meanwhile
        behind = behind->parentWidget();
    // Qt deletes a window along with its parent, so the notices move to the nearest ancestor still
    // visible, or to no parent at all.
    for (const Window *window : std::as_const(living))
        if (QWidget *widget = window->widget_; widget && widget->isWindow() && widget->parentWidget() == &closed)
            standbefore(behind, *widget);
}

void Lifecycle::bringnotices(const Window &dialog)
{
    // `living` is in the order of construction, so whatever follows the dialog was made after it.
    for (qsizetype next = living.indexOf(&dialog) + 1; next < living.size(); next++)
        if (QWidget *notice = noticeof(*living[next]))
            standbefore(dialog.widget_, *notice);
    comeback(dialog.widget_);
}

bool Lifecycle::isaway() { return front() && istypedelsewhere() && !iscalled() && !qApp->isSavingSession(); }

void Lifecycle::awaituser()
{
    // Input that arrives meanwhile is kept by Qt and delivered later. Each wakeup checks again
    // whether the user is back or `away` has been cleared.
    for (away = isaway(); away && isaway();
         QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents | QEventLoop::WaitForMoreEvents))
        QApplication::alert(front()); // has no effect until Qt has noticed that the user is away
    away = false;
}

QWidget *Lifecycle::leave()
{
    QWidget *behind = front();
    for (Window *window : std::as_const(living))
        if (const QWidget *notice = noticeof(*window); notice && notice->parentWidget() == behind &&
            notice->isVisible() && notice->windowHandle()->isExposed()) // otherwise the user cannot have seen it yet
            window->leftfor_ = behind;
    return behind;
}

void Lifecycle::comeback(QWidget *front)
{
    if (!front || !front->isVisible() || istypedelsewhere())
        return;
    // For example, notice B stands before A, and A before the given window. The loop steps to A
    // and then to B, which is activated. Had the user left A for that window, A would be skipped,
    // and B with it.
    for (const Window *window : std::as_const(living)) // oldest first: each may have the next in front of it
        if (QWidget *notice = noticeof(*window); notice && notice->parentWidget() == front && window->leftfor_ != front)
            front = notice;
    front->activateWindow();
}

void Lifecycle::askclose(Window &window)
{
    Control *button = window.cancelbutton_;
    // A cancel button that is hidden or disabled cannot be pressed, so the window is then closed
    // directly.
    if (button && button->visible() && button->enabled())
        press(*button);
    else
        close(window);
}

void Lifecycle::bury(QObject *object, const Window &window)
{
    buried.append({object, window.looplevel_});
    settle();
}

void Lifecycle::settle()
{
    const int level = looplevel();
    // A window made in loop 3 may outlive that loop. Back in loop 2 its level drops to 2; if it
    // stayed 3, closing it from a later loop 3 would delete it while an event of its own might
    // still run in loop 2.
    for (Window *window : std::as_const(living))
        window->looplevel_ = qMin(window->looplevel_, level);
    buried.removeIf([&](const Buried &grave) {
        // A window made in loop 1 and closed from loop 2 stays, as 2 > 1, and goes when loop 1
        // runs again. At the same level deleteLater still lets the running event finish.
        if (level > grave.looplevel)
            return false;
        if (grave.object)
            grave.object->deleteLater();
        return true;
    });
}

void Lifecycle::deleteall()
{
    // Newest first. The loop ends only because deleting a window takes it off the list.
    while (!living.isEmpty())
        delete living.last();
    buried.clear();
    ending = false;
}

bool Lifecycle::isclosed(const QObject *object)
{
    if (const auto *control = qobject_cast<const Control *>(object))
        return control->destructed_;
    const auto *window = qobject_cast<const Window *>(object);
    return window && window->state_ == Window::Closed;
}

// Depends on the order in which the states are declared.
bool Lifecycle::isopen(const Window &window) { return window.state_ >= Window::Open; }

Control *Lifecycle::controlof(const QObject *widget)
{
    // The nearest ancestor with the property wins, which makes it the innermost control. Null
    // gives null.
    for (; widget; widget = widget->parent())
        if (QObject *control = widget->property("control").value<QObject *>())
            return static_cast<Control *>(control);
    return nullptr;
}

Window *Lifecycle::windowof(const QObject *object)
{
    // An object may be a window, belong to a control or be a widget that carries the property, so
    // each parent is tried in all three ways.
    for (; object; object = object->parent()) {
        if (const auto *window = qobject_cast<const Window *>(object))
            return const_cast<Window *>(window);
        if (const auto *control = qobject_cast<const Control *>(object))
            return control->parentwindow();
        if (QObject *window = object->property("window").value<QObject *>())
            return static_cast<Window *>(window);
    }
    return nullptr;
}
