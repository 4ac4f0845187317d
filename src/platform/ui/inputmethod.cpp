#include "platform/ui/inputmethod.h"

#include <QDBusAbstractInterface>
#include <QDBusArgument>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QInputMethod>
#include <QKeyEvent>
#include <QScopedValueRollback>

#include <optional>

#include <private/qinputmethod_p.h>
#include <private/qobject_p_p.h>
#include <xcb/xcb.h>

namespace
{
// While no window has the focus, Qt's plug-ins neither ask the input method nor write anything.
class NoFocus
{
    QScopedValueRollback<QWindow *> window_{QGuiApplicationPrivate::focus_window, nullptr};
};

// Milliseconds to wait for the answer to a key, which is then typed as it is: an input method that hangs must neither
// hold up the program nor swallow keys.
constexpr int patience = 3000;

// What is being composed has to be written when the focus goes. But a newer plug-in for ibus drops it if the input
// method wishes that, as Pinyin always does. ibus passes this wish on only to clients that ask for it, so this
// function makes the plug-in stop asking.
void keepcomposed(const QDBusAbstractInterface &context)
{
    const char *asks = "ClientCommitPreedit";
    if (context.metaObject()->indexOfProperty(asks) < 0)
        return;
    QDBusArgument no;
    no.beginStructure();
    no << false;
    no.endStructure();
    QDBusMessage message =
        QDBusMessage::createMethodCall(context.service(), context.path(), "org.freedesktop.DBus.Properties", "Set");
    message << context.interface() << asks << QVariant::fromValue(QDBusVariant(QVariant::fromValue(no)));
    context.connection().send(message);
}
}

int InputMethod::respite = 10000;

void InputMethod::waitforanswers()
{
    for (const char *variable : {"IBUS_ENABLE_SYNC_MODE", "FCITX_QT_USE_SYNC"})
        qputenv(variable, "1");
}

// A key has arrived, which Qt would otherwise give to the plug-in at once.
bool InputMethod::nativeEventFilter(const QByteArray &, void *message, qintptr *)
{
    const int kind = static_cast<xcb_generic_event_t *>(message)->response_type & 0x7f;
    if (kind != XCB_KEY_PRESS && kind != XCB_KEY_RELEASE)
        return false;
    QInputMethod *method = QGuiApplication::inputMethod();
    QPlatformInputContext *plugin = QInputMethodPrivate::get(method)->platformInputContext();
    // The plug-ins for fcitx 4 and 5 ask the widget too.
    willask_ = plugin && QByteArrayView(plugin->metaObject()->className()).endsWith("QFcitxPlatformInputContext");
    plugin_ = willask_ || (plugin && plugin->inherits("QIBusPlatformInputContext")) ? plugin : nullptr;
    if (plugin_) {
        const NoFocus nofocus;
        method->update(Qt::ImEnabled);
    }
    return false;
}

// What the plug-in owns or listens to.
QObjectList InputMethod::partners() const
{
    QObjectList all = plugin_->findChildren<QObject *>();
    if (const auto *connections = QObjectPrivate::get(plugin_)->connections.loadAcquire())
        for (const auto *each = connections->senders; each; each = each->next)
            all.append(each->sender);
    return all;
}

bool InputMethod::takes(const QKeyEvent &key)
{
    if (!plugin_ || !key.nativeScanCode()) // given back by the plug-in, or scanned
        return false;
    willask_ = false;
    QGuiApplication::inputMethod()->update(Qt::ImEnabled);
    if (!respite_.hasExpired())
        return false;
    for (QObject *each : partners())
        if (auto *service = qobject_cast<QDBusAbstractInterface *>(each); service && service->timeout() != patience) {
            service->setTimeout(patience);
            keepcomposed(*service);
        }
    if (islate_) {                          // once a dummy release is answered, all late answers are in
        if (plugin_->inputMethodAccepted()) // otherwise, as on a button, it answers without the input method
            ask({QEvent::KeyRelease, 0, Qt::NoModifier});
        if (islate_)
            return false;
        forget();
        finish();
    }
    const bool taken = ask(key);
    // The plug-in for fcitx may give the key back after its answer, but before the next one.
    if (taken && key.type() == QEvent::KeyPress)
        ask({QEvent::KeyRelease, 0, Qt::NoModifier});
    return taken;
}

bool InputMethod::ask(const QKeyEvent &key)
{
    const QDeadlineTimer silence(patience * 9 / 10); // the bus may give up a little early
    const bool taken = plugin_->filterEvent(&key);
    const bool hangs = silence.hasExpired();
    if (hangs) {
        respite_.setRemainingTime(respite);
        plugin_->commit(); // writes what was composed; the plug-in for fcitx does so on reset()
        plugin_->reset();
        islate_ = true;
    }
    std::optional<NoFocus> nofocus;
    if (islate_)
        nofocus.emplace(); // or the plug-in for fcitx gives back keys that were already typed
    // The answer is in calls posted to them.
    const QObjectList asked = partners();
    for (const QPointer<QObject> &each : QList<QPointer<QObject>>(asked.begin(), asked.end()))
        if (each)
            QCoreApplication::sendPostedEvents(each, QEvent::MetaCall);
    islate_ = hangs;
    return taken && !hangs; // though the plug-in for ibus takes silence for a yes
}

bool InputMethod::islate() const { return plugin_ && islate_; }

void InputMethod::forget()
{
    const NoFocus nofocus;
    if (plugin_)
        plugin_->commit();
}

// When Qt has written a word before the user chose it, Rime goes on with it, whatever it is told, and 五笔 writes it
// again. An Escape stops both; Rime needs one for each part of the word that was chosen.
void InputMethod::finish()
{
    if (!plugin_ || !plugin_->inherits("QIBusPlatformInputContext"))
        return;
    constexpr int code = 9, escape = 0xff1b; // of X11
    const QKeyEvent key(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier, code, escape, 0);
    const NoFocus nofocus;
    for (int most = 50; most && ask(key); --most)
        ;
}
