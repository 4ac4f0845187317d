/*
 * Converts values between texts, numbers and moments. What a user types goes through entered(),
 * which tidies it with plainentry(), hands it to convert() and then refuses results that look like
 * slips; convert() alone applies no such suspicion. Throughout, an empty optional means that the
 * conversion failed, while a null Value is a valid result that stands for "nothing entered". Texts
 * are read by a small reader that moves forward part by part, and totext() writes moments in a
 * form that todate() or, for a time alone, convert() reads back.
 */
#include "platform/value/convert.h"

#include "platform/value/clock.h"
#include "platform/value/plaintext.h"

#include <QCalendar>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace
{
// Reads the parts of a moment one after another.
struct Reader {
    QStringView text;
    qsizetype at = 0;

    bool atend() const { return at == text.size(); }
    bool take(char16_t c)
    {
        // Moves on only if the character is there, so a caller can try one separator after another
        // at the same place.
        const bool there = !atend() && text[at] == c;
        at += there;
        return there;
    }
    void skipblanks()
    {
        while (take(u' ')) { }
    }
    // A number of `least` to `most` digits; -1 if there are fewer.
    int take(int least, int most)
    {
        // Digits stay consumed even if there are too few. The -1 then makes the date or time built
        // from it invalid, so callers need not check each part.
        int number = 0, count = 0;
        for (; count < most && !atend() && text[at] >= u'0' && text[at] <= u'9'; ++count, ++at)
            number = number * 10 + text[at].unicode() - u'0';
        return count < least ? -1 : number;
    }
};

QDate takedate(Reader &in)
{
    const int year = in.take(4, 4);
    // The separator after the year decides the form, and the second one must match it: 2024-3-5,
    // 2024/3/5 and 2024年3月5日 are read, 2024-3/5 is not.
    int month = -1, day = -1;
    if (in.take(u'-')) {
        month = in.take(1, 2);
        day = in.take(u'-') ? in.take(1, 2) : -1;
    } else if (in.take(u'/')) {
        month = in.take(1, 2);
        day = in.take(u'/') ? in.take(1, 2) : -1;
    } else if (in.take(u'年')) {
        month = in.take(1, 2);
        day = in.take(u'月') ? in.take(1, 2) : -1;
        day = in.take(u'日') ? day : -1;
    } else {
        // Without separators both parts need two digits, as in 20240305.
        month = in.take(2, 2);
        day = in.take(2, 2);
    }
    // The check of the year is needed because QDate knows negative years: 12-03-04 has no year of
    // four digits, and the -1 would otherwise give a valid day in 1 BC.
    return year > 0 ? QDate(year, month, day) : QDate();
}

// hh:mm or hh:mm:ss, perhaps with a fraction, up to the end of the text.
QTime taketime(Reader &in)
{
    const int hour = in.take(1, 2);
    const int minute = in.take(u':') ? in.take(2, 2) : -1;
    // Missing seconds count as 0, but a colon without two digits after it makes the time invalid.
    const int second = in.take(u':') ? in.take(2, 2) : 0;
    // The fraction is read over and dropped.
    if (in.take(u'.') && in.take(1, 9) < 0)
        return {};
    return in.atend() ? QTime(hour, minute, second) : QTime();
}

// A date, a time or both, read from a text if necessary; otherwise null.
Value tomoment(const Value &value, bool time_alone)
{
    if (value.type() != Value::Text)
        return value.ismoment() ? value : Value();
    // A time is tried first; a text with date and time fails there, since taketime() wants to
    // reach the end, and is then read by todate().
    if (time_alone) {
        Reader in{QStringView(value.textref()).trimmed()};
        const QTime time = taketime(in);
        if (time.isValid())
            return time;
    }
    return todate(value.textref());
}

Value withtime(qint64 day, int milliseconds)
{
    return Value::frommilliseconds(day * Value::millisecondsaday + milliseconds);
}

std::optional<Value> tocolumnmoment(const Value &value, ColType::Kind kind)
{
    const Value moment = tomoment(value, kind == ColType::Time);
    const bool hasdate = moment.type() == Value::Date || moment.type() == Value::DateTime;
    const bool hastime = moment.type() == Value::Time || moment.type() == Value::DateTime;
    // A part that the column needs is not invented: a date does not fit a time column, nor a time
    // a date column.
    if (kind == ColType::Time ? !hastime : !hasdate)
        return {};
    if (kind == ColType::Date)
        return Value(moment.date());
    // Tables store whole seconds; a cell that held more would differ after the next retrieval.
    const int time = moment.time().msecsSinceStartOfDay() / 1000 * 1000;
    return kind == ColType::Time ? Value(QTime::fromMSecsSinceStartOfDay(time))
                                 : withtime(moment.date().toJulianDay(), time);
}

std::optional<Value> tocolumnnumber(const Value &value, ColType type)
{
    const auto number = value.type() == Value::Text ? Decimal::fromtext(value.textref())
        : value.isnumeric()                         ? std::optional(value.number())
                                                    : std::nullopt;
    if (!number)
        return {};
    if (type.kind != ColType::Long)
        return number->rounded(type.places());
    const qint64 whole = number->whole();
    // The result stands only if whole() agrees with the number cut to no places; otherwise the
    // conversion fails instead of passing on a different number.
    return number->truncated(0) == whole ? std::optional<Value>(whole) : std::nullopt;
}

QString withoutgroups(const QString &number)
{
    // Commas go only where they part groups of three: 1,234,567.5 loses them, while 12,34 stays as
    // it is, as it may be a slip.
    static const QRegularExpression grouped(u"^[-+]?\\d{1,3}(,\\d{3})+([.]\\d*)?$"_s);
    return grouped.match(number).hasMatch() ? QString(number).remove(u',') : number;
}

// Null for forms that todate() reads anyway.
QDate typedday(const QString &text)
{
    static const QRegularExpression pointed(u"^(\\d{4})[.](\\d{1,2})[.](\\d{1,2})$"_s),
        yearless(u"^(\\d{1,2})[-/.月](\\d{1,2})日?$"_s);
    if (const auto day = pointed.match(text); day.hasMatch())
        return {day.captured(1).toInt(), day.captured(2).toInt(), day.captured(3).toInt()};
    constexpr int near = 120; // days, so that those of the other years are twice as far away
    const auto day = yearless.match(text);
    // The span of 241 days is shorter than a year, so at most one of the three years fits. On 10
    // January 2025, 12-20 means 20 December 2024, 21 days back. A day about half a year away fits
    // none. If the pattern did not match, month and day are 0 and no date is valid.
    for (const int years : {-1, 0, 1})
        if (const QDate date(today().year() + years, day.captured(1).toInt(), day.captured(2).toInt());
            date.isValid() && std::abs(today().daysTo(date)) <= near)
            return date;
    return {};
}

void putdigits(char16_t *to, int count, int number)
{
    // Fills from the right, with leading zeros: 5 in two places gives 05.
    for (; count > 0; number /= 10)
        to[--count] = char16_t(u'0' + number % 10);
}
}

bool isnumber(const QString &text) { return Decimal::fromtext(text).has_value(); }

int whole(const QString &text) { return Value(text).whole(); }

Decimal number(const QString &text) { return Decimal::fromtext(text).value_or(Decimal()); }

std::optional<Value> convert(const Value &value, ColType type)
{
    if (value.isnull() || type.kind == ColType::Any)
        return value;
    // The length of a char column is not checked here; entered() does that.
    if (type.kind == ColType::Char)
        return value.type() == Value::Text ? value : totext(value);
    // For the other types a blank text is null, not an error.
    if (value.type() == Value::Text && QStringView(value.textref()).trimmed().isEmpty())
        return Value();
    return type.isnumeric() ? tocolumnnumber(value, type) : tocolumnmoment(value, type.kind);
}

QString plainentry(const QString &text, ColType type)
{
    if (!type.isnumeric() && !type.ismoment())
        return text;
    const QString plain = halfwidth(text).trimmed();
    if (type.isnumeric()) {
        static const QRegularExpression yuan(u"元$|[.]-$"_s); // 1250元 1,250.-
        // The ending must go first, because the pattern for groups does not match with it: 1,250.-
        // becomes 1,250 and then 1250.
        return withoutgroups(QString(plain).remove(yuan));
    }
    // In a time column, nothing is taken for a day without its year.
    const QDate day = type.kind == ColType::Time ? QDate() : typedday(plain);
    return day.isNull() ? plain : totext(day);
}

std::optional<Value> entered(const QString &text, ColType type)
{
    if (QStringView(text).trimmed().isEmpty())
        return Value();
    // A text that is too long is refused, not cut.
    if (type.kind == ColType::Char)
        return text.size() > type.size ? std::nullopt : std::optional<Value>(text);
    if (!type.isnumeric() && !type.ismoment())
        return convert(text, type);
    // The checks below look at the tidied text as well as the value: 0123 is refused by its
    // digits, while 012 and 0.125 pass.
    const QString plain = plainentry(text, type);
    const std::optional<Value> value = convert(plain, type);
    // Nobody begins a whole number with a 0: it is a mistyped product code.
    if (value && type.isnumeric() && plain.size() >= 4 && plain.startsWith(u'0') &&
        std::ranges::all_of(plain, [](QChar each) { return each.isDigit(); }))
        return {};
    // A number of ten digits is not a quantity, price, term or key, but a bar code scanned into the wrong cell.
    if (value && type.isnumeric() && value->number().abs() >= 1'000'000'000)
        return {};
    if (value && type.ismoment() && type.kind != ColType::Time && value->date().year() < 1900) // 0026-12-03
        return {};
    return value;
}

QString totext(const Value &value)
{
    switch (value.type()) {
    case Value::Null:
        return u""_s;
    case Value::Text:
        return value.textref();
    case Value::Whole:
        return QString::number(value.ticks());
    case Value::Number:
        return value.number().text();
    default:
        break;
    }

    // The separators are already in place and digits overwrite the letters. A date fills the first
    // 10 characters, a time the last 8, and the end of the function cuts out the part that was
    // filled.
    char16_t text[] = u"yyyy-mm-dd hh:mm:ss";
    if (value.type() != Value::Time) {
        const auto date = QCalendar().partsFromDate(value.date());
        putdigits(text, 4, date.year);
        putdigits(text + 5, 2, date.month);
        putdigits(text + 8, 2, date.day);
    }
    if (value.type() != Value::Date) {
        // Fractions of a second are dropped. 45296 seconds give 12, 34 and 56.
        const int seconds = value.time().msecsSinceStartOfDay() / 1000;
        putdigits(text + 11, 2, seconds / 3600);
        putdigits(text + 14, 2, seconds / 60 % 60);
        putdigits(text + 17, 2, seconds % 60);
    }
    const int begin = value.type() == Value::Time ? 11 : 0, end = value.type() == Value::Date ? 10 : 19;
    return QString(reinterpret_cast<const QChar *>(text) + begin, end - begin);
}

Value todate(const QString &text)
{
    Reader in{QStringView(text).trimmed()};
    const QDate date = takedate(in);
    in.skipblanks();
    // A text that goes on after the date must hold a complete time; if not, the result is null
    // rather than the date alone.
    if (in.atend() || !date.isValid())
        return date;
    const QTime time = taketime(in);
    return time.isValid() ? withtime(date.toJulianDay(), time.msecsSinceStartOfDay()) : Value();
}

QString escaped(const QString &text)
{
    QString result;
    result.reserve(text.size() + 8);
    for (const QChar c : text) {
        // The tilde marks a quote as part of the text, so a tilde of the text itself needs one
        // too: a"b~ becomes a~"b~~.
        if (c == u'~' || c == u'\'' || c == u'"')
            result += u'~';
        result += c;
    }
    return result;
}

QString quoted(const QString &text) { return u'"' + escaped(text) + u'"'; }
