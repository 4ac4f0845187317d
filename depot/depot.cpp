/*
 * registerdepot has an empty body, so the call in enteryear runs no code.
 */
#include "depot/depot.h"

void registerdepot() { }
