/*
 * Hashes passwords with libsodium and checks an entry against a stored hash or plain text. Both
 * functions convert the entry to upper case first, and existing hashes depend on that.
 */
#include "services/password.h"

#include <sodium.h>

// Hashes begin with this; any other text is a password in plain text.
static constexpr QLatin1StringView marker(crypto_pwhash_STRPREFIX);

QString hashpassword(const QString &password)
{
    const QByteArray text = password.toUpper().toUtf8();
    char hash[crypto_pwhash_STRBYTES];
    // A repeated sodium_init returns 1, so only a negative result is a failure.
    if (sodium_init() < 0 ||
        crypto_pwhash_str(hash, text, size_t(text.size()), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                          crypto_pwhash_MEMLIMIT_INTERACTIVE) != 0)
        qFatal("no memory to hash a password");
    return QString::fromLatin1(hash);
}

bool checkpassword(const QString &password, const QString &stored)
{
    const QString entry = password.toUpper();
    if (!stored.startsWith(marker))
        return !stored.isEmpty() && entry == stored.toUpper();
    const QByteArray text = entry.toUtf8();
    // The salt and cost are read from the stored text itself.
    return sodium_init() >= 0 && crypto_pwhash_str_verify(stored.toLatin1(), text, size_t(text.size())) == 0;
}
