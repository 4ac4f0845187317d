/*
 * Turns what a spreadsheet has copied into lines of cells, and folds names and headings so that
 * they can be compared. f_spreadsheetcells() joins quoted cells of several lines first, because
 * their line breaks would otherwise split the table; then it cuts the text into cells and restores
 * leading blanks from the HTML. f_headingof() sends titles and headings through f_plainname(), so
 * both sides are folded alike.
 */
#include "uibase/grid/spreadsheettext.h"

#include <QHash>
#include <QRegularExpression>
#include <QSize>

#include <algorithm>

using namespace Qt::StringLiterals;

static bool hasnothing(const QString &cell) { return QStringView(cell).trimmed().isEmpty(); }

// How many blank columns and rows come before the first filled cells.
static QSize blanksbefore(const QList<QStringList> &table)
{
    // -1 means that no filled cell has been seen yet. The rows {"", ""}, {"", "", "a"}, {"", "b"}
    // give 1 column, the minimum over the filled rows, and 1 row. A table without filled cells
    // gives 0 and 0.
    qsizetype columns = -1, rows = -1;
    for (qsizetype row = 0; row < table.size(); row++)
        if (const auto filled = std::ranges::find_if_not(table[row], hasnothing); filled != table[row].end()) {
            const qsizetype before = filled - table[row].begin();
            columns = columns < 0 ? before : std::min(columns, before);
            rows = rows < 0 ? row : rows;
        }
    return columns < 0 ? QSize(0, 0) : QSize(int(columns), int(rows));
}

// The table in LibreOffice's HTML, with an x in each filled cell.
static QList<QStringList> filledcells(const QString &html)
{
    // Group 2 is captured only if nothing but blanks and tags precedes </td>: <td><br></td> is
    // blank, <td><b>5</b></td> is filled.
    static const QRegularExpression cell(u"<(tr)\\b|<td\\b[^>]*>(?:\\s|<(?!/td)[^>]*>)*+(</td>)?"_s);
    QList<QStringList> table;
    for (const auto &found : cell.globalMatch(html))
        if (found.hasCaptured(1))
            table.emplaceBack();
        else if (!table.isEmpty())
            table.last().append(found.hasCaptured(2) ? u""_s : u"x"_s);
    return table;
}

// LibreOffice leaves blank rows and columns at the beginning out of its text, so a column of new prices would move up
// if the first product keeps its price. Its HTML has all selected cells that are not hidden.
static void addblanks(QList<QStringList> &table, const QString &html)
{
    if (!html.contains("content=\"LibreOffice"_L1))
        return;
    // With 2 blank rows in the HTML and none in the text, 2 are missing. A negative difference
    // becomes 0, as it is used as the length of a list.
    const QSize missing = (blanksbefore(filledcells(html)) - blanksbefore(table)).expandedTo({0, 0});
    for (QStringList &cells : table)
        cells = QStringList(missing.width()) + cells;
    table = QList<QStringList>(missing.height(), {QString()}) + table;
}

QList<QStringList> f_spreadsheetcells(const QString &text, const QString &html)
{
    // Some spreadsheets quote a cell of several lines and double the quotes in it. It becomes one line.
    static const QRegularExpression several(
        uR"re((?<![^\t\n])"((?:[^"\t\r]|"")++\r\n(?:[^"\t]|"")*+)"(?![^\t\r]))re"_s);
    QString plain = text;
    // Each replacement shifts the text behind it, so the search starts again in the changed text,
    // just after the start of the cell. A quoted cell without a line break does not match and
    // keeps its quotes.
    for (auto cell = several.match(plain); cell.hasMatch(); cell = several.match(plain, cell.capturedStart() + 1))
        plain.replace(cell.capturedStart(), cell.capturedLength(),
                      cell.captured(1).replace("\"\""_L1, "\""_L1).simplified());
    QList<QStringList> lines;
    for (const QString &line : plain.split("\r\n"_L1))
        lines.append(line.split(u'\t'));
    // Blank lines further up stay, since the position of a line decides which row it is pasted to.
    while (!lines.isEmpty() && std::ranges::all_of(lines.last(), hasnothing))
        lines.removeLast();
    addblanks(lines, html);
    return lines;
}

bool f_isunshown(const QString &cell)
{
    static const QRegularExpression unshown(
        u"^(#N/A|#(DIV/0|[^\\s\\d]+)[!?？！]|##+|Err:\\d+|\\d([.]\\d+)?E[+]\\d\\d)$"_s);
    return unshown.match(cell.trimmed()).hasMatch();
}

QString f_beginning(const QString &text) { return text.size() > 40 ? text.left(40).simplified() + u'…' : text; }

QString f_plainnumber(const QString &cell)
{
    static const QRegularExpression signs(u"^([-+]?)[¥￥$€]\\s*|\\s*[元天%％]$"_s);
    // The sign before a currency symbol survives as group 1: -¥5 becomes -5. Thousands separators
    // stay in the text.
    return cell.trimmed().replace(signs, u"\\1"_s);
}

QString f_plainname(const QString &name)
{
    static const QRegularExpression nothing(u"[\\s()\\p{Cf}]+"_s), times(u"[×x]"_s);
    static const std::pair<QString, QString> units[] = {{u"毫升"_s, u"ml"_s}, {u"升"_s, u"l"_s}, {u"公斤"_s, u"kg"_s},
                                                        {u"千克"_s, u"kg"_s}, {u"克"_s, u"g"_s}, {u"毫米"_s, u"mm"_s},
                                                        {u"厘米"_s, u"cm"_s}, {u"米"_s, u"m"_s}};
    // The normalization comes first because it makes full-width parentheses and letters plain,
    // which the later steps rely on.
    QString plain =
        name.normalized(QString::NormalizationForm_KC).remove(nothing).toCaseFolded().replace(times, u"*"_s);
    // Longer words have to come before those they contain: if 升 were replaced first, 500毫升 would
    // become 500毫l.
    for (const auto &[word, sign] : units)
        plain.replace(word, sign);
    return plain;
}

qsizetype f_headingof(const QString &title, const QStringList &line)
{
    static const QString goods = u"(商品|产品|货品|货物)"_s,
                         firm = u"(客户|供应商|供货商|厂家|厂商|往来单位|单位|公司)"_s;
    static const QRegularExpression unit(u"[(（]"_s);
    static const QHash<QString, QString> meant{
        {u"商品编码"_s, goods + u"?(编码|编号|代码)|货号"_s},
        {u"商品名称"_s, u"("_s + goods + u"?名称?|品名)([及/]?规格)?|"_s + goods},
        {u"商品规格"_s, goods + u"?(型号[及/]?)?规格([及/]?型号)?"_s},
        {u"单位"_s, u"(商品|计量)单位"_s},
        {u"条形码"_s, goods + u"?条形?码"_s},
        {u"单价"_s, u"(商品|进货)单价|进货?价|成本价?"_s},
        {u"批发价"_s, u"批发(单价)?"_s},
        {u"零售价"_s, u"零售(单价)?"_s},
        {u"库存上限"_s, u"上限"_s},
        {u"库存下限"_s, u"下限"_s},
        {u"编码"_s, firm + u"?(编码|编号|代码)"_s},
        {u"名称"_s, firm + u"名称|客户|供应商|供货商|单位|姓名|店名"_s},
        {u"电话"_s, u"(联系|公司|单位)电话|联系方式|手机(号码?)?"_s},
        {u"地址"_s, u"(联系|公司|单位)地址"_s},
    };
    const auto plain = [](const QString &text) { return f_plainname(text.section(unit, 0, 0)); };
    QStringList headings;
    for (const QString &heading : line)
        headings.append(plain(heading));
    // QStringList::indexOf() matches a pattern against the whole heading, so 单位 does not match
    // 单位电话.
    const auto placeof = [&headings](const QString &words) { return headings.indexOf(QRegularExpression(words)); };
    // The title itself wins over other wordings: among 进价 and 单价, the title 单价 finds the second.
    const qsizetype same = headings.indexOf(plain(title));
    if (same >= 0 || !meant.contains(title))
        return same;
    const qsizetype place = placeof(meant[title]);
    // If no column has the size, alone or with the name, one of these tells goods apart.
    const bool sizeless = place < 0 && title == u"商品规格"_s && placeof(u".*名.*规格"_s) < 0;
    // With 品名 and 型号, the size is taken from 型号; with 品名规格 and 型号 the answer is -1, because the
    // name already includes the size.
    return sizeless ? placeof(goods + u"?(型号|尺寸|尺码|容量)|净含量"_s) : place;
}
