#include "business/business.h"

void registerbusiness() { }
