/*
 * Offers small services through gnv_spec: rolling back, named parameters from p_basicarg, and
 * settings in param.ini under the application's path.
 */
#include "vantor/n_cst_spec.h"

#include "platform/system/profile.h"

using namespace Qt::StringLiterals;

n_cst_spec gnv_spec;

namespace
{
QString settingsfile() { return gnv_app.is_apppath() + u"/param.ini"_s; }
}

// Hands the reason through, so that a caller can roll back and report in one expression. Being a
// copy, it keeps its text whatever the rollback does.
QString n_cst_spec::of_undo(QString reason)
{
    sqlca.rollback();
    return reason;
}

QString n_cst_spec::of_parm(const QString &ascsmc)
{
    QString value;
    sqlca.select(u"select csz from p_basicarg where csmc = :csmc"_s, {ascsmc}, {&value});
    return value;
}

QString n_cst_spec::of_getdbver()
{
    const QString version = of_parm(u"DBVER"_s);
    // Only the first character is tested: "20240315" passes, while an empty value or "V2" gives
    // 20030101.
    return !version.isEmpty() && version[0] >= u'0' && version[0] <= u'9' ? version : u"20030101"_s;
}

QString n_cst_spec::of_getini(const QString &askey1, const QString &askey2)
{
    return profilestring(settingsfile(), askey1, askey2);
}

void n_cst_spec::of_setini(const QString &askey1, const QString &askey2, const QString &asvalue)
{
    setprofilestring(settingsfile(), askey1, askey2, asvalue);
}

bool n_cst_spec::of_isadmin() { return gnv_logininf.of_getuserid() == u"00"; }
