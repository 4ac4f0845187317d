/*
 * Ties class names to their C++ types through registerclass, so it has to run before one of these
 * names is looked up.
 */
#include "templates/templates.h"

#include "platform/ui/application.h"
#include "templates/w_dberror.h"
#include "templates/w_dict_edit.h"
#include "templates/w_dw_preview.h"
#include "templates/w_mismdimain.h"
#include "templates/w_navigation.h"

void registertemplates()
{
    registerclass<w_dberror>("w_dberror");
    registerclass<w_dict_edit>("w_dict_edit");
    registerclass<w_dw_preview>("w_dw_preview");
    registerclass<w_mismdimain>("w_mismdimain");
    registerclass<w_navigation>("w_navigation");
    registerclass<u_navigation_lv>("u_navigation_lv");
}
