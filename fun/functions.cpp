/*
 * Global shortcuts to the login and to gnv_spec.
 */
#include "fun/functions.h"

#include "vantor/n_cst_spec.h"

using namespace Qt::StringLiterals;

QString f_qymc() { return gnv_logininf.of_getconame(); }

QString f_yhmc() { return gnv_logininf.of_getusername(); }

Reading<Decimal> f_khqk(const QString &askhmc)
{
    int partners = 0, khcode = 0;
    if (const SqlError failed = sqlca.read(u"select count(*), max(khcode) from p_khxxb where khmc = :khmc"_s, {askhmc},
                                           {&partners, &khcode}))
        return failed;
    // The aggregates yield one row even without a match. A name that exactly one partner has
    // passes on its khcode; none or several pass 0.
    return gnv_spec.of_getkhqk(partners == 1 ? khcode : 0);
}

QString f_getgvar(const QString &asgvar) { return asgvar == u"coname" ? f_qymc() : QString(); }
