/*
 * Passes a year and month from usemessage to the picker and the clicked ones back.
 */
#include "term/w_term_yyyymm.h"

#include "uibase/data/n_custom_message.h"

int w_term_yyyymm::open()
{
    w_response::open();
    // The year must be set first, because of_set_mm starts from it.
    uo_1.of_set_yyyy(int(usemessage.longparm));
    uo_1.of_set_mm(int(usemessage.longparmex));
    return 0;
}

int w_term_yyyymm::picker::pfc_selected_month(int aiyyyy, int aimm)
{
    usemessage.longparm = aiyyyy;
    usemessage.longparmex = aimm;
    return owner<w_term_yyyymm>().answer("OK");
}
