#pragma once

#include <QString>

// Returns a text by which codes are sorted as people count: 2 before 10, and A2 before A10. Letter case is ignored.
//
// Only numbers that begin with 0 are still compared digit by digit, and come first: 010001, 02, 2, 110003. The server
// has the same function, see dbserver/load.cpp.
QString naturalorder(const QString &code);
