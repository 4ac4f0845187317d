#include "tests/user.h"

#include <QApplication>

int main(int argc, char **argv)
{
    withoutdesktop();                    // whoever wants to watch a test adds -platform xcb
    qputenv("CUPS_SERVER", "/dev/null"); // none reaches a printer
    testing::InitGoogleTest(&argc, argv);
    QApplication application(argc, argv);
    setmessageboxhook(unexpectedbox);
    setfiledialoghook(unexpectedfiledialog);
    setdialoghook(unexpecteddialog);
    return RUN_ALL_TESTS();
}
