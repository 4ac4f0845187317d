#include "syskit/f_validate_privilege.h"

#include "services/globals.h"
#include "services/messages.h"
#include "vantor/n_cst_spec.h"

// Read each time, so that a grant takes effect as soon as it is saved. The user who is logged in has the grants of
// their current code, which may have changed since the login.
bool validateprivilege(const QString &root, const QString &item, const QString &user, bool showmessage)
{
    if (user == u"00")
        return true;
    const Value key = user == gnv_logininf.of_getuserid() ? gnv_logininf.of_getuserkey() : Value();
    const QString code = key.isnull() ? ":user" : "(select yhdm from p_yhxxb where yhcode = :user)";
    int grants = 0;
    const SqlError failed =
        sqlca.read(QString("select count(*) from p_privilege p join p_user_privilege g on g.itemid = p.itemid"
                           " where p.rootitemid = :root and p.itemname = :item and g.yhdm = %1")
                       .arg(code),
                   {root, item, key.isnull() ? Value(user) : key}, {&grants});
    if (failed && showmessage)
        f_msgerr(failed.text);
    else if (grants == 0 && showmessage)
        f_msginfo("对不起，您没有被授权使用本功能！\r\n\r\n如果您确实需要使用本功能，请联系系统管理员！");
    return grants > 0;
}

bool validateadmin()
{
    if (!gnv_spec.of_isadmin())
        f_msginfo("本模块仅有管理员可以使用!");
    return gnv_spec.of_isadmin();
}
