#pragma once

#include "platform/sql/serveraddress.h"

#include <optional>

// This machine's part when several desks work on one company: its settings, and on the
// server machine the keeper, which lends a company file to the server and returns it.
//
// Whatever answers false has told the user why, or the user has said no.
class n_cst_network
{
public:
    // Sets the machine up: "server", "client" or "off", where the server is, and the password
    // that all desks share. Answers why not.
    static QString of_setup(const QString &mode, const QString &server, const QString &password);
    static QString of_getpassword();
    // A client without a host in its settings looks for the server by this name. On the server
    // machine a connection to it starts a keeper that has died again; a client's follows the settings.
    static ServerAddress of_getaddress(const QString &name);

    struct service {
        QString file;
        int desks = 0;
    };
    static std::optional<service> of_getservice(); // what this machine serves now

    static bool of_start(const QString &file);
    // Disconnects, and has the file complete when it returns. Asks first while other desks work.
    static bool of_stop();
    static void of_leave(); // at the program's end: stops, unless other desks work on

    static bool of_isunfinished(); // a loan has not ended yet, or its end has not been told
    // Finishes the return that a crash has cut short, however long that takes, and tells what became of former ones.
    static void of_recover();
    // After sqlca has refused this file as lent: asks whether to use it nevertheless, and tries to connect if so.
    static bool of_reclaim(const QString &file);
};

// While it lives, sqlca works on the company's file itself, as a change of the tables needs.
// On the server machine the server stands still for so long; a client cannot have one.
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
