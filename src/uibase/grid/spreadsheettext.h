#pragma once

#include <QStringList>

// What a spreadsheet has put into the clipboard.

// Its lines, each with its cells, as they were marked there. Blank lines at the end are left out.
QList<QStringList> f_spreadsheetcells(const QString &text, const QString &html);
