#pragma once

#include <QPageSize>
#include <QStringList>

struct PageLayout;

// The printers of the desktop, and one more that writes files. An empty name means the
// default printer.
inline const QString pdfprinter = QStringLiteral("PDF");

// A print server is given up after this many milliseconds of silence.
inline int serverpatience = 3000;

QStringList printers();
QString defaultprinter(); // PDF if there is no other, "" if the print server does not answer
QPageSize printerpaper(const QString &printer);

// Sends a PDF to the queue of a printer. Returns "", or the reason if it was refused.
[[nodiscard]] QString sendtoprinter(const QString &printer, const QString &title, const PageLayout &layout,
                                    const QByteArray &pdf);

// Where PDF writes its files: the user's documents, unless another folder is set.
QString printfolder();
void setprintfolder(const QString &folder);
