#pragma once

#include <QDate>
#include <QString>

// Enters a year of business into the company that sqlca is connected to, which has the
// master data of data/demo.sql and no documents. Returns "" or the day and the first refusal.
//
// The company's staff works in the program's own windows, so that every rule checks what they
// enter. For the same last day the documents are the same each time; data/habits.h says which.
// This takes over the clock, the login and the hooks of message boxes and dialogs, and closes
// all windows at the end.
QString enteryear(QDate last);
