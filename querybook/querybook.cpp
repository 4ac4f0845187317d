/*
 * Gives registerfolders an empty registration step to call like the others.
 */
#include "querybook/querybook.h"

void registerquerybook() { }
