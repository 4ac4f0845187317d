/*
 * Prints a grid and switches its preview on and off. Printing renders every page into a PDF in
 * memory first, so that nothing reaches a printer or the disk if the user cancels halfway; the
 * bytes then go to the print server or into a new file. Without a preview pages_ is null: the page
 * count then comes from a fresh layout, and scrolling to a page returns -1.
 */
#include "platform/gridview/grid.h"
#include "platform/print/pageview.h"
#include "platform/print/printers.h"
#include "platform/system/files.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/messagebox.h"
#include "platform/ui/window.h"
#include "platform/value/clock.h"

#include <QDir>
#include <QProgressDialog>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

// Empty when the user has cancelled.
static QByteArray pdfof(const Printout &printout, const QString &title)
{
    QProgressDialog box({}, u"取消"_s, 0, printout.pagecount(), Lifecycle::front());
    box.setWindowTitle(u"打印"_s);
    box.setWindowModality(Qt::ApplicationModal);
    box.setMinimumDuration(700);
    const QByteArray pdf = printout.pdf(title, [&](int page) {
        box.setLabelText(u"正在打印第 %1 页，共 %2 页"_s.arg(page).arg(printout.pagecount()));
        // Counts the finished pages, so the dialog does not reach its maximum, and reset itself,
        // while the last page is still to be drawn. In a modal dialog setValue also processes
        // events, which lets a click on the cancel button arrive.
        box.setValue(page - 1);
        return !box.wasCanceled();
    });
    Lifecycle::outlive(box);
    return pdf;
}

static QString unusedfile(QString title)
{
    // \w also matches Chinese characters here, so they stay in the name; a run of other characters
    // becomes one underscore: "a / b" gives "a_b".
    static const QRegularExpression unfit(uR"([^\w（）()-]+)"_s, QRegularExpression::UseUnicodePropertiesOption);
    const QString stem =
        QDir(printfolder()).filePath(title.replace(unfit, u"_"_s).left(50) + now().toString(u"-yyyyMMdd-HHmmss"));
    QString file = stem + ".pdf"_L1;
    for (int number = 2; fileexists(file); number++)
        file = u"%1-%2.pdf"_s.arg(stem, QString::number(number));
    return file;
}

int Grid::print(QString &err)
{
    const QString named = definition().setting(u"print.documentname"_s), chosen = definition().setting(u"printer"_s);
    const QString title = named.isEmpty() ? parentwindow()->title() : named;
    const QString printer = chosen.isEmpty() ? defaultprinter() : chosen;
    const Printout printout(*this);
    const QByteArray pdf = pdfof(printout, title);
    err.clear();
    // Cancelling counts as success with an empty err, so that print() shows no message.
    if (pdf.isEmpty())
        return 1;

    if (printer != pdfprinter)
        err = sendtoprinter(printer, title, printout.layout(), pdf);
    else if (const QString file = unusedfile(title); writebytes(file, pdf) == 1)
        messagebox(u"打印"_s, u"已保存为 PDF 文件：\n"_s + file);
    else
        err = u"无法写入 PDF 文件，磁盘可能已满或不可写：\n"_s + file;
    return err.isEmpty() ? 1 : -1;
}

int Grid::print()
{
    QString reason;
    if (print(reason) == 1)
        return 1;
    messagebox(u"打印"_s, reason, StopSign);
    return -1;
}

// --- preview ----------------------------------------------------------------------------

void Grid::pageschanged()
{
    // An existing view is kept and only forgets its layout, so that its page and zoom survive a
    // change of the grid.
    const bool wanted = definition().setting(u"print.preview"_s) == "yes"_L1;
    if (!wanted)
        delete pages_;
    else if (pages_)
        pages()->forget();
    else
        pages_ = new PageView(*this);
}

PageView *Grid::pages() const { return static_cast<PageView *>(pages_.data()); }

int Grid::pagecount() const { return pages_ ? pages()->pagecount() : Printout(*this).pagecount(); }

int Grid::getpage() const { return pages_ ? pages()->page() : 0; }

int Grid::scrolltopage(int page)
{
    if (!pages_)
        return -1;
    pages()->showpage(page);
    return 1;
}

void Grid::setpreviewzoom(int percent)
{
    if (pages_)
        pages()->setzoom(percent);
}
