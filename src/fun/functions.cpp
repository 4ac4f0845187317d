/*
 * Provides the company name, the user name and a partner's debt as plain functions, and registers
 * them under the same names for expressions in grids.
 */
#include "fun/functions.h"

#include "vantor/n_cst_spec.h"

#include "platform/grid/ownfunction.h"

using namespace Qt::StringLiterals;

QString f_qymc() { return gnv_logininf.of_getconame(); }

QString f_yhmc() { return gnv_logininf.of_getusername(); }

Reading<Decimal> f_khqk(const QString &askhmc)
{
    int partners = 0, khcode = 0;
    // The aggregates return one row however many partners match; with exactly one match,
    // max(khcode) is that partner's code.
    if (const SqlError failed = sqlca.read(u"select count(*), max(khcode) from p_khxxb where khmc = :khmc"_s, {askhmc},
                                           {&partners, &khcode}))
        return failed;
    return gnv_spec.of_getkhqk(partners == 1 ? khcode : 0);
}

QString f_getgvar(const QString &asgvar) { return asgvar == u"coname" ? f_qymc() : QString(); }

static Value arrears(const QList<Value> &name)
{
    const Reading<Decimal> owed = f_khqk(name[0].text());
    // An expression gets no error text from here: a failed reading becomes a null value, which
    // stays distinct from a debt of 0.
    return owed.failed() ? Value() : Value(*owed);
}

void registerfun()
{
    registerfunction({.name = u"f_qymc"_s, .call = [](const auto &) { return f_qymc(); }});
    registerfunction({.name = u"f_yhmc"_s, .call = [](const auto &) { return f_yhmc(); }});
    registerfunction({.name = u"f_khqk"_s, .arguments = 1, .type = 'n', .call = arrears});
    registerfunction(
        {.name = u"f_getgvar"_s, .arguments = 1, .call = [](const auto &name) { return f_getgvar(name[0].text()); }});
}
