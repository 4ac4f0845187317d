#include "depot/doubts.h"

#include "platform/value/clock.h"
#include "vantor/n_cst_spec.h"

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

// A van is out, or December's count is made in January. The count itself tells what only waits.
Reading<QList<doubt>> unbooked(const Value &warehouse, QDate day, const counts &lines, const ledger &books)
{
    const auto pending = gnv_spec.of_getpending(warehouse);
    if (pending.failed())
        return pending.error();
    const auto hasseen = [&](qint64 product, Decimal movement) {
        return gnv_spec.of_hasseen(lines[product].quantity.number() - books[product].quantity, movement);
    };

    doubt later{day < today() ? "盘点日期以后又有进出：%1\r\n整张单都是今天盘的，请把盘点日期改成今天。"
                                "只有几行是今天盘的，请删掉这几行，另开一张盘点单。"
                              : "有日期还没到的进出：%1\r\n货已经送走或者到了的，请把那张单的日期改成今天。"};
    for (const auto &[product, line] : lines.asKeyValueRange())
        if (const Decimal since = books[product].latest - books[product].quantity;
            since != 0 && hasseen(product, since))
            later.names.insert(line.code, line.row);

    doubt open{"还没有完成的单据：%1\r\n货已经送走或者到了的，请先完成它们。日期还没到的，先改成今天。"};
    QMap<QString, int> votes; // a van takes all goods of a document
    for (const auto &[document, product, quantity] : *pending)
        if (lines.contains(product) && quantity != 0) {
            const bool seen = hasseen(product, quantity);
            votes[document] += seen ? 1 : -1;
            if (seen)
                open.names.insert(document, lines[product].row);
        }
    open.names.removeIf([&](const auto &name) { return votes[name.key()] < 0; });
    return QList{later, open};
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
    const auto missed = unbooked(warehouse, day, counted, *books);
    return missed.failed() ? missed : *again + *missed + QList{blank};
}
