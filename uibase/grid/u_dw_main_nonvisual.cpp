/*
 * Sets up a main grid that starts out hidden.
 */
#include "uibase/grid/u_dw_main_nonvisual.h"

u_dw_main_nonvisual::u_dw_main_nonvisual(ControlOwner *owner, const Design &design) : u_dw_main(owner, design)
{
    setvisible(false);
    i_b_auto_set_dict = false;
}
