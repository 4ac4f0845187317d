/*
 * Registers three classes, each under a string spelled like the class itself, so that they can be
 * found by name.
 */
#include "uibase/uibase.h"

#include "uibase/grid/u_dw_main_nonvisual.h"
#include "uibase/grid/u_dwinput_excelflag_pop.h"
#include "uibase/menu/u_panel_menu_lv.h"

#include "platform/ui/application.h"

void registeruibase()
{
    registerclass<u_dw_main_nonvisual>("u_dw_main_nonvisual");
    registerclass<u_dwinput_excelflag_pop>("u_dwinput_excelflag_pop");
    registerclass<u_panel_menu_lv>("u_panel_menu_lv");
}
