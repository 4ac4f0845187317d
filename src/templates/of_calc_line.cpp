/*
 * Brings the numbers of a document line back into agreement after one cell was edited.
 * of_calc_line works on its own copy, going from the quantity to the delivered one and from there
 * to discount and amount, so each step reads what the one before it wrote.
 */
#include "templates/of_calc_line.h"

#include "platform/value/convert.h"

Decimal of_calc_total(const Value &zjsl, const Value &spbzs, const Value &sjsl)
{
    const Decimal size = spbzs.isnull() ? Decimal(1) : spbzs.number();
    // With packages of 24, 2.5 packages and 3 loose units make 2 × 24 + 3 = 51; with size 1 the
    // 2.5 stays whole.
    return (size == 1 ? zjsl.number() : zjsl.number().truncated(0)) * size + sjsl.number();
}

QString of_checkpackages(const QString &column, const QString &typed, const Value &spbzs)
{
    const std::optional<Value> packages = entered(typed, {ColType::Decimal, 4});
    const bool whole = !packages || packages->number() == packages->number().truncated(0);
    return whole || spbzs == 1 || !column.endsWith("_zjsl") ? "" : "整件数必须是整数，零头请输入到散件数！";
}

Decimal of_calc_amount(const Value &full, const Value &discount)
{
    return (full.number() - discount.number()).rounded(2);
}

Value of_calc_delivered(const Value &delivered, const Value &former, const Value &quantity, bool wasstored)
{
    if (delivered == former)
        return quantity;
    // Stored with 10 ordered and 8 delivered, a change to 12 empties the 8, and quantity() then
    // falls back to 12.
    return wasstored && !(quantity == former) ? Value() : delivered;
}

line_numbers of_calc_line(line_numbers line, const QString &column, bool wasstored)
{
    const bool counted = column.endsWith("zjsl") || column.endsWith("sjsl") || column.endsWith("spdm");
    if (counted || line.sltotal.isnull()) {
        const Value former = std::exchange(line.sltotal, of_calc_total(line.zjsl, line.spbzs, line.sjsl));
        line.shtotal = of_calc_delivered(line.shtotal, former, line.sltotal, wasstored);
    }

    const Decimal full = line.price.number() * line.quantity().number(), amount = line.zhje.number();
    // Leaving here keeps the discount when the edit did not touch the amount.
    if (of_calc_amount(full, line.zk) == amount)
        return line;
    if (column.endsWith("zhje"))
        line.zk = (full.rounded(2) - amount).rounded(4); // as it is stored
    else if (!column.endsWith("zk"))
        line.zk = 0;
    line.zhje = of_calc_amount(full, line.zk);
    return line;
}
