/*
 * Holds the logged-in user's code, name and p_yhxxb key along with the company's name, and reads
 * the key and the company's name through sqlca.
 */
#include "services/globals.h"
#include "services/messages.h"

n_cst_logininf gnv_logininf;

void n_cst_logininf::of_setuser(const QString &code, const QString &name)
{
    i_s_userid = code;
    i_s_username = name;
    i_l_userkey = Value();
    if (const SqlError failed = sqlca.read("select yhcode from p_yhxxb where yhdm = ?", {code}, {&i_l_userkey})) {
        i_l_userkey = 0; // no user has this key
        f_msgerr(failed.text);
    }
    of_refresh();
}

void n_cst_logininf::of_refresh()
{
    // Cleared first, so that a former company's name does not stay behind when the read fails.
    i_s_coname.clear();
    if (const SqlError failed = sqlca.read("select dwmc from p_dwxxb", {}, {&i_s_coname}))
        f_msgerr(failed.text);
}
