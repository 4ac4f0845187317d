// makeyear NEW COMPANY [LAST]: copies the company file NEW, which has no documents, to COMPANY and adds a
// year of business. The year ends on the day LAST, written as 2027-01-31, or by default as data/habits.h says.
//
// At the first refusal the program prints it and quits, and COMPANY is not written.

#include "data/habits.h"
#include "data/year.h"
#include "services/globals.h"

#include "platform/system/files.h"
#include "platform/ui/testing.h"

#include <QApplication>
#include <QDir>

#include <cstdio>

namespace
{
[[noreturn]] void fail(const QString &text)
{
    std::fprintf(stderr, "%s\n", qUtf8Printable(text));
    std::_Exit(1);
}

// Any warning is a fault in the program, except those of Qt about the missing screen.
void complain(QtMsgType type, const QMessageLogContext &, const QString &text)
{
    if (type != QtDebugMsg && type != QtInfoMsg && !text.startsWith("This plugin") &&
        !text.startsWith("QStandardPaths"))
        fail(text);
}
}

int main(int argc, char **argv)
{
    withoutdesktop();
    qInstallMessageHandler(complain);
    QApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    const QDate last = arguments.size() == 4 ? QDate::fromString(arguments[3], Qt::ISODate) : lastday;
    if (arguments.size() < 3 || arguments.size() > 4 || !last.isValid()) {
        std::fputs("makeyear NEW COMPANY [LAST]\n", stderr);
        return 2;
    }
    QDir folder(arguments[2] + ".new"); // stays after a refusal, with all that was entered
    folder.removeRecursively();
    folder.mkpath(".");
    const QString company = folder.filePath("company.vtd");
    setsettingsfolder(folder.path());

    if (copyfile(arguments[1], company) != 1 || sqlca.connect(company) != 0)
        fail("cannot open " + arguments[1]);
    if (const SqlError failed = sqlca.immediate("pragma synchronous = off")) // a crash loses nothing that matters
        fail(failed.text);
    if (const QString refusal = enteryear(last); !refusal.isEmpty())
        fail(refusal);
    sqlca.disconnect();
    if (std::rename(company.toUtf8(), arguments[2].toUtf8()) != 0)
        fail("cannot write " + arguments[2]);
    folder.removeRecursively();
    return 0;
}
