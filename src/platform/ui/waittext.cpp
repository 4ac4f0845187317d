#include "platform/ui/waittext.h"

#include "platform/ui/lifecycle.h"
#include "platform/ui/theme.h"

#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QLabel>
#include <QScreen>
#include <QWindow>

namespace
{
QPointer<QLabel> label;

void awaitexposure()
{
    const QDeadlineTimer deadline(Lifecycle::holdframe ? 50 : 1000); // the start must not wait long
    while (!label->windowHandle()->isExposed() && !deadline.hasExpired())
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}
}

// The text is a label on the window: a new window would show nothing until the event loop runs again. Only before the
// first window and after the last one does it have to be a window itself.
void showwait(const QString &text)
{
    QWidget *front = Lifecycle::front();
    if (!label || label->parentWidget() != front) {
        delete label;
        label = new QLabel(front);
        if (!front)
            label->setWindowFlags(Qt::ToolTip); // takes no focus from the next window
        label->setTextFormat(Qt::PlainText);
        label->setAlignment(Qt::AlignCenter);
        label->setStyleSheet(QString("background: %1; color: %2; border: 1px solid %3; padding: 16px 28px")
                                 .arg(theme::base.name(), theme::ink.name(), theme::accent.name()));
    }
    label->setText(text);
    label->adjustSize();
    QRect place = label->rect();
    place.moveCenter(front ? front->rect().center() : label->screen()->geometry().center());
    label->move(place.topLeft());
    label->show();
    label->raise();
    if (!front)
        awaitexposure();
    label->repaint();
}

void closewait() { delete label; }

WaitingPointer::WaitingPointer() { QGuiApplication::setOverrideCursor(Qt::WaitCursor); }

WaitingPointer::~WaitingPointer() { QGuiApplication::restoreOverrideCursor(); }

void showlongwait(LongWait::Length length, const QString &text)
{
    static std::optional<WaitingPointer> pointer;
    static bool own = false;
    if (length == LongWait::Over) {
        pointer.reset();
        if (std::exchange(own, false))
            closewait();
        return;
    }
    if (!pointer)
        pointer.emplace();
    // Without a window the text would need an event loop, which must not run within an SQL statement.
    if (length == LongWait::Long && !label && Lifecycle::front()) {
        showwait(text);
        own = true;
    }
}
