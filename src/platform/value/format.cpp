/*
 * Turns a value into text by a mask. string() takes the parsed mask from kept(), which calls
 * read() only for a mask text it does not hold yet; read() tries the text as a date mask first and
 * as a number mask second. The kind found there decides between writenumber() and writemoment(),
 * which work from the parsed parts alone. A value that the mask cannot show falls through to its
 * own plain text. The table of parsed masks is shared by all calls.
 */
#include "platform/value/format.h"

#include "platform/value/convert.h"

#include <QHash>

using namespace Qt::StringLiterals;

namespace
{
// What a date mask consists of: text that stands for itself and parts of the date.
struct Piece {
    // The order counts: readmoment() takes every part from Year on as a part of the date.
    enum Part : quint8 { Literal, Hour, Minute, Second, Year, Month, Day };

    Part part = Literal;
    int digits = 0;
    QString text;
};

// A mask, read once.
struct Mask {
    // General shows the value's own text. Words is a mask without placeholders, which is shown
    // instead of the value.
    enum Kind : quint8 { General, Words, Number, Moment } kind = General;

    // Number: the digits before the point, the places after it, the text around them.
    int digits = 0, places = 0, mostplaces = 0;
    bool grouped = false, percent = false;
    QString before, behind;

    // Moment
    QList<Piece> pieces;
    bool hasdate = false;
};

Mask readmoment(QStringView text)
{
    // The first match wins, so longer letters stand before shorter ones: with m before mm, mm
    // would be read as two months.
    static const struct {
        QLatin1StringView letters;
        Piece::Part part;
    } parts[] = {
        {"yyyy"_L1, Piece::Year}, {"yy"_L1, Piece::Year}, {"mm"_L1, Piece::Month}, {"m"_L1, Piece::Month},
        {"dd"_L1, Piece::Day},    {"d"_L1, Piece::Day},   {"hh"_L1, Piece::Hour},  {"ss"_L1, Piece::Second},
    };

    Mask mask;
    mask.kind = Mask::Words;
    // Set from hh until the next minutes, across any text between them: in yyyy-mm-dd hh:mm the
    // first mm is the month, the second the minutes.
    bool behindhour = false;
    while (!text.isEmpty()) {
        const auto found = std::find_if(std::begin(parts), std::end(parts), [&](const auto &row) {
            return text.startsWith(row.letters, Qt::CaseInsensitive);
        });
        if (found == std::end(parts)) {
            // Neighbouring characters gather in one literal piece. A single h, s or y matches no
            // row and lands here too.
            if (mask.pieces.isEmpty() || mask.pieces.last().part != Piece::Literal)
                mask.pieces.append(Piece());
            mask.pieces.last().text += text.front();
            text = text.sliced(1);
            continue;
        }
        const Piece::Part part = behindhour && found->part == Piece::Month ? Piece::Minute : found->part;
        behindhour = part == Piece::Hour || (behindhour && part != Piece::Minute);
        mask.kind = Mask::Moment;
        mask.hasdate |= part >= Piece::Year;
        mask.pieces.append({part, int(found->letters.size()), {}});
        text = text.sliced(found->letters.size());
    }
    return mask;
}

Mask readnumber(const QString &text)
{
    const auto endof = [&](qsizetype from, QLatin1StringView characters) {
        while (from < text.size() && characters.contains(text[from]))
            ++from;
        return from;
    };
    qsizetype begin = 0;
    // The loop relies on read(), which calls this only for a text that holds 0 or #.
    while (!"0#"_L1.contains(text[begin]))
        ++begin;
    // In .00 the point comes before the first digit, yet belongs to the number and not to the text
    // before it.
    if (begin > 0 && text[begin - 1] == u'.')
        --begin;
    const qsizetype point = endof(begin, "0#,"_L1);
    const bool haspoint = point < text.size() && text[point] == u'.';
    const qsizetype end = haspoint ? endof(point + 1, "0#"_L1) : point;

    const QString whole = text.sliced(begin, point - begin).remove(u',');
    const QString fraction = haspoint ? text.sliced(point + 1, end - point - 1) : QString();
    Mask mask;
    mask.kind = Mask::Number;
    // Digits count from the first 0 on: #,##0 gives 1, 0## gives 3. Places count up to the last 0:
    // 0.0# gives 1, with 2 at most.
    mask.digits = whole.contains(u'0') ? int(whole.size() - whole.indexOf(u'0')) : 0;
    mask.places = int(fraction.lastIndexOf(u'0')) + 1;
    mask.mostplaces = int(fraction.size());
    mask.grouped = whole.size() < point - begin;
    mask.percent = text.contains(u'%');
    mask.before = text.first(begin);
    mask.behind = text.sliced(end);
    return mask;
}

Mask read(const QString &text)
{
    const auto is = [&](QLatin1StringView name) { return text.compare(name, Qt::CaseInsensitive) == 0; };
    if (text.isEmpty() || is("[general]"_L1))
        return {};
    if (is("[shortdate]"_L1))
        return readmoment(u"yyyy-mm-dd");
    if (is("[time]"_L1))
        return readmoment(u"hh:mm:ss");
    // A date mask may hold digits as plain text, so it is tried first.
    Mask mask = readmoment(text);
    return mask.kind == Mask::Words && (text.contains(u'0') || text.contains(u'#')) ? readnumber(text) : mask;
}

// Cells ask for the same few masks again and again.
const Mask &kept(const QString &text)
{
    static QHash<QString, Mask> masks;
    const auto found = masks.constFind(text);
    if (found != masks.cend())
        return *found;
    // Bounds the table. The reference returned holds only until the next new mask, since inserting
    // may move the entries and clearing drops them.
    if (masks.size() >= 1000)
        masks.clear();
    return *masks.insert(text, read(text));
}

QString writenumber(Decimal number, const Mask &mask)
{
    // Comes before the rounding, so that 0.1234 under 0.0% becomes 12.34 and then 12.3%.
    if (mask.percent)
        number *= 100;
    number = number.rounded(mask.mostplaces);
    const QString plain = number.abs().text();
    const qsizetype point = plain.indexOf(u'.');
    const QStringView fraction = point < 0 ? QStringView() : QStringView(plain).sliced(point + 1);
    QStringView whole = QStringView(plain).first(point < 0 ? plain.size() : point);
    // Without its own 0 the whole part gets just the zeros that the mask demands: 0.5 is .5 under
    // #.0 and 0.5 under 0.0.
    if (whole == u'0')
        whole = {};

    QString text;
    text.reserve(mask.before.size() + mask.behind.size() + plain.size() + mask.digits + mask.places + 12);
    // Tested after the rounding, so -0.001 under 0.00 has no minus. The sign goes before the
    // mask's leading text.
    if (number < 0)
        text += u'-';
    text += mask.before;
    // `left` counts the digits still to write, this one included. For 1234.5 under #,##0.00 it
    // starts at 4, and 4 % 3 is 1, so a comma follows the 1; the result is 1,234.50.
    for (qsizetype left = std::max(whole.size(), qsizetype(mask.digits)); left > 0; --left) {
        text += left > whole.size() ? QChar(u'0') : whole[whole.size() - left];
        if (mask.grouped && left > 1 && left % 3 == 1)
            text += u',';
    }
    const qsizetype places = std::max(fraction.size(), qsizetype(mask.places));
    if (places > 0)
        text += u'.';
    text += fraction;
    text.resize(text.size() + places - fraction.size(), u'0');
    return text += mask.behind;
}

QString writemoment(const Value &moment, const Mask &mask)
{
    // A time alone has no date and leaves these at 0; string() keeps it away from masks that show
    // one.
    int year = 0, month = 0, day = 0;
    moment.date().getDate(&year, &month, &day);
    const int seconds = moment.time().msecsSinceStartOfDay() / 1000;

    QString text;
    text.reserve(24);
    for (const Piece &piece : mask.pieces) {
        int number = 0;
        switch (piece.part) {
        case Piece::Literal:
            text += piece.text;
            continue;
        case Piece::Hour:
            number = seconds / 3600;
            break;
        case Piece::Minute:
            number = seconds / 60 % 60;
            break;
        case Piece::Second:
            number = seconds % 60;
            break;
        case Piece::Year:
            number = piece.digits == 2 ? year % 100 : year;
            break;
        case Piece::Month:
            number = month;
            break;
        case Piece::Day:
            number = day;
            break;
        }
        // A one-letter part drops its leading zero: under m, May is 5 and December 12.
        for (int power = piece.digits == 4 ? 1000 : 10; power > 0; power /= 10) {
            if (piece.digits > 1 || power == 1 || number >= power)
                text += QChar(u'0' + number / power % 10);
        }
    }
    return text;
}

Value tomoment(const Value &value)
{
    if (value.ismoment())
        return value;
    // The date is tried first, then the time of day. A number goes through its text as well, so
    // 20261231 can be read as a date.
    const Value moment = todate(value.text());
    return moment.isnull() ? Value(value.time()) : moment;
}
}

Value string(const Value &value, const QString &text)
{
    if (value.isnull())
        return {};
    const Mask &mask = kept(text);
    switch (mask.kind) {
    case Mask::General:
        break;
    case Mask::Words:
        return text;
    case Mask::Number: {
        // Asked first because number() gives 0 for a text that is no number, and that 0 would be
        // shown.
        const bool fits = value.type() == Value::Text ? isnumber(value.textref()) : value.isnumeric();
        if (fits)
            return writenumber(value.number(), mask);
        break;
    }
    case Mask::Moment: {
        const Value moment = tomoment(value);
        if (!moment.isnull() && !(mask.hasdate && moment.type() == Value::Time))
            return writemoment(moment, mask);
        break;
    }
    }
    // What the mask cannot show is shown as it is.
    return value.text();
}
