/*
 * Defines the shared gnv_app object and answers the running executable's directory.
 */
#include "services/globals.h"

#include <QCoreApplication>

n_cst_appmanager gnv_app;

QString n_cst_appmanager::is_apppath() const { return QCoreApplication::applicationDirPath(); }
