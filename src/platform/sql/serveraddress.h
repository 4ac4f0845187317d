#pragma once

#include <QString>

#include <functional>

// Where desks find the company that a server has on loan.
struct ServerAddress {
    static constexpr int usualport = 24320; // above 32767 a browser's connection may have taken it

    QString host;
    int port = usualport;
    QString password = {};
    // Milliseconds for which a desk tries to learn what came of a COMMIT that was not answered.
    int patience = 30000;
    // Called before a broken line is connected again, by a desk that can see to a server for
    // that file. Answers why it could not.
    std::function<QString(const QString &file)> restart = {};
    // Called then too: where the server is now, given where it was.
    std::function<ServerAddress(const ServerAddress &former)> latest = {};

    // "host", "host:port", ":port" or "[address]:port". A port that is none becomes 0.
    static ServerAddress fromtext(const QString &text);
    QString text() const;
};
