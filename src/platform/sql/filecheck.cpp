#include "platform/sql/filecheck.h"

#include "platform/sql/longwait.h"
#include "platform/sql/transaction.h"

#include <QScopeGuard>
#include <QUrl>

#include <sqlite3.h>

#include <future>

namespace
{
enum Locks { Locked, Unlocked };

// The check visits the pages backwards, one by one, which takes minutes on a hard disk. Reading the file from beginning
// to end beforehand brings it into memory within seconds. This uses the database's own handle, since closing another
// one would release the locks that this process has on the file.
void readthrough(sqlite3 *database, const std::stop_token &stop)
{
    sqlite3_file *file = nullptr;
    sqlite3_file_control(database, "main", SQLITE_FCNTL_FILE_POINTER, &file);
    QByteArray part(1 << 20, Qt::Uninitialized);
    for (qint64 at = 0; !stop.stop_requested(); at += part.size())
        if (file->pMethods->xRead(file, part.data(), int(part.size()), at) != SQLITE_OK)
            return; // at the end, or at an error that the check will report
}

SqlError search(const QString &file, Locks locks, std::stop_token stop)
{
    sqlite3 *database = nullptr;
    const auto closed = qScopeGuard([&] { sqlite3_close(database); });
    const QByteArray address = QUrl::fromLocalFile(file).toEncoded() + (locks == Unlocked ? "?immutable=1" : "");
    if (sqlite3_open_v2(address, &database, SQLITE_OPEN_READONLY | SQLITE_OPEN_URI, nullptr) != SQLITE_OK)
        return lasterror(database);
    sqlite3_busy_timeout(database, 5000);
    readthrough(database, stop);
    sqlite3_progress_handler(
        database, 10000, [](void *token) { return int(static_cast<std::stop_token *>(token)->stop_requested()); },
        &stop);

    bool sound = false;
    const auto verdict = [](void *into, int, char **texts, char **) {
        *static_cast<bool *>(into) = qstrcmp(texts[0], "ok") == 0;
        return 0;
    };
    if (sqlite3_exec(database, "pragma quick_check(1)", verdict, &sound, nullptr) != SQLITE_OK)
        return lasterror(database);
    return sound ? SqlError() : errorof(Transaction::Damaged);
}
}

SqlError checkfile(const QString &file)
{
    auto checked = std::async(std::launch::async, search, file, Locked, std::stop_token());
    const LongWait wait("正在检查数据文件，请稍候...");
    while (checked.wait_for(std::chrono::milliseconds(wait.step())) != std::future_status::ready) { }
    return checked.get();
}

// A reader's lock would make every COMMIT wait for the end of the check. Without it, a save at the same time may look
// like damage, so the lock is taken only to confirm damage.
FileCheck::FileCheck(const QString &file, std::function<void(const SqlError &)> found) :
    thread_([this, file, found](std::stop_token stop) {
        SqlError error;
        for (const Locks locks : {Unlocked, Unlocked, Locked})
            if (error = search(file, locks, stop); !error || stop.stop_requested())
                return;
        if (error.code == Transaction::Damaged)
            QMetaObject::invokeMethod(
                &receiver_, [=] { found(error); }, Qt::QueuedConnection);
    })
{
}
