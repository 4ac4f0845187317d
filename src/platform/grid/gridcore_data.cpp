/*
 * Reads rows from the database into the row store and writes changes back. Reading binds the
 * arguments that the SELECT names, replaces the rows and puts the grids that share the store on
 * its first row; refresh() skips this while the transaction's digest is unchanged. Writing is left
 * to a GridWriter made for the one call, and refused SQL is passed to reportrefusal().
 * settransobject() has to come first: without a transaction retrieve() answers -1.
 */
#include "platform/grid/gridcore.h"
#include "platform/grid/gridtrace.h"
#include "platform/grid/gridwriter.h"
#include "platform/grid/rows.h"
#include "platform/value/convert.h"

using namespace Qt::StringLiterals;

int GridCore::settransobject(Transaction &transaction)
{
    transaction_ = &transaction;
    // Lists read through an earlier transaction count as unread again. Just the address is kept
    // above, so the transaction has to live as long as the grid uses it.
    lists_ = Supply::Unread;
    return 1;
}

int GridCore::setsqlselect(const QString &select)
{
    // modify() answers with an error text, so an empty answer is success.
    return definition_->modify("grid.select=" + quoted(select)).isEmpty() ? 1 : -1;
}

// --- reading ------------------------------------------------------------------

// The SELECT names its arguments in any order and perhaps not all of them.
Arguments GridCore::bound(const QString &select, const Arguments &args) const
{
    const QStringList names = Transaction::parameters(select);
    const QStringList &declared = definition_->arguments();
    Arguments result;
    for (qsizetype i = 0; i < names.size(); i++) {
        // Declared a, b with the values 1, 2 and a SELECT that names b, a give 2, 1. Without
        // declared names the place in the SELECT counts; a name without a value gets an empty one.
        const qsizetype place = declared.isEmpty() ? i : declared.indexOf(names[i]);
        result << (place >= 0 && place < args.size() ? args[place] : Argument(Value()));
    }
    return result;
}

int GridCore::retrieve(const Arguments &args)
{
    if (!transaction_ || !rows_->columns() || definition_->setting(u"select"_s).isEmpty())
        return -1;
    digest_.clear();
    readlists();
    canceledit();
    if (ask("retrievestart", &GridCore::retrievestart) == 1)
        return 0;

    const QString select = definition_->setting(u"select"_s); // the event may have changed it
    RowStore &rows = *rows_;
    rows.clear();
    qsizetype read = 0; // columns
    const auto start = [&](QList<Transaction::Column> &columns) {
        // With 5 columns selected and 3 in the rows, 3 are read; with 2 selected, the third cell
        // stays empty.
        read = std::min(columns.size(), qsizetype(rows.columns()));
        for (int i = 0; i < std::min(int(read), definition_->columncount()); i++)
            if (const ColType type = definition_->column(i + 1).coltype; type.kind != ColType::Any)
                columns[i].type = type;
    };
    const auto add = [&](Value *values) {
        QList<Value> cells(rows.columns());
        std::move(values, values + read, cells.begin());
        rows.insert(0, Primary, std::move(cells), NotModified);
    };
    const SqlError refused = transaction_->query(select, bound(select, args), start, add);
    if (refused)
        rows.clear();
    else
        filterrows();

    // Grids that had a current row and now have another number: 5 to 1 counts, 1 to 1 and 0 to 1
    // do not. Their handlers run after the loop, when all grids on these rows are up to date.
    std::vector<GridCore *> moved;
    for (GridCore *grid : rows.grids) {
        const int before = std::exchange(grid->current_, std::min(1, rowcount()));
        if (before && before != grid->current_)
            moved.push_back(grid);
        if (grid != this)
            grid->dropedit();
        grid->rowschanged();
        grid->currentchanged();
    }
    if (refused)
        reportrefusal(select, Primary, 0);
    rows.each([&](GridCore &grid) {
        if (std::ranges::count(moved, &grid))
            grid.tell("rowfocuschanged", &GridCore::rowfocuschanged, grid.current_);
    });
    const int count = rowcount();
    tell("retrieveend", &GridCore::retrieveend, count);
    return refused ? -1 : count;
}

int GridCore::refresh()
{
    // retrieve() empties digest_, so the new digest is stored after it, and a direct retrieve()
    // makes the next refresh() read again. An empty digest never counts as unchanged.
    const QString digest = transaction_ ? transaction_->digest(definition_->setting(u"select"_s)) : QString();
    if (!digest.isEmpty() && digest == digest_)
        return rowcount();
    const int count = retrieve();
    if (count >= 0)
        digest_ = digest;
    return count;
}

void GridCore::reportrefusal(const QString &sql, Buffer buffer, int row)
{
    // Copied before the event, since a handler may use the transaction again.
    const QString text = transaction_->sqlerrtext;
    if (ask("dberror", &GridCore::dberror, transaction_->sqldbcode, text, sql, buffer, row) != 1)
        showtext(text);
}

// --- writing ------------------------------------------------------------------

int GridCore::update(bool accept, bool resetflag)
{
    if (accept && GridCore::accepttext() == -1)
        return -1;
    GridWriter writer(*rows_, *definition_, transaction_);
    if (!writer.write()) {
        if (writer.refusal)
            reportrefusal(writer.refusal->sql, writer.refusal->buffer, writer.refusal->row);
        return -1;
    }
    writer.storekeys();
    if (resetflag)
        GridCore::resetupdate();
    else
        for (GridCore *grid : rows_->grids)
            grid->cellchanged(0);
    tell("updateend", &GridCore::updateend, writer.inserted, writer.updated, writer.deleted);
    return 1;
}

int GridCore::updatedeleted()
{
    GridWriter writer(*rows_, *definition_, transaction_);
    if (!writer.deleterows()) {
        if (writer.refusal)
            reportrefusal(writer.refusal->sql, writer.refusal->buffer, writer.refusal->row);
        return -1;
    }
    // Reached after a successful write; after a refusal the deleted rows stay in their buffer.
    rows_->clear(Delete);
    return 1;
}

Reading<bool> GridCore::isasread(Col column, const Value &value)
{
    const GridWriter writer(*rows_, *definition_, transaction_);
    return writer.isasread(definition_->column(columnnumber(column)).updatecolumn, value);
}
