#pragma once

#include "platform/sql/sqlerror.h"

// What a function has read from the database, or why it could not. A failed reading has no value, not even 0.
//
//     const Reading<Decimal> cost = gnv_spec.of_getspprice(product);
//     if (cost.failed())
//         return cost.error().text;
//     worth += *cost * stock;
template <typename T> class [[nodiscard]] Reading
{
public:
    Reading(T value) : value_(std::move(value)) { }
    Reading(SqlError error) : error_(std::move(error)) { }

    bool failed() const { return bool(error_); }
    const SqlError &error() const { return error_; }

    const T &operator*() const &
    {
        if (failed())
            qFatal("A failed reading was used as a value: %s", qUtf8Printable(error_.text));
        return value_;
    }
    const T *operator->() const & { return &**this; }
    // Not for temporaries, whose failed() cannot have been checked.
    void operator*() && = delete;
    void operator->() && = delete;

private:
    T value_{};
    SqlError error_;
};
