#pragma once

#include "uibase/grid/u_dw.h"

#include <functional>

// The values of a record, empty for a column that its list lacks.
struct record_cells {
    const u_dw &records;
    int row;
    bool original = false; // as read or last saved

    Value operator()(const QString &column) const
    {
        return records.columnnumber(column) ? records.getitem(row, column, Primary, original) : Value();
    }
    Value before(const QString &column) const { return record_cells{records, row, true}(column); }
};

// A rule by which cells of a record were probably typed by mistake.
struct mistake_rule {
    QString column, other;                                  // that do not fit together; one may be wrong by itself
    std::function<bool(const record_cells &value)> applies; // comparisons with an empty cell are false
    QString text;                                           // %1 and %2 become the contents of the cells
};

// In a list with codes, names and initials: a name typed as the code, or what follows a name typed as its initials.
QList<mistake_rule> f_wrongcells(const QString &code, const QString &name);

// A price that is higher than the one in another column, if there is one.
mistake_rule f_toohigh(const QString &price, const QString &limit, const QString &text);

// Asks before a list is saved with such cells. What a rule applied to already when the record was read or last saved is
// intended, and so is what the user has agreed to once.
class record_mistakes
{
public:
    // `code` and `name` are the columns that identify a record.
    record_mistakes(const QString &code, const QString &name, const QList<mistake_rule> &rules) :
        i_code(code), i_name(name), i_rules(rules)
    {
    }

    // False after 取消, with the cursor in the first of the cells.
    bool agreed(u_dw &records);

private:
    struct found {
        const mistake_rule *rule;
        QString column, text;
    };
    QList<found> mistakesin(const u_dw &records, int row) const;

    QString i_code, i_name;
    QList<mistake_rule> i_rules;
    QStringList i_agreed; // texts, each after the number of its record
};
