#pragma once

#include "platform/sql/serveraddress.h"

#include <optional>

// This machine's part when several desks work on one company: its settings, and on the
// server machine the keeper, which lends a company file to the server and returns it.
//
// When of_start, of_stop or of_reclaim returns false, the user has been shown why, or has said no.
class n_cst_network
{
public:
    // Sets the machine up: "server", "client" or "off", where the server is, and the password
    // that all desks share. Returns "" or why it could not.
    static QString of_setup(const QString &mode, const QString &server, const QString &password);
    static QString of_getpassword();
    // A client without a host in its settings looks for the server by this name. After a broken
    // connection the server machine restarts a dead keeper, and a client reads its settings again.
    static ServerAddress of_getaddress(const QString &name);

    struct service {
        QString file;
        int desks = 0;
    };
    static std::optional<service> of_getservice(); // what this machine serves now

    static bool of_start(const QString &file);
    // Disconnects; the file is complete when this returns true. Asks first if other desks are still connected.
    static bool of_stop();
    static void of_leave(); // when the program quits: stops, unless other desks are still connected

    static bool of_isunfinished(); // a loan has not ended yet, or of_recover has a notice to show
    // Finishes a return that a crash has cut short, however long that takes. Shows a notice if the work of the desks
    // had to be saved as a different file.
    static void of_recover();
    // Call after sqlca has refused this file as lent. Asks whether to use it anyway and, if so, tries to connect.
    static bool of_reclaim(const QString &file);
};

// While it exists, sqlca works on the company file itself, as changes to the tables require.
// On the server machine the server is stopped meanwhile; on a client it is never ready.
class n_on_file
{
public:
    n_on_file();
    ~n_on_file();
    n_on_file(const n_on_file &) = delete;
    n_on_file &operator=(const n_on_file &) = delete;

    bool of_isready() const { return i_b_ready; }

private:
    QString i_s_served; // the file to serve again
    bool i_b_ready = true;
};
