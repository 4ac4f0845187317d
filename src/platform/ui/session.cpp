#include "platform/ui/session.h"

#include "platform/ui/application.h"
#include "platform/ui/desktop.h"
#include "platform/ui/frame.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/messagebox.h"

#include <QApplication>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QSessionManager>

namespace
{
// Asks about unsaved work before the session ends, as nobody waits for an answer after that.
void ask(QSessionManager &session)
{
    if (!session.allowsInteraction()) // waits until no other program asks
        return;
    comeforward();
    const bool waits = std::exchange(Lifecycle::away, false) || QApplication::activeModalWidget();
    Frame *frame = Frame::current();
    if (!frame || !frame->widget()->isVisible()) // nobody has logged in
        return;
    if (waits) // first, since GNOME forgets a refusal that comes before its own dialog is answered
        messagebox("提示", "请先关闭程序中打开的对话框，再注销或关机！");
    if (waits || !Lifecycle::mayclose(*frame))
        session.cancel();
    else if (session.allowsInteraction()) // otherwise the user has cancelled the logout, and works on
        Lifecycle::end(*frame);
}

// Why the session should not end now, or "". GNOME cuts long texts. Changes nothing: the user may cancel the logout.
QString objection()
{
    Frame *frame = Frame::current();
    if (!frame || !frame->widget()->isVisible())
        return {};
    if (Lifecycle::away || QApplication::activeModalWidget())
        return "请先关闭对话框，再注销或关机！";
    return frame->haspending() ? "请先保存，再注销或关机！" : QString();
}

QDBusMessage call(const QString &path, const QString &interface, const QString &method, const QVariantList &arguments)
{
    QDBusMessage message = QDBusMessage::createMethodCall("org.gnome.SessionManager", path, interface, method);
    message.setArguments(arguments);
    message.setAutoStartService(false); // other desktops have no such service
    return message;
}

const QString asking = "org.gnome.SessionManager.ClientPrivate";
}

DesktopSession::DesktopSession()
{
    connect(qApp, &QGuiApplication::commitDataRequest, this, ask);
    // A desktop that reopens programs at the next login would leave out the company file.
    connect(qApp, &QGuiApplication::saveStateRequest, this,
            [](QSessionManager &session) { session.setRestartHint(QSessionManager::RestartNever); });
    if (qApp->sessionId().isEmpty()) // otherwise the protocol of X11 is there, and some desktops have both
        join();
}

void DesktopSession::join()
{
    // GNOME's box shows only programs that are in the desktop's menu by that name.
    const QDBusMessage message =
        call("/org/gnome/SessionManager", "org.gnome.SessionManager", "RegisterClient", {"vantorel", ""});
    auto *joining = new QDBusPendingCallWatcher(bus_.asyncCall(message), this);
    connect(joining, &QDBusPendingCallWatcher::finished, this, [this, joining] {
        const QDBusPendingReply<QDBusObjectPath> client = *joining;
        if (client.isError()) // another desktop
            return;
        client_ = client.value().path();
        bus_.connect({}, client_, asking, "QueryEndSession", this, SLOT(asked()));
        bus_.connect({}, client_, asking, "EndSession", this, SLOT(ended()));
    });
}

void DesktopSession::asked()
{
    const QString reason = objection();
    bus_.send(call(client_, asking, "EndSessionResponse", {reason.isEmpty(), reason}));
}

// The desktop waits until the program has gone, for 10 seconds at most.
void DesktopSession::ended()
{
    Lifecycle::ending = true; // whatever box or dialog is open, or would follow
    Lifecycle::away = false;
    if (Frame *frame = Frame::current())
        Lifecycle::end(*frame);
    quit(true); // even while a question about closing the frame is open
}
