#include "depot/doubts.h"

#include "platform/value/clock.h"
#include "vantor/n_cst_spec.h"

#include <ranges>

namespace
{
using counts = QHash<qint64, counted_line>;
using ledger = QHash<qint64, n_cst_spec::booked>;

QList<Value> products(const counts &lines) { return {lines.keyBegin(), lines.keyEnd()}; }

// Finds counts far from the books: pieces were entered as packages, or what is missing instead of what is there. A 0 is
// not a mistake.
doubt unlikely(const counts &lines, const ledger &books)
{
    doubt found{"盘点数和帐存数差得太多：%1\r\n请填现在一共有多少，不是多了、少了多少；不满一件的填在“散件数”里。"};
    for (const auto &[product, line] : lines.asKeyValueRange()) {
        const Decimal counted = line.quantity.number(), booked = books[product].quantity;
        const bool isfar = booked > 0 && (counted > 2 * booked || counted * 3 < booked);
        if (counted != booked && (counted < 0 || (counted != 0 && isfar && (counted - booked).abs() >= 10)))
            found.names.insert(QString("%1（盘点 %2，帐存 %3）").arg(line.code, counted.text(), booked.text()),
                               line.row);
    }
    return found;
}

// Finds the other warehouse whose stock most of the counts match: the user has probably chosen the wrong one.
Reading<doubt> misplaced(const Value &warehouse, const counts &lines)
{
    QHash<qint64, int> fits; // by warehouse
    QHash<qint64, QString> names;
    if (const SqlError failed = sqlca.readrows(
            "select k.ckcode, s.ckmc, k.spcode, k.sltotal from p_spkcb k join p_stock s on s.ckcode = k.ckcode"
            " where k.spcode in (:products) and k.sltotal <> 0",
            {products(lines)}, [&](const Value *v) {
                fits[v[0].whole64()] += lines[v[2].whole64()].quantity == v[3];
                names[v[0].whole64()] = v[1].text();
            }))
        return failed;
    doubt found{"盘点数和这个仓库的库存一样：%1\r\n盘点仓库选错了的，请改过来。"};
    for (const auto &[other, number] : fits.asKeyValueRange())
        if (number > 2 && number * 2 > lines.size() && number > fits.value(warehouse.whole64()))
            found.names.insert(names[other], lines.begin()->row);
    return found;
}

// A second pile of the same goods, counted on its own sheet, replaces the first instead of adding to it, and a
// backdated sheet shifts all later counts. A normal sheet on the day of the opening one corrects it.
Reading<QList<doubt>> countedagain(const counted_sheet &sheet, const counts &lines, const ledger &books)
{
    doubt before{"已经盘过，库存会改成这次的数：%1\r\n"
                 "本仓库里放在两处的，请填两处一共有多少；先盘的那处后来有进出的，要再数一次。"},
        later{"盘点日期以后又盘过：%1\r\n这张单先盘的，请删掉这几行；后盘的，请把盘点日期改成盘的那天。"};
    if (const SqlError failed = sqlca.readrows(
            "select d.spcode, date(m.pdtime), d.pdtotal, d.zctotal, m.pdtype"
            " from p_sppd m join p_sppddetail d on d.fplsh = m.fplsh"
            " where m.stat = 100 and m.ckcode = :store and date(m.pdtime) >= :begin and d.pdtotal is not null"
            " and d.spcode in (:products)",
            {sheet.warehouse, sheet.day.addDays(-7), products(lines)}, [&](const Value *v) {
                const qint64 product = v[0].whole64();
                const auto &[row, code, counted] = lines[product];
                const Decimal quantity = counted.number(), booked = books[product].quantity;
                const Decimal other = v[2].number(), missed = v[3].number() - other;
                if (quantity == booked)
                    return; // it changes nothing
                // An equal count is not a second pile, and a 0 on the same day may have been typed just to reset the
                // cost. A sheet of an earlier day that missed this pile has booked a loss of about its size.
                const bool corrects = v[4].text() == "01" && !sheet.isopening;
                const bool ispile = other != quantity &&
                    (v[1].date() == sheet.day ? other != 0 && !corrects
                                              : missed > 0 && (quantity - missed).abs() < (quantity - booked).abs());
                if (v[1].date() > sheet.day)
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
    int fits;     // how it changes the number of counts that match the books: by 1, 0 or -1
    bool isright; // the count of its product matches the books at the end of the sheet's day
};

// Returns the movements of these products after that day and after their last count, oldest first. If that count found
// the same quantity as this sheet, `fits` is 0: a late document may have been the only reason to count it again.
Reading<QList<step>> stepsof(const Value &warehouse, QDate day, const counts &lines, const ledger &books)
{
    QList<step> steps;
    QHash<qint64, bool> recounted; // products that were counted before: true if that count found the same quantity
    if (const SqlError failed = sqlca.readrows(
            "select c.spcode, date(c.logtime), coalesce(lag(c.sltotal) over (partition by c.spcode"
            " order by date(c.logtime), c.id), (select sltotal from p_kclog where ckcode = c.ckcode"
            " and spcode = c.spcode and date(logtime) <= :day order by date(logtime) desc, id desc limit 1)),"
            " c.sltotal, substr(c.remark, 1, 3) from p_kclog c"
            " where c.ckcode = :store and c.spcode in (:products) and date(c.logtime) > :day"
            " order by date(c.logtime) desc, c.id desc",
            {day, warehouse, products(lines)}, [&](const Value *v) {
                const qint64 product = v[0].whole64();
                const Decimal counted = lines[product].quantity.number(), before = v[2].number(), after = v[3].number();
                if (recounted.contains(product))
                    return;
                if (v[4].text() == "PDD")
                    recounted[product] = counted == after;
                else
                    steps.append({product, v[1].date(), (counted == after) - (counted == before),
                                  counted == books[product].quantity});
            }))
        return failed;
    for (step &each : steps)
        each.fits *= !recounted.value(each.product);
    std::ranges::reverse(steps);
    return steps;
}

// Whether a day ends after this many steps.
bool isclosing(const QList<step> &steps, qsizetype count)
{
    return count == 0 || count == steps.size() || steps[count - 1].day < steps[count].day;
}

struct moment {
    qsizetype steps; // that came before it
    bool iswhole;    // the whole sheet was counted then, not just a part
};

// Finds the moment at which the books match the most counts. Some counts may match the end of the sheet's day instead.
// If the moment is earlier, up to two of them may do so by chance, because goods were lost or found; more mean that the
// sheet was counted in two parts. If it is later, only a sheet begun before today can have been counted in two parts,
// and a single such count shows it.
moment momentof(const QList<step> &steps, qsizetype evening, bool iscontinued)
{
    struct sums {
        int right = 0, others = 0;
    };
    QList<sums> shown{{}}; // how many more counts match the books after i steps than before the first
    for (const step &each : steps) {
        shown.append(shown.last());
        (each.isright ? shown.last().right : shown.last().others) += each.fits;
    }
    const auto chance = [&](qsizetype i) { return i <= evening ? 2 : iscontinued ? 0 : int(steps.size()); };
    const auto lost = [&](qsizetype i) { return shown[evening].right - shown[i].right; };
    const qsizetype best = std::ranges::max(std::views::iota(qsizetype(0), shown.size()), {}, [&](qsizetype i) {
        return std::tuple(shown[i].others - std::min(lost(i), chance(i)), i == evening, isclosing(steps, i));
    });
    return {best, lost(best) <= chance(best)};
}

// Checks whether a sheet shows the stock at the end of its day. It may have been typed after the next morning's sales,
// backdated or continued on another day, and a van loaded in the evening may carry delivery notes dated the next day.
Reading<doubt> misdated(const Value &warehouse, QDate day, bool iscontinued, const counts &lines, const ledger &books)
{
    const auto read = stepsof(warehouse, day.addDays(-3), lines, books);
    if (read.failed())
        return read.error();
    const QList<step> &steps = *read;
    const qsizetype evening = std::ranges::upper_bound(steps, day, {}, &step::day) - steps.begin();
    const auto [moment, iswhole] = momentof(steps, evening, iscontinued);

    doubt found;
    for (qsizetype i = std::min(moment, evening); i < std::max(moment, evening); i++) // what has moved in between
        if (const counted_line &line = lines[steps[i].product]; iswhole || !steps[i].isright)
            found.names.insert(line.code, line.row);
    if (found.names.isEmpty())
        return found;

    const QDate last = moment ? steps[moment - 1].day : steps[0].day.addDays(-1); // last day that the count includes
    const bool isnow = moment == steps.size() || steps[moment].day > today(), islater = moment > evening;
    found.text = islater ? "看来盘点时货已经送走或者到了，送货或到货的日期却比盘点日期晚：%1\r\n"
                         : "看来盘点以后又有进出：%1\r\n";
    if (iswhole && last <= today() && isnow)
        found.text += "如果是这样，请把盘点日期改成今天，因为盘点数最接近现在的库存。";
    else if (iswhole && last <= today() && isclosing(steps, moment))
        found.text += "如果是这样，请把盘点日期改成" + last.toString("M月d日") + "，因为盘点数最接近那天收工时的库存。";
    else if (islater)
        found.text +=
            QString("请删掉这几行，%1另开一张盘点单，重新盘。").arg(last > today() ? last.toString("M月d日") : "今天");
    else
        found.text += "盘点数请减去后来卖掉的，加上后来到的，或者删掉这几行，重新盘。";
    return found;
}

// Finds the goods whose opening stock was never entered: they were not counted before, and the ledger has never shown
// even half of what is there now. So the books don't show at which moment they were counted. On a normal sheet only
// negative books prove that; others may just be wrong. An opening sheet may have waited while goods were bought and
// sold. So it also finds those that have moved since its day began, unless their count was in the books at some moment.
Reading<QSet<qint64>> unopened(const counted_sheet &sheet, const counts &lines, const ledger &books)
{
    QSet<qint64> found, known, moved;
    for (const auto &[product, line] : lines.asKeyValueRange()) {
        const Decimal booked = books[product].quantity, missed = (line.quantity.number() - booked).abs();
        if (sheet.isopening ? missed * 10 > booked.abs() : booked < 0 && missed != 0)
            found.insert(product);
    }
    if (found.isEmpty())
        return found;
    if (const SqlError failed =
            sqlca.readrows("select spcode, sltotal, case when date(logtime) >= :day then 1 else 0 end,"
                           " case when substr(remark, 1, 3) in ('PDD', '建账') then 1 else 0 end"
                           " from p_kclog where ckcode = :store and spcode in (:products)",
                           {sheet.day, sheet.warehouse, QList<Value>(found.begin(), found.end())}, [&](const Value *v) {
                               const qint64 product = v[0].whole64();
                               const Decimal counted = lines[product].quantity.number(), booked = v[1].number();
                               if (v[3].whole() || counted == booked)
                                   found.remove(product);
                               else if (sheet.isopening && v[2].whole())
                                   moved.insert(product);
                               else if (counted <= 2 * booked)
                                   known.insert(product);
                           }))
        return failed;
    return found - (known - moved);
}

// Finds those of them that have moved. Only the user knows whether they did so before the count or after it.
Reading<QList<doubt>> undated(const counted_sheet &sheet, const counts &lines, const ledger &books)
{
    if (lines.isEmpty())
        return QList<doubt>();
    const bool maybecontinued = sheet.begun == sheet.day && sheet.day < today();
    const auto now = gnv_spec.of_getbooked(sheet.warehouse, products(lines), today());
    if (now.failed())
        return now.error();
    doubt before{"盘点日期当天或者以前有进出：%1\r\n"
                 "货是盘点以后才卖掉或者才到的，请把盘点日期改成盘点的前一天；是盘点以前的，不用改。"
                 "两种都有的，不要改日期，盘点数请减去后来卖掉的，加上后来到的。"},
        later{"盘点日期以后有进出：%1\r\n"
              "货是盘点以前就卖掉或者到了的，请删掉这几行，另开一张盘点单；是盘点以后的，不用改。"};
    for (const auto &[product, line] : lines.asKeyValueRange()) {
        const Decimal booked = books[product].quantity;
        if (booked != 0)
            before.names.insert(line.code, line.row);
        if (maybecontinued && now->value(product).quantity != booked)
            later.names.insert(line.code, line.row);
    }
    return QList{before, later};
}

// Finds the open documents whose goods have already moved, according to the counts. The counts of `unopened` goods
// don't show that, so all their documents are named.
Reading<doubt> unbooked(const Value &warehouse, const counts &lines, const QSet<qint64> &unopened, const ledger &books)
{
    const auto pending = gnv_spec.of_getpending(warehouse);
    if (pending.failed())
        return pending.error();
    const auto hasseen = [&](qint64 product, Decimal movement) {
        return unopened.contains(product) ||
            gnv_spec.of_hasseen(lines[product].quantity.number() - books[product].quantity, movement);
    };

    doubt open{"还没有完成的单据：%1\r\n"
               "盘点时货已经送走或者到了的，请先完成，其中日期比盘点日期晚的，要先改成盘点日期；货还没动的，不用管。"};
    QMap<QString, int> votes; // of each document's products, since all its goods move together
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

// Finds movements that only the counts or only the books include.
Reading<QList<doubt>> misbooked(const counted_sheet &sheet, counts lines, const ledger &books)
{
    const auto first = sheet.isadjusted ? QSet<qint64>() : unopened(sheet, lines, books);
    if (first.failed())
        return first.error();
    const auto only = [&](bool isfirst) {
        counts some = lines;
        some.removeIf([&](const auto &line) { return first->contains(line.key()) != isfirst; });
        return some;
    };
    const auto moved = undated(sheet, only(true), books);
    if (moved.failed())
        return moved;
    const auto dated = misdated(sheet.warehouse, sheet.day, sheet.begun < today(), only(false), books);
    if (dated.failed())
        return dated.error();
    // A movement in the books already explains these counts, so an open document would only fit by chance.
    lines.removeIf([&](const auto &line) { return dated->names.contains(line->code); });
    const auto open = unbooked(sheet.warehouse, lines, *first, books);
    if (open.failed())
        return open.error();
    return *moved + QList{*dated, *open};
}
}

Reading<QList<doubt>> finddoubts(const counted_sheet &sheet, const counts &lines)
{
    const auto books = gnv_spec.of_getbooked(sheet.warehouse, products(lines), sheet.day);
    if (books.failed())
        return books.error();
    doubt blank{"没有填盘点数，库存不变：%1\r\n已经没有货的，请填 0。"}; // on paper, a blank means none left
    counts counted = lines;
    counted.removeIf([&](const auto &line) {
        if (line->quantity.isnull() && books->value(line.key()).quantity != 0)
            blank.names.insert(line->code, line->row);
        return line->quantity.isnull();
    });
    const doubt far = sheet.isopening ? doubt{} : unlikely(counted, *books);
    const auto elsewhere = misplaced(sheet.warehouse, counted);
    if (elsewhere.failed())
        return elsewhere.error();
    const auto again = countedagain(sheet, counted, *books);
    if (again.failed())
        return again;
    const auto moved = misbooked(sheet, counted, *books);
    if (moved.failed())
        return moved;
    return QList{*elsewhere, far} + *again + *moved + QList{blank};
}
