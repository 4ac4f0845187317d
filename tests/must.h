#pragma once

#include "platform/sql/sqlerror.h"

#include <source_location>
#include <stdexcept>

// Ends the test or benchmark if a statement that has to succeed has failed.
//
//     must(sqlca.commit());
inline void must(const SqlError &failed, const std::source_location &place = std::source_location::current())
{
    if (failed)
        throw std::runtime_error(std::string(place.file_name()) + ':' + std::to_string(place.line()) + ": " +
                                 failed.text.toStdString());
}
