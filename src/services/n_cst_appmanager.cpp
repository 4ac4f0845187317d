#include "services/globals.h"

#include "platform/system/profile.h"

#include <QCoreApplication>

n_cst_appmanager gnv_app;

QString n_cst_appmanager::is_apppath() const { return QCoreApplication::applicationDirPath(); }

QString n_cst_appmanager::of_getnetwork() const { return registryget(rootpos + "\\Option", "Network"); }

void n_cst_appmanager::pfc_open(const QString &)
{
    // The program that stops the database of a company file. The database is part of
    // this program, so that closing the file is all there is to it.
    registerprogram("dbstop.exe", [](const QStringList &) {
        sqlca.disconnect();
        return 1;
    });
}
