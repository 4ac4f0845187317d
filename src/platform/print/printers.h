#pragma once

#include <QPageSize>
#include <QStringList>

struct PageLayout;

// The printers of the desktop, and one more that writes files. An empty name means the
// default printer.
inline const QString pdfprinter = QStringLiteral("PDF");

// A print server that says nothing for so many milliseconds is given up.
inline int serverpatience = 3000;

QStringList printers();
QString defaultprinter(); // PDF when there is no other, "" when the print server says nothing
QPageSize printerpaper(const QString &printer);

// Hands a PDF to the queue of a printer: "", or why it was not taken.
[[nodiscard]] QString sendtoprinter(const QString &printer, const QString &title, const PageLayout &layout,
                                    const QByteArray &pdf);

// Where PDF writes its files: the user's documents, unless another folder is set.
QString printfolder();
void setprintfolder(const QString &folder);
