#pragma once

#include <QString>

#include <optional>

// The type of a column as definitions and tables declare it: char(50), long,
// decimal(4), number, date, datetime, time, and any for computed results.
struct ColType {
    enum Kind : quint8 { Any, Char, Long, Decimal, Number, Date, DateTime, Time };

    Kind kind = Char;
    int size = 50; // characters of char, places of decimal

    // Also reads the types of tables: varchar(20), integer, numeric(12,4), double, timestamp …
    static std::optional<ColType> fromtext(QStringView text);
    QString text() const;

    bool isnumeric() const { return kind == Long || kind == Decimal || kind == Number; }
    bool ismoment() const { return kind == Date || kind == DateTime || kind == Time; }
    int places() const { return kind == Decimal ? size : 8; }
    bool operator==(const ColType &) const = default;
};
