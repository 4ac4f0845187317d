#include "platform/ui/input.h"

#include "platform/ui/application.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/keyqueue.h"
#include "platform/ui/lifecycle.h"

#include <QApplication>
#include <QClipboard>
#include <QInputMethod>
#include <QLineEdit>

namespace
{
// An input method puts its candidates below the cursor. Qt reports when the widget with the focus moves, but not when a
// parent of it does.
void tellplace(const QObject *moved)
{
    const QWidget *focus = QApplication::focusWidget();
    if (!focus || !moved->isWidgetType() || !static_cast<const QWidget *>(moved)->isAncestorOf(focus))
        return;
    const QPoint place = focus->mapTo(focus->window(), QPoint());
    QGuiApplication::inputMethod()->setInputItemTransform(QTransform::fromTranslate(place.x(), place.y()));
}

// Whether the key would delete text in a line edit without the user knowing why.
//
// Under X11 Qt takes Ctrl+D, Ctrl+K and Ctrl+U for deletions, as Emacs does; in a spreadsheet Ctrl+D fills cells.
// Pasting nothing would still delete the selected text. The clipboard may hold a picture, or be empty since the program
// that filled it has quit.
bool deletesunasked(const QObject *object, const QKeyEvent &key)
{
    if (!qobject_cast<const QLineEdit *>(object))
        return false;
    if (key.modifiers() == Qt::ControlModifier && QList<int>{Qt::Key_D, Qt::Key_K, Qt::Key_U}.contains(key.key()))
        return true;
    if (!key.matches(QKeySequence::Paste))
        return false;
    const bool marked = key.modifiers() == (Qt::ControlModifier | Qt::ShiftModifier); // Ctrl+Shift+Insert
    return QApplication::clipboard()->text(marked ? QClipboard::Selection : QClipboard::Clipboard).isEmpty();
}

// Which keys and mouse buttons are down at the time of the event being handled. Of the keys, Qt reports only modifiers.
class HeldKeys : public QObject
{
public:
    using QObject::QObject;

    bool contains(int code) const { return held_.contains(code); }

private:
    bool eventFilter(QObject *, QEvent *event) override
    {
        const bool press = event->type() == QEvent::KeyPress;
        if (press || event->type() == QEvent::KeyRelease) {
            const auto *key = static_cast<const QKeyEvent *>(event);
            hold(ShiftKey, key->modifiers() & Qt::ShiftModifier);
            hold(CtrlKey, key->modifiers() & Qt::ControlModifier);
            if (!key->isAutoRepeat())
                hold(keycode(key->key()), press);
        } else if (event->type() >= QEvent::MouseButtonPress && event->type() <= QEvent::MouseMove) {
            hold(LeftButtonKey, static_cast<const QMouseEvent *>(event)->buttons() & Qt::LeftButton);
        } else if (event->type() == QEvent::ApplicationStateChange) {
            held_.clear(); // releases may go to other programs from now on
        }
        return false;
    }

    void hold(int code, bool on)
    {
        if (on)
            held_.insert(code);
        else
            held_.remove(code);
    }

    QSet<int> held_;
};

// Raises keydown, getfocus and losefocus on controls. Qt's own events go to the widgets inside a control, and keydown
// has to come before any of them uses the key.
class ControlEvents : public QObject
{
public:
    using QObject::QObject;

    void focuschanged(QWidget *from, QWidget *to)
    {
        if (to)
            tellplace(to->window()); // Qt may have reported the place of a grid, not of its editor
        const QPointer<Control> left = Lifecycle::controlof(from), entered = Lifecycle::controlof(to);
        if (left == entered)
            return;
        if (stands(left))
            callevent([&] { return left->losefocus(); });
        if (stands(entered))
            callevent([&] { return entered->getfocus(); });
    }

private:
    // While a window opens, the focus moves about. Lifecycle::shown raises getfocus where it stays.
    static bool stands(const Control *control)
    {
        return !isinvalid(control) && Lifecycle::isopen(*control->parentwindow());
    }

    bool eventFilter(QObject *object, QEvent *event) override
    {
        if (event->type() == QEvent::Move)
            tellplace(object);
        if (event->type() != QEvent::KeyPress || !object->isWidgetType())
            return false;
        const auto *key = static_cast<QKeyEvent *>(event);
        return keydown(static_cast<QWidget *>(object), key) || deletesunasked(object, *key);
    }

    // True when an event has swallowed the key. Qt offers an unused key to the parent widgets as well, but the events
    // are raised only once.
    bool keydown(QWidget *widget, const QKeyEvent *event)
    {
        static const QSet<int> told = {TabKey,   EnterKey, ShiftKey, CtrlKey,  EscapeKey,
                                       SpaceKey, LeftKey,  UpKey,    RightKey, DownKey};
        const int code = keycode(event->key());
        QWidget *focus = QApplication::focusWidget();
        if (iscomposing() || !told.contains(code) || (focus ? widget != focus : !widget->isWindow()))
            return false;
        const int flags = (event->modifiers() & Qt::ShiftModifier ? WithShift : 0) |
            (event->modifiers() & Qt::ControlModifier ? WithCtrl : 0);
        const QPointer<QWidget> receiver = widget;
        const QPointer<Control> control = Lifecycle::controlof(widget);
        const QPointer<Window> window = Lifecycle::windowof(widget);
        // A held-down Enter would otherwise move from one field of a dialog to the next, and confirm the dialog there.
        if (!event->isAutoRepeat())
            pressedon_ = control;
        else if (code == EnterKey && control != pressedon_ && window && window->windowtype() == WindowType::Response)
            return true;
        if (!isinvalid(control) && control->askkeydown(code, flags) == 1)
            return true;
        if (!isinvalid(window) && callevent([&] { return window->keydown(code, flags); }) == 1)
            return true;
        return !receiver || (window && isinvalid(window));
    }

    QPointer<Control> pressedon_; // the control on which the last of the keys above was pressed
};

HeldKeys *held = nullptr;
}

void watchinput()
{
    if (held)
        return;
    held = new HeldKeys(qApp);
    auto *events = new ControlEvents(qApp);
    for (QObject *filter : {static_cast<QObject *>(events), static_cast<QObject *>(held), queuekeys()})
        qApp->installEventFilter(filter); // the last one sees an event first
    QObject::connect(qApp, &QApplication::focusChanged, events, &ControlEvents::focuschanged);
}

bool isclick(QPoint pressed, QPoint released)
{
    const QPoint moved = released - pressed;
    const int drag = QApplication::startDragDistance(); // wider than a digit
    return moved.manhattanLength() < drag && std::abs(moved.x()) < drag / 2;
}

bool iskeydown(int code) { return held && held->contains(code); }
