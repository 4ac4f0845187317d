// What is pasted from a spreadsheet finds its records and columns.

#include "uibase/grid/spreadsheettext.h"
#include "uibase/grid/u_dw.h"
#include "uibase/grid/u_dw_srv.h"

#include "platform/ui/keyboard.h"
#include "platform/value/convert.h"
#include "platform/value/halfwidth.h"
#include "services/messages.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

static bool isfilled(const QString &cell) { return !QStringView(cell).trimmed().isEmpty(); }

static bool isonecolumn(const QList<QStringList> &table)
{
    return std::ranges::all_of(table, [](const QStringList &cells) { return cells.size() == 1; });
}

// Where the columns with these titles stand in a line of headings, -1 for none; empty when the line has none of them.
static QList<qsizetype> placesin(const QStringList &line, const QStringList &titles)
{
    QList<qsizetype> places;
    for (const QString &title : titles)
        places.append(f_headingof(title, line));
    return places.count(-1) < places.size() ? places : QList<qsizetype>();
}

// Whether a column of numbers has a heading of its own, as 新价 above new wholesale prices (批发价). 面议 is none.
static bool headsnumbers(const QString &title, const QList<QStringList> &table)
{
    static const QRegularExpression number(u"^[^\\p{L}]*\\d[^\\p{L}]*$"_s); // phones and bar codes, too
    const auto isnumber = [](const QStringList &cells) { return f_plainnumber(cells[0]).contains(number); };
    return !isnumber(table[0]) && std::ranges::any_of(table, isnumber) &&
        table[0][0].contains(title.section(u'(', 0, 0).right(1));
}

// Takes the headings away, with the titles above them. The cells of a table come under the columns that its headings
// mean, from the first one shown on; then the answer is true. Untaken is what has no column.
static bool takeheadings(const GridCore &grid, const QList<const GridObject *> &shown, qsizetype pointedat,
                         QList<QStringList> &table, QStringList &untaken)
{
    QStringList titles;
    for (const GridObject *column : shown)
        titles.append(grid.describe(column->name + "_t.text"_L1));
    const bool onecolumn = isonecolumn(table);
    qsizetype at = 0;
    QList<qsizetype> places = placesin(table[0], titles);
    while (places.isEmpty() && !onecolumn && at + 1 < table.size() && std::ranges::count_if(table[at], isfilled) < 2)
        places = placesin(table[++at], titles);
    if (places.isEmpty()) {
        if (pointedat > 1 && headsnumbers(titles[pointedat], table)) // no code or name is taken for one
            table.removeFirst();
        return false;
    }
    if (at + 1 == table.size())
        return false;
    const QStringList headings = table[at];
    table.remove(0, at + 1);
    if (onecolumn)
        return false;
    if (pointedat < 2 && places.value(0) < 0 && places.value(1) < 0)
        places.fill(-1); // nobody knows whose they are
    for (QStringList &cells : table) {
        for (qsizetype cell = 0; cell < cells.size(); cell++)
            if (const QString heading = headings.value(cell).trimmed();
                isfilled(cells[cell]) && !places.contains(cell) && heading != "序号"_L1)
                untaken.append(u"“%1”列"_s.arg(heading));
        QStringList placed;
        for (const qsizetype place : std::as_const(places))
            placed.append(cells.value(place));
        cells = placed;
    }
    untaken.removeDuplicates();
    return true;
}

// As it is compared, however it is typed.
static QString codeof(const QString &text) { return plaincode(text.trimmed()).toUpper(); }

// The records by their codes. "" is a line that was begun for a new one and has no name yet.
static QHash<QString, qint64> recordsbycode(const GridCore &grid, int codes)
{
    QHash<QString, qint64> records;
    for (int row = 1; row <= grid.rowcount(); row++) {
        const bool begun = grid.getitemstatus(row, 0, Primary) >= New && grid.getitem(row, codes + 1).isnull();
        const QString code = begun ? QString() : codeof(grid.getitem(row, codes).text());
        if (begun || !code.isEmpty())
            records.insert(code, grid.getrowidfromrow(row));
    }
    return records;
}

// Spreadsheets take the code 01001 for a number and cut it to 1001. The zeros come back unless there is a 1001, too.
static void restorezeros(QList<QStringList> &table, const QHash<QString, qint64> &records)
{
    static const QRegularExpression zeros(u"^0+(\\d+)$"_s);
    QHash<QString, QString> whole;
    for (auto record = records.begin(); record != records.end(); ++record)
        if (const auto number = zeros.match(record.key()); number.hasMatch() && !records.contains(number.captured(1)))
            whole.insert(number.captured(1), record.key());
    for (QStringList &cells : table)
        cells[0] = whole.value(codeof(cells[0]), cells[0]);
}

// Codes may have Chinese signs as well. So a table without them and without headings is told by where the user points:
// at the codes he has some, unless these were names with initials or nothing behind them.
static bool beginswithnames(const QList<QStringList> &table, bool atnames, const QHash<QString, qint64> &records)
{
    static const QRegularExpression chinese(u"\\p{Han}"_s);
    const auto isname = [&](const QStringList &cells) {
        return cells.size() > 1 && cells[0].contains(chinese) && !records.contains(codeof(cells[0])) &&
            (atnames || !cells[1].contains(chinese));
    };
    return 2 * std::ranges::count_if(table, isname) > table.size();
}

namespace
{
struct pasted_line {
    qint64 record; // 0 for a new one
    QStringList cells;
};
}

// Stock and documents belong to a code. So a line goes to the record that has its code, else into a new one. Each
// record takes one line: a code that stands there twice is refused by the save.
static QList<pasted_line> linesbycode(QList<QStringList> &table, QHash<QString, qint64> &records, QStringList &untaken)
{
    restorezeros(table, records);
    QList<pasted_line> lines;
    for (QStringList &cells : table) {
        const QString code = codeof(cells[0]);
        const bool known = !code.isEmpty() && records.contains(code);
        if (known && !records.value(code)) { // elsewhere, as in another category
            untaken.append(cells.mid(0, 2).join("  "_L1));
        } else if (std::ranges::any_of(cells, isfilled)) {
            if (known)
                cells[0].clear(); // the record keeps it as it is
            lines.append({records.take(known ? code : QString()), cells});
        }
    }
    return lines;
}

// Another company or branch may have the same codes for other goods.
static bool mayrename(const GridCore &grid, int codes, const QList<pasted_line> &lines)
{
    QStringList renamed;
    for (const pasted_line &line : lines) {
        const int row = grid.getrowfromrowid(line.record);
        const QString now = row > 0 ? grid.getitem(row, codes + 1).text() : QString(),
                      name = line.cells.value(1).trimmed();
        if (!now.isEmpty() && !name.isEmpty() && f_plainname(now) != f_plainname(name))
            renamed.append(u"%1  %2 → %3"_s.arg(grid.getitem(row, codes).text(), now, name));
    }
    return renamed.isEmpty() ||
        f_msgokcancel(u"有 %1 个编码已经用了，粘贴会改掉它们的名称：\r\n\r\n%2\r\n\r\n要粘贴吗?"_s.arg(
            QString::number(renamed.size()), renamed.mid(0, 5).join("\r\n"_L1))) == 1;
}

// A blank cell says nothing: what is there stays. Answers the cells that could not be taken.
static QStringList pastecells(u_dw &grid, int row, const QList<const GridObject *> &shown, const QStringList &cells)
{
    QStringList untaken;
    for (qsizetype place = 0; place < cells.size(); place++) {
        // What the user could not fill in uses up its cell, so that all values stay under their headings.
        const int column = place < shown.size() ? shown[place]->id : 0;
        if (isfilled(cells[place]) && (!column || grid.canenter(row, column)) &&
            grid.of_setitem(row, column, cells[place]) == -1)
            untaken.append(
                u"%1  %2"_s.arg(totext(grid.getitem(row, shown[0]->id)), f_beginning(cells[place].trimmed())));
    }
    return untaken;
}

void u_dw::of_pastefromexcel()
{
    if (accepttext() == -1)
        return;
    QList<QStringList> table = f_spreadsheetcells(clipboardtext(), clipboardhtml());
    const QList<const GridObject *> shown = u_dw_srv::of_shown(*this);
    if (table.isEmpty() || shown.isEmpty())
        return;
    int row = of_pasterow();
    const auto current = std::ranges::find(shown, getcolumn(), &GridObject::id);
    qsizetype first = row && current != shown.end() ? current - shown.begin() : 0;
    QStringList untaken;
    const bool headed = takeheadings(*this, shown, first, table, untaken);

    const int codes = shown[0]->is(Prop::Unique) ? shown[0]->id : 0; // the names come next
    QHash<QString, qint64> records;
    if (codes) {
        records = recordsbycode(*this, codes);
        if (const QString error = of_addhiddencodes(records); !error.isEmpty()) {
            f_msgerr(error);
            return;
        }
    }
    if (!headed) {
        if (codes && first < 2 && !isonecolumn(table))
            first = beginswithnames(table, first == 1, records);
        for (QStringList &cells : table)
            cells = QStringList(first) + cells;
    }
    // Names alone go to the rows that are pointed at, like all that has neither code nor name.
    const auto isrecord = [](const QStringList &cells) {
        return isfilled(cells[0]) || (isfilled(cells.value(1)) && std::ranges::count_if(cells, isfilled) > 1);
    };
    QList<pasted_line> lines;
    if (codes && std::ranges::any_of(table, isrecord))
        lines = linesbycode(table, records, untaken);
    else
        for (const QStringList &cells : std::as_const(table))
            lines.append({getrowidfromrow(row ? row++ : 0), cells});
    if (codes && !mayrename(*this, codes, lines))
        return;
    for (const pasted_line &line : std::as_const(lines)) {
        if (std::ranges::none_of(line.cells, isfilled))
            continue;
        row = getrowfromrowid(line.record);
        if ((row < 1 && (row = insertrow(0)) < 1) || scrolltorow(row) == -1)
            break;
        untaken += pastecells(*this, row, shown, line.cells);
    }
    if (!untaken.isEmpty())
        f_msginfo(u"有 %1 处没有粘贴，因为看不懂、太长或者不属于这张表：\r\n\r\n%2"_s.arg(
            QString::number(untaken.size()), untaken.mid(0, 5).join("\r\n"_L1)));
}

// The key of the entry that a list column shows as this text, or has it as its code; null for none.
Value u_dw::listedkey(int column, const QString &text)
{
    const GridObject &object = definition().column(column);
    for (const auto part : {&std::pair<QString, QString>::first, &std::pair<QString, QString>::second})
        for (const auto &entry : object.values)
            if (!text.compare(entry.*part, Qt::CaseInsensitive))
                return entry.second;
    const GridCore *list = getchild(column);
    if (!list)
        return {};
    filllist(object.name);
    const QString key = object.text(Prop::DddwDataColumn);
    for (const QString &searched : {object.text(Prop::DddwDisplayColumn), key})
        for (const Buffer buffer : {Primary, Filter}) // typing may have narrowed it
            for (int row = 1; row <= (buffer == Primary ? list->rowcount() : list->filteredcount()); row++)
                if (!text.compare(totext(list->getitem(row, searched, buffer)), Qt::CaseInsensitive))
                    return list->getitem(row, key, buffer);
    return {};
}

int u_dw::of_setitem(int row, int column, const QString &text)
{
    if (!columnnumber(column))
        return -1;
    const GridObject &object = definition().column(column);
    const QString name = object.name, trimmed = text.trimmed();
    if (const Value key = listedkey(column, trimmed); !key.isnull()) {
        const int answer = setitem(row, column, key);
        if (answer == 1 && getchild(column))
            of_refreshlink(row, name, key);
        return answer;
    }
    // A spreadsheet's number for people, ¥1,280.00; of a text only what it could not show is none.
    const bool istext = object.coltype.kind == ColType::Char;
    const QString typed = object.coltype.isnumeric() ? f_plainnumber(text) : text;
    const QString style = object.text(Prop::EditStyle);
    // A number that no entry has would be the key of nothing.
    if (f_isunshown(text) || (style == "dddw"_L1 && !(istext && object.is(Prop::DddwAllowEdit))) ||
        (style == "ddlb"_L1 && !object.is(Prop::DdlbAllowEdit)) ||
        (style == "checkbox"_L1 && trimmed != object.text(Prop::CheckBoxOn) &&
         trimmed != object.text(Prop::CheckBoxOff)) ||
        (!istext && trimmed.isEmpty()))
        return -1;
    const std::optional<Value> value = entered(typed, object.coltype);
    return value ? setitem(row, column, *value) : -1;
}
