#include "platform/ui/testing.h"

#include "platform/ui/application.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/lifecycle.h"

#include <QApplication>

namespace
{
// What happens between two strokes of the user.
void rest()
{
    QCoreApplication::processEvents();
    runposted();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

void enter(Control &control)
{
    rest();
    if (Lifecycle::controlof(QApplication::focusWidget()) != &control)
        control.setfocus();
}
}

void type(Control &control, const QString &text)
{
    enter(control);
    for (const QChar character : text) {
        QWidget *receiver = QApplication::focusWidget();
        if (!receiver)
            return;
        QKeyEvent press(QEvent::KeyPress, character.toUpper().unicode(), {}, character);
        QApplication::sendEvent(receiver, &press);
        rest();
    }
}

void press(Control &control, int code, int flags)
{
    enter(control);
    if (QWidget *receiver = QApplication::focusWidget())
        sendstroke(receiver, code, 1, flags);
    rest();
}
