// Built into a program: writes a character and exits as soon as a dialog has been painted.
#include <QApplication>
#include <QWidget>

#include <cstdlib>
#include <unistd.h>

namespace
{
class Watch : public QObject
{
    bool eventFilter(QObject *object, QEvent *event) override
    {
        const auto *window = event->type() == QEvent::Paint ? qobject_cast<const QWidget *>(object) : nullptr;
        if (window && window->isWindow() && window->isModal())
            QMetaObject::invokeMethod(
                this, [] { std::_Exit(write(STDOUT_FILENO, "*", 1) != 1); }, Qt::QueuedConnection);
        return false;
    }
};

void watch() { qApp->installEventFilter(new Watch); }
}

Q_COREAPP_STARTUP_FUNCTION(watch)
