/*
 * Finds cells that look mistyped and asks about them before a save. f_wrongcells and f_toohigh
 * build the kinds of mistakes; mistakesin tests one row against them, with its present and its
 * earlier values; agreed gathers the results of the changed rows into one question.
 */
#include "masterfile/mistakes.h"

#include "services/messages.h"
#include "services/texts.h"

#include <QRegularExpression>

#include <map>

QList<mistake> f_wrongcells(const QString &code, const QString &name)
{
    static const QRegularExpression chinese("^\\p{Han}{2,}$");
    return {
        {code, "", [code](const mistake::cells &value) { return value(code).text().contains(chinese); },
         "编码 %1 好像是名称"},
        {"pycode", "",
         [name](const mistake::cells &value) {
             const QString named = value(name).text();
             // Spaces and ASCII letters pass; another character must occur in the name. For A4复印纸,
             // A5 is reported because of its 5.
             return std::ranges::any_of(value("pycode").text(), [&](QChar c) { // A4 in A4复印纸 is right
                 return !QChar::isSpace(c.unicode()) && !(c.isLetter() && c.unicode() < 128) && !named.contains(c);
             });
         },
         "拼音码 %1 不是拼音"},
    };
}

mistake f_toohigh(const QString &price, const QString &limit, const QString &text)
{
    // A limit of 0 counts as none, and an equal price passes: with a limit of 10, 10 is accepted
    // and 10.5 reported.
    const auto isodd = [=](const mistake::cells &value) { return value(limit) > 0 && value(price) > value(limit); };
    return {price, limit, isodd, text};
}

QList<mistakes::found> mistakes::mistakesin(const u_dw &records, int row) const
{
    const mistake::cells now{records, row}, before{records, row, true};
    QList<found> all;
    for (const mistake &kind : i_known) {
        // Only a change that brings the mistake about counts. With a limit of 10, a price raised
        // from 9 to 13 is reported, one raised from 12 to 13 is not.
        if (!kind.isodd(now) || kind.isodd(before))
            continue;
        const auto &[column, other, isodd, text] = kind;
        // Names the cell that was changed: if the price stays at 12 and the limit drops from 15 to
        // 10, that is the limit.
        const bool istyped = other.isEmpty() || !identical(now(column), before(column));
        const QString one = text.arg(now(column).text());
        all.append({&kind, istyped ? column : other, other.isEmpty() ? one : one.arg(now(other).text())});
    }
    return all;
}

bool mistakes::agreed(u_dw &records)
{
    QStringList texts, asked;
    std::map<const mistake *, QStringList> kinds; // the same texts
    std::pair<int, QString> first;
    for (int row = 1; row <= records.rowcount(); row++) {
        if (records.getitemstatus(row, 0, Primary) == NotModified)
            continue;
        const QString record = QString::number(records.getrowidfromrow(row)) + ' ';
        for (const auto &[kind, column, text] : mistakesin(records, row)) {
            if (i_agreed.contains(record + text))
                continue;
            if (texts.isEmpty())
                first = {row, column};
            asked.append(record + text);
            texts.append(records.getitem(row, i_code).text() + ' ' + records.getitem(row, i_name).text() + "：" + text);
            kinds[kind].append(texts.last());
        }
    }
    // Ten alike become one line: the first of them and a note of 9 others.
    if (constexpr int shown = 8; texts.size() > shown) { // the box would leave out the others
        texts.clear();
        for (const auto &[kind, alike] : kinds)
            texts.append(alike[0] + (alike.size() > 1 ? QString("（另有 %1 个）").arg(alike.size() - 1) : ""));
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
