#include "tests/user.h"

#include <QApplication>

int main(int argc, char **argv)
{
    // No test needs a screen; whoever wants to watch one sets the platform.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("CUPS_SERVER", "/dev/null"); // nor does one reach a printer
    testing::InitGoogleTest(&argc, argv);
    QApplication application(argc, argv);
    setmessageboxhook(unexpectedbox);
    setfiledialoghook(unexpectedfiledialog);
    setdialoghook(unexpecteddialog);
    return RUN_ALL_TESTS();
}
