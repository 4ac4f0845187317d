/*
 * Registers the window class w_ckxx under its own name, so that it can be opened by that name.
 */
#include "masterfile/masterfile.h"

#include "masterfile/w_ckxx.h"

void registermasterfile() { registerclass<w_ckxx>("w_ckxx"); }
