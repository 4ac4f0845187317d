#include "platform/ui/input.h"

#include "platform/ui/application.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/lifecycle.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QInputMethodEvent>
#include <QScopedValueRollback>
#include <QThread>
#include <QWindow>

// The way in for events that are not the window system's, exported for Qt's tests.
Q_GUI_EXPORT void qt_handleKeyEvent(QWindow *window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers,
                                    const QString &text, bool repeated, ushort count);

namespace
{
// In milliseconds, behind a stroke and behind the showing of a message box. Who goes on
// after that has seen the box.
constexpr int pause = 200, pauseatbox = 120;

int looplevel() { return QThread::currentThread()->loopLevel(); }

// Sees every stroke and click before the window that it is for.
//
// Posted calls go before the next stroke. Qt hands typed-ahead keys on without a
// look at them, and the digits behind an Enter would land in the cell left. Such
// keys wait here, and so do those typed while a dialog makes itself ready or behind
// one that has just closed. Whichever window takes keys next gets them. A message box
// gets none of them, nor what follows without a pause.
class Watch : public QObject
{
public:
    using QObject::QObject;

    static const QSet<int> told; // the keys that keydown tells
    QSet<int> held;

    // Once the dialog stands, Qt forgets what is still under way to the window behind it.
    void takeup()
    {
        const QScopedValueRollback taking(takingloop_, looplevel());
        handingon_ = false; // by a shortcut, which has had its key
        holdposted(true);
        QCoreApplication::processEvents();
        holdposted(false);
        wake();
    }

    int boxopens()
    {
        takeup();
        typingon_ = true;
        boxshows();
        return std::exchange(boxloop_, looplevel() + 1);
    }

    void boxcloses(const QPointer<Window> &behind, int outer)
    {
        for (Waiting &each : waiting_)
            each.behind = each.behind.value_or(behind);
        boxloop_ = outer;
        wake();
    }

    void pausetyping() { typingon_ = false; }

    void windowchanged()
    {
        if (isatbox())
            boxshows();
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
    struct Waiting {
        std::shared_ptr<QKeyEvent> key;
        std::optional<QPointer<Window>> behind; // the message box for which it waited, if one came up
    };

    // While a window opens, the focus wanders. Lifecycle::shown tells where it stays.
    static bool stands(const Control *control)
    {
        return !isinvalid(control) && Lifecycle::isopen(*control->parentwindow());
    }

    bool eventFilter(QObject *object, QEvent *event) override
    {
        const bool arrives = event->spontaneous() && object->isWindowType();
        if (arrives && istaking() && isblocked(event->type())) {
            event->ignore();
            return true;
        }
        switch (event->type()) {
        case QEvent::ShortcutOverride:
        case QEvent::KeyPress:
        case QEvent::KeyRelease:
            if (arrives && isspent(object, static_cast<QKeyEvent *>(event))) {
                event->accept();
                return true;
            }
            if (arrives && !handingon_ && waits(static_cast<QWindow *>(object), static_cast<QKeyEvent *>(event))) {
                keep(static_cast<QKeyEvent *>(event));
                return true;
            }
            if (event->type() != QEvent::ShortcutOverride)
                handingon_ = false;
            break;
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            if (arrives && !catchup(object, static_cast<QMouseEvent *>(event)->button()))
                return true;
            break;
        case QEvent::MouseButtonRelease: // of a quick click, close behind its press
            if (arrives && !catchup(object, Qt::NoButton))
                return true;
            break;
        case QEvent::InputMethod:
            if (!composing_ && (!waiting_.isEmpty() || postedwaiting())) {
                catchup();
                if (QObject *focus = QGuiApplication::focusObject(); focus != object)
                    return focus ? QCoreApplication::sendEvent(focus, event) : true;
            }
            composing_ = !static_cast<QInputMethodEvent *>(event)->preeditString().isEmpty();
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

    // A key that is still held down when a dialog opens does not answer it, and none that is
    // held answers a message box. One that has closed a list did so before its press came,
    // which is not for the dialog either.
    bool isspent(const QObject *window, const QKeyEvent *event)
    {
        const bool haslist = QApplication::activePopupWidget();
        if (event->type() == QEvent::ShortcutOverride)
            hadlist_ = haslist;
        if (event->type() == QEvent::KeyPress && !event->isAutoRepeat())
            pressedin_ = window;
        const bool closedlist = event->type() == QEvent::KeyPress && hadlist_ && !haslist;
        const bool repeats = event->isAutoRepeat() && event->type() != QEvent::KeyRelease;
        return closedlist || (repeats && (isatbox() || pressedin_ != window));
    }

    void boxshows() { pause_.setRemainingTime(qMax<qint64>(pause_.remainingTime(), pauseatbox)); }

    bool waits(const QWindow *window, const QKeyEvent *key)
    {
        if (key->type() == QEvent::ShortcutOverride) { // comes before each press
            typingon_ = typingon_ && !pause_.hasExpired();
            pause_.setRemainingTime(pause);
        }
        if (istaking() || !takeskeys(window))
            return true;
        if (!isatbox())
            return !waiting_.isEmpty() || postedwaiting();
        return key->type() == QEvent::KeyRelease ? ispresswaiting(key->key()) : typingon_;
    }

    bool ispresswaiting(int key) const
    {
        const auto last = std::find_if(waiting_.crbegin(), waiting_.crend(),
                                       [key](const Waiting &each) { return each.key->key() == key; });
        return last != waiting_.crend() && last->key->type() == QEvent::KeyPress;
    }

    // Not so in the loop of a dialog that opens meanwhile.
    bool istaking() const { return takingloop_ == looplevel(); }
    bool isatbox() const { return boxloop_ == looplevel(); }

    // By a dialog, which is about to stand before the window.
    static bool isblocked(QEvent::Type type)
    {
        return type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick || type == QEvent::Close;
    }

    void keep(QKeyEvent *event)
    {
        event->accept();
        if (event->type() == QEvent::ShortcutOverride)
            return; // the press follows, and asks again when its turn comes
        waiting_.append({std::shared_ptr<QKeyEvent>(event->clone()), {}});
        wake();
    }

    void wake() { QCoreApplication::postEvent(this, new QEvent(QEvent::User)); }

    bool event(QEvent *event) override
    {
        if (event->type() != QEvent::User)
            return QObject::event(event);
        // New posted calls have events of their own, which come before the next one here.
        if (!istaking() && (postedwaiting() || (handon() && !waiting_.isEmpty())))
            wake();
        return true;
    }

    // False when none is waiting, or the window for it has not got the focus yet.
    bool handon()
    {
        QWindow *window = QGuiApplication::focusWindow();
        waiting_.removeIf([](const Waiting &each) { return each.behind && isinvalid(*each.behind); });
        if (waiting_.isEmpty() || isatbox() || !window || !takeskeys(window))
            return false;
        const std::shared_ptr<QKeyEvent> key = waiting_.takeFirst().key;
        handingon_ = true;
        qt_handleKeyEvent(window, key->type(), key->key(), key->modifiers(), key->text(), key->isAutoRepeat(),
                          key->count());
        handingon_ = false;
        return true;
    }

    static bool takeskeys(const QWindow *window)
    {
        const QWindow *modal = QGuiApplication::modalWindow();
        return window->isVisible() &&
            (!modal || modal == window || modal->isAncestorOf(window, QWindow::IncludeTransients));
    }

    void catchup()
    {
        if (istaking())
            return;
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

    bool composing_ = false, handingon_ = false, hadlist_ = false;
    int takingloop_ = -1, boxloop_ = -1; // the event loops in which keys are taken up, and a box stands
    bool typingon_ = false;              // since before the box came up
    QDeadlineTimer pause_;
    const QObject *pressedin_ = nullptr; // the window in which the last key went down
    QList<Waiting> waiting_;
};

const QSet<int> Watch::told = {9, 13, 16, 17, 27, 32, 37, 38, 39, 40};

Watch *watch = nullptr;
}

void watchinput()
{
    if (watch)
        return;
    watch = new Watch(qApp);
    qApp->installEventFilter(watch);
    QObject::connect(qApp, &QApplication::focusChanged, watch, &Watch::focuschanged);
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, watch, &Watch::windowchanged);
}

void takeuptyped() { watch->takeup(); }

TypingBehind::TypingBehind()
{
    watchinput();
    const QWidget *focus = QApplication::focusWidget();
    behind_ = Lifecycle::windowof(focus ? focus : QApplication::activeWindow());
    outer_ = watch->boxopens();
}

TypingBehind::~TypingBehind() { watch->boxcloses(behind_, outer_); }

void pausetyping()
{
    if (watch)
        watch->pausetyping();
}

bool iskeydown(int code) { return watch && watch->held.contains(code); }
