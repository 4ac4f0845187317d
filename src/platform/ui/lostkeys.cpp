#include "platform/ui/lostkeys.h"

#include "platform/ui/desktop.h"

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>
#include <QPointer>
#include <QWindow>

#include <xcb/xcb.h>

namespace
{
// When a dialog closes, no window has the keyboard until the desktop has noticed, so this class gives it to the window
// behind at once. Qt also drops a key sent to a window that no longer exists; redirected to a hidden window, the key
// waits for the next one that takes keys.
class LostKeys : public QObject, public QAbstractNativeEventFilter
{
public:
    LostKeys(QObject *parent, xcb_connection_t *connection) : QObject(parent), connection_(connection) { }

    void watch(QWindow *window);

private:
    void handback(bool visible);
    bool nativeEventFilter(const QByteArray &, void *message, qintptr *) override;
    xcb_window_t hidden();

    xcb_connection_t *connection_;
    QPointer<QWindow> hidden_;
};

void LostKeys::watch(QWindow *window)
{
    if (window && window->isModal())
        connect(window, &QWindow::visibleChanged, this, &LostKeys::handback, Qt::UniqueConnection);
}

void LostKeys::handback(bool visible)
{
    const QWindow *dialog = QGuiApplication::focusWindow();
    QWindow *behind = !visible && dialog == sender() ? dialog->transientParent() : nullptr;
    if (behind && behind->isExposed() && !istypedelsewhere())
        xcb_set_input_focus(connection_, XCB_INPUT_FOCUS_POINTER_ROOT, xcb_window_t(behind->winId()), XCB_CURRENT_TIME);
}

bool LostKeys::nativeEventFilter(const QByteArray &, void *message, qintptr *)
{
    auto *key = static_cast<xcb_key_press_event_t *>(message);
    const int kind = key->response_type & 0x7f;
    const auto isitsown = [key](const QWindow *window) { return window->handle() && window->winId() == key->event; };
    if ((kind == XCB_KEY_PRESS || kind == XCB_KEY_RELEASE) &&
        std::ranges::none_of(QGuiApplication::allWindows(), isitsown))
        key->event = hidden();
    return false;
}

xcb_window_t LostKeys::hidden()
{
    if (!hidden_) {
        hidden_ = new QWindow;
        connect(qApp, &QCoreApplication::aboutToQuit, hidden_, &QObject::deleteLater);
    }
    return xcb_window_t(hidden_->winId());
}
}

void savelostkeys()
{
    const auto *x11 = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11 || !x11->connection())
        return;
    auto *lost = new LostKeys(qApp, x11->connection());
    qApp->installNativeEventFilter(lost);
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, lost, &LostKeys::watch);
}
