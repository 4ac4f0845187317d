#pragma once

#include <QString>

#include <benchmark/benchmark.h>
#include <sqlite3.h>

// The bare loop that reading rows is measured against: copies the cells of all rows.
inline void copycells(sqlite3_stmt *statement)
{
    QString texts[15];
    double numbers[15];
    while (sqlite3_step(statement) == SQLITE_ROW) {
        for (int i = 0; i < 15; ++i)
            if (sqlite3_column_type(statement, i) == SQLITE_TEXT)
                texts[i] = QString::fromUtf8(reinterpret_cast<const char *>(sqlite3_column_text(statement, i)),
                                             sqlite3_column_bytes(statement, i));
            else
                numbers[i] = sqlite3_column_double(statement, i);
        benchmark::DoNotOptimize(texts);
        benchmark::DoNotOptimize(numbers);
    }
    sqlite3_reset(statement);
}
