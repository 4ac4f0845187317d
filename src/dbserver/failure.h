#pragma once

#include "platform/sql/serverlink.h"

#include <cerrno>

// Ends what the keeper was doing. Lending and returning are long rows of steps of which each
// may fail and each is followed by the same: the reason is told, and recovery tidies up.
struct Failure {
    QString text; // for the user
    int code = -1;
};

// `subject` names the table, view or file that it is about.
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

// After a call of the system.
inline void must(bool done, const QString &subject)
{
    if (!done)
        throw Failure{subject + ": " + qt_error_string(errno)};
}
