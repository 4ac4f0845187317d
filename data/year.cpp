/*
 * Plays a company's year day by day, entering what each workday brings under a clock set to that
 * day. enteryear registers the modules, has moveyear shift the year and its promotions so that it
 * ends on the wanted day, and calls workaday for one workday after the other. One calendar, shared
 * by the whole run, decides what is due by rhythm; the rest follows from the date. The first
 * refusal ends the run, and the windows are deleted with or without one.
 */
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
    // Month and day as one number that can be compared: 15 February is 215, so 15 to 23 February
    // and 1 to 3 October are free.
    const int date = day.month() * 100 + day.day();
    return day.dayOfWeek() == Qt::Sunday || (date > 214 && date < 224) || (date > 930 && date < 1004);
}

QDate workdayafter(QDate day)
{
    // Stops at lastday even if that is free, so that the closing work is not skipped. From lastday
    // itself it goes beyond, which ends the loop in enteryear.
    do
        day = day.addDays(1);
    while (isfree(day) && day != lastday);
    return day;
}

// Schedules work that is done about every `days` days, the first time on a random one of them.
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
        // Counted from today and not from the missed turn, so that free days do not pile up work.
        // With 10 days the next turn is 7 + upto(5) days away.
        turn = today().addDays(days * 3 / 4 + upto(days / 2));
        return true;
    }

private:
    QHash<QString, QDate> turns_;
};

void moveyear(qint64 days)
{
    firstday = firstday.addDays(days);
    lastday = lastday.addDays(days);
    QList<std::array<Value, 3>> promotions;
    // The rows are collected first, so that none is updated while the query still runs.
    readrows("select beginrq, endrq, fplsh from p_cx_kh", {}, [&](const Value *v) {
        promotions.append({v[0].date().addDays(days).startOfDay(), v[1].date().addDays(days).startOfDay(), v[2]});
    });
    for (const auto &[begin, end, key] : std::as_const(promotions))
        if (const SqlError failed =
                sqlca.exec("update p_cx_kh set beginrq = ?, endrq = ? where fplsh = ?", {begin, end, key}))
            fail(failed.text);
    if (const SqlError failed = sqlca.commit())
        fail(failed.text);
}

// The last day gets something of everything: on the first of a month, reports initially show only that day.
void workaday(calendar &turns)
{
    const QDate day = today(), next = workdayafter(day);
    const bool last = day == lastday;
    // On Saturday the 19th, next is Monday the 21st, so what is planned for Sunday the 20th is
    // done now.
    const auto isat = [&](QDate planned) { return day <= planned && planned < next; }; // or on the last workday before
    if (day == firstday) {
        openstock();
        openbalances();
    }
    for (const habit &habit : habits) {
        for (const QString &partner : habit.partners.split(' '))
            if (turns.isdue(habit.window + partner, habit.days))
                trade(habit, partner, day > lastday.addDays(-5) ? underway : delivered);
        if (last)
            trade(habit, habit.partners.section(' ', 0, 0), delivered);
    }
    for (const supply &supply : supplies)
        if (turns.isdue(supply.from + supply.to, supply.days))
            transfer(supply);
    // A count is entered `late` days after its date. std::min keeps one that falls on a free day
    // from being dated after the day of its entry.
    for (const auto &each : counts)
        if (const QDate counted(day.year(), each.month, each.day);
            counted > firstday && isat(counted.addDays(each.late)))
            count(each.depot, std::min(counted, day));
    if (last || isat(QDate(day.year(), day.month(), 20)))
        writeoff();
    if (last || day.dayOfWeek() == Qt::Friday)
        payall();
    if (last || next.month() != day.month()) {
        account();
        invoiceall();
    }
}
}

QString enteryear(QDate last)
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
        moveyear(lastday.daysTo(last));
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
