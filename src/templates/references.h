#pragma once

#include "platform/grid/gridcore.h"
#include "platform/sql/reading.h"

// A column whose cells name records of another table.
struct reference {
    QString column;
    QString what;          // the user calls such a record
    QString select;        // finds the keys that are stored, out of a list
    bool optional = false; // the key 0 may be stored, and names nobody

    static reference partner(const QString &column, const QString &what);
    static reference product(const QString &column);
    static reference warehouse(const QString &column);
    static reference staff(const QString &column);
    static reference entry(const QString &column, const QString &what, const QString &list); // of a code list

    // The place, from 1, of the first key whose record is gone; 0 without any. One statement serves
    // them all. An empty key names no record, nor does one below 0, which stands for a balance.
    Reading<int> firstgone(const QList<Value> &keys) const;
};

// For pfc_recheck: "" while all records exist that the new rows and the changed cells of
// the grid name, else what the user should read. Empty cells and the key 0 name none.
QString f_findgone(const GridCore &grid, std::initializer_list<reference> references);
