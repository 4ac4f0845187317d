/*
 * Starts FcInit on a second thread while QApplication is built, then has each module register
 * itself and runs the main window with the command line's words joined by spaces. The handler for
 * a missing screen is in place only while QApplication is built; there a fatal message ends the
 * program with one line and exit code 1.
 */
#include "business/business.h"
#include "depot/depot.h"
#include "invoicing/invoicing.h"
#include "masterfile/masterfile.h"
#include "querybook/querybook.h"
#include "syskit/syskit.h"
#include "syskit/w_login.h"
#include "templates/templates.h"
#include "term/term.h"
#include "uibase/uibase.h"
#include "vantor/vantor.h"
#include "vantor_menu/menus.h"

#include <QApplication>

#include <fontconfig/fontconfig.h>

#include <cstdio>
#include <cstdlib>
#include <future>

// Without a screen Qt would end the program with a page of hints.
static void noscreen(QtMsgType type, const QMessageLogContext &, const QString &)
{
    if (type != QtFatalMsg)
        return;
    std::fputs("There is no screen to show the program on.\n", stderr);
    std::_Exit(1);
}

int main(int argc, char **argv)
{
    const auto fonts = std::async(std::launch::async, FcInit); // reads a hundred files, while Qt connects to the screen
    const QtMessageHandler handler = qInstallMessageHandler(noscreen);
    QApplication application(argc, argv);
    qInstallMessageHandler(handler);

    registeruibase();
    registertemplates();
    registersyskit();
    registermasterfile();
    registerterm();
    registerbusiness();
    registerdepot();
    registerinvoicing();
    registerquerybook();
    registermenus();

    // The future's destructor would wait as well, but only when main ends.
    fonts.wait();
    vantor program;
    return run(program, application.arguments().mid(1).join(' '), f_login);
}
