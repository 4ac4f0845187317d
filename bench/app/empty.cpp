// The smallest program with a window, which shows the argument if there is one.
#include <QApplication>
#include <QLabel>

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    const std::unique_ptr<QWidget> window(argc > 1 ? new QLabel(argv[1]) : new QWidget);
    window->setWindowModality(Qt::ApplicationModal);
    window->show();
    return QApplication::exec();
}
