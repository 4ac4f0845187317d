/*
 * Converts between a server's address and its text, with brackets around a host that has colons.
 */
#include "platform/sql/serveraddress.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

ServerAddress ServerAddress::fromtext(const QString &text)
{
    // Both forms of the host capture as group 1, so the port is group 2 either way: "[::1]:5000"
    // gives "::1" and "5000".
    static const QRegularExpression parts(uR"(^(?|\[(.*)\]|([^:]*))(?::([^:]*))?$)"_s);
    const auto match = parts.match(text.trimmed());
    if (!match.hasMatch()) // an address with colons of its own
        return {.host = text.trimmed()};
    return {.host = match.captured(1), .port = match.hasCaptured(2) ? match.captured(2).toUShort() : usualport};
}

QString ServerAddress::text() const { return (host.contains(u':') ? u"[%1]:%2"_s : u"%1:%2"_s).arg(host).arg(port); }
