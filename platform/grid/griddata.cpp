/*
 * Defines the GridCore calls for transaction, select, update and retrieval; each ignores its
 * arguments and answers -1.
 */
#include "platform/grid/gridcore.h"
#include "platform/grid/rows.h"

int GridCore::settransobject(Transaction &) { return -1; }
int GridCore::setsqlselect(const QString &) { return -1; }
int GridCore::update(bool, bool) { return -1; }
int GridCore::updatedeleted() { return -1; }

int GridCore::retrieve(const Arguments &) { return -1; }
