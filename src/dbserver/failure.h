#pragma once

#include "platform/sql/serverlink.h"

#include <cerrno>

// Thrown to end what the keeper is doing. Lending and returning are long sequences of steps; whichever
// fails, the reason is reported and recovery cleans up.
struct Failure {
    QString text; // for the user
    int code = -1;
};

// `subject` names the table, view or file that the error is about.
inline void must(const SqlError &error, const QString &subject = {})
{
    if (error)
        throw Failure{subject.isEmpty() ? error.text : subject + ": " + error.text, error.code};
}

inline ServerResult must(const ServerResult &result)
{
    must(result.error());
    return result;
}

// Call right after a system call: a failure takes its reason from errno.
inline void must(bool done, const QString &subject)
{
    if (!done)
        throw Failure{subject + ": " + qt_error_string(errno)};
}
