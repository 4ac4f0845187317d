/*
 * Reads the stored yhmm of a user and has checkpassword() compare the typed password with it. The
 * two public functions differ only in the column that finds the user.
 */
#include "syskit/userpassword.h"

#include "services/globals.h"
#include "services/password.h"

// The column becomes part of the SQL text, so pass only a literal; the user goes in as a
// parameter.
static Reading<bool> matches(const QString &column, const Value &user, const QString &password)
{
    QString stored;
    // Returning the error instead of false lets callers tell a failed read from a wrong password.
    if (const SqlError failed = sqlca.read("select yhmm from p_yhxxb where " + column + " = ?", {user}, {&stored}))
        return failed;
    return checkpassword(password, stored);
}

Reading<bool> ispasswordof(const QString &user, const QString &password) { return matches("yhdm", user, password); }

Reading<bool> isownpassword(const QString &password)
{
    return matches("yhcode", gnv_logininf.of_getuserkey(), password);
}
