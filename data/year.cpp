#include "data/year.h"

#include "business/business.h"
#include "data/clerk.h"
#include "depot/depot.h"
#include "invoicing/invoicing.h"
#include "syskit/syskit.h"
#include "templates/templates.h"
#include "term/term.h"
#include "uibase/uibase.h"

#include "platform/ui/lifecycle.h"

using namespace demo;

namespace
{
bool isfree(QDate day)
{
    const int date = day.month() * 100 + day.day();
    return day.dayOfWeek() == Qt::Sunday || (date > 214 && date < 224) || (date > 930 && date < 1004);
}

QDate workdayafter(QDate day)
{
    do
        day = day.addDays(1);
    while (isfree(day));
    return day;
}

// Of what happens about every so many days. It may first happen after a few.
class calendar
{
public:
    bool isdue(const QString &what, int days)
    {
        QDate &turn = turns_[what];
        if (!turn.isValid())
            turn = firstday.addDays(1 + upto(days));
        if (today() < turn)
            return false;
        turn = today().addDays(days * 3 / 4 + upto(days / 2));
        return true;
    }

private:
    QHash<QString, QDate> turns_;
};

void workaday(calendar &turns)
{
    const QDate day = today(), next = workdayafter(day);
    const auto isat = [&](QDate planned) { return day <= planned && planned < next; }; // or the last before it
    if (day == firstday) {
        openstock();
        openbalances();
    }
    for (const habit &habit : habits)
        for (const QString &partner : habit.partners.split(' '))
            if (turns.isdue(habit.window + partner, habit.days))
                trade(habit, partner);
    for (const supply &supply : supplies)
        if (turns.isdue(supply.from + supply.to, supply.days))
            transfer(supply);
    for (const auto &each : counts)
        if (const QDate counted(day.year(), each.month, each.day); isat(counted.addDays(each.late)))
            count(each.depot, std::min(counted, day));
    if (isat(QDate(day.year(), day.month(), 20)))
        writeoff();
    if (day.dayOfWeek() == Qt::Friday)
        payall();
    if (day == lastday || next.month() != day.month()) {
        account();
        invoiceall();
    }
}
}

QString enteryear()
{
    registeruibase();
    registertemplates();
    registersyskit();
    registerterm();
    registerbusiness();
    registerdepot();
    registerinvoicing();

    QString refusal;
    try {
        begin();
        calendar turns;
        for (QDate day = firstday; day <= lastday; day = workdayafter(day)) {
            setclock(QDateTime(day, QTime(9, 0)));
            gnv_logininf.of_setworkdate(day);
            workaday(turns);
        }
    } catch (const refused &first) {
        refusal = today().toString(Qt::ISODate) + ": " + first.text;
    }
    Lifecycle::deleteall();
    return refusal;
}
