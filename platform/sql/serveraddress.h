#pragma once

#include <QString>

// Where desks find the company that a server has on loan.
struct ServerAddress {
    static constexpr int usualport = 54320;

    QString host;
    int port = usualport;
    QString password = {};
    // Milliseconds for which a desk tries to learn what came of a COMMIT that was not answered.
    int patience = 30000;

    // "host", "host:port", ":port" or "[address]:port". A port that is none becomes 0.
    static ServerAddress fromtext(const QString &text);
    QString text() const;
};
