#pragma once

#include "dbserver/cluster.h"

#include <optional>

class CompanyFile;

// Lends a company file to a server for several desks, and later writes the company back into it.
//
// A loan is recorded in two places, each with its token: the note in the keeper's folder and the
// mark in the file. The note is written first and deleted last. So, whenever the keeper dies, a
// cluster without a note can be deleted, and one with a note has all that was ever saved.
// Both count how often the file has been rewritten, which reveals an old copy that was put back.
// Every failure is thrown, and leaves things so that giveback() can finish them later.
class Keeper
{
public:
    // Called when a step is done, and with "at work" again and again during the longest.
    using Progress = std::function<void(const char *step)>;

    Keeper(const KeeperFolder &folder, Progress progress);

    // A folder has one keeper at a time. Take this place before you call anything but status(); it is held until the
    // process exits.
    bool takeplace();
    void displace(); // makes the running keeper return its company, and takes its place

    // Desks can log in when it returns. Where the server listens, see Cluster::start().
    void lend(const QString &file, const ServerAddress &address);

    struct Times {               // milliseconds
        int refresh = 5 * 60000; // between two writings of the file
        int first = 60000;       // to wait for the first desk
        int linger = 2000;       // to wait after the last desk has gone
    };
    void serve(const Times &times); // until no desk is left, SIGTERM comes or the server dies

    // Ends the loan, this keeper's own or one that a crash has left. Without one it only cleans up.
    void giveback();

    struct Status {
        QString file;
        int desks = 0;
    };
    std::optional<Status> status(); // of the running server, if there is one

private:
    struct Note {
        QString token, file;
        int port = 0;
        int writing = 0; // how often the file is known to have been rewritten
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
