/*
 * Checks checkpassword() against both kinds of stored value, the hash made by hashpassword() and
 * plain text. Either way letter case is ignored and blanks count.
 */
#include "services/password.h"

#include "tests/platform/print.h"

TEST(Password, MatchesItsHashInAnyLetterCase)
{
    const QString stored = hashpassword("Straße 12é");
    // ß matches SS because it becomes that in upper case, but é does not match a bare e.
    const struct {
        QString entry;
        bool right;
    } cases[] = {
        {"Straße 12é", true},   {"STRASSE 12É", true}, {"Straße 12é ", false}, // every blank counts
        {"Strasse 12e", false}, {"", false},           {stored, false},        // the hash, as stolen from the file
    };
    for (const auto &c : cases)
        EXPECT_EQ(checkpassword(c.entry, stored), c.right) << c.entry.toStdString();
    EXPECT_NE(hashpassword("a"), hashpassword("a")); // salted
}

TEST(Password, MatchesThePlainTextOfOlderFiles)
{
    // An empty stored password lets nobody in, not even with an empty entry.
    const struct {
        QString entry, stored;
        bool right;
    } cases[] = {
        {"brevak", "Brevak", true},
        {"brevak", "brevak ", false},
        {"", "", false},
        {"$argon2id$", "$argon2id$", false}, // a damaged hash is not a plain password
    };
    for (const auto &c : cases)
        EXPECT_EQ(checkpassword(c.entry, c.stored), c.right) << c.stored.toStdString();
}
