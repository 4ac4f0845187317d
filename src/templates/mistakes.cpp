#include "templates/mistakes.h"

#include "platform/value/convert.h"
#include "platform/value/plaintext.h"

#include <QRegularExpression>

namespace
{
// Whether the numbers differ by less than this part of the second one.
bool isnear(Decimal number, Decimal other, int part) { return (number - other).abs() * part < other.abs(); }

bool iswhole(Decimal number) { return number == number.truncated(0); }

// Whether loose units beside packages are a price, or the same quantity once more. 2 and 0.35 kg are a weight.
bool iswrongrest(Decimal loose, Decimal packages, Decimal size, Decimal price)
{
    return (size == 1 && loose.abs() >= 1) || loose.abs() * 2 > size * 3 ||
        (packages != 1 && loose == packages * size) ||
        (!iswhole(loose) && (isnear(loose, price, 10) || isnear(loose, packages * size, 5)));
}

// Whether what was delivered is rather the price than part of the quantity.
bool israthertheprice(Decimal delivered, Decimal ordered, Decimal price)
{
    return isnear(delivered, price, 3) && (delivered - price).abs() < (delivered - ordered).abs();
}

// Whether it is a price or the number of packages, or has nothing to do with the quantity. Some pieces too few are
// ordinary, but not less than a package where more than one was ordered.
bool iswrongdelivery(Decimal delivered, Decimal ordered, Decimal packages, Decimal size, Decimal price)
{
    return delivered.abs() * 10 < ordered.abs() || delivered.abs() * 4 > ordered.abs() * 5 ||
        (packages != 0 && size > 1 &&
         (delivered.abs() <= packages.abs() || (delivered.abs() < size && size < ordered.abs()))) ||
        (israthertheprice(delivered, ordered, price) && delivered.abs() * 4 <= ordered.abs() * 3);
}

bool isofpackage(Decimal price, Decimal usual, Decimal size) { return size > 1 && isnear(price, usual * size, 5); }

// Whether the price is for a 斤 where the unit is a 公斤, or the other way round.
bool isofotherweight(Decimal price, Decimal usual, const QString &unit)
{
    static const QStringList weights{"公斤", "千克", "kg", "斤"};
    return weights.contains(unit, Qt::CaseInsensitive) &&
        (isnear(price * 2, usual, 10) || isnear(price, usual * 2, 10));
}

// Whether 8.5, 0.85 or 85 was meant as a rate. What makes the amount round, or takes off some per cent or one piece, is
// not. `full` is the amount without the discount, in whole fen.
bool israte(Decimal discount, Decimal full, Decimal price)
{
    if (iswhole(discount))
        return discount >= 60 && discount < 100 && discount * 4 > full;
    const Decimal tenths = discount * (discount < 1 ? 100 : 10); // 85 for 8.5折
    const bool islikely = iswhole(tenths) && tenths >= 60 && tenths < 100 &&
        (tenths.whole() % 5 == 0 || tenths.whole() % 10 == 8); // shops give 8.5 and 8.8折
    const bool isround = iswhole(full - discount) || (discount < 1 && iswhole((full - discount) * 10));
    const Decimal percent = quotient(discount * 100, full)->rounded(0);
    const bool ispercent = quotient(full * percent, 100)->rounded(2) == discount,
               ispieces = iswhole(*quotient(discount, price));
    return islikely && !isround && !ispercent && !ispieces;
}

// What to type for that rate.
QString forrate(Decimal typed, Decimal full)
{
    const Decimal rate = typed < 1 ? typed * 10 : typed < 10 ? typed : *quotient(typed, 10);
    return "打 " + rate.text() + " 折请填 " + quotient(full * (10 - rate), 10)->rounded(2).text();
}

// What to type for the price of a package. If that does not divide evenly, the line's amount has to be corrected too.
QString forpackage(Decimal price, Decimal size, Decimal delivered)
{
    const Decimal single = quotient(price, size)->rounded(4), amount = quotient(price * delivered, size)->rounded(2);
    return single.text() + ((single * delivered).rounded(2) == amount ? "" : "，金额改成 " + amount.text());
}

// What was delivered or, if that is not known yet, ordered. A 0 says that nothing was moved.
Decimal quantityof(const line_numbers &line)
{
    return (line.shtotal.number() == 0 ? line.sltotal : line.shtotal).number();
}
}

bool f_maybepieces(const line_numbers &line)
{
    const Decimal size = line.spbzs.number(), packages = line.zjsl.number();
    return size >= 6 && packages >= 20 && line.sjsl.number() == 0 && iswhole(*quotient(packages, size));
}

QString f_forrate(const QString &typed, const line_numbers &line)
{
    static const QRegularExpression rate("^\\s*(\\d+(?:[.]\\d+)?)\\s*(折|%)\\s*$");
    const auto match = rate.match(halfwidth(typed));
    const Decimal number = ::number(match.captured(1)), full = line.price.number() * quantityof(line);
    if (!match.hasMatch() || number <= 0 || number >= 100)
        return {};
    return match.captured(2) == "折" || number >= 50 // 90% of the price
        ? forrate(number, full)
        : "减 " + number.text() + "% 请填 " + quotient(full * number, 100)->rounded(2).text();
}

QList<mistake> findmistakes(const line_numbers &line, const usual_numbers &usual)
{
    const Decimal size = line.spbzs.isnull() ? Decimal(1) : line.spbzs.number(), packages = line.zjsl.number(),
                  loose = line.sjsl.number(), ordered = line.sltotal.number(), price = line.price.number(),
                  discount = line.zk.number();
    const Decimal delivered = quantityof(line), full = (price * delivered).rounded(2);
    const auto pieces = [&](Decimal number) { return (number.text() + ' ' + usual.unit).trimmed(); };
    const QString package = usual.package.isEmpty() ? "件" : usual.package,
                  unit = usual.unit.isEmpty() ? "" : "一" + usual.unit;

    QList<mistake> mistakes;
    if (packages != 0 && loose != 0 && iswrongrest(loose, packages, size, price))
        mistakes.append({"sjsl", pieces(loose) + "，整件数也有 " + packages.text() + "，一共 " + pieces(ordered)});
    const bool onlypackages = size > 1 && packages > 0 && loose == 0;
    const Decimal there = usual.stock.number();
    const bool leaves = !usual.stock.isnull(), isscarce = leaves && there >= 0 && there < delivered;
    // Rather 24 bottles than 24 boxes of 24.
    const bool ispieces = leaves && price != 0 && packages == size && size >= 12;
    const QString wherecounted = loose != 0 ? "sjsl" : packages != 0 ? "zjsl" : "shtotal";
    const QString stock = isscarce ? "，库存只有 " + pieces(there) : QString();
    if (onlypackages && (isscarce || ispieces))
        mistakes.append({"zjsl", packages.text() + ' ' + package + "，就是 " + pieces(ordered) + stock});
    else if (isscarce && there > 0 && delivered >= there * 2 && mistakes.isEmpty()) // a few too many are ordinary
        mistakes.append(
            {wherecounted, (loose != 0 && packages != 0 ? pieces(loose) + "，一共 " : "") + pieces(delivered) + stock});
    if (ordered != 0 && delivered != ordered && iswrongdelivery(delivered, ordered, packages, size, price))
        mistakes.append({"shtotal", pieces(delivered) + "，数量 " + pieces(ordered)});
    if (const Decimal normal = usual.price.number(); price != 0 && normal > 0) {
        const QString figure = price.text() + "，平时" + unit + ' ' + normal.text();
        if (isofpackage(price, normal, size))
            mistakes.append(
                {"price",
                 figure + "；一" + package + ' ' + price.text() + " 的，请填 " + forpackage(price, size, delivered)});
        else if (price * 5 < normal || price > normal * 5 || isofotherweight(price, normal, usual.unit))
            mistakes.append({"price", figure});
    }
    const Decimal amount = line.zhje.number(), expected = usual.price.number() * delivered;
    if (price == 0 && amount != 0 && expected > 0 && (amount * 3 < expected || amount > expected * 3))
        mistakes.append({"zhje", amount.text() + "，平时一共 " + expected.rounded(2).text()});
    if (full == 0 || discount == 0 || discount == full) // an amount without a price, nothing off, or a gift
        return mistakes;
    if (discount.abs() * 3 > full.abs() * 2)
        mistakes.append({"zhje", (full - discount).text() + "，单价 × 数量是 " + full.text()});
    else if (onlypackages && packages > 1 && isnear(full - discount, price * size, 5))
        mistakes.append({"zhje",
                         (full - discount).text() + "；一" + package + ' ' + (full - discount).text() + " 的，请填 " +
                             ((full - discount) * packages).text()});
    else if (!usual.isrounded && israte(discount, full, price))
        mistakes.append(
            {"zk", discount.text() + "，就是减 " + discount.text() + " 元，不是打折；" + forrate(discount, full)});
    return mistakes;
}
