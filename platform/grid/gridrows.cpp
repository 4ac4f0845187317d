/*
 * Answers calls on rows and cells with fixed results that depend on no argument and change
 * nothing. Functions that return int give -1, those that return bool give false, and the others
 * give a default-built value. The counts are -1 too, so a loop from row 1 up to rowcount() does
 * not run at all.
 */
#include "platform/grid/gridcore.h"
#include "platform/grid/rows.h"

int GridCore::rowcount() const { return -1; }
int GridCore::modifiedcount() const { return -1; }
int GridCore::deletedcount() const { return -1; }
int GridCore::filteredcount() const { return -1; }
int GridCore::insertrow(int) { return -1; }
int GridCore::deleterow(int) { return -1; }
int GridCore::reset() { return -1; }
int GridCore::restorerow(int) { return -1; }
int GridCore::rowsmove(int, int, Buffer, int, Buffer) { return -1; }
int GridCore::rowscopy(int, int, Buffer, GridCore &, int, Buffer) { return -1; }
int GridCore::setitem(int, Col, const Value &) { return -1; }
int GridCore::setcell(int, Col, const Value &) { return -1; }
Value GridCore::getcell(int, Col) const { return {}; }
Value GridCore::getitem(int, Col, Buffer, bool) const { return {}; }
Value GridCore::getitemstring(int, Col, Buffer, bool) const { return {}; }
Value GridCore::getitemnumber(int, Col, Buffer, bool) const { return {}; }
Value GridCore::getitemdecimal(int, Col, Buffer, bool) const { return {}; }
Value GridCore::getitemdate(int, Col, Buffer, bool) const { return {}; }
Value GridCore::getitemdatetime(int, Col, Buffer, bool) const { return {}; }
RowStatus GridCore::getitemstatus(int, Col, Buffer) const { return {}; }
int GridCore::setitemstatus(int, Col, Buffer, RowStatus) { return -1; }
int GridCore::resetupdate() { return -1; }
qint64 GridCore::getrowidfromrow(int) const { return {}; }
int GridCore::getrowfromrowid(qint64) const { return -1; }
GridCore::FullState GridCore::getfullstate() const { return {}; }
int GridCore::setfullstate(const FullState &) { return -1; }
int GridCore::selectrow(int, bool) { return -1; }
bool GridCore::isselected(int) const { return false; }
int GridCore::getselectedrow(int) const { return -1; }
int GridCore::sharedata(GridCore &) { return -1; }
const Value &GridCore::cell(int, int, bool) const
{
    // The function returns a reference, so the object behind it must outlive the call; a local or
    // temporary Value would leave the caller with a dangling reference. This one is built on the
    // first call and shared by all callers.
    static const Value null;
    return null;
}
bool GridCore::isrownew(int) const { return false; }
quint64 GridCore::revision() const { return {}; }
