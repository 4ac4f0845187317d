// This file and inputmethod.cpp use private interfaces of Qt, because only there can a key be caught that Qt would
// drop. They were tested with Qt 6.4.2, 6.8.2 and 6.11.2. With another version run the tests of platform
// (ui/keyboard.cpp, ui/inputmethod.cpp) and of app, and then try a new sale yourself, with keys 4 to 250 ms apart:
// - a number that a box refuses, and the digits after it;
// - Enter in a dialog, and more keys for the window behind it;
// - Chinese through ibus (Rime, 五笔) and fcitx, also while the program or the input method is suspended, and a click
//   on a button while a word is shown but not chosen;
// - scanned codes at 5 to 40 ms a key, with the cursor in the header and in a price.
//
// Repeat all this while a screen reader listens. On GNOME, switch to another program during a save that will be
// refused. CMakeLists.txt warns of newer versions.
#include "platform/ui/keyqueue.h"

#include "platform/ui/application.h"
#include "platform/ui/clicks.h"
#include "platform/ui/desktop.h"
#include "platform/ui/frame.h"
#include "platform/ui/inputmethod.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/lostkeys.h"
#include "platform/ui/scan.h"

#include <QApplication>
#include <QBasicTimer>
#include <QPointer>
#include <QScopedValueRollback>
#include <QWindow>

#include <memory>
#include <optional>

#include <qpa/qwindowsysteminterface_p.h>

namespace
{
// Keeps a resting mouse from interfering while the user chooses from a menu or list with the keyboard.
//
// Under Wayland a program that runs through X11 often learns where the mouse is only when it opens a menu or list: by a
// move that the user has not made, and that would take the choice from the keyboard. So the first move after a key only
// gives the position, and the mouse chooses nothing until it moves away.
class Rest
{
public:
    void begin() // at a key, which may open a menu or list
    {
        lasts_ = true;
        place_.reset();
    }
    void move(QPointF to)
    {
        place_ = place_.value_or(to);
        if (!QApplication::activePopupWidget() || (to - *place_).manhattanLength() > QApplication::startDragDistance())
            end();
    }
    void end() { lasts_ = false; }
    bool lasts() const { return lasts_; }

private:
    bool lasts_ = false;
    std::optional<QPointF> place_;
};

// Keeps keys and clicks in order with posted calls, boxes and dialogs.
//
// Posted calls run before the next key. Qt does not wait for them when keys are typed ahead, and the digits after an
// Enter would land in the cell that it leaves. Such keys wait here.
//
// A box or dialog counts as open once it has the keyboard. A key pressed before that waits until the dialog has closed,
// and then goes to the window behind; a later key belongs to the dialog. Qt drops a key for a window behind a dialog
// before any event filter sees it, so keys are taken where they come from the window system.
//
// Scanner input is not treated as typing. If the window takes scans, a character waits until the next key shows whether
// a scanner types it, and a scanned code goes to the window as one event.
class KeyQueue : public QObject, public QWindowSystemEventHandler
{
public:
    using QObject::QObject;

    bool iscomposing() const { return composing_; } // whether the input method is composing a text
    bool iscomposed(const QKeyEvent &key);
    bool istypedon(ulong at, ulong pause) const
    {
        return std::ranges::any_of(waiting_, [=](const Waiting &each) {
            return each.key->keyType == QEvent::KeyPress && at - each.key->timestamp < pause;
        });
    }
    void forgetbehind(const QWindow *dialog)
    {
        waiting_.removeIf([dialog](const Waiting &each) { return each.behind.dialog == dialog; });
    }
    void windowchanged(const QWindow *window);
    void focuschanged() { composing_ = false; }
    InputMethod &inputmethod() { return method_; }

private:
    using SystemEvent = QWindowSystemInterfacePrivate::WindowSystemEvent;

    struct Behind {
        QPointer<QWindow> dialog;
        std::optional<QPointer<Window>> window; // the one that had the keyboard; its keys are dropped when it closes
    };
    struct Waiting {
        std::shared_ptr<SystemKey> key;
        Behind behind;

        bool isfree() const { return !behind.dialog || !behind.dialog->isVisible(); }
    };

    bool eventFilter(QObject *object, QEvent *event) override;
    static bool deliver(QObject *window, QKeyEvent &key);
    bool sendEvent(SystemEvent *event) override;
    bool pass(SystemKey &key);
    bool event(QEvent *event) override;
    void timerEvent(QTimerEvent *event) override;

    bool isspent(SystemKey &key);
    bool keep(const SystemKey &key);
    bool isbusy() const;
    bool maybescanned(const SystemKey &key) const;
    bool isscanned(qsizetype first, bool complete);
    void type(SystemKey &key);
    void typegivenback();
    bool istaken(const SystemKey &key);
    void composed(const QInputMethodEvent &text);
    void dialogshows(QWindow *dialog);
    void wake();
    bool handon(bool complete = false); // complete: no scanner is still typing
    void catchup();
    bool catchup(QObject *window, Qt::MouseButton pressed);
    static bool fallsthrough(const QWindow &list, const QMouseEvent &press);

    bool composing_ = false, hadlist_ = false;
    bool answering_ = false;         // the input method is being asked about the key whose turn it is
    Behind opening_;                 // a box or dialog that does not have the keyboard yet
    QPointer<QWindow> pressedin_;    // where the last key went down
    ulong pressedat_ = 0;            // in milliseconds
    std::pair<int, ulong> released_; // the last key that went up, and when
    QList<Waiting> waiting_;
    static constexpr ulong close = 100; // in milliseconds; a key this soon after another has the same source
    ulong typedat_ = 0;                 // when the last key went down, if it was a character typed by hand
    ulong scannedat_ = 0;               // when the last code ended
    static constexpr int glance = 10;   // in milliseconds, to read keys that have arrived meanwhile
    QBasicTimer pause_;                 // after characters that a scanner may have typed
    bool lastlook_ = false;             // the pause is over, and the glance has begun
    Rest rest_;
    InputMethod method_;
};

// Whether the frame swallows what the user does now.
bool istakenbyframe()
{
    Frame *frame = Frame::current();
    return frame && callevent([frame] { return frame->useracts(); }) == 1;
}

// Qt's lists belong to no window, and hold the keyboard while they are open.
bool takeskeys(const QWindow *window)
{
    const QWindow *modal = QGuiApplication::modalWindow();
    return window && window->isVisible() &&
        (!modal || modal == window || window->type() == Qt::Popup ||
         modal->isAncestorOf(window, QWindow::IncludeTransients));
}

void KeyQueue::windowchanged(const QWindow *window)
{
    if (window == opening_.dialog)
        opening_ = {};
    if (!waiting_.isEmpty())
        wake();
}

bool KeyQueue::eventFilter(QObject *object, QEvent *event)
{
    const bool arrives = event->spontaneous() && object->isWindowType();
    switch (event->type()) {
    case QEvent::Show:
        if (auto *window = qobject_cast<QWindow *>(object)) {
            promisenoanswer(*window);
            if (window->isModal())
                dialogshows(window);
        }
        break;
    case QEvent::ShortcutOverride:
        if (arrives)
            hadlist_ = QApplication::activePopupWidget();
        break;
    case QEvent::KeyPress: // Qt has closed a list before this press, which must have no other effect
        if (arrives && hadlist_ && !QApplication::activePopupWidget())
            return true;
        [[fallthrough]];
    case QEvent::KeyRelease:
        return arrives && deliver(object, *static_cast<QKeyEvent *>(event));
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        if (arrives && !catchup(object, static_cast<QMouseEvent *>(event)->button()))
            return true;
        if (arrives && (isstray(*static_cast<QMouseEvent *>(event)) || istakenbyframe()))
            return true;
        if (arrives && fallsthrough(*static_cast<QWindow *>(object), *static_cast<QMouseEvent *>(event)))
            return true;
        rest_.end();
        break;
    case QEvent::MouseButtonRelease: // may come at once, before what its press has posted
        if (arrives && !catchup(object, Qt::NoButton))
            return true;
        break;
    case QEvent::MouseMove:
        if (arrives)
            rest_.move(static_cast<QMouseEvent *>(event)->globalPosition());
        return arrives && rest_.lasts();
    case QEvent::Leave: // comes before the move that shows where the mouse is
        if (const QWidget *list = QApplication::activePopupWidget(); arrives && rest_.lasts() && list)
            return list->windowHandle() == object;
        break;
    case QEvent::Wheel: // it may scroll away the cell of an undecided click
        decideclick(0);
        break;
    case QEvent::InputMethodQuery:
        if (!method_.askstoosoon())
            break;
        static_cast<QInputMethodQueryEvent *>(event)->setValue(Qt::ImEnabled, false);
        return true;
    case QEvent::InputMethod:
        if (method_.islate())
            return true;
        if (!composing_ && !answering_ && isbusy()) {
            catchup();
            if (QObject *focus = QGuiApplication::focusObject(); focus != object)
                return focus ? QCoreApplication::sendEvent(focus, event) : true;
        }
        composed(*static_cast<QInputMethodEvent *>(event));
        break;
    default:
        break;
    }
    return false;
}

// While a screen reader, a magnifier or an on-screen keyboard listens, Qt holds back each key from the window system
// until the desktop has answered, and clicks and posted calls overtake it. So the listener gets a key that is addressed
// to no window, and the window gets a copy at once.
bool KeyQueue::deliver(QObject *window, QKeyEvent &key)
{
    const std::unique_ptr<QKeyEvent> own(key.clone());
    QObject nobody;
    qApp->notify(&nobody, &key);
    QCoreApplication::sendEvent(window, own.get());
    key.setAccepted(own->isAccepted());
    return true;
}

bool KeyQueue::sendEvent(SystemEvent *event)
{
    auto *key = event->type == QWindowSystemInterfacePrivate::Key ? static_cast<SystemKey *>(event) : nullptr;
    if (key)
        qApp->installEventFilter(this); // to run before Qt's own filter, which each new listener installs again
    if (!key || (key->keyType != QEvent::KeyPress && key->keyType != QEvent::KeyRelease))
        return QWindowSystemEventHandler::sendEvent(event);
    if (!key->timestamp && method_.islate())
        return true; // the input method gives back a key that was already typed without it
    if (isspent(*key) || (key->keyType == QEvent::KeyPress && istakenbyframe()))
        return true;
    if (!keep(*key))
        type(*key);
    return true;
}

void KeyQueue::type(SystemKey &key)
{
    if (scannedat_ && key.timestamp - scannedat_ <= close && key.keyType == QEvent::KeyPress && Scan::isend(key))
        return; // some scanners end a code with two of these
    if (key.keyType == QEvent::KeyPress && key.key != Qt::Key_Shift) {
        // If this key follows a code closely, an Enter after it is not the scanner's second one. A later key proves
        // nothing: it may close the box behind which that second Enter still waits.
        if (key.timestamp - scannedat_ <= close)
            scannedat_ = 0;
        typedat_ = Scan::isletter(key) ? key.timestamp : 0;
        if (decideclick(typedat_))
            runposted(); // what the click has opened takes the letter
        if (!QApplication::activePopupWidget())
            rest_.begin();
    }
    if (istaken(key))
        typegivenback();
    else
        pass(key);
}

// Qt's plug-in for fcitx may take a key and give it back as a new one, without a time. Qt would read that after the
// next click or key.
void KeyQueue::typegivenback()
{
    auto &arrived = QWindowSystemInterfacePrivate::windowSystemEventQueue;
    QList<std::shared_ptr<SystemKey>> keys;
    for (auto left = arrived.count(); left; --left) {
        SystemEvent *event = arrived.takeFirstOrReturnNull();
        if (event->type == QWindowSystemInterfacePrivate::Key && !static_cast<SystemKey *>(event)->timestamp)
            keys.emplace_back(static_cast<SystemKey *>(event));
        else
            arrived.append(event);
    }
    for (const std::shared_ptr<SystemKey> &key : keys)
        pass(*key);
}

// Passes a key on to Qt. If it opens a dialog, other keys come before this returns.
bool KeyQueue::pass(SystemKey &key)
{
    const QScopedValueRollback own(hadlist_, false);
    return QWindowSystemEventHandler::sendEvent(&key);
}

// A key that is still held down when a dialog opens or closes does nothing more.
bool KeyQueue::isspent(SystemKey &key)
{
    // X11 reports a key that is held down as released and pressed again at the same moment, over and over. Qt does not
    // recognise all of these as repeats. Equal keys that come in one go, as from a remote desktop, look the same, but
    // come sooner than any keyboard begins to repeat.
    const bool press = key.keyType == QEvent::KeyPress;
    const std::pair stroke(key.key, key.timestamp);
    const bool again = key.repeat || (press && stroke == released_);
    key.repeat = again && key.timestamp >= pressedat_ + 100;
    if (!press)
        released_ = stroke;
    else if (!again)
        pressedat_ = key.timestamp;
    if (press && !key.repeat)
        pressedin_ = key.window;
    return key.repeat && (pressedin_ != key.window || !takeskeys(key.window));
}

// Keeps the key until its turn comes; false if that is now.
bool KeyQueue::keep(const SystemKey &key)
{
    const auto last = std::find_if(waiting_.crbegin(), waiting_.crend(),
                                   [&key](const Waiting &each) { return each.key->key == key.key; });
    Behind behind;
    if (key.keyType == QEvent::KeyRelease && last != waiting_.crend() && last->key->keyType == QEvent::KeyPress)
        behind = last->behind; // a release waits with its press
    else if (!takeskeys(key.window))
        behind = opening_;
    else if (!isbusy() && !maybescanned(key))
        return false;
    waiting_.append({std::make_shared<SystemKey>(key), behind});
    wake();
    return true;
}

bool KeyQueue::isbusy() const { return postedwaiting() || std::ranges::any_of(waiting_, &Waiting::isfree); }

bool KeyQueue::istaken(const SystemKey &key)
{
    QKeyEvent event(key.keyType, key.key, key.modifiers, key.nativeScanCode, key.nativeVirtualKey, key.nativeModifiers,
                    key.unicode, key.repeat, key.repeatCount);
    event.setTimestamp(key.timestamp);
    return iscomposed(event);
}

bool KeyQueue::iscomposed(const QKeyEvent &key)
{
    const QScopedValueRollback answering(answering_, true);
    return method_.takes(key);
}

void KeyQueue::composed(const QInputMethodEvent &text)
{
    const bool before = std::exchange(composing_, !text.preeditString().isEmpty());
    if (before && !composing_ && text.commitString().isEmpty())
        method_.forget();
    else if (before && !composing_ && !answering_)
        method_.finish();
}

void KeyQueue::dialogshows(QWindow *dialog)
{
    dialogopens(*dialog, pressedat_);
    opening_ = {dialog, {}};
    if (Window *window = Lifecycle::windowof(QApplication::focusWidget()); !isinvalid(window))
        opening_.window = window;
    bool held = true; // the key that has opened the dialog; what it repeated while the program was busy is dropped
    waiting_.removeIf([&held](const Waiting &each) {
        if (each.isfree() && each.key->keyType == QEvent::KeyPress && !each.key->repeat)
            held = false;
        return held && each.isfree() && each.key->repeat;
    });
    for (Waiting &each : waiting_)
        if (each.isfree())
            each.behind = {dialog, each.behind.window ? each.behind.window : opening_.window};
}

void KeyQueue::wake() { QCoreApplication::postEvent(this, new QEvent(QEvent::User)); }

bool KeyQueue::event(QEvent *event)
{
    if (event->type() != QEvent::User)
        return QObject::event(event);
    // New posted calls have events of their own, which come before the one that wake() adds.
    if (postedwaiting())
        wake();
    else
        handon();
    return true;
}

// Passes on the next key. False if none is waiting, or its window does not have the focus yet.
bool KeyQueue::handon(bool complete)
{
    pause_.stop();
    const QPointer<QWindow> window = QGuiApplication::focusWindow();
    waiting_.removeIf([](const Waiting &each) { return each.behind.window && isinvalid(*each.behind.window); });
    const auto next = [this] { return std::ranges::find_if(waiting_, &Waiting::isfree) - waiting_.begin(); };
    if (next() == waiting_.size() || !takeskeys(window) || Lifecycle::away)
        return false;
    if (isscanned(next(), complete))
        return true;
    const std::shared_ptr<SystemKey> key = waiting_.takeAt(next()).key;
    key->window = window;
    if (!waiting_.isEmpty())
        wake(); // also inside an event loop that this key starts
    type(*key);
    return true;
}

// --- what is scanned --------------------------------------------------------------------

// A character that comes right after one typed by hand was typed by hand, too.
bool KeyQueue::maybescanned(const SystemKey &key) const
{
    return key.keyType == QEvent::KeyPress && Scan::isletter(key) && !composing_ && key.timestamp - typedat_ > close &&
        scanwindow();
}

// True when the keys from `first` on are a code that has been taken, or may still become one.
bool KeyQueue::isscanned(qsizetype first, bool complete)
{
    if (!maybescanned(*waiting_[first].key))
        return false;
    Scan scan;
    qsizetype end = first;
    for (; end < waiting_.size() && !scan.isended(); ++end)
        if (!waiting_[end].isfree() || !scan.add(*waiting_[end].key))
            return false;
    if (!scan.isended()) {
        if (complete)
            return false;
        lastlook_ = false;
        pause_.start(std::max(0, int(scan.patience()) - glance), this);
        return true;
    }
    if (scan.maybetyped() && isintext())
        return false;
    const QList<Waiting> keys = waiting_.sliced(first, end - first);
    waiting_.remove(first, keys.size());
    decideclick(0);
    wake(); // also inside an event loop that the code starts
    scannedat_ = keys.last().key->timestamp;
    if (takescan(scan))
        return true;
    scannedat_ = 0;
    for (const Waiting &each : keys)
        each.key->nativeScanCode = 0; // typed as it is, past the input method
    waiting_ = keys + waiting_;
    return false;
}

// The next key may have arrived while the program was busy.
void KeyQueue::timerEvent(QTimerEvent *)
{
    if (std::exchange(lastlook_, true))
        catchup();
    else
        pause_.start(glance, this);
}

// --- the mouse ----------------------------------------------------------------------------

// Passes on all that has been typed so far, as no scanner is still typing.
void KeyQueue::catchup()
{
    do
        runposted();
    while (handon(true));
}

// False when a press is no longer for the window: it is gone, or a dialog has
// come and gone meanwhile, and the button is up again.
bool KeyQueue::catchup(QObject *window, Qt::MouseButton pressed)
{
    const QPointer<QObject> receiver = window;
    catchup();
    return receiver && (!pressed || QGuiApplication::mouseButtons() & pressed);
}

// A cell's list covers the rows below it. The desktop sends each press there to the list until the program has read
// the keys that close it.
bool KeyQueue::fallsthrough(const QWindow &list, const QMouseEvent &press)
{
    const QPointF at = press.globalPosition();
    QWindow *below = list.type() == Qt::ToolTip ? QGuiApplication::topLevelAt(at.toPoint()) : nullptr;
    if (below == &list || !takeskeys(below))
        return false;
    QMouseEvent own(press.type(), below->mapFromGlobal(at), at, press.button(), press.buttons(), press.modifiers());
    QCoreApplication::sendEvent(below, &own);
    return true;
}

KeyQueue *queue = nullptr;
}

QObject *queuekeys()
{
    queue = new KeyQueue(qApp);
    QWindowSystemInterfacePrivate::installWindowSystemEventHandler(queue);
    qApp->installNativeEventFilter(&queue->inputmethod());
    QObject::connect(qApp, &QApplication::focusChanged, queue, &KeyQueue::focuschanged);
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, queue, &KeyQueue::windowchanged);
    savelostkeys();
    return queue;
}

void forgetbehind(const QWindow *dialog)
{
    if (queue)
        queue->forgetbehind(dialog);
}

void dropinput()
{
    struct : QObject {
        bool eventFilter(QObject *, QEvent *event) override { return event->isInputEvent(); }
    } taker;
    Lifecycle::front()->windowHandle()->installEventFilter(&taker);
    constexpr int patience = 1000; // in milliseconds, for a slow input method
    QCoreApplication::processEvents(QEventLoop::AllEvents, patience);
}

bool iscomposing() { return queue && queue->iscomposing(); }

bool iscomposed(const QKeyEvent &key) { return queue && queue->iscomposed(key); }

bool istypedon(const QKeyEvent &key, ulong pause) { return queue && queue->istypedon(key.timestamp(), pause); }
