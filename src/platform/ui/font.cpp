#include "platform/ui/font.h"

#include "platform/value/units.h"

#include <QFontDatabase>
#include <QHash>

namespace
{
// Each name gets the first installed family of its row.
const struct {
    QString name;
    QStringList families;
} fonts[] = {
    {"宋体", {"Noto Sans CJK SC", "Source Han Sans SC", "Microsoft YaHei", "WenQuanYi Micro Hei"}},
    {"楷体_GB2312", {"AR PL UKai CN", "KaiTi", "Noto Sans CJK SC"}},
    {"Arial", {"Noto Sans CJK SC", "Source Han Sans SC", "Microsoft YaHei", "WenQuanYi Micro Hei"}},
};

QString installed(const QStringList &families)
{
    static const QStringList all = QFontDatabase::families(); // hasFamily looks for substitutes each time
    for (const QString &family : families)
        if (all.contains(family))
            return family;
    return QFontDatabase::systemFont(QFontDatabase::GeneralFont).family();
}

QString family(const QString &face)
{
    static const QHash<QString, QString> known = [] {
        QHash<QString, QString> all;
        for (const auto &font : fonts)
            all[font.name] = installed(font.families);
        return all;
    }();
    return known.value(face, known[fonts[0].name]);
}
}

QFont makefont(const QString &face, int size, int weight)
{
    QFont font(family(face));
    font.setPixelSize(qMax(1, size < 0 ? qRound(-size * 96 / 72.0) : unittoypix(size)));
    font.setWeight(QFont::Weight(qBound(1, weight, 1000)));
    return font;
}

QString shortened(const QString &text, const QFontMetricsF &metrics, qreal width)
{
    if (metrics.horizontalAdvance(text) <= width)
        return text;
    // Both ends get the same width. Qt would give them the same number of characters, and could cut both
    // DN50 手动 and DN15 手动 down to DN…手动.
    const qreal half = (width + metrics.horizontalAdvance(u'…')) / 2;
    QString end = metrics.elidedText(text, Qt::ElideLeft, half).mid(1);
    // A number stays whole if possible: 1.8 米 would read 8 米.
    const auto innumber = [&](qsizetype i) { return text[i].isDigit() || text[i] == u'.'; };
    qsizetype from = text.size() - end.size();
    while (!end.isEmpty() && from > 0 && innumber(from) && innumber(from - 1))
        from--;
    if (metrics.horizontalAdvance(text.mid(from)) < width * 2 / 3)
        end = text.mid(from);
    return metrics.elidedText(text, Qt::ElideRight, width - metrics.horizontalAdvance(end)) + end;
}
