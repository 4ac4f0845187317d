#include "syskit/syskit.h"

void registersyskit() { }
