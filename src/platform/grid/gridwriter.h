#pragma once

#include "platform/grid/definition.h"
#include "platform/grid/rows.h"
#include "platform/sql/transaction.h"

#include <QHash>
#include <QString>

#include <optional>
#include <vector>

// Writes the pending changes of a grid into its table, without COMMIT.
//
// The deleted rows go first, then changed ones are written, then new ones, so
// that keys are free before another row takes them. Rows are found by the
// original values of their key columns. A changed key is written in place,
// because a grid need not hold all columns of its table. Rows may exchange their keys, and
// the values of a column with unique=yes: they first move out of each other's way. No two rows
// may end with the same key.
//
// Somebody else may have stored the row since it was read. Cells that people type into
// are overwritten, or deleted with their row, only while they hold what was read; what
// the program fills in is its own matter. A column with compare=no is never compared.
// One with compare=yes always is: it tells which row this is, where the last key column
// is a mere line number. A row that is gone already counts as deleted.
//
// The rows themselves stay as they are, whatever happens.
class GridWriter
{
public:
    // What was refused; the transaction holds the reason.
    struct Refusal {
        QString sql;
        Buffer buffer;
        int row;
    };

    GridWriter(RowStore &rows, const Definition &definition, Transaction *transaction);

    // False at the first refusal, or when there is no table to write to.
    [[nodiscard]] bool write() { return deleterows() && updaterows() && insertrows(); }
    [[nodiscard]] bool deleterows();
    void storekeys(); // puts the keys drawn for new rows into these

    // Whether the table holds just the rows that were read with this value in its column, and in
    // them what was read in all cells that are compared.
    Reading<bool> isasread(const QString &column, const Value &value) const;

    std::optional<Refusal> refusal;
    int inserted = 0, updated = 0, deleted = 0;

private:
    struct Column {
        int number;
        QString name;
        ColType type;
        bool key, unique, update;
        bool guarded, identifies; // compared when it is overwritten; whenever its row is written
    };
    using Columns = std::vector<const Column *>;
    struct Place {
        Buffer buffer;
        int row;
    };
    struct Edit { // of one row, if these cells are as they were read
        Place place;
        QString statement; // UPDATE or DELETE, without a condition
        Arguments args;
        Columns compared;
    };

    bool updaterows();
    bool insertrows();
    bool change(const std::vector<Edit> &edits);
    bool insist(const Edit &edit);
    bool gone(Place place, const QString &sql);
    bool makeroom(const Column &column);
    bool park(const std::vector<Place> &places, const Column &column);
    Value freevalue(ColType type);
    bool findlowest(const Row &row, const Column &column);
    bool arenumberedtogether(const Row &one, const Row &other, const Column &column) const;
    Reading<const Column *> generatedkey() const; // null when the grid gives the keys

    const Row &at(Place place) const { return rows_.at(place.row, place.buffer); }
    Value stored(const Row &row, const Column &column) const // as far as we know
    {
        return parked_.value({&row, column.number}, row.original(column.number));
    }
    QString condition(const Row &row, Arguments &args, const Column *without = nullptr) const;
    template <typename F> Columns compared(F overwritten) const;
    bool execute(const QString &sql, const Arguments &args, Place place);
    bool refuse(int code, const QString &text, const QString &sql, Place place);
    bool failed(const QString &sql, Place place); // for the transaction's own reason

    RowStore &rows_;
    Transaction *transaction_;
    QString table_;               // "" = nowhere to write to
    std::vector<Column> columns_; // of that table
    bool haskey_ = false;
    std::vector<Place> changed_, added_;
    QHash<std::pair<const Row *, int>, Value> parked_; // free values in cells that others take over, by column
    Decimal lowest_; // of the numbers that will stand in such cells or have been parked there
    int parks_ = 0;  // how many free values have been given
    struct Drawn {
        Place place;
        int column;
        Value key;
    };
    std::vector<Drawn> drawn_;
};
