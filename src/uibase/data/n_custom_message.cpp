/*
 * Defines the one shared object through which windows exchange values.
 */
#include "uibase/data/n_custom_message.h"

n_custom_message usemessage;
