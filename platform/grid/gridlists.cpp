/*
 * Answers with empty text, a null child or a default-built Value whatever the arguments; callers
 * of getchild() must allow for null.
 */
#include "platform/grid/gridchild.h"
#include "platform/grid/gridcore.h"

QString GridCore::displaytext(const GridObject &, int) const { return {}; }
GridCore *GridCore::getchild(Col) const { return {}; }
Value GridCore::lookup(Col, const Value &, Col) const { return {}; }
QString GridCore::lookupdisplay(int, int) const { return {}; }
void GridCore::loadchildren() { }
