#include "fun/functions.h"

#include "vantor/n_cst_spec.h"

using namespace Qt::StringLiterals;

QString f_qymc() { return gnv_logininf.of_getconame(); }

QString f_yhmc() { return gnv_logininf.of_getusername(); }

Decimal f_khqk(const QString &askhmc)
{
    int khcode = 0;
    sqlca.select(u"select khcode from p_khxxb where khmc = :khmc"_s, {askhmc}, {&khcode});
    return gnv_spec.of_getkhqk(khcode);
}

QString f_getgvar(const QString &asgvar) { return asgvar == u"coname" ? f_qymc() : QString(); }
