/*
 * Registers the four dialogs under their class names, which has to happen before one of them is
 * asked for by name.
 */
#include "term/term.h"

#include "platform/ui/application.h"
#include "term/w_input_money.h"
#include "term/w_term_date_range.h"
#include "term/w_term_no.h"
#include "term/w_term_yyyymm.h"

void registerterm()
{
    registerclass<w_input_money>("w_input_money");
    registerclass<w_term_date_range>("w_term_date_range");
    registerclass<w_term_no>("w_term_no");
    registerclass<w_term_yyyymm>("w_term_yyyymm");
}
