#include "dbserver/keeper.h"

#include "dbserver/companyfile.h"
#include "dbserver/failure.h"
#include "dbserver/transfer.h"
#include "platform/sql/filecheck.h"
#include "platform/sql/transaction.h"

#include <QCryptographicHash>
#include <QDeadlineTimer>
#include <QDir>
#include <QSaveFile>
#include <QScopeGuard>
#include <QThread>
#include <QUuid>

#include <csignal>
#include <fcntl.h>
#include <sys/stat.h>

using namespace Qt::StringLiterals;

namespace
{
// Makes new names in a folder safe on the disk. Some file systems cannot do that. Any other failure
// is thrown, since the cluster must not be deleted before the file is safe.
void sync(const QString &path)
{
    const int file = open(QFile::encodeName(path), O_RDONLY | O_CLOEXEC);
    const auto end = qScopeGuard([file] { close(file); });
    must(file >= 0 && (fsync(file) == 0 || errno == EINVAL), path);
}

void writelasting(const QString &path, const QString &text)
{
    QSaveFile file(path);
    must(file.open(QIODevice::WriteOnly) && file.write(text.toUtf8()) > 0 && file.commit(), path);
    sync(QFileInfo(path).path());
}

QByteArray digest(const QString &path)
{
    QFile file(path);
    QCryptographicHash hash(QCryptographicHash::Sha256);
    return file.open(QIODevice::ReadOnly) && hash.addData(&file) ? hash.result() : path.toUtf8();
}

// Where the next version of a file is built: hidden, and on the same disk.
QString draftof(const QString &file)
{
    return QFileInfo(file).path() + u"/."_s + QFileInfo(file).fileName() + u".new"_s;
}

QString now(const QString &format = u"yyyy-MM-dd hh:mm:ss"_s) { return QDateTime::currentDateTime().toString(format); }

sigset_t endings()
{
    sigset_t set;
    sigemptyset(&set);
    for (const int ending : {SIGTERM, SIGINT, SIGHUP})
        sigaddset(&set, ending);
    return set;
}
}

Keeper::Keeper(const KeeperFolder &folder, Progress progress) :
    folder_(folder), progress_(std::move(progress)), cluster_(folder)
{
    // Only serve() checks for these signals: everything else is better finished.
    const sigset_t set = endings();
    sigprocmask(SIG_BLOCK, &set, nullptr);
    std::signal(SIGXFSZ, SIG_IGN); // at a file size limit, writing then fails as on a full disk
    std::signal(SIGPIPE, SIG_IGN);
}

void Keeper::done(const char *step)
{
    QFile log(folder_.log());
    if (log.open(QIODevice::Append))
        log.write(now().toUtf8() + " keeper: " + step + '\n');
    progress_(step);
}

// --- its place and its note ---------------------------------------------------------------

bool Keeper::takeplace()
{
    if (lock_ < 0) {
        // If the server runs as another user, that user has to get through to the cluster.
        must(QDir().mkpath(folder_.path) && chmod(QFile::encodeName(folder_.path), geteuid() == 0 ? 0711 : 0700) == 0,
             folder_.path);
        lock_ = open(QFile::encodeName(folder_.lock()), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        must(lock_ >= 0, folder_.lock());
    }
    return lockf(lock_, F_TLOCK, 0) == 0;
}

void Keeper::displace()
{
    for (; !takeplace(); QThread::msleep(20)) {
        struct flock holder = {};
        holder.l_type = F_WRLCK;
        must(fcntl(lock_, F_GETLK, &holder) == 0, folder_.lock());
        if (holder.l_type != F_UNLCK)
            must(holder.l_pid > 0 && (kill(holder.l_pid, SIGTERM) == 0 || errno == ESRCH), folder_.lock());
    }
}

std::optional<Keeper::Note> Keeper::readnote() const
{
    QFile file(folder_.note());
    if (!file.open(QIODevice::ReadOnly)) {
        must(errno == ENOENT, folder_.note());
        return {};
    }
    const QString text = QString::fromUtf8(file.readAll());
    const QStringList numbers = text.section(u'\n', 1, 1).split(u' ');
    const Note note{text.section(u'\n', 0, 0), text.section(u'\n', 2), numbers[0].toInt(), numbers.value(1).toInt()};
    if (note.file.isEmpty())
        throw Failure{u"%1 已经损坏！"_s.arg(folder_.note())};
    return note;
}

void Keeper::writenote(const Note &note)
{
    sync(QFileInfo(folder_.path).path());
    writelasting(folder_.note(), u"%1\n%2 %3\n"_s.arg(note.token).arg(note.port).arg(note.writing) + note.file);
}

std::optional<Keeper::Status> Keeper::status()
{
    const std::optional<Note> note = readnote();
    if (!note || cluster_.connect(server_, note->port))
        return {};
    return Status{note->file, desks()};
}

int Keeper::desks()
{
    return must(server_.run("select count(*) from pg_stat_activity where usename = 'desk'")).text().toInt();
}

QString Keeper::writer() { return must(server_.run("select writer from keeper.state")).text(); }

// --- lending ------------------------------------------------------------------------------

void Keeper::lend(const QString &file, const ServerAddress &address)
{
    if (address.password.isEmpty() || address.password == deliveredpassword)
        throw Failure{u"请先用 ./run --network server 设置共用密码！"_s};
    giveback();
    QFile::remove(folder_.log());
    done("begun");

    Transaction probe;
    if (probe.connect(file) != 0)
        throw Failure{probe.sqlerrtext};
    const Note note{QUuid::createUuid().toString(QUuid::Id128), probe.file(), address.port};
    probe.disconnect();
    // The return replaces the file, which in a folder like /tmp only the file's owner may do. rmdir
    // never removes a file, but checks this permission first.
    if (rmdir(QFile::encodeName(note.file)) != 0 && errno != ENOTDIR)
        throw Failure{u"本用户无权替换 %1，网络上录入的数据将无法写回。请先把它移到自己的文件夹！"_s.arg(note.file)};
    CompanyFile company(note.file);
    company.execute(u"begin immediate"_s); // nobody writes between the copy and the mark
    must(checkfile(note.file));

    cluster_.make();
    done("made");
    cluster_.start(address);
    must(cluster_.connect(server_, note.port, "postgres"));
    admit(address.password);
    must(server_.run("create database company"));
    must(cluster_.connect(server_, note.port));
    done("started");
    server_.advanced = [this] { progress_("at work"); };
    load(company, server_, note.file, note.token);
    server_.advanced = [] {};
    done("loaded");
    writenote(note);
    done("noted");
    company.mark(note.token, note.writing, now());
    company.commit();
    done("marked");
    must(server_.run("alter role desk login"));
    done("opened");
}

// Creates the database user that all desks share, which cannot log in yet. A desk that falls silent
// in a transaction must not hold up the others for ever.
void Keeper::admit(const QString &password)
{
    const QByteArray verifier = server_.verifier(password.toUtf8());
    if (verifier.isEmpty())
        must(ServerLink::broken());
    must(server_.script("create role desk password '" + verifier +
                        "';"
                        "alter role desk set lock_timeout = '15s';"
                        "alter role desk set idle_in_transaction_session_timeout = '60s'"));
}

// --- serving ------------------------------------------------------------------------------

void Keeper::serve(const Times &times)
{
    const sigset_t set = endings();
    const timespec pause{.tv_sec = 0, .tv_nsec = 100000000};
    QDeadlineTimer end(times.first), due(times.refresh);
    while (!end.hasExpired() && sigtimedwait(&set, nullptr, &pause) < 0) {
        if (due.hasExpired()) {
            refresh();
            due.setRemainingTime(times.refresh);
        }
        if (desks() > 0)
            end.setRemainingTime(times.linger);
    }
}

// A failure does not stop the desks; the next refresh tries again.
void Keeper::refresh()
try {
    const QString latest = writer();
    if (latest == refreshed_)
        return;
    Note note = readnote().value();
    if (const auto held = lockmarked(note)) {
        note.writing++;
        replace(build(note, true), note.file);
        writenote(note);
        refreshed_ = latest;
        done("refreshed");
    }
} catch (const Failure &failure) {
    done("not refreshed: " + failure.text.toUtf8());
}

// --- writing the file ---------------------------------------------------------------------

// Returns the lent file with its write lock, or null if its path no longer has that file as last written.
std::unique_ptr<CompanyFile> Keeper::lockmarked(const Note &note)
try {
    if (!QFileInfo(note.file).isFile())
        return {};
    auto file = std::make_unique<CompanyFile>(note.file);
    file->execute(u"begin immediate"_s);
    return file->ismarked(note.token, note.writing) ? std::move(file) : nullptr;
} catch (const Failure &failure) {
    if (failure.code != Transaction::Damaged)
        throw;
    return {};
}

// Writes a complete new file next to the old one, with its owner and mode, and syncs it. Returns its path.
QString Keeper::build(const Note &note, bool marked)
{
    const QString draft = draftof(note.file), saved = now();
    QFile::remove(draft);
    QFile empty(draft);
    must(empty.open(QIODevice::WriteOnly | QIODevice::NewOnly), draft);
    auto rubbish = qScopeGuard([&] { empty.remove(); });
    if (struct stat old; stat(QFile::encodeName(note.file), &old) == 0) {
        // Only root may change a file's owner; other users keep at least its group, if they are in it.
        if (fchown(empty.handle(), old.st_uid, old.st_gid) != 0)
            std::ignore = fchown(empty.handle(), uid_t(-1), old.st_gid);
        must(fchmod(empty.handle(), old.st_mode & 0777) == 0, draft);
    }
    {
        CompanyFile file(draft);
        unload(server_, file);
        if (marked)
            file.mark(note.token, note.writing, saved);
        else
            file.endloan(note.token);
    }
    must(fsync(empty.handle()) == 0, draft);
    rubbish.dismiss();
    done("built");
    return draft;
}

void Keeper::replace(const QString &built, const QString &file)
{
    must(rename(QFile::encodeName(built), QFile::encodeName(file)) == 0, file);
    sync(QFileInfo(file).path());
    done("replaced");
}

// --- returning ----------------------------------------------------------------------------

void Keeper::giveback()
{
    if (const std::optional<Note> note = readnote()) {
        const auto end = qScopeGuard([&] { server_.close(), cluster_.stop(); });
        if (!server_.isopen()) {
            cluster_.start({.host = {}, .port = note->port});
            must(cluster_.connect(server_, note->port));
        }
        closebooks();
        done("closed");
        bringhome(*note);
        must(QFile::remove(folder_.note()), folder_.note());
        sync(folder_.path);
        done("returned");
    }
    cluster_.remove();
}

// A desk that is saving has 5 s to finish. Once `closed` is set no desk can write, not even one
// that was just logging in.
void Keeper::closebooks()
{
    const QByteArray close = "update keeper.state set closed = true",
                     dismiss = "select pg_terminate_backend(pid) from pg_stat_activity where usename = 'desk'";
    must(server_.script("alter role desk nologin; set lock_timeout = '5s'"));
    if (server_.run(close).error()) {
        must(server_.run(dismiss));
        must(server_.run(close));
    }
    must(server_.run(dismiss));
}

void Keeper::bringhome(const Note &note)
{
    const bool written = !writer().isEmpty();
    const std::unique_ptr<CompanyFile> file = lockmarked(note);
    if (file && written) {
        replace(build(note, false), note.file);
    } else if (file) {
        file->endloan(note.token);
        file->commit();
    } else if (written) {
        rescue(note);
    }
}

// The file was moved, replaced or used on its own during the loan: leaves it alone and writes the company to a new one.
void Keeper::rescue(const Note &note)
{
    const QString built = build(note, false);
    if (digest(built) == digest(note.file)) { // the company was already returned, and only the note was left
        QFile::remove(built);
        sync(QFileInfo(note.file).path());
        return;
    }
    const QFileInfo file(note.file);
    QString other;
    do
        other = u"%1/%2-%3.vtd"_s.arg(file.path(), file.completeBaseName(), now(u"yyyyMMdd-hhmmss"_s));
    while (QFileInfo::exists(other));
    replace(built, other);
    QFile notice(folder_.notice());
    const QString unread =
        notice.open(QIODevice::ReadOnly) ? QString::fromUtf8(notice.readAll()) + u"\r\n\r\n"_s : QString();
    writelasting(notice.fileName(),
                 unread +
                     u"数据文件 %1 在几台电脑一起用的时候被移走、换掉或单独用过，程序没有改动它。\r\n\r\n"
                     "网络上录入的数据已另存为 %2"_s.arg(note.file, other));
}
