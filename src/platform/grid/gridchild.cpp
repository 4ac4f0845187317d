/*
 * Holds the rows of a drop-down list and translates between the keys that the parent's cells store
 * and the texts they show. The parent's column definition names the key and display columns, and
 * both are looked up again on each call. textof() and lookup() search the row store by key, while
 * the functions that take or return a row number work on the rows shown. A failed read puts the
 * old rows back before the parent hears of it.
 */
#include "platform/grid/gridchild.h"

#include "platform/grid/rows.h"
#include "platform/value/convert.h"

using namespace Qt::StringLiterals;

GridChild::GridChild(GridCore &parent, int column, const QString &name) : parent_(parent), column_(column), name_(name)
{
    setdataobject(name);
}

int GridChild::retrieve(const Arguments &args)
{
    const FullState former = getfullstate();
    failure_ = {};
    const int count = GridCore::retrieve(args);
    if (count >= 0) {
        retrieved_ = true;
        return count;
    }
    // Has to precede isdue(), which counts shown, filtered and deleted rows: after a failed first
    // read the list must look empty again to be marked Missing.
    setfullstate(former);
    if (isdue())
        parent_.lists_ = Supply::Missing;
    if (failure_)
        parent_.listfailed(failure_.text);
    return -1;
}

int GridChild::dberror(int code, const QString &text, const QString &, Buffer, int)
{
    // Kept for retrieve(), which passes the text to the parent once the old rows are back.
    failure_ = {code, text};
    return 1;
}

bool GridChild::isdue() const
{
    return !retrieved_ && rows_->grids.size() == 1 && !rowcount() && !filteredcount() && !deletedcount() &&
        definition().arguments().isEmpty() && !definition().setting(u"select"_s).isEmpty();
}

int GridChild::filter()
{
    const int answer = GridCore::filter();
    if (!rowcount() || !parent_.getrow() || parent_.getcolumn() != column_)
        return answer;
    // If several rows have the same text, the one that was picked stays chosen.
    const std::optional<QString> &picked = parent_.edit_.data;
    // With keys 7 and 9 both shown as "Smith", picking 9 finds its own row here, where match()
    // would stop at 7.
    const int row = parent_.ispending() && picked ? rowof(*picked) : 0;
    // Without a match, 0 becomes row 1.
    current_ = row ? row : std::max(1, match(parent_.gettext(), true));
    return answer;
}

int GridChild::datacolumn() const
{
    return columnnumber(parent_.definition().column(column_).text(Prop::DddwDataColumn));
}

int GridChild::displaycolumn() const
{
    const int display = columnnumber(parent_.definition().column(column_).text(Prop::DddwDisplayColumn));
    return display ? display : datacolumn();
}

std::optional<QString> GridChild::textof(const Value &key) const
{
    const int data = datacolumn(), display = displaycolumn();
    const Row *row = data ? rows_->lookup(data, key) : nullptr;
    if (!row)
        return {};
    // Row 0, since the row found by key need not be among those shown.
    return formatted(definition().column(display), row->value(display), 0);
}

Value GridChild::lookup(const Value &key, int column) const
{
    const int data = datacolumn();
    const Row *row = data ? rows_->lookup(data, key) : nullptr;
    return row ? row->value(column) : Value();
}

QString GridChild::text(int row) const
{
    const int display = displaycolumn();
    return display ? formatted(definition().column(display), getcell(row, display), row) : QString();
}

QString GridChild::key(int row) const { return totext(getcell(row, datacolumn())); }

// A failed search, -1, also becomes 0.
int GridChild::rowof(const Value &key) const { return std::max(0, findvalue(datacolumn(), key, 1, rowcount())); }

int GridChild::match(const QString &text, bool orkey) const
{
    const int data = datacolumn(), display = displaycolumn();
    if (!display)
        return 0;
    const GridObject &object = definition().column(display);
    const auto matches = [&](const QString &other) { return !text.compare(other, Qt::CaseInsensitive); };
    for (int row = 1; row <= rowcount(); row++)
        if (matches(formatted(object, cell(row, display, false), row)) ||
            (orkey && matches(totext(cell(row, data, false)))))
            return row;
    return 0;
}
