#include "depot/doubts.h"

#include "platform/value/clock.h"
#include "vantor/n_cst_spec.h"

#include <ranges>

namespace
{
using counts = QHash<qint64, counted_line>;
using ledger = QHash<qint64, n_cst_spec::booked>;

QList<Value> products(const counts &lines) { return {lines.keyBegin(), lines.keyEnd()}; }

// A second pile that is counted on a sheet of its own takes the place of the first, and an older sheet shifts what was
// counted since.
Reading<QList<doubt>> countedagain(const Value &warehouse, QDate day, const counts &lines, const ledger &books)
{
    doubt before{"已经盘过，会改成这次的数：%1\r\n本仓库里放在两处的，请把两处的数加起来填。"},
        later{"盘点日期以后又盘过：%1\r\n以前盘的，请删掉这几行，不然库存会错。"};
    if (const SqlError failed = sqlca.readrows(
            "select d.spcode, date(m.pdtime), d.pdtotal, d.zctotal"
            " from p_sppd m join p_sppddetail d on d.fplsh = m.fplsh"
            " where m.stat = 100 and m.ckcode = :store and date(m.pdtime) >= :begin and d.pdtotal is not null"
            " and d.spcode in (:products)",
            {warehouse, day.addDays(-7), products(lines)}, [&](const Value *v) {
                const qint64 product = v[0].whole64();
                const auto &[row, code, counted] = lines[product];
                const Decimal quantity = counted.number(), booked = books[product].quantity;
                const Decimal other = v[2].number(), missed = v[3].number() - other;
                if (quantity == booked)
                    return; // it changes nothing
                // Who counts the same anew has no other pile, and a count of 0 may only make room for a new cost. One
                // of some days later has to be nearer to what the first had missed than to the books.
                const bool ispile = other != quantity &&
                    (v[1].date() == day ? other != 0
                                        : missed > 0 && (quantity - missed).abs() < (quantity - booked).abs());
                if (v[1].date() > day)
                    later.names.insert(code, row);
                else if (ispile)
                    before.names.insert(code, row);
            }))
        return failed;
    return QList{before, later};
}

struct step { // a movement
    qint64 product;
    QDate day;
    Decimal before, after; // the books
    bool tells = true;     // of the moment at which the count was made
};

// What has moved of these goods behind that day and behind their last count, in the order of the ledger. It tells
// nothing where that has found the same: they may be counted anew because a late document has moved them.
Reading<QList<step>> stepsof(const Value &warehouse, QDate day, const counts &lines)
{
    QList<step> steps;
    QHash<qint64, bool> former; // whether the last count of a product has found the same
    if (const SqlError failed = sqlca.readrows(
            "select c.spcode, date(c.logtime), coalesce(lag(c.sltotal) over (partition by c.spcode"
            " order by date(c.logtime), c.id), (select sltotal from p_kclog where ckcode = c.ckcode"
            " and spcode = c.spcode and date(logtime) <= :day order by date(logtime) desc, id desc limit 1)),"
            " c.sltotal, substr(c.remark, 1, 3) from p_kclog c"
            " where c.ckcode = :store and c.spcode in (:products) and date(c.logtime) > :day"
            " order by date(c.logtime) desc, c.id desc",
            {day, warehouse, products(lines)}, [&](const Value *v) {
                const qint64 product = v[0].whole64();
                const Decimal after = v[3].number();
                if (former.contains(product))
                    return;
                if (v[4].text() == "PDD")
                    former[product] = lines[product].quantity == after;
                else
                    steps.append({product, v[1].date(), v[2].number(), after});
            }))
        return failed;
    for (step &each : steps)
        each.tells = !former.value(each.product);
    std::ranges::reverse(steps);
    return steps;
}

// Whether a day ends behind so many steps.
bool isclosing(const QList<step> &steps, qsizetype count)
{
    return count == 0 || count == steps.size() || steps[count - 1].day < steps[count].day;
}

// Behind how many steps the books show most of the counts: behind the evening's if they show as much there, else best
// at the end of a day.
qsizetype momentof(const QList<step> &steps, qsizetype evening, const counts &lines)
{
    QList<int> shown{0}; // compared with the books before the first step
    for (const auto &[product, day, before, after, tells] : steps) {
        const Value &counted = lines[product].quantity;
        shown.append(shown.last() + (tells ? (counted == after) - (counted == before) : 0));
    }
    return std::ranges::max(std::views::iota(qsizetype(0), shown.size()), {}, [&](qsizetype i) {
        const bool closing = isclosing(steps, i);
        return std::tuple(shown[i], i == evening, closing, closing ? i : std::abs(i - evening)); // names more goods
    });
}

// The books show most of a count at the moment at which it was made. It may have been typed behind the sales of the
// next morning, or dated back, and a van that was loaded in the evening may have notes of the next day.
Reading<doubt> misdated(const Value &warehouse, QDate day, const counts &lines, const ledger &books)
{
    const auto read = stepsof(warehouse, day.addDays(-3), lines);
    if (read.failed())
        return read.error();
    const QList<step> &steps = *read;
    const qsizetype evening = std::ranges::upper_bound(steps, day, {}, &step::day) - steps.begin();
    const qsizetype moment = momentof(steps, evening, lines);

    QMap<qint64, Decimal> then; // what the books had at that moment of all that has moved in between
    for (qsizetype i = evening; i > moment; i--)
        then[steps[i - 1].product] = steps[i - 1].before;
    for (qsizetype i = evening; i < moment; i++)
        then[steps[i].product] = steps[i].after;
    doubt found;
    qsizetype fitting = 0;
    for (const auto &[product, quantity] : then.asKeyValueRange()) {
        const counted_line &line = lines[product];
        fitting += line.quantity == quantity;
        if (line.quantity != books[product].quantity)
            found.names.insert(line.code, line.row);
    }
    if (found.names.isEmpty() || fitting * 2 < then.size())
        return doubt();

    const QDate last = moment ? steps[moment - 1].day : steps[0].day.addDays(-1); // which the count has seen
    const bool isnow = moment == steps.size() || steps[moment].day > today(), islater = moment > evening;
    found.text =
        islater ? "看来盘点以前货已经送走或者到了，单据的日期却比盘点日期晚：%1\r\n" : "看来盘点以后又有进出：%1\r\n";
    if (last <= today() && isnow)
        found.text += "是的，请把盘点日期改成今天，盘点数和现在的库存最接近。";
    else if (last <= today() && isclosing(steps, moment))
        found.text += "是的，请把盘点日期改成" + last.toString("M月d日") + "，盘点数和那天收工时的库存最接近。";
    else if (islater)
        found.text += "请删掉这几行，以后另开一张盘点单，重新盘。";
    else
        found.text += "请减去后来卖掉的，加上后来到的，或者删掉这几行，重新盘。";
    return found;
}

// A van is out. The count itself tells what only waits.
Reading<doubt> unbooked(const Value &warehouse, const counts &lines, const ledger &books)
{
    const auto pending = gnv_spec.of_getpending(warehouse);
    if (pending.failed())
        return pending.error();
    const auto hasseen = [&](qint64 product, Decimal movement) {
        return gnv_spec.of_hasseen(lines[product].quantity.number() - books[product].quantity, movement);
    };

    doubt open{
        "还没有完成的单据：%1\r\n盘点以前货已经送走或者到了的，请先完成它们。日期比盘点日期晚的，先改成盘点日期。"};
    QMap<QString, int> votes; // a van takes all goods of a document
    for (const auto &[document, product, quantity] : *pending)
        if (lines.contains(product) && quantity != 0) {
            const bool seen = hasseen(product, quantity);
            votes[document] += seen ? 1 : -1;
            if (seen)
                open.names.insert(document, lines[product].row);
        }
    open.names.removeIf([&](const auto &name) { return votes[name.key()] < 0; });
    return open;
}
}

Reading<QList<doubt>> finddoubts(const Value &warehouse, QDate day, const counts &lines)
{
    const auto books = gnv_spec.of_getbooked(warehouse, products(lines), day);
    if (books.failed())
        return books.error();
    doubt blank{"没有填盘点数，库存不变：%1\r\n已经没有货的，请填 0。"}; // as on paper
    counts counted = lines;
    counted.removeIf([&](const auto &line) {
        if (line->quantity.isnull() && books->value(line.key()).quantity != 0)
            blank.names.insert(line->code, line->row);
        return line->quantity.isnull();
    });
    const auto again = countedagain(warehouse, day, counted, *books);
    if (again.failed())
        return again;
    const auto dated = misdated(warehouse, day, counted, *books);
    if (dated.failed())
        return dated.error();
    const auto open = unbooked(warehouse, counted, *books);
    if (open.failed())
        return open.error();
    return *again + QList{*dated, *open, blank};
}
