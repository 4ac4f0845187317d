#pragma once

#include "platform/grid/gridcore.h"
#include "platform/sql/reading.h"

// A column whose cells name records of another table.
struct reference {
    QString column;
    QString what;          // what the user calls such a record
    QString select;        // returns those of the given keys that are stored
    bool optional = false; // the key 0 is allowed, and names no record

    static reference partner(const QString &column, const QString &what);
    static reference product(const QString &column);
    static reference warehouse(const QString &column);
    static reference staff(const QString &column);
    static reference entry(const QString &column, const QString &what, const QString &list); // of a code list

    // The place, from 1, of the first key whose record is gone; 0 if there is none. One statement checks all keys. An
    // empty key names no record, nor does one below 0, which stands for a balance.
    Reading<int> firstgone(const QList<Value> &keys) const;
};

// For pfc_recheck: "" if all records exist that new rows and changed cells of the grid name, otherwise the refusal.
// Empty cells and the key 0 name no record.
QString f_findgone(const GridCore &grid, std::initializer_list<reference> references);
