/*
 * Defines registerinvoicing(), which has an empty body and so registers no class.
 */
#include "invoicing/invoicing.h"

void registerinvoicing() { }
