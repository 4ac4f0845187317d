#include "tests/user.h"

#include <QApplication>
#include <QTemporaryDir>

static QtMessageHandler usual;

// A wrong modify() is a fault of the program. Other warnings may be what a test is about.
static void warning(QtMsgType type, const QMessageLogContext &context, const QString &text)
{
    if (qstrcmp(context.category, "modify") == 0)
        ADD_FAILURE() << "wrong modify: " << text.toStdString();
    else
        usual(type, context, text);
}

int main(int argc, char **argv)
{
    withoutdesktop();                    // to watch a test, add -platform xcb
    qputenv("CUPS_SERVER", "/dev/null"); // no test reaches a printer
    const QTemporaryDir home;            // the developer's settings and companies are left alone
    for (const char *folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME"})
        qputenv(folder, QFile::encodeName(home.path()));
    testing::InitGoogleTest(&argc, argv);
    QApplication application(argc, argv);
    usual = qInstallMessageHandler(warning);
    setmessageboxhook(unexpectedbox);
    setfiledialoghook(unexpectedfiledialog);
    setdialoghook(unexpecteddialog);
    return RUN_ALL_TESTS();
}
