#pragma once

// Teaches GoogleTest to print our values. Included by every test that compares them.

#include "platform/sql/reading.h"
#include "platform/value/convert.h"

#include <gtest/gtest.h>

#include <ostream>

inline void PrintTo(const QString &text, std::ostream *out) { *out << '"' << text.toStdString() << '"'; }
inline void PrintTo(QDate date, std::ostream *out) { *out << date.toString(Qt::ISODate).toStdString(); }
inline void PrintTo(const QDateTime &moment, std::ostream *out)
{
    *out << moment.toString(Qt::ISODateWithMs).toStdString();
}
inline void PrintTo(Decimal number, std::ostream *out) { *out << number.text().toStdString(); }
inline void PrintTo(const Value &value, std::ostream *out)
{
    static const char *const types[] = {"null", "text", "whole", "number", "date", "time", "datetime"};
    *out << types[value.type()];
    if (!value.isnull())
        *out << ' ' << '"' << totext(value).toStdString() << '"';
}

inline void PrintTo(const SqlError &error, std::ostream *out) { *out << error.text.toStdString(); }
template <typename T> void PrintTo(const Reading<T> &reading, std::ostream *out)
{
    *out << (reading.failed() ? testing::PrintToString(reading.error()) : testing::PrintToString(*reading));
}

// A failed reading equals nothing.
template <typename T, typename U> bool operator==(const Reading<T> &reading, const U &expected)
{
    return !reading.failed() && *reading == expected;
}

// EXPECT_SAME(actual, expected): the same type and content. Here null equals null, unlike with EXPECT_EQ, so a table of
// cases may contain null.
#define EXPECT_SAME(actual, expected) EXPECT_PRED2(identical, Value(actual), Value(expected))
