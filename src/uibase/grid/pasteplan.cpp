#include "uibase/grid/pasteplan.h"

#include "uibase/grid/spreadsheettext.h"
#include "uibase/grid/u_dw.h"
#include "uibase/grid/u_dw_srv.h"

#include "platform/value/convert.h"
#include "platform/value/halfwidth.h"

#include <QRegularExpression>
#include <QSet>

#include <cmath>

using namespace Qt::StringLiterals;

static bool isfilled(const QString &cell) { return !QStringView(cell).trimmed().isEmpty(); }

// As it is compared, however it is typed.
static QString plaincodeof(const QString &code) { return plaincode(code.trimmed()).toUpper(); }

// The same in two lines for one new record.
static QString keyof(const paste_identity &identity)
{
    return isfilled(identity.code) ? plaincodeof(identity.code)
                                   : f_plainname(identity.name) + u'\n' + f_plainname(identity.size);
}

// A name, and what is left of it without one of its signs: two that share any of these are easily mistaken.
static QStringList spellingsof(const QString &name)
{
    QStringList spellings{f_plainname(name)};
    for (qsizetype sign = 0; spellings[0].size() > 2 && sign < spellings[0].size(); sign++)
        spellings.append(QString(spellings[0]).remove(sign, 1));
    return spellings;
}

// --- headings -------------------------------------------------------------------------

// The line of headings among the first ones, -1 for none. Below the first one it has at least two known words.
static qsizetype headingsin(const QList<QStringList> &table, const QStringList &titles)
{
    const auto known = [&](const QStringList &line) {
        return std::ranges::count_if(titles, [&](const QString &title) { return f_headingof(title, line) >= 0; });
    };
    for (qsizetype line = 0; line < std::min<qsizetype>(table.size() - 1, 10); line++)
        if (known(table[line]) > 1)
            return line;
    return table.size() > 1 && known(table[0]) ? 0 : -1;
}

// Whether unknown words head numbers, as 一月 above prices. Phones and bar codes are numbers, too.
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

// How many times a number is another one, which shows a slipped point; how many of its signs a text loses.
static double lossof(const Value &before, const Value &after, bool isnumber)
{
    if (isnumber && before.number() == 0)
        return 0;
    if (isnumber) {
        const double ratio = after.number().todouble() / before.number().todouble();
        return ratio > 0 ? std::max(ratio, 1 / ratio) : HUGE_VAL;
    }
    const QString text = totext(before), now = totext(after);
    return double(std::ranges::count_if(text, [&now](QChar sign) { return !now.contains(sign); })) /
        double(std::max<qsizetype>(text.size(), 1));
}

namespace
{
class planner
{
public:
    planner(u_dw &grid, const QList<paste_identity> &others);
    paste_plan plan(QList<QStringList> table, int row, int column);

private:
    enum : qint64 { NewRecord = 0, Elsewhere = -1, Unclear = -2 }; // else the number of the record in the grid

    bool isbegun(int row) const; // a line for a new record, still without a name
    void addrecord(const paste_identity &identity, qint64 record);
    paste_identity identityof(const QStringList &cells) const;
    qint64 recordof(const paste_identity &identity) const;
    qint64 recordbyname(const QString &name, const QString &size) const;
    void placecolumns(QList<QStringList> &table, qsizetype width, qsizetype pointedat);
    void planline(const QStringList &cells, qint64 record);
    void tellnew(const paste_identity &identity, const QString &what);
    void leaveout(const QString &reason, const QString &what);
    bool isnumber(qsizetype column) const; // and no entry of a list
    QString shownin(int row, qsizetype column) const;

    u_dw &grid_;
    const QList<const GridObject *> shown_;
    QList<const GridObject *> columns_; // first those that tell the record, also while the user hides them
    const qsizetype telling_;           // how many of them
    QStringList titles_;
    QMultiHash<QString, qint64> codes_, cutcodes_;
    QMultiHash<QString, std::pair<QString, qint64>> names_; // each with the size
    QHash<QString, QString> spelt_;                         // records as people see them, by their spellings
    qint64 begun_ = NewRecord;
    QHash<QString, QSet<QString>> pastedsizes_; // by the name
    QList<qsizetype> places_;                   // where each column has its cell in a line, -1 for nowhere
    paste_plan plan_;
};

planner::planner(u_dw &grid, const QList<paste_identity> &others) :
    grid_(grid), shown_(u_dw_srv::of_shown(grid)), columns_{&grid.definition().column(1), &grid.definition().column(2)},
    telling_(grid.i_s_sizecol.isEmpty() ? 2 : 3)
{
    if (telling_ > 2)
        columns_.append(grid.definition().find(grid.i_s_sizecol));
    for (const GridObject *column : shown_)
        if (!columns_.contains(column))
            columns_.append(column);
    for (const GridObject *column : std::as_const(columns_))
        titles_.append(grid.describe(column->name + "_t.text"_L1));
    const auto text = [&](int row, int column) { return grid.getitem(row, columns_[column]->id).text(); };
    for (int row = 1; row <= grid_.rowcount(); row++)
        if (isbegun(row))
            begun_ = grid_.getrowidfromrow(row);
        else
            addrecord({text(row, 0), text(row, 1), telling_ > 2 ? text(row, 2) : QString()},
                      grid_.getrowidfromrow(row));
    for (const paste_identity &other : others)
        addrecord(other, Elsewhere);
}

bool planner::isbegun(int row) const
{
    return grid_.getitemstatus(row, 0, Primary) >= New && !isfilled(grid_.getitem(row, columns_[1]->id).text());
}

void planner::addrecord(const paste_identity &identity, qint64 record)
{
    static const QRegularExpression zeros(u"^0+(?=\\d+$)"_s);
    if (isfilled(identity.code)) {
        const QString code = plaincodeof(identity.code);
        codes_.insert(code, record);
        if (code.contains(zeros))
            cutcodes_.insert(QString(code).remove(zeros), record);
    }
    if (!isfilled(identity.name))
        return;
    names_.insert(f_plainname(identity.name), {f_plainname(identity.size), record});
    const QString shown = u"%1 %2 %3"_s.arg(identity.code, identity.name, identity.size).simplified();
    spelt_.insert(keyof({{}, identity.name, identity.size}), shown);
    for (const QString &spelling : spellingsof(identity.name))
        if (!spelt_.contains(spelling) || spelling == f_plainname(identity.name))
            spelt_.insert(spelling, shown);
}

paste_identity planner::identityof(const QStringList &cells) const
{
    return {cells.value(places_[0]), cells.value(places_[1]), telling_ > 2 ? cells.value(places_[2]) : QString()};
}

// Spreadsheets take the code 01001 for a number and cut it to 1001. So that finds it, too, unless there is a 1001.
qint64 planner::recordof(const paste_identity &identity) const
{
    if (!isfilled(identity.code))
        return recordbyname(identity.name, identity.size);
    const QString code = plaincodeof(identity.code);
    const QList<qint64> records = (codes_.contains(code) ? codes_ : cutcodes_).values(code);
    return records.size() > 1 ? Unclear : records.value(0, NewRecord);
}

// A blank size says nothing. Then it has to be the only one of that name, in the grid as well as in the pasted table.
qint64 planner::recordbyname(const QString &name, const QString &size) const
{
    const QString plainname = f_plainname(name), plainsize = f_plainname(size);
    const auto named = names_.values(plainname);
    QList<qint64> same, maybe;
    for (const auto &[itssize, record] : named)
        if (itssize.isEmpty() || plainsize.isEmpty())
            maybe.append(record);
        else if (itssize == plainsize)
            same.append(record);
    if (!same.isEmpty())
        return same.size() == 1 ? same[0] : Unclear;
    if (maybe.isEmpty())
        return NewRecord;
    return named.size() == 1 && pastedsizes_.value(plainname).size() == 1 ? maybe[0] : Unclear;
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

// One with nearly the name of another may be the same again: misspelled, under another code, or its size written in
// another way.
void planner::tellnew(const paste_identity &identity, const QString &what)
{
    const QString same = keyof({{}, identity.name, identity.size});
    for (const QString &spelling : QStringList{same} + spellingsof(identity.name))
        if (const auto known = spelt_.constFind(spelling); known != spelt_.constEnd()) {
            plan_.entries[{columns_.size(), u"新增（和已有的相近）"_s}].append(
                {what + u"（已有 %1）"_s.arg(*known), double(spelling == same)});
            plan_.isdoubtful |= spelling == same;
            return;
        }
    plan_.entries[{columns_.size() + 1, u"新增"_s}].append({what});
}

void planner::leaveout(const QString &reason, const QString &what)
{
    plan_.entries[{columns_.size() + 2, u"没有粘贴（%1）"_s.arg(reason)}].append({what});
}

// By the headings, which go away with the titles above them and wherever a page repeats them; else from the column on
// that is pointed at.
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
}

paste_plan planner::plan(QList<QStringList> table, int row, int column)
{
    static const QRegularExpression sum(u"^(本页)?[总合小共]计:?$"_s);
    const auto current = std::ranges::find(shown_, column, &GridObject::id);
    const qsizetype pointedat = row && current != shown_.end() ? current - shown_.begin() : 0;
    const qsizetype width = std::ranges::max(table, {}, &QStringList::size).size();
    placecolumns(table, width, pointedat);
    for (const QStringList &cells : std::as_const(table))
        pastedsizes_[f_plainname(identityof(cells).name)].insert(f_plainname(identityof(cells).size));
    // One column goes down from the cell that is pointed at, as does what has neither codes nor names.
    const bool codes = places_[0] >= 0, names = places_[1] >= 0,
               down = !codes && (width == 1 || !names) &&
        places_.value(columns_.indexOf(shown_.value(pointedat)), -1) >= 0;
    QSet<std::pair<qint64, QString>> taken;
    for (const QStringList &cells : std::as_const(table)) {
        const qint64 below = grid_.getrowidfromrow(row ? row++ : 0);
        const qsizetype filled = std::ranges::count_if(cells, isfilled);
        if (!filled)
            continue;
        const paste_identity identity = identityof(cells);
        const qint64 record = down ? below : recordof(identity);
        // The title of a group and a sum are no new record.
        const bool complete = width == 1
            ? codes || names
            : filled > 1 && isfilled(identity.name) && !f_plainname(identity.name).contains(sum);
        const std::pair key(record, record ? QString() : keyof(identity));
        const QString reason = record == Elsewhere ? u"在别的类别里，或者不再使用"_s
            : record == Unclear                    ? u"不知道是哪一个"_s
            : record == NewRecord && !complete     ? u"不完整"_s
            : taken.contains(key)                  ? u"重复"_s
                                                   : QString();
        if (width == 1 || filled > 1) // the title of a group may have the name of one of its goods
            taken.insert(key);
        if (reason.isEmpty())
            planline(cells, record || down ? record : std::exchange(begun_, NewRecord));
        else
            leaveout(reason, f_beginning(cells.join(u' ').simplified()));
    }
    return plan_;
}

// A blank cell says nothing: what is there stays. So does the code, to which stock and documents belong.
void planner::planline(const QStringList &cells, qint64 record)
{
    const int row = grid_.getrowfromrowid(record);
    const bool added = !row || isbegun(row);
    QStringList identity, words;
    for (qsizetype column = 0; column < telling_; column++)
        identity.append(added ? f_beginning(cells.value(places_[column]).trimmed()) : shownin(row, column));
    identity.removeAll(QString());
    const QString who = identity.join(u' ') + u'：';
    paste_plan::line line{record, {}};
    bool renamed = false;
    for (qsizetype column = added ? 0 : 1; column < columns_.size(); column++) {
        const int id = columns_[column]->id;
        const QString text = cells.value(places_[column]).trimmed();
        if (text.isEmpty() || (!added && column < telling_ && f_plainname(text) == f_plainname(shownin(row, column))))
            continue;
        const std::optional<Value> value = grid_.of_pastedvalue(id, text);
        if (!value) {
            leaveout(u"看不懂或者太长"_s, who + titles_[column] + u' ' + f_beginning(text));
            continue;
        }
        const QString now = isnumber(column) ? totext(*value) : text;
        if (added) {
            words.append(titles_[column] + u' ' + now);
        } else if (const Value before = grid_.getitem(row, id); !identical(*value, before)) {
            const QString shown = shownin(row, column);
            plan_.entries[{column, u"修改"_s + titles_[column]}].append(
                {who + (shown.isEmpty() ? now : shown + u" → "_s + now), lossof(before, *value, isnumber(column))});
            renamed |= column == 1;
        } else if (!renamed) { // else the new name would give it other initials
            continue;
        }
        line.cells.append({id, *value});
    }
    if (line.cells.isEmpty())
        return;
    plan_.lines.append(line);
    plan_.isdoubtful |= renamed;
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
    if (kinds.size() > 1 && count > 20) // not all is seen at once
        parts.prepend(kinds.join(u'，') + u'。');
    return parts.isEmpty() ? u"没有要修改的。"_s : parts.join("\r\n\r\n"_L1);
}
