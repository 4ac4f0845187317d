#include "templates/of_calc_line.h"

line_numbers of_calc_line(line_numbers line, const QString &column)
{
    const Decimal packages = line.zjsl.number().truncated(0);
    const Decimal size = line.spbzs.isnull() ? Decimal(1) : line.spbzs.number();
    const Decimal total = packages * size + line.sjsl.number();
    if (!(line.sltotal == total))
        line.sltotal = total;

    const Value &quantity = line.shtotal.isnull() ? line.sltotal : line.shtotal;
    if (line.price.isnull() || quantity.isnull())
        return line;
    const Decimal full = line.price.number() * quantity.number();
    const Decimal discount = line.zk.number(), amount = line.zhje.number();
    if (full - discount == amount)
        return line;
    if (column.endsWith("zk")) {
        line.zhje = full - discount;
    } else if (column.endsWith("zhje")) {
        line.zk = full - amount;
    } else {
        line.zk = 0;
        line.zhje = full;
    }
    return line;
}
