/*
 * Reads and writes settings in two places: the company's parameters in the table p_basicarg,
 * through sqlca, and the machine's settings in param.ini, through of_getini and of_setini. The
 * warehouse functions build on the second pair, with a section for each company. SQL errors are
 * handed back to the caller.
 */
#include "vantor/n_cst_spec.h"

#include "platform/system/profile.h"

using namespace Qt::StringLiterals;

n_cst_spec gnv_spec;

namespace
{
QString settingsfile() { return gnv_app.is_apppath() + u"/param.ini"_s; }
}

Reading<QString> n_cst_spec::of_parm(const QString &ascsmc)
{
    return sqlca.readone<QString>(u"select csz from p_basicarg where csmc = :csmc"_s, {ascsmc});
}

Reading<bool> n_cst_spec::of_parm_on(const QString &ascsmc)
{
    const Reading<QString> value = of_parm(ascsmc);
    if (value.failed())
        return value.error();
    return value->compare(u"false", Qt::CaseInsensitive) != 0;
}

SqlError n_cst_spec::of_setparm(const QString &ascsmc, const QString &ascsz)
{
    const SqlError failed = sqlca.exec(u"update p_basicarg set csz = ? where csmc = ?"_s, {ascsz, ascsmc});
    // Returns on an error, and also when the update found a row. An update of no rows means that
    // the parameter is new and must be inserted.
    if (failed || sqlca.sqlnrows > 0)
        return failed;
    return sqlca.exec(u"insert into p_basicarg (csmc, csz, xym) values (?, ?, '')"_s, {ascsmc, ascsz});
}

Reading<QString> n_cst_spec::of_getdbver()
{
    const Reading<QString> version = of_parm(u"DBVER"_s);
    // "20040210" is returned as it is, while "" or "v2" gives the default below. The test for
    // empty must precede front(), which needs a character.
    if (version.failed() || (!version->isEmpty() && version->front() >= u'0' && version->front() <= u'9'))
        return version;
    return u"20030101"_s;
}

QString n_cst_spec::of_getini(const QString &askey1, const QString &askey2)
{
    return profilestring(settingsfile(), askey1, askey2);
}

void n_cst_spec::of_setini(const QString &askey1, const QString &askey2, const QString &asvalue)
{
    setprofilestring(settingsfile(), askey1, askey2, asvalue);
}

// The setting is stored under the company's file and also under its name, in case the file is moved or restored from a
// backup. Older versions had one for all companies, stored under neither.
int n_cst_spec::of_getdepot()
{
    QString chosen;
    for (const QString &company : {sqlca.file(), gnv_logininf.of_getconame(), QString()})
        if (chosen.isEmpty())
            chosen = of_getini(u"Local "_s + company, u"Depot"_s);
    return chosen.toInt();
}

void n_cst_spec::of_setdepot(const Value &ckcode)
{
    // An empty name is skipped, as its section would be the one that of_getdepot falls back to for
    // any company.
    for (const QString &company : {sqlca.file(), gnv_logininf.of_getconame()})
        if (!company.isEmpty())
            of_setini(u"Local "_s + company, u"Depot"_s, ckcode.text());
}

bool n_cst_spec::of_isadmin() { return gnv_logininf.of_getuserid() == u"00"; }
