#include "syskit/userpassword.h"

#include "services/globals.h"
#include "services/password.h"

bool ispasswordof(const QString &user, const QString &password)
{
    QString stored;
    sqlca.select("select yhmm from p_yhxxb where yhdm = :yhdm", {user}, {&stored});
    return checkpassword(password, stored);
}
