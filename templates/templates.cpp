/*
 * Registers w_dict_edit under its class name, given as a string.
 */
#include "templates/templates.h"

#include "platform/ui/application.h"
#include "templates/w_dict_edit.h"

void registertemplates() { registerclass<w_dict_edit>("w_dict_edit"); }
