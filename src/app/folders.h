/*
 * Calls the registration function of each folder in turn, so that classes can be created by name;
 * main does this before it starts the program with run, which needs the names.
 */
#pragma once

#include "business/business.h"
#include "depot/depot.h"
#include "fun/functions.h"
#include "invoicing/invoicing.h"
#include "masterfile/masterfile.h"
#include "querybook/querybook.h"
#include "syskit/syskit.h"
#include "templates/templates.h"
#include "term/term.h"
#include "uibase/uibase.h"
#include "vantor_menu/menus.h"

// Makes the classes of all folders known by their names.
inline void registerfolders()
{
    registeruibase();
    registerfun();
    registertemplates();
    registersyskit();
    registermasterfile();
    registerterm();
    registerbusiness();
    registerdepot();
    registerinvoicing();
    registerquerybook();
    registermenus();
}
