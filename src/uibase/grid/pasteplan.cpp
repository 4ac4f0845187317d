#include "uibase/grid/pasteplan.h"

#include "uibase/grid/spreadsheettext.h"
#include "uibase/grid/u_dw.h"
#include "uibase/grid/u_dw_srv.h"

#include "platform/value/convert.h"
#include "platform/value/plaintext.h"

#include <QRegularExpression>
#include <QSet>

#include <cmath>

using namespace Qt::StringLiterals;

static bool isfilled(const QString &cell) { return !QStringView(cell).trimmed().isEmpty(); }

// The form in which identities are compared. A bar code that is too short, such as 无, is dropped.
static paste_identity plain(const paste_identity &identity)
{
    const auto plaincodeof = [](const QString &code) { return plaincode(code.trimmed()).toUpper(); };
    const QString barcode = plaincodeof(identity.barcode);
    return {plaincodeof(identity.code), f_plainname(identity.name), f_plainname(identity.size),
            barcode.size() < 8 ? QString() : barcode};
}

// How many characters two texts share at their beginnings and ends.
static qsizetype sharedby(QStringView one, QStringView other)
{
    const qsizetype begin = std::ranges::mismatch(one, other).in1 - one.begin(),
                    end = std::mismatch(one.rbegin(), one.rend(), other.rbegin(), other.rend()).first - one.rbegin();
    return std::min({begin + end, one.size(), other.size()});
}

// --- headings -------------------------------------------------------------------------

// The line of headings among the first lines, -1 for none. It has two known headings, or one if all lines above it are
// titles of a single cell.
static qsizetype headingsin(const QList<QStringList> &table, const QStringList &titles)
{
    const auto known = [&](const QStringList &line) {
        return std::ranges::count_if(titles, [&](const QString &title) { return f_headingof(title, line) >= 0; });
    };
    for (qsizetype line = 0; line < std::min<qsizetype>(table.size() - 1, 10); line++)
        if (known(table[line]) > 1)
            return line;
    const auto hasseveral = [](const QStringList &cells) { return std::ranges::count_if(cells, isfilled) > 1; };
    const auto first = std::ranges::find_if(table, hasseveral);
    const qsizetype line = first == table.end() ? 0 : first - table.begin();
    return line < table.size() - 1 && known(table[line]) ? line : -1;
}

// Whether the first line has unknown headings above numbers, such as 一月 above prices. Phone numbers and bar
// codes are numbers too.
static bool headsnumbers(const QList<QStringList> &table)
{
    static const QRegularExpression number(u"^[^\\p{L}]*\\d[^\\p{L}]*$"_s);
    const auto isnumber = [](const QString &cell) { return f_plainnumber(cell).contains(number); };
    bool heads = false;
    for (qsizetype cell = 0; cell < table[0].size(); cell++) {
        if (isnumber(table[0][cell]) || f_isunshown(table[0][cell]))
            return false;
        const auto below = std::find_if(table.begin() + 1, table.end(),
                                        [cell](const QStringList &cells) { return isfilled(cells.value(cell)); });
        heads |= isfilled(table[0][cell]) && below != table.end() && isnumber((*below)[cell]);
    }
    return heads;
}

// --- the plan -------------------------------------------------------------------------

// The ratio of two numbers, which shows a misplaced decimal point, or the share of its characters that a text loses.
static double lossof(const Value &before, const Value &after, bool isnumber)
{
    if (isnumber && before.number() == 0)
        return 0;
    if (isnumber) {
        const double ratio = after.number().todouble() / before.number().todouble();
        return ratio > 0 ? std::max(ratio, 1 / ratio) : HUGE_VAL;
    }
    const QString text = totext(before);
    return double(text.size() - sharedby(text, totext(after))) / double(std::max<qsizetype>(text.size(), 1));
}

namespace
{
class planner
{
public:
    planner(u_dw &grid, const QList<paste_identity> &others);
    paste_plan plan(QList<QStringList> table, int row, int column);

private:
    enum : qint64 { NewRecord = 0, Elsewhere = -1, Unclear = -2 }; // otherwise the id of the record's row
    enum clue { Code, CutCode, Barcode, Name, NameWithSize };
    struct known {
        QString name, size, shown;
    };

    bool isbegun(int row) const; // a new row that has no name yet
    void addrecord(const paste_identity &identity, qint64 record);
    paste_identity identityof(const QStringList &cells) const; // as plain() returns it
    qint64 recordof(const paste_identity &identity) const;
    void placecolumns(QList<QStringList> &table, qsizetype width, qsizetype pointedat);
    void planline(const QStringList &cells, qint64 record, bool mayrename);
    void tellnew(const paste_identity &identity, const QString &what);
    void leaveout(const QString &reason, const QString &what);
    bool isnumber(qsizetype column) const; // and not the key of a list entry
    QString shownin(int row, qsizetype column) const;

    u_dw &grid_;
    const QList<const GridObject *> shown_;
    QList<const GridObject *> columns_; // first code, name, size and bar code, even if the user hides them
    QStringList titles_;
    QMultiHash<std::pair<clue, QString>, qint64> records_; // by everything that identifies them
    QList<known> known_;
    qint64 begun_ = NewRecord;
    QList<qsizetype> places_; // the index of each column's cell in a line, -1 for none
    bool headed_ = false;     // found by headings
    paste_plan plan_;
};

planner::planner(u_dw &grid, const QList<paste_identity> &others) :
    grid_(grid), shown_(u_dw_srv::of_shown(grid)), columns_{&grid.definition().column(1), &grid.definition().column(2)}
{
    static const GridObject none; // customers and suppliers have neither size nor bar code
    for (const QString &name : {grid.i_s_sizecol, grid.i_s_barcodecol})
        columns_.append(name.isEmpty() ? &none : grid.definition().find(name));
    for (const GridObject *column : shown_)
        if (!columns_.contains(column))
            columns_.append(column);
    for (const GridObject *column : std::as_const(columns_))
        titles_.append(grid.describe(column->name + "_t.text"_L1));
    const auto text = [&](int row, int column) {
        return columns_[column]->id ? grid.getitem(row, columns_[column]->id).text() : QString();
    };
    for (int row = 1; row <= grid_.rowcount(); row++)
        if (isbegun(row))
            begun_ = grid_.getrowidfromrow(row);
        else
            addrecord({text(row, 0), text(row, 1), text(row, 2), text(row, 3)}, grid_.getrowidfromrow(row));
    for (const paste_identity &other : others)
        addrecord(other, Elsewhere);
    for (const clue by : {Code, CutCode, Barcode, Name, NameWithSize})
        records_.remove({by, QString()}); // a blank cell identifies nothing
}

bool planner::isbegun(int row) const
{
    return grid_.getitemstatus(row, 0, Primary) >= New && !isfilled(grid_.getitem(row, columns_[1]->id).text());
}

void planner::addrecord(const paste_identity &identity, qint64 record)
{
    static const QRegularExpression zeros(u"^0+(?=\\d+$)"_s);
    const auto [code, name, size, barcode] = plain(identity);
    records_.insert({Code, code}, record);
    records_.insert({CutCode, QString(code).remove(zeros)}, record);
    records_.insert({Barcode, barcode.isEmpty() ? code : barcode}, record); // the code may be a scanned bar code
    records_.insert({Name, name}, record);
    records_.insert({NameWithSize, name + size}, record);
    known_.append({name, size, u"%1 %2 %3"_s.arg(identity.code, identity.name, identity.size).simplified()});
}

paste_identity planner::identityof(const QStringList &cells) const
{
    return plain({cells.value(places_[0]), cells.value(places_[1]), cells.value(places_[2]), cells.value(places_[3])});
}

// The code identifies the record, otherwise the bar code, otherwise the name with the size. A known name must belong to
// the same record; if the name is unknown, the bar code must. An unknown code makes a new record unless the bar code is
// known.
qint64 planner::recordof(const paste_identity &identity) const
{
    const auto &[code, name, size, barcode] = identity;
    const std::pair sized(NameWithSize, name + size), unsized(NameWithSize, name), ofanysize(Name, name);
    const bool isopen = size.isEmpty() || (!records_.contains(sized) && records_.contains(unsized));
    // Spreadsheets take the code 01001 for a number and cut it to 1001.
    const QList<qint64> coded = records_.values({records_.contains({Code, code}) ? Code : CutCode, code}),
                        scanned = records_.values({Barcode, barcode.isEmpty() ? code : barcode}),
                        named = records_.values(isopen && records_.contains(ofanysize) ? ofanysize : sized);
    QList<qint64> records = !coded.isEmpty() ? coded : !scanned.isEmpty() || !code.isEmpty() ? scanned : named;
    if (records.isEmpty())
        return NewRecord;
    const QList<qint64> &others = named.isEmpty() ? scanned : named;
    records.removeIf([&others](qint64 record) { return !others.isEmpty() && !others.contains(record); });
    return records.size() == 1 ? records[0] : Unclear;
}

bool planner::isnumber(qsizetype column) const
{
    const QString style = columns_[column]->text(Prop::EditStyle);
    return columns_[column]->coltype.isnumeric() && style != "dddw"_L1 && style != "ddlb"_L1;
}

QString planner::shownin(int row, qsizetype column) const
{
    const GridObject &object = *columns_[column];
    return object.text(Prop::EditStyle) == "checkbox"_L1 ? totext(grid_.getitem(row, object.id))
                                                         : grid_.of_getdisplay(row, object.name);
}

// Lists a new record, with the existing one that it may duplicate: their names share all characters of the shorter one,
// or all but one. If one includes all of the other, as 绿茶 1L*12 and 绿茶饮料 1L include 绿茶 1L, Enter alone does not
// accept the plan.
void planner::tellnew(const paste_identity &identity, const QString &what)
{
    const QString &name = identity.name, reading = name + identity.size;
    double most = 0; // above 1 if it is probably the same
    QString alike;
    for (const auto &[itsname, itssize, shown] : std::as_const(known_)) {
        const qsizetype shared = sharedby(name, itsname), shorter = std::min(name.size(), itsname.size());
        if (shared < std::max<qsizetype>(2, shorter - 1))
            continue;
        const QString its = itsname + itssize;
        const bool saysall =
            (shared == shorter && identity.size == itssize) || reading.contains(its) || its.contains(reading);
        const double now = double(2 * sharedby(reading, its)) / double(reading.size() + its.size()) + saysall;
        if (now > most) {
            most = now;
            alike = shown;
        }
    }
    plan_.isdoubtful |= most > 1;
    if (alike.isEmpty())
        plan_.entries[{columns_.size() + 1, u"新增"_s}].append({what});
    else
        plan_.entries[{columns_.size(), u"新增（和已有的相近）"_s}].append({what + u"（已有 %1）"_s.arg(alike), most});
}

void planner::leaveout(const QString &reason, const QString &what)
{
    plan_.entries[{columns_.size() + 2, u"没有粘贴（%1）"_s.arg(reason)}].append({what});
}

// Finds the cell of each column by the headings, otherwise by position from the column that the user points at. Removes
// the headings, also where a page repeats them, and the titles above them.
void planner::placecolumns(QList<QStringList> &table, qsizetype width, qsizetype pointedat)
{
    QStringList headings;
    const qsizetype line = headingsin(table, titles_);
    if (line >= 0 && width > 1)
        headings = table[line];
    else if (line < 0 && headsnumbers(table))
        leaveout(u"当作表头"_s, table.takeFirst().join(u' ').simplified());
    table.remove(0, line + 1);
    if (!headings.isEmpty())
        table.removeAll(headings);
    for (qsizetype column = 0; column < columns_.size(); column++) {
        const qsizetype at = shown_.indexOf(columns_[column]), aside = at < 0 ? -1 : at - pointedat,
                        place = headings.isEmpty() ? aside : f_headingof(titles_[column], headings);
        const bool fits = place >= 0 && place < width && columns_[column]->id && !columns_[column]->is(Prop::Protect);
        places_.append(fits ? place : -1);
    }
    for (qsizetype place = 0; place < width; place++)
        if (!places_.contains(place) &&
            std::ranges::any_of(table, [place](const QStringList &cells) { return isfilled(cells.value(place)); }))
            leaveout(u"没有这一列"_s,
                     isfilled(headings.value(place)) ? headings[place].simplified() : u"第 %1 列"_s.arg(place + 1));
    headed_ = !headings.isEmpty();
}

paste_plan planner::plan(QList<QStringList> table, int row, int column)
{
    static const QRegularExpression sum(u"^(本页)?[总合小共]计:?$"_s);
    const auto current = std::ranges::find(shown_, column, &GridObject::id);
    const qsizetype pointedat = row && current != shown_.end() ? current - shown_.begin() : 0;
    const qsizetype width = std::ranges::max(table, {}, &QStringList::size).size();
    placecolumns(table, width, pointedat);
    QHash<std::pair<clue, QString>, QStringList> named;
    QHash<QString, QString> scanned;
    for (const QStringList &cells : std::as_const(table)) {
        if (std::ranges::count_if(cells, isfilled) < 2)
            continue; // the title of a group
        const auto [code, name, size, barcode] = identityof(cells);
        QStringList said;
        for (const qsizetype place : std::as_const(places_))
            said.append(cells.value(place));
        // A name that different lines share, as several sizes or a bottle and a box do, identifies no record.
        for (const auto &by : {std::pair(Name, name), std::pair(NameWithSize, name + size)}) {
            if (records_.value(by) > 0 && named.value(by, said) != said)
                records_.insert(by, Unclear);
            named.insert(by, said);
        }
        if (scanned.value(barcode, name + size) != name + size)
            records_.remove({Barcode, barcode}); // goods of several colours share it
        scanned.insert(barcode, name + size);
    }
    // A single column other than the codes, and lines that identify no record, are pasted downwards from the cell that
    // the user points at.
    const bool codes = places_[0] >= 0, names = places_[1] >= 0, barcodes = headed_ && places_[3] >= 0,
               down = !codes && (width == 1 || !(names || barcodes)) &&
        places_.value(columns_.indexOf(shown_.value(pointedat)), -1) >= 0;
    QSet<std::pair<qint64, QString>> taken;
    for (const QStringList &cells : std::as_const(table)) {
        const qint64 below = grid_.getrowidfromrow(row ? row++ : 0);
        const qsizetype filled = std::ranges::count_if(cells, isfilled);
        if (!filled)
            continue;
        const paste_identity identity = identityof(cells);
        const qint64 record = down ? below : recordof(identity);
        // The title of a group and a sum are not new records.
        const bool complete =
            width == 1 ? codes || names : filled > 1 && !identity.name.isEmpty() && !identity.name.contains(sum);
        const QString own = identity.code.isEmpty() ? identity.name + identity.size : identity.code;
        const std::pair key(record, record ? QString() : own);
        const QString reason = record == Elsewhere ? u"在别的类别里，或者不再使用"_s
            : record == Unclear                    ? u"不知道是哪一个"_s
            : record == NewRecord && !complete     ? u"不完整"_s
            : taken.contains(key)                  ? u"重复"_s
                                                   : QString();
        if (width == 1 || filled > 1) // the title of a group may have the name of one of its goods
            taken.insert(key);
        if (reason.isEmpty())
            planline(cells, record || down ? record : std::exchange(begun_, NewRecord),
                     down || records_.contains({Code, identity.code}) || records_.contains({CutCode, identity.code}));
        else
            leaveout(reason, f_beginning(cells.join(u' ').simplified()));
    }
    return plan_;
}

// Blank cells change nothing. An existing record keeps its code, to which stock and documents belong, and, unless
// `mayrename`, its name and size, which other firms write in their own way.
void planner::planline(const QStringList &cells, qint64 record, bool mayrename)
{
    const int row = grid_.getrowfromrowid(record);
    const bool added = !row || isbegun(row);
    QStringList identity, words;
    for (qsizetype column = 0; column < 3; column++)
        identity.append(added ? f_beginning(cells.value(places_[column]).trimmed()) : shownin(row, column));
    if (const QString name = f_beginning(cells.value(places_[1]).trimmed());
        !added && !mayrename && !f_plainname(identity[1] + identity[2]).startsWith(f_plainname(name)))
        identity[2] += u"（%1）"_s.arg(name); // the name that the seller uses
    identity.removeAll(QString());
    const QString who = identity.join(u' ') + u'：';
    paste_plan::line line{record, {}};
    bool renamed = false;
    for (qsizetype column = added ? 0 : mayrename ? 1 : 3; column < columns_.size(); column++) {
        const int id = columns_[column]->id;
        const QString text = cells.value(places_[column]).trimmed();
        if (text.isEmpty() || (!added && column < 3 && f_plainname(text) == f_plainname(shownin(row, column))))
            continue;
        const std::optional<Value> value = grid_.of_pastedvalue(id, text);
        if (!value) {
            leaveout(u"看不懂或者太长"_s, who + titles_[column] + u' ' + f_beginning(text));
            continue;
        }
        plan_.isdoubtful |= !headed_ && columns_[column]->name == "pycode"_L1; // initials are in nobody's list
        const QString now = isnumber(column) ? totext(*value) : text;
        if (added) {
            words.append(titles_[column] + u' ' + now);
        } else if (const Value before = grid_.getitem(row, id); !identical(*value, before)) {
            const QString shown = shownin(row, column);
            const double loss = lossof(before, *value, isnumber(column));
            plan_.entries[{column, u"修改"_s + titles_[column]}].append(
                {who + (shown.isEmpty() ? now : shown + u" → "_s + now), loss});
            renamed |= column == 1;
            // The pasted table may use these codes for other goods, and its price may be for a box.
            plan_.isdoubtful |= column < 4 ? !shown.isEmpty() : loss >= 10 && titles_[column].endsWith(u'价');
        } else if (!renamed) { // unchanged values are stored only after a new name, which replaces the initials
            continue;
        }
        line.cells.append({id, *value});
    }
    if (line.cells.isEmpty())
        return;
    plan_.lines.append(line);
    if (added)
        tellnew(identityof(cells), words.join(u'，'));
}
}

paste_plan f_planpaste(u_dw &grid, QList<QStringList> table, int row, int column, const QList<paste_identity> &others)
{
    return planner(grid, others).plan(std::move(table), row, column);
}

QString paste_plan::text() const
{
    QStringList kinds, parts;
    qsizetype count = 0;
    for (auto [kind, all] : entries.asKeyValueRange()) {
        QList<entry> sorted = all;
        std::ranges::stable_sort(sorted, std::greater(), &entry::loss);
        kinds.append(u"%1 %2 个"_s.arg(kind.second).arg(sorted.size()));
        count += sorted.size();
        QStringList lines{kinds.last() + u'：'};
        for (const entry &each : std::as_const(sorted))
            lines.append(each.text);
        parts.append(lines.join("\r\n"_L1));
    }
    if (kinds.size() > 1 && count > 20) // the user does not see all of it at once
        parts.prepend(kinds.join(u'，') + u'。');
    return parts.isEmpty() ? u"没有要修改的。"_s : parts.join("\r\n\r\n"_L1);
}
