/*
 * Gives a grid its row store for life and defines the calls about its definition. The constructor
 * and destructor both go through userows(); the other methods touch no state and answer a fixed
 * value, -1 where a number is expected and an empty one elsewhere.
 */
#include "platform/grid/gridchild.h"
#include "platform/grid/gridcore.h"
#include "platform/grid/rows.h"

// The store is held by a shared_ptr, so it lives as long as anyone still holds it.
GridCore::GridCore() { userows(std::make_shared<RowStore>(0)); }
// Passing null detaches the store in the destructor body, while the members of the grid still
// exist.
GridCore::~GridCore() { userows(nullptr); }

// The second argument has no name and is left as the caller passed it.
int GridCore::create(const QString &, QString &) { return -1; }
int GridCore::setdataobject(const QString &) { return -1; }
QString GridCore::describe(const QString &) const { return {}; }
QString GridCore::modify(const QString &) { return {}; }
int GridCore::setvalues(Col, const QList<std::pair<QString, QString>> &) { return -1; }
int GridCore::columnnumber(Col) const { return -1; }
Value GridCore::property(const GridObject &, Prop, int) const { return {}; }
QString GridCore::viewproperty(const QString &) const { return {}; }
Item GridCore::itemof(const GridObject *) const { return {}; }
int GridCore::findcolumn(QStringView) const { return -1; }
ColType GridCore::columntype(int) const { return {}; }
std::shared_ptr<const Expression> GridCore::computed(QStringView) const { return {}; }
void GridCore::expressionfailed(const QString &, const QString &) const { }
std::shared_ptr<const Expression> GridCore::compiled(const QString &, QString *) const { return {}; }
