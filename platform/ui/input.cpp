#include "platform/ui/input.h"

#include "platform/ui/application.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/lifecycle.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QWindow>

#include <qpa/qwindowsysteminterface_p.h>
#include <xcb/xcb.h>

namespace
{
// An input method puts its candidates below the cursor. Qt tells it when the widget with
// the focus moves, but not when what holds that widget does.
void tellplace(const QObject *moved)
{
    const QWidget *focus = QApplication::focusWidget();
    if (!focus || !moved->isWidgetType() || !static_cast<const QWidget *>(moved)->isAncestorOf(focus))
        return;
    const QPoint place = focus->mapTo(focus->window(), QPoint());
    QGuiApplication::inputMethod()->setInputItemTransform(QTransform::fromTranslate(place.x(), place.y()));
}

using SystemEvent = QWindowSystemInterfacePrivate::WindowSystemEvent;
using SystemKey = QWindowSystemInterfacePrivate::KeyEvent;

// Sees every stroke and click before the window that it is for.
//
// Posted calls go before the next stroke. Qt hands typed-ahead keys on without a
// look at them, and the digits behind an Enter would land in the cell left. Such
// keys wait here.
//
// A box or dialog stands from the moment when it has the keyboard. A key that was
// pressed before waits until it has closed, and goes on in the window behind; a later
// one belongs to it. Qt drops a key for a window behind a dialog before any event
// filter sees it, so keys are taken where they come from the window system.
class Watch : public QObject, public QWindowSystemEventHandler
{
public:
    using QObject::QObject;

    static const QSet<int> told; // the keys that keydown tells
    QSet<int> held;

    void windowchanged(const QWindow *window)
    {
        if (window == opening_.dialog)
            opening_ = {};
        if (!waiting_.isEmpty())
            wake();
    }

    void focuschanged(QWidget *from, QWidget *to)
    {
        composing_ = false;
        const QPointer<Control> left = Lifecycle::controlof(from), entered = Lifecycle::controlof(to);
        if (left == entered)
            return;
        if (stands(left))
            callevent([&] { return left->losefocus(); });
        if (stands(entered))
            callevent([&] { return entered->getfocus(); });
    }

private:
    struct Behind {
        QPointer<QWindow> dialog;
        std::optional<QPointer<Window>> window; // that had the keyboard; its keys end with it
    };
    struct Waiting {
        std::shared_ptr<SystemKey> key;
        Behind behind;

        bool isfree() const { return !behind.dialog || !behind.dialog->isVisible(); }
    };

    // While a window opens, the focus wanders. Lifecycle::shown tells where it stays.
    static bool stands(const Control *control)
    {
        return !isinvalid(control) && Lifecycle::isopen(*control->parentwindow());
    }

    bool eventFilter(QObject *object, QEvent *event) override
    {
        const bool arrives = event->spontaneous() && object->isWindowType();
        switch (event->type()) {
        case QEvent::Show:
            if (auto *window = qobject_cast<QWindow *>(object); window && window->isModal())
                dialogshows(window);
            break;
        case QEvent::ShortcutOverride:
            if (arrives)
                hadlist_ = QApplication::activePopupWidget();
            break;
        case QEvent::KeyPress: // one that has closed a list did so before its press came, and is spent
            if (arrives && std::exchange(hadlist_, false) && !QApplication::activePopupWidget())
                return true;
            break;
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            if (arrives && !catchup(object, static_cast<QMouseEvent *>(event)->button()))
                return true;
            if (arrives && strays(*static_cast<QMouseEvent *>(event)))
                return true;
            break;
        case QEvent::MouseButtonRelease: // of a quick click, close behind its press
            if (arrives && !catchup(object, Qt::NoButton))
                return true;
            break;
        case QEvent::InputMethod:
            if (!composing_ && isbusy()) {
                catchup();
                if (QObject *focus = QGuiApplication::focusObject(); focus != object)
                    return focus ? QCoreApplication::sendEvent(focus, event) : true;
            }
            composing_ = !static_cast<QInputMethodEvent *>(event)->preeditString().isEmpty();
            break;
        case QEvent::Move:
            tellplace(object);
            break;
        case QEvent::ApplicationStateChange:
            held.clear(); // releases may go to other programs from now on
            break;
        default:
            break;
        }
        note(event);
        return event->type() == QEvent::KeyPress && object->isWidgetType() &&
            keydown(static_cast<QWidget *>(object), static_cast<QKeyEvent *>(event));
    }

    bool sendEvent(SystemEvent *event) override
    {
        auto *key = event->type == QWindowSystemInterfacePrivate::Key ? static_cast<SystemKey *>(event) : nullptr;
        const bool isstroke = key && (key->keyType == QEvent::KeyPress || key->keyType == QEvent::KeyRelease);
        if (isstroke && (isspent(*key) || keep(*key)))
            return true;
        return QWindowSystemEventHandler::sendEvent(event);
    }

    // A key that is still held down when a dialog opens or closes does nothing more.
    bool isspent(const SystemKey &key)
    {
        if (key.keyType == QEvent::KeyPress && !key.repeat)
            pressedin_ = key.window;
        return key.repeat && (pressedin_ != key.window || !takeskeys(key.window));
    }

    // False when its turn is now.
    bool keep(const SystemKey &key)
    {
        const auto last = std::find_if(waiting_.crbegin(), waiting_.crend(),
                                       [&key](const Waiting &each) { return each.key->key == key.key; });
        Behind behind;
        if (key.keyType == QEvent::KeyRelease && last != waiting_.crend() && last->key->keyType == QEvent::KeyPress)
            behind = last->behind; // goes with its press
        else if (!takeskeys(key.window))
            behind = opening_;
        else if (!isbusy())
            return false;
        waiting_.append({std::make_shared<SystemKey>(key), behind});
        wake();
        return true;
    }

    bool isbusy() const { return postedwaiting() || std::ranges::any_of(waiting_, &Waiting::isfree); }

    void dialogshows(QWindow *dialog)
    {
        opening_ = {dialog, {}};
        if (Window *window = Lifecycle::windowof(QApplication::focusWidget()); !isinvalid(window))
            opening_.window = window;
        for (Waiting &each : waiting_)
            if (each.isfree())
                each.behind = {dialog, each.behind.window ? each.behind.window : opening_.window};
    }

    void wake() { QCoreApplication::postEvent(this, new QEvent(QEvent::User)); }

    bool event(QEvent *event) override
    {
        if (event->type() != QEvent::User)
            return QObject::event(event);
        // New posted calls have events of their own, which come before the next one here.
        if (postedwaiting())
            wake();
        else
            handon();
        return true;
    }

    // False when none is waiting, or the window for it has not got the focus yet.
    bool handon()
    {
        QWindow *window = QGuiApplication::focusWindow();
        waiting_.removeIf([](const Waiting &each) { return each.behind.window && isinvalid(*each.behind.window); });
        const auto next = std::ranges::find_if(waiting_, &Waiting::isfree);
        if (next == waiting_.end() || !takeskeys(window))
            return false;
        const std::shared_ptr<SystemKey> key = next->key;
        waiting_.erase(next);
        key->window = window;
        if (!waiting_.isEmpty())
            wake(); // also inside an event loop that this key begins
        QWindowSystemEventHandler::sendEvent(key.get());
        return true;
    }

    // Qt's lists belong to no window, and hold the keyboard while they are open.
    static bool takeskeys(const QWindow *window)
    {
        const QWindow *modal = QGuiApplication::modalWindow();
        return window && window->isVisible() &&
            (!modal || modal == window || window->type() == Qt::Popup ||
             modal->isAncestorOf(window, QWindow::IncludeTransients));
    }

    void catchup()
    {
        do
            runposted();
        while (handon());
    }

    // False when a press is no longer for the window: it is gone, or a dialog has
    // come and gone meanwhile, and the button is up again.
    bool catchup(QObject *window, Qt::MouseButton pressed)
    {
        const QPointer<QObject> receiver = window;
        catchup();
        return receiver && (!pressed || QGuiApplication::mouseButtons() & pressed);
    }

    // The second click of a double click is not meant for a window that the first has opened or
    // uncovered. Qt tells of it twice: as a press, which reaches no widget, and as a double click.
    bool strays(const QMouseEvent &event)
    {
        if (event.type() == QEvent::MouseButtonDblClick)
            return clickedin_[0] != clickedin_[1];
        clickedin_ = {clickedin_[1], Lifecycle::windowof(QApplication::widgetAt(event.globalPosition().toPoint()))};
        return false;
    }

    void note(const QEvent *event)
    {
        const bool press = event->type() == QEvent::KeyPress;
        if (press || event->type() == QEvent::KeyRelease) {
            const auto *key = static_cast<const QKeyEvent *>(event);
            hold(16, key->modifiers() & Qt::ShiftModifier);
            hold(17, key->modifiers() & Qt::ControlModifier);
            if (!key->isAutoRepeat())
                hold(keycode(key->key()), press);
        } else if (event->type() >= QEvent::MouseButtonPress && event->type() <= QEvent::MouseMove) {
            hold(1, static_cast<const QMouseEvent *>(event)->buttons() & Qt::LeftButton);
        }
    }

    void hold(int code, bool on)
    {
        if (on)
            held.insert(code);
        else
            held.remove(code);
    }

    // True when an event has swallowed the key. Qt offers an unused key to the
    // widgets around as well; the events have had it then.
    bool keydown(QWidget *widget, const QKeyEvent *event)
    {
        const int code = keycode(event->key());
        QWidget *focus = QApplication::focusWidget();
        if (composing_ || !told.contains(code) || (focus ? widget != focus : !widget->isWindow()))
            return false;
        const int flags =
            (event->modifiers() & Qt::ShiftModifier ? 1 : 0) | (event->modifiers() & Qt::ControlModifier ? 2 : 0);
        const QPointer<QWidget> receiver = widget;
        const QPointer<Control> control = Lifecycle::controlof(widget);
        const QPointer<Window> window = Lifecycle::windowof(widget);
        if (!isinvalid(control) && control->askkeydown(code, flags) == 1)
            return true;
        if (!isinvalid(window) && callevent([&] { return window->keydown(code, flags); }) == 1)
            return true;
        return !receiver || (window && isinvalid(window));
    }

    bool composing_ = false, hadlist_ = false;
    Behind opening_;                            // a box or dialog that has not got the keyboard yet
    QPointer<QWindow> pressedin_;               // where the last key went down
    std::array<QPointer<Window>, 2> clickedin_; // by the last two presses
    QList<Waiting> waiting_;
};

const QSet<int> Watch::told = {TabKey,   EnterKey, ShiftKey, CtrlKey,  EscapeKey,
                               SpaceKey, LeftKey,  UpKey,    RightKey, DownKey};

// Two ways in which X11 loses a key that is pressed while a box or dialog closes.
//
// The keyboard belongs to nobody until the desktop has noticed, so it is handed back
// before. And Qt drops a key that is on its way to a window that it no longer knows;
// addressed to a hidden one, it waits for the window that takes keys next.
class Closing : public QObject, public QAbstractNativeEventFilter
{
public:
    Closing(QObject *parent, xcb_connection_t *connection) : QObject(parent), connection_(connection) { }

    void watch(QWindow *window)
    {
        if (window && window->isModal())
            connect(window, &QWindow::visibleChanged, this, &Closing::handback, Qt::UniqueConnection);
    }

private:
    void handback(bool visible)
    {
        const QWindow *dialog = QGuiApplication::focusWindow();
        QWindow *behind = !visible && dialog == sender() ? dialog->transientParent() : nullptr;
        if (behind && behind->isExposed())
            xcb_set_input_focus(connection_, XCB_INPUT_FOCUS_POINTER_ROOT, xcb_window_t(behind->winId()),
                                XCB_CURRENT_TIME);
    }

    bool nativeEventFilter(const QByteArray &, void *message, qintptr *) override
    {
        auto *key = static_cast<xcb_key_press_event_t *>(message);
        const int kind = key->response_type & 0x7f;
        const auto isitsown = [key](const QWindow *window) {
            return window->handle() && window->winId() == key->event;
        };
        if ((kind == XCB_KEY_PRESS || kind == XCB_KEY_RELEASE) &&
            std::ranges::none_of(QGuiApplication::allWindows(), isitsown))
            key->event = hidden();
        return false;
    }

    xcb_window_t hidden()
    {
        if (!hidden_) {
            hidden_ = new QWindow;
            connect(qApp, &QCoreApplication::aboutToQuit, hidden_, &QObject::deleteLater);
        }
        return xcb_window_t(hidden_->winId());
    }

    xcb_connection_t *connection_;
    QPointer<QWindow> hidden_;
};

Watch *watch = nullptr;
}

void watchinput()
{
    if (watch)
        return;
    watch = new Watch(qApp);
    qApp->installEventFilter(watch);
    QWindowSystemInterfacePrivate::installWindowSystemEventHandler(watch);
    QObject::connect(qApp, &QApplication::focusChanged, watch, &Watch::focuschanged);
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, watch, &Watch::windowchanged);
    if (const auto *x11 = qApp->nativeInterface<QNativeInterface::QX11Application>(); x11 && x11->connection()) {
        auto *closing = new Closing(qApp, x11->connection());
        qApp->installNativeEventFilter(closing);
        QObject::connect(qApp, &QGuiApplication::focusWindowChanged, closing, &Closing::watch);
    }
}

bool iskeydown(int code) { return watch && watch->held.contains(code); }
