#include "services/globals.h"

#include "platform/system/profile.h"

#include <QCoreApplication>

n_cst_appmanager gnv_app;

QString n_cst_appmanager::is_apppath() const { return QCoreApplication::applicationDirPath(); }

QString n_cst_appmanager::of_getnetwork() const { return registryget(rootpos + "\\Option", "Network"); }

void n_cst_appmanager::pfc_open(const QString &)
{
    // dbstop.exe stops the database of a company file. Here the database is part of the
    // program, so closing the file is enough.
    registerprogram("dbstop.exe", [](const QStringList &) {
        sqlca.disconnect();
        return 1;
    });
}
