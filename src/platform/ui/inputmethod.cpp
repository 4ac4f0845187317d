#include "platform/ui/inputmethod.h"

#include <QInputMethod>
#include <QKeyEvent>
#include <QScopedValueRollback>

#include <private/qinputmethod_p.h>
#include <xcb/xcb.h>

namespace
{
// While no window has the focus, Qt's plug-ins neither ask the input method nor write anything.
class NoFocus
{
    QScopedValueRollback<QWindow *> window_{QGuiApplicationPrivate::focus_window, nullptr};
};
}

void InputMethod::waitforanswers()
{
    for (const char *variable : {"IBUS_ENABLE_SYNC_MODE", "FCITX_QT_USE_SYNC"})
        if (!qEnvironmentVariableIsSet(variable))
            qputenv(variable, "1");
}

// A key has arrived, which Qt would now give to the plug-in.
bool InputMethod::nativeEventFilter(const QByteArray &, void *message, qintptr *)
{
    const int kind = static_cast<xcb_generic_event_t *>(message)->response_type & 0x7f;
    if (kind != XCB_KEY_PRESS && kind != XCB_KEY_RELEASE)
        return false;
    QInputMethod *method = QGuiApplication::inputMethod();
    QPlatformInputContext *plugin = QInputMethodPrivate::get(method)->platformInputContext();
    willask_ = plugin && plugin->inherits("fcitx::QFcitxPlatformInputContext"); // the widget too
    plugin_ = willask_ || (plugin && plugin->inherits("QIBusPlatformInputContext")) ? plugin : nullptr;
    if (plugin_) {
        const NoFocus nofocus;
        method->update(Qt::ImEnabled);
    }
    return false;
}

bool InputMethod::takes(const QKeyEvent &key)
{
    if (!plugin_ || !key.nativeScanCode()) // given back by the plug-in
        return false;
    willask_ = false;
    QGuiApplication::inputMethod()->update(Qt::ImEnabled);
    const bool taken = plugin_->filterEvent(&key);
    // The answer stands in posted calls to what the plug-in owns or listens to.
    const QObjectList receivers = QObjectPrivate::get(plugin_)->senderList() + plugin_->findChildren<QObject *>();
    for (const QPointer<QObject> &receiver : QList<QPointer<QObject>>(receivers.begin(), receivers.end()))
        if (receiver)
            QCoreApplication::sendPostedEvents(receiver, QEvent::MetaCall);
    return taken;
}

void InputMethod::forget()
{
    const NoFocus nofocus;
    if (plugin_)
        plugin_->commit();
}
