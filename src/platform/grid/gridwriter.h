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
// Deletes come first, then updates, then inserts, so that a key is free before another row takes it. Rows are found by
// the original values of their key columns. A changed key is updated in place, because a grid need not hold all columns
// of its table. Rows may exchange their keys, and the values of a column with unique=yes: they are first moved out of
// each other's way. No two rows may end with the same key.
//
// Another user may have changed a row since it was read. A cell that users type into is overwritten, or deleted with
// its row, only if the table still holds what was read. Cells that only the program fills in are not compared. A column
// with compare=no is never compared, one with compare=yes always: it identifies the row if the last key column is a
// mere line number. Deleting a row that is already gone succeeds.
//
// write() never changes the grid's own rows.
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

    // False after the first refusal, or if there is no table for the changes.
    [[nodiscard]] bool write() { return deleterows() && updaterows() && insertrows(); }
    [[nodiscard]] bool deleterows();
    void storekeys(); // puts the keys generated for new rows into them

    // Whether the table's rows with this value in the column are exactly the ones that were read, unchanged in all
    // cells that are compared.
    Reading<bool> isasread(const QString &column, const Value &value) const;

    std::optional<Refusal> refusal;
    int inserted = 0, updated = 0, deleted = 0;

private:
    struct Column {
        int number;
        QString name;
        ColType type;
        bool key, unique, update;
        bool guarded, identifies; // compared when overwritten; compared whenever its row is written
    };
    using Columns = std::vector<const Column *>;
    struct Place {
        Buffer buffer;
        int row;
    };
    struct Edit { // of one row, made only if the compared cells are still as read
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
    Reading<const Column *> generatedkey() const; // null if the grid supplies the keys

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
    QHash<std::pair<const Row *, int>, Value> parked_; // temporary values of cells whose old value another row takes
    Decimal lowest_;                                   // numbers below it are free for such cells
    int parks_ = 0;                                    // how many temporary values have been used
    struct GeneratedKey {
        Place place;
        int column;
        Value key;
    };
    std::vector<GeneratedKey> generated_;
};
