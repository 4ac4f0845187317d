// Ends the program that it is built into as soon as a dialog has been painted.
#include <QApplication>
#include <QTimer>
#include <QWidget>

#include <cstdlib>

namespace
{
class Watch : public QObject
{
    bool eventFilter(QObject *object, QEvent *event) override
    {
        const auto *window = event->type() == QEvent::Paint ? qobject_cast<const QWidget *>(object) : nullptr;
        if (window && window->isWindow() && window->isModal())
            QTimer::singleShot(0, [] { std::_Exit(0); });
        return false;
    }
};

void watch() { qApp->installEventFilter(new Watch); }
}

Q_COREAPP_STARTUP_FUNCTION(watch)
