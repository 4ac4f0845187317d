/*
 * Checks a password against the one stored for the user; a failed read returns its error, not
 * false.
 */
#include "syskit/userpassword.h"

#include "services/globals.h"
#include "services/password.h"

Reading<bool> ispasswordof(const QString &user, const QString &password)
{
    QString stored;
    if (const SqlError failed = sqlca.read("select yhmm from p_yhxxb where yhdm = :yhdm", {user}, {&stored}))
        return failed;
    return checkpassword(password, stored);
}
