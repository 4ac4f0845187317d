// Talks to CUPS directly: with QPrinter, which ignores the print server's answer, a refused job counts as printed.

#include "platform/print/printers.h"

#include "platform/print/paper.h"

#include <QDeadlineTimer>
#include <QStandardPaths>

#include <cups/cups.h>

#include <span>

using namespace Qt::StringLiterals;

namespace
{
QString chosenfolder;

using Line = std::unique_ptr<http_t, decltype([](http_t *line) { httpClose(line); })>;
using Queue = std::unique_ptr<cups_dest_t, decltype([](cups_dest_t *queue) { cupsFreeDests(1, queue); })>;
using Abilities = std::unique_ptr<cups_dinfo_t, decltype([](cups_dinfo_t *info) { cupsFreeDestInfo(info); })>;

enum class Server { Answers, Silent, Absent };

// By default libcups waits for minutes if a print server accepts the connection and stays silent. Any answer will do,
// even a refusal. The connection is not encrypted, since a handshake has no timeout of its own.
Server callserver()
{
    static QDeadlineTimer silence; // a print calls this several times, but waits only once
    if (!silence.hasExpired())
        return Server::Silent;
    const QDeadlineTimer patience(serverpatience);
    const Line line(httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, HTTP_ENCRYPTION_IF_REQUESTED, 1,
                                 serverpatience, nullptr));
    if (line && (httpOptions(line.get(), "/") != 0 || httpWait(line.get(), serverpatience)))
        return Server::Answers;
    if (!patience.hasExpired())
        return Server::Absent;
    silence.setRemainingTime(serverpatience);
    return Server::Silent;
}

Queue queueof(const QString &printer) // null if there is no such printer
{
    if (callserver() != Server::Answers)
        return nullptr;
    return Queue(cupsGetNamedDest(CUPS_HTTP_DEFAULT, printer.isEmpty() ? nullptr : printer.toUtf8().data(), nullptr));
}

// Returns the standard name, such as iso_a4_210x297mm, or one made of the size.
QByteArray medianame(const QPageSize &paper)
{
    const QSizeF size = paper.size(QPageSize::Millimeter);
    const pwg_media_t *known = pwgMediaForSize(qRound(size.width() * 100), qRound(size.height() * 100));
    if (paper.id() != QPageSize::Custom && known)
        return known->pwg;
    return u"Custom.%1x%2mm"_s.arg(size.width()).arg(size.height()).toUtf8();
}
}

QStringList printers()
{
    cups_dest_t *queues = nullptr;
    const int count = callserver() == Server::Answers ? cupsGetDests2(CUPS_HTTP_DEFAULT, &queues) : 0;
    QStringList names;
    for (const cups_dest_t &queue : std::span(queues, size_t(count)))
        names += QString::fromUtf8(queue.name);
    cupsFreeDests(count, queues);
    names += pdfprinter;
    names.removeDuplicates();
    return names;
}

QString defaultprinter()
{
    const Queue queue = queueof({});
    if (queue)
        return QString::fromUtf8(queue->name);
    return callserver() == Server::Silent ? QString() : printers().front();
}

QPageSize printerpaper(const QString &printer)
{
    const Queue queue = printer == pdfprinter ? nullptr : queueof(printer);
    const Abilities abilities(queue ? cupsCopyDestInfo(CUPS_HTTP_DEFAULT, queue.get()) : nullptr);
    cups_size_t size{}; // hundredths of millimetres
    if (!abilities || !cupsGetDestMediaDefault(CUPS_HTTP_DEFAULT, queue.get(), abilities.get(), 0, &size) ||
        size.width <= 0 || size.length <= 0)
        return QPageSize(QPageSize::A4);
    return QPageSize(QSizeF(size.width, size.length) / 100, QPageSize::Millimeter);
}

QString sendtoprinter(const QString &printer, const QString &title, const PageLayout &layout, const QByteArray &pdf)
{
    const Queue queue = queueof(printer);
    if (!queue && printer.isEmpty())
        return u"打印服务器没有应答，没有打印！"_s;
    if (!queue)
        return u"找不到打印机“%1”！\n请检查打印机，或在“预览”的“设置”中另选一台。"_s.arg(printer);
    // A paused printer accepts the job, and prints it whenever it is resumed.
    if (qstrcmp(cupsGetOption("printer-state", queue->num_options, queue->options), "5") == 0)
        return u"打印机“%1”已暂停，没有打印！"_s.arg(printer);
    const auto refusal = [&] {
        return u"打印机“%1”没有接受打印：\n%2"_s.arg(printer, QString::fromUtf8(cupsLastErrorString()));
    };

    // The user's settings for the queue apply, except for the paper. The print server turns landscape pages.
    const auto set = [&](const char *name, const char *value) {
        queue->num_options = cupsAddOption(name, value, queue->num_options, &queue->options);
    };
    queue->num_options = cupsRemoveOption("PageSize", queue->num_options, &queue->options);
    set(CUPS_MEDIA, medianame(layout.paper));
    set("print-scaling", "none");

    const QByteArray name = title.toUtf8();
    const int job = cupsCreateJob(CUPS_HTTP_DEFAULT, queue->name, name, queue->num_options, queue->options);
    if (!job)
        return refusal();
    const bool sent =
        cupsStartDocument(CUPS_HTTP_DEFAULT, queue->name, job, name, CUPS_FORMAT_PDF, 1) == HTTP_STATUS_CONTINUE &&
        cupsWriteRequestData(CUPS_HTTP_DEFAULT, pdf.data(), size_t(pdf.size())) == HTTP_STATUS_CONTINUE;
    if (cupsFinishDocument(CUPS_HTTP_DEFAULT, queue->name) <= IPP_STATUS_OK_CONFLICTING && sent)
        return {};
    const QString reason = refusal();
    cupsCancelJob(queue->name, job);
    return reason;
}

QString printfolder()
{
    return chosenfolder.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) : chosenfolder;
}

void setprintfolder(const QString &folder) { chosenfolder = folder; }
