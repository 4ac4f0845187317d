#pragma once

#include <QString>

#include <functional>

// Where desks find the company that a server has on loan.
struct ServerAddress {
    static constexpr int usualport = 24320; // below the ports of outgoing connections, which begin at 32768

    QString host;
    int port = usualport;
    QString password = {};
    // For how many milliseconds a desk tries to find out whether an unanswered COMMIT has succeeded.
    int patience = 30000;
    // Called on the server machine before a broken connection is restored, to make sure that a server runs for that
    // file. Returns the reason on failure.
    std::function<QString(const QString &file)> restart = {};
    // Called on a client instead: returns the address to connect to, given the previous one.
    std::function<ServerAddress(const ServerAddress &former)> latest = {};

    // "host", "host:port", ":port" or "[address]:port". An invalid port becomes 0.
    static ServerAddress fromtext(const QString &text);
    QString text() const;
};
