#include "masterfile/mistakes.h"

#include "services/messages.h"
#include "services/texts.h"

#include <QRegularExpression>

QList<mistake> f_wrongcells(const QString &code, const QString &name)
{
    static const QRegularExpression chinese("^\\p{Han}{2,}$");
    return {
        {code, "", [code](const mistake::cells &value) { return value(code).text().contains(chinese); },
         "编码 %1 好像是名称"},
        {"pycode", "",
         [name](const mistake::cells &value) {
             const QString named = value(name).text();
             return std::ranges::any_of(value("pycode").text(), [&](QChar c) { // A4 in A4复印纸 is right
                 return !QChar::isSpace(c.unicode()) && !(c.isLetter() && c.unicode() < 128) && !named.contains(c);
             });
         },
         "拼音码 %1 不是拼音"},
    };
}

mistake f_toohigh(const QString &price, const QString &limit, const QString &text)
{
    const auto isodd = [=](const mistake::cells &value) { return value(limit) > 0 && value(price) > value(limit); };
    return {price, limit, isodd, text};
}

QList<std::pair<QString, QString>> mistakes::mistakesin(const u_dw &records, int row) const
{
    const auto cellsof = [&](bool original) -> mistake::cells {
        return [&records, row, original](const QString &column) {
            return records.columnnumber(column) ? records.getitem(row, column, Primary, original) : Value();
        };
    };
    const mistake::cells now = cellsof(false), before = cellsof(true);
    QList<std::pair<QString, QString>> found;
    for (const auto &[column, other, isodd, text] : i_known) {
        if (!isodd(now) || isodd(before))
            continue;
        const bool istyped = other.isEmpty() || !identical(now(column), before(column));
        const QString one = text.arg(now(column).text());
        found.append({istyped ? column : other, other.isEmpty() ? one : one.arg(now(other).text())});
    }
    return found;
}

bool mistakes::agreed(u_dw &records)
{
    QStringList texts, asked;
    std::pair<int, QString> first;
    for (int row = 1; row <= records.rowcount(); row++) {
        if (records.getitemstatus(row, 0, Primary) == NotModified)
            continue;
        const QString record = QString::number(records.getrowidfromrow(row)) + ' ';
        for (const auto &[column, text] : mistakesin(records, row)) {
            if (i_agreed.contains(record + text))
                continue;
            if (texts.isEmpty())
                first = {row, column};
            asked.append(record + text);
            texts.append(records.getitem(row, i_code).text() + ' ' + records.getitem(row, i_name).text() + "：" + text);
        }
    }
    if (!texts.isEmpty() && f_msgokcancel(f_listslips(texts) + "\r\n\r\n确定要保存吗？") != 1) {
        records.of_showagain(first.second);
        records.moveto(first.first, records.columnnumber(first.second));
        records.setfocus();
        return false;
    }
    i_agreed += asked;
    return true;
}
