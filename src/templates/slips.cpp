#include "templates/slips.h"

namespace
{
// Whether the numbers differ by less than this part of the second one.
bool isnear(Decimal number, Decimal other, int part) { return (number - other).abs() * part < other.abs(); }

bool iswhole(Decimal number) { return number == number.truncated(0); }

// Whether loose units beside packages are a price, or the same quantity once more. 2 and 0.35 kg are a weight.
bool isoddrest(Decimal loose, Decimal packages, Decimal size, Decimal price)
{
    return (size == 1 && loose.abs() >= 1) || loose.abs() * 2 > size * 3 ||
        (packages != 1 && loose == packages * size) || (!iswhole(loose) && isnear(loose, price, 10));
}

// Whether what was delivered is rather the price than part of the quantity.
bool israthertheprice(Decimal delivered, Decimal ordered, Decimal price)
{
    return isnear(delivered, price, 3) && (delivered - price).abs() < (delivered - ordered).abs();
}

// Whether it is a price or the number of packages, or has nothing to do with the quantity. Some pieces too few are
// ordinary, but not less than a package where more than one was ordered.
bool isodddelivery(Decimal delivered, Decimal ordered, Decimal packages, Decimal size, Decimal price)
{
    return delivered.abs() * 10 < ordered.abs() || delivered.abs() * 4 > ordered.abs() * 5 ||
        (packages != 0 && size > 1 &&
         (delivered.abs() <= packages.abs() || (delivered.abs() < size && size < ordered.abs()))) ||
        (israthertheprice(delivered, ordered, price) &&
         (delivered.abs() * 4 <= ordered.abs() * 3 || !iswhole(delivered)));
}

// Whether it is the price of a package, or has a slipped point.
bool isoddprice(Decimal price, Decimal usual, Decimal size)
{
    return price * 5 < usual || price > usual * 5 || (size > 1 && isnear(price, usual * size, 5));
}

// Whether 8.5 or 0.85 was meant as a rate. What is taken off to make the amount round is not.
bool israte(Decimal discount, Decimal amount)
{
    return discount * 2 > 1 && discount < 10 && !iswhole(discount) && !iswhole(amount);
}

// What to type for that rate.
QString forrate(Decimal typed, Decimal full)
{
    const Decimal rate = typed < 1 ? typed * 10 : typed;
    return "打 " + rate.text() + " 折请填 " + quotient(full * (10 - rate), 10)->rounded(2).text();
}
}

QList<line_slip> findslips(const line_numbers &line, const usual_numbers &usual)
{
    const Decimal size = line.spbzs.isnull() ? Decimal(1) : line.spbzs.number(), packages = line.zjsl.number(),
                  loose = line.sjsl.number(), ordered = line.sltotal.number(), price = line.price.number(),
                  discount = line.zk.number();
    const bool isordered = line.shtotal.number() == 0; // or a 0 says that nothing was moved
    const Decimal delivered = isordered ? ordered : line.shtotal.number(), full = price * delivered;
    const auto pieces = [&](Decimal number) { return (number.text() + ' ' + usual.unit).trimmed(); };
    const QString package = usual.package.isEmpty() ? "件" : usual.package,
                  unit = usual.unit.isEmpty() ? "" : "一" + usual.unit;

    QList<line_slip> slips;
    if (packages != 0 && loose != 0 && isoddrest(loose, packages, size, price))
        slips.append({"sjsl", pieces(loose) + "，整件数也有 " + packages.text() + "，一共 " + pieces(ordered)});
    if (!usual.stock.isnull() && size > 1 && packages > 0 && loose == 0 && usual.stock.number() * 2 <= ordered &&
        usual.stock.number() >= packages)
        slips.append({"zjsl",
                      packages.text() + ' ' + package + "，就是 " + pieces(ordered) + "，库存只有 " +
                          pieces(usual.stock.number())});
    if (ordered != 0 && delivered != ordered && isodddelivery(delivered, ordered, packages, size, price))
        slips.append({"shtotal", pieces(delivered) + "，数量 " + pieces(ordered)});
    if (price != 0 && usual.price.number() > 0 && isoddprice(price, usual.price.number(), size))
        slips.append({"price", price.text() + "，平时" + unit + ' ' + usual.price.text()});
    if (full == 0 || discount == 0 || discount == full) // an amount without a price, nothing off, or a gift
        return slips;
    if (discount.abs() * 3 > full.abs() * 2)
        slips.append({"zhje", (full - discount).text() + "，单价 × 数量是 " + full.text()});
    else if (israte(discount, full - discount))
        slips.append(
            {"zk", discount.text() + "，就是减 " + discount.text() + " 元，不是打折；" + forrate(discount, full)});
    return slips;
}
