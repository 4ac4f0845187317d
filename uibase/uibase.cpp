/*
 * Registers u_stb_cell by name, which must come before a status bar opens its cells.
 */
#include "uibase/uibase.h"

#include "uibase/u_stb_cell.h"

#include "platform/ui/application.h"

void registeruibase() { registerclass<u_stb_cell>("u_stb_cell"); }
