#pragma once

#include <QStringList>

// What a spreadsheet has put into the clipboard.

// Its lines, each with its cells, as they were selected there. Blank lines at the end are left out.
QList<QStringList> f_spreadsheetcells(const QString &text, const QString &html);

// Whether the text hides the value of a cell: a lookup without result (#N/A), a column that was too narrow (###), a
// long bar code (6.9E+12).
bool f_isunshown(const QString &cell);

// The beginning of a long text, for messages: the text may be a whole table.
QString f_beginning(const QString &text);

// The number in ¥1,280.00, 12.50元, 13% or 30天. Returns other texts as they are.
QString f_plainnumber(const QString &cell);

// A name as it is compared: blanks, parentheses, letter case and full-width characters make no difference, M6×20 is
// M6*20, and 500毫升 is 500ml.
QString f_plainname(const QString &name);

// Which of a line's headings means the column with this title, however a firm words it; -1 for none. 产品编号 is
// 商品编码, and 单价(元) is 单价.
qsizetype f_headingof(const QString &title, const QStringList &line);
