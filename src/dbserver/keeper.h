#pragma once

#include "dbserver/cluster.h"

#include <optional>

class CompanyFile;

// Lends a company file to a server for several desks, and returns the company to it.
//
// Two things tell of a loan, both with its token: the note in the keeper's folder and the
// mark in the file. The note comes first and goes last. So, wherever the keeper dies, a
// cluster without a note is rubbish, and one with a note has all that was ever saved.
// Both count the writings of the file, so that a copy which is put back is known for one.
// Every failure is thrown, and leaves things so that giveback() can finish them later.
class Keeper
{
public:
    // Told when a step is done, and "at work" again and again during the longest.
    using Progress = std::function<void(const char *step)>;

    Keeper(const KeeperFolder &folder, Progress progress);

    // There is one keeper for a folder. All but status() need its place, which it keeps until it ends.
    bool takeplace();
    void displace(); // has the one that runs return its company, and takes its place

    // Desks may log in when it returns. The server listens as Cluster::start says.
    void lend(const QString &file, const ServerAddress &address);

    struct Times {               // milliseconds
        int refresh = 5 * 60000; // between two writings of the file
        int first = 60000;       // for the first desk to come
        int linger = 2000;       // after the last has gone
    };
    void serve(const Times &times); // until no desk is left, SIGTERM comes or the server dies

    // Ends the loan, its own or one that a crash has left; nothing to do without one.
    void giveback();

    struct Status {
        QString file;
        int desks = 0;
    };
    std::optional<Status> status(); // of the server that runs

private:
    struct Note {
        QString token, file;
        int port = 0;
        int writing = 0; // the latest that is known to have replaced the file
    };
    std::optional<Note> readnote() const;
    void writenote(const Note &note);

    void admit(const QString &password);
    int desks();
    QString writer();
    void refresh();
    void closebooks();
    void bringhome(const Note &note);
    std::unique_ptr<CompanyFile> lockmarked(const Note &note);
    QString build(const Note &note, bool marked);
    void replace(const QString &built, const QString &file);
    void rescue(const Note &note);
    void done(const char *step);

    KeeperFolder folder_;
    Progress progress_;
    Cluster cluster_;
    ServerLink server_;
    int lock_ = -1;
    QString refreshed_; // the last writer whose work the file has
};
