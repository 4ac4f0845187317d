#include "platform/grid/datastore.h"
