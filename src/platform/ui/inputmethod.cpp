#include "platform/ui/inputmethod.h"

#include <QInputMethod>
#include <QKeyEvent>
#include <QScopedValueRollback>

#include <private/qinputmethod_p.h>
#include <xcb/xcb.h>

namespace
{
// While no window has the focus, Qt's plug-in neither asks ibus nor writes anything.
class NoFocus
{
    QScopedValueRollback<QWindow *> window_{QGuiApplicationPrivate::focus_window, nullptr};
};
}

void InputMethod::waitforanswers()
{
    if (!qEnvironmentVariableIsSet("IBUS_ENABLE_SYNC_MODE"))
        qputenv("IBUS_ENABLE_SYNC_MODE", "1");
}

// A key has arrived, which Qt would now give to the plug-in.
bool InputMethod::nativeEventFilter(const QByteArray &, void *message, qintptr *)
{
    const int kind = static_cast<xcb_generic_event_t *>(message)->response_type & 0x7f;
    if (kind != XCB_KEY_PRESS && kind != XCB_KEY_RELEASE)
        return false;
    QInputMethod *method = QGuiApplication::inputMethod();
    QPlatformInputContext *plugin = QInputMethodPrivate::get(method)->platformInputContext();
    plugin_ = plugin && plugin->inherits("QIBusPlatformInputContext") ? plugin : nullptr;
    if (plugin_) {
        const NoFocus nofocus;
        method->update(Qt::ImEnabled);
    }
    return false;
}

bool InputMethod::takes(const QKeyEvent &key)
{
    if (!plugin_)
        return false;
    QGuiApplication::inputMethod()->update(Qt::ImEnabled);
    const bool taken = plugin_->filterEvent(&key);
    // The answer stands in posted calls to what the plug-in listens to.
    const QObjectList senders = QObjectPrivate::get(plugin_)->senderList();
    for (const QPointer<QObject> &sender : QList<QPointer<QObject>>(senders.begin(), senders.end()))
        if (sender)
            QCoreApplication::sendPostedEvents(sender, QEvent::MetaCall);
    return taken;
}

void InputMethod::forget()
{
    const NoFocus nofocus;
    if (plugin_)
        plugin_->commit();
}
