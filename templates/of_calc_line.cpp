/*
 * Brings a line's quantity, amount and discount into agreement after a change in `column`. Of
 * amount and discount, the one just typed stays and the other is derived.
 */
#include "templates/of_calc_line.h"

line_numbers of_calc_line(line_numbers line, const QString &column)
{
    const Decimal packages = line.zjsl.number().truncated(0);
    const Decimal size = line.spbzs.isnull() ? Decimal(1) : line.spbzs.number();
    const Decimal total = packages * size + line.sjsl.number();
    if (!(line.sltotal == total))
        line.sltotal = total;

    // A shtotal that is set, even to 0, goes before sltotal.
    const Value &quantity = line.shtotal.isnull() ? line.sltotal : line.shtotal;
    const Decimal full = line.price.number() * quantity.number();
    const Decimal amount = line.zhje.number();
    if (full - line.zk.number() == amount)
        return line;
    // Price 9 times 4 with 30 typed gives a discount of 6.
    if (column.endsWith("zhje"))
        line.zk = (full - amount).rounded(4); // as it is stored
    else if (!column.endsWith("zk"))
        line.zk = 0;
    line.zhje = full - line.zk.number();
    return line;
}
