#include "platform/ui/session.h"

#include "platform/ui/application.h"
#include "platform/ui/desktop.h"
#include "platform/ui/frame.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/messagebox.h"

#include <QApplication>
#include <QSessionManager>

namespace
{
// Once the session ends, nobody waits for an answer about unsaved work.
void ask(QSessionManager &session)
{
    if (!session.allowsInteraction()) // comes back when no other program asks
        return;
    comeforward();
    const bool waits = std::exchange(Lifecycle::away, false) || QApplication::activeModalWidget();
    Frame *frame = Frame::current();
    if (!frame || !frame->widget()->isVisible()) // nobody has logged in
        return;
    if (waits) // read first, since GNOME forgets a refusal that comes before its own dialog is answered
        messagebox("提示", "请先关闭程序中打开的对话框，再注销或关机！");
    if (waits || !Lifecycle::mayclose(*frame))
        session.cancel();
    else if (session.allowsInteraction()) // else the user has called the logout off, and works on
        Lifecycle::end(*frame);
}
}

DesktopSession::DesktopSession()
{
    connect(qApp, &QGuiApplication::commitDataRequest, this, ask);
    // A desktop that starts again what was open would leave the company file out.
    connect(qApp, &QGuiApplication::saveStateRequest, this,
            [](QSessionManager &session) { session.setRestartHint(QSessionManager::RestartNever); });
}
