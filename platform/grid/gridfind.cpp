#include "platform/grid/gridcore.h"
#include "platform/grid/rows.h"

int GridCore::find(const QString &, int, int) const { return -1; }
int GridCore::findvalue(Col, const Value &, int, int) const { return -1; }
int GridCore::setfilter(const QString &) { return -1; }
int GridCore::filter() { return -1; }
int GridCore::setsort(const QString &) { return -1; }
int GridCore::sort() { return -1; }
