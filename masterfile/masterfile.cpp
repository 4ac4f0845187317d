#include "masterfile/masterfile.h"

void registermasterfile() { }
