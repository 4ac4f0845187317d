/*
 * Puts doubtful entries to the user in a single question and tells the caller whether to go on
 * with the save. The rules are plain data; mistakesin applies them to one row and agreed collects
 * what it finds in the changed rows. What the user accepts is kept in i_agreed for as long as the
 * object lives.
 */
#include "masterfile/record_mistakes.h"

#include "services/messages.h"
#include "services/texts.h"
#include "templates/mistakes.h"

#include <QRegularExpression>

#include <map>

QList<mistake_rule> f_wrongcells(const QString &code, const QString &name)
{
    // Matches only a code made up entirely of two or more Chinese characters; W仓库 and a single 仓
    // pass.
    static const QRegularExpression chinese("^\\p{Han}{2,}$");
    return {
        {code, "", [code](const record_cells &value) { return value(code).text().contains(chinese); },
         "编码 %1 好像是名称"},
        {"pycode", "",
         [name](const record_cells &value) {
             const QString named = value(name).text();
             // Empty initials pass, as they have no character to object to.
             return std::ranges::any_of(value("pycode").text(), [&](QChar c) { // A4 in A4复印纸 is right
                 return !QChar::isSpace(c.unicode()) && !(c.isLetter() && c.unicode() < 128) && !named.contains(c);
             });
         },
         "拼音码 %1 不是拼音"},
    };
}

mistake_rule f_toohigh(const QString &price, const QString &limit, const QString &text)
{
    // The column names are captured by value, since the rule outlives this call.
    const auto applies = [=](const record_cells &value) { return value(limit) > 0 && value(price) > value(limit); };
    return {price, limit, applies, text};
}

QList<record_mistakes::found> record_mistakes::mistakesin(const u_dw &records, int row) const
{
    const record_cells now{records, row}, before{records, row, true};
    QList<found> all;
    for (const mistake_rule &rule : i_rules) {
        const auto &[column, other, applies, text] = rule;
        // A finding needs both halves: the rule applies to the present values and did not apply to
        // the original ones.
        if (!applies(now) || applies(before))
            continue;
        const bool istyped = other.isEmpty() || !identical(now(column), before(column));
        const QString one = text.arg(now(column).text());
        // The pointer leads into i_rules, which must therefore not change while findings are in
        // use. agreed also groups by it.
        all.append({&rule, istyped ? column : other, other.isEmpty() ? one : one.arg(now(other).text())});
    }
    return all;
}

bool record_mistakes::agreed(u_dw &records)
{
    QStringList texts, asked;
    std::map<const mistake_rule *, QStringList> byrule; // the same texts
    std::pair<int, QString> first;
    for (int row = 1; row <= records.rowcount(); row++) {
        if (records.getitemstatus(row, 0, Primary) == NotModified)
            continue;
        // The row id, unlike the row number, does not depend on the position. As the text contains
        // the cell's contents, consent to a price of 12 does not cover a later 13.
        const QString record = QString::number(records.getrowidfromrow(row)) + ' ';
        for (const auto &[rule, column, text] : mistakesin(records, row)) {
            if (i_agreed.contains(record + text))
                continue;
            // Still empty only at the first finding, which is where the cursor goes after a
            // refusal.
            if (texts.isEmpty())
                first = {row, column};
            asked.append(record + text);
            texts.append(records.getitem(row, i_code).text() + ' ' + records.getitem(row, i_name).text() + "：" + text);
            byrule[rule].append(texts.last());
        }
    }
    if (texts.size() > mostlines) { // the box would leave out the others
        texts.clear();
        for (const auto &[rule, alike] : byrule)
            texts.append(alike[0] + (alike.size() > 1 ? QString("（另有 %1 个）").arg(alike.size() - 1) : ""));
    }
    if (!texts.isEmpty() &&
        f_msgokcancel(maybewrong + "\r\n\r\n" + f_firstlines(texts) + "\r\n\r\n确定要保存吗？") != 1) {
        records.of_showagain(first.second);
        records.moveto(first.first, records.columnnumber(first.second));
        records.setfocus();
        return false;
    }
    // Reached only with consent or without findings, so a refused question is asked again at the
    // next save.
    i_agreed += asked;
    return true;
}
