/*
 * Defines the calls for moving, typing and choosing in a grid, and the events around them, with
 * fixed answers. Calls that act answer -1, those that read answer an empty value, and the events
 * from editchanged to error answer 0. None of them changes the grid.
 */
#include "platform/grid/gridcore.h"

int GridCore::scrolltorow(int) { return -1; }
QString GridCore::getcolumnname() const { return {}; }
int GridCore::setcolumn(Col) { return -1; }
// gridkey() takes -1 as a refusal: Tab and Enter then answer Key::Used and the current cell stays
// where it is.
int GridCore::accepttext() { return -1; }
QString GridCore::gettext() const { return {}; }
void GridCore::edittext(const QString &) { }
int GridCore::pickchildrow(int) { return -1; }
int GridCore::pickvalue(const QString &) { return -1; }
void GridCore::canceledit() { }
// gridkey() ignores this answer, so Up and Down count as used whether or not the move succeeds.
int GridCore::moveto(int, int) { return -1; }
GridCore::Cell GridCore::nextcell(Cell, bool) const { return {}; }
bool GridCore::iseditable(int, int) const { return false; }
// From here to error() the arguments are ignored and 0 is the answer.
int GridCore::editchanged(int, const Item &, const QString &) { return 0; }
int GridCore::itemchanged(int, const Item &, const QString &) { return 0; }
int GridCore::itemerror(int, const Item &, const QString &) { return 0; }
int GridCore::rowfocuschanging(int, int) { return 0; }
int GridCore::rowfocuschanged(int) { return 0; }
int GridCore::itemfocuschanged(int, const Item &) { return 0; }
int GridCore::retrievestart() { return 0; }
int GridCore::retrieveend(int) { return 0; }
int GridCore::updateend(int, int, int) { return 0; }
int GridCore::dberror(int, const QString &, const QString &, Buffer, int) { return 0; }
int GridCore::error(int, const QString &, const QString &, const QString &, int, int) { return 0; }
void GridCore::showtext(const QString &) { }
void GridCore::cellset(int, int) { }
void GridCore::dropedit() { }
void GridCore::enterfirstcell() { }
