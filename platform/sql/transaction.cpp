#include "platform/sql/transaction.h"
