/*
 * Makes values from Qt dates and times, reads them back as other types, and compares and
 * calculates across types. A text is interpreted only when used: as a number through
 * Decimal::fromtext(), as a date through todate(). Operands that do not go together give null in
 * arithmetic and an unordered result in comparisons, not an error.
 */
#include "platform/value/value.h"

#include "platform/value/convert.h"

#include <limits>

namespace
{
// Dates count days and the other moments milliseconds. In one unit, a date equals the DateTime at
// its midnight.
qint64 moment(const Value &v) { return v.type() == Value::Date ? v.ticks() * Value::millisecondsaday : v.ticks(); }

bool istime(const Value &v) { return v.type() == Value::Time; }

std::partial_ordering comparemoments(const Value &a, const Value &b)
{
    // A time of day has no day to place it on, so it compares only with another time.
    if (!a.ismoment() || !b.ismoment() || istime(a) != istime(b))
        return std::partial_ordering::unordered;
    return moment(a) <=> moment(b);
}

// The value as a number for arithmetic; a text may be one, too.
std::optional<Decimal> operand(const Value &v)
{
    if (v.type() == Value::Text)
        return Decimal::fromtext(v.textref());
    return v.isnumeric() ? std::optional(v.number()) : std::nullopt;
}

// Whole numbers stay whole while the result fits.
Value calculate(const Value &a, const Value &b, Decimal (*operation)(Decimal, Decimal))
{
    const auto x = operand(a), y = operand(b);
    if (!x || !y)
        return {};
    const Decimal result = operation(*x, *y);
    const bool wholes = a.type() == Value::Whole && b.type() == Value::Whole;
    // whole() stops at the ends of qint64, so a sum beyond them differs from it and stays a
    // Decimal.
    return wholes && result == result.whole() ? Value(result.whole()) : Value(result);
}
}

Value::Value(QDate date) : Value()
{
    if (date.isValid())
        *this = fromjulianday(date.toJulianDay());
}

Value::Value(QTime time) : Value()
{
    if (time.isValid())
        *this = Value(Time, time.msecsSinceStartOfDay());
}

Value::Value(const QDateTime &moment) : Value()
{
    // Takes date and time as they read; the time zone is not kept.
    if (moment.isValid())
        *this = frommilliseconds(moment.date().toJulianDay() * millisecondsaday + moment.time().msecsSinceStartOfDay());
}

QString Value::text() const { return type_ == Text ? text_ : totext(*this); }

qint64 Value::whole64() const { return type_ == Whole ? ticks() : number().whole(); }

int Value::whole() const
{
    using limits = std::numeric_limits<int>;
    // Clamped, not wrapped: 3000000000 gives 2147483647.
    return int(std::clamp<qint64>(whole64(), limits::min(), limits::max()));
}

Decimal Value::number() const
{
    switch (type_) {
    case Whole:
        return ticks();
    case Number:
        return plain_;
    case Text:
        return Decimal::fromtext(text_).value_or(Decimal());
    default:
        return {};
    }
}

QDate Value::date() const
{
    switch (type_) {
    case Date:
        return QDate::fromJulianDay(ticks());
    case DateTime:
        return QDate::fromJulianDay(ticks() / millisecondsaday);
    case Text:
        return todate(text_).date();
    default:
        return {};
    }
}

QTime Value::time() const
{
    switch (type_) {
    case Date:
        return QTime(0, 0);
    case Time:
    case DateTime:
        return QTime::fromMSecsSinceStartOfDay(int(ticks() % millisecondsaday));
    case Text: {
        // Goes through convert(), since todate() reads no time without a date before it.
        const auto value = convert(*this, {.kind = ColType::Time});
        return value ? value->time() : QTime();
    }
    default:
        return {};
    }
}

QDateTime Value::datetime() const
{
    if (type_ == Text)
        return todate(text_).datetime();
    return type_ == Date || type_ == DateTime ? QDateTime(date(), time()) : QDateTime();
}

std::partial_ordering operator<=>(const Value &a, const Value &b)
{
    // Holds for two nulls as well, which is why identical() tests for null itself.
    if (a.isnull() || b.isnull())
        return std::partial_ordering::unordered;
    if (a.type() == Value::Text && b.type() == Value::Text)
        return comparetexts(a.textref(), b.textref());
    if (a.type() == b.type())
        return a.plain_ <=> b.plain_;
    // Must precede the moments: a number makes the other side count as a number, so the text 10 is
    // greater than 9, and a date is unordered.
    if (a.isnumeric() || b.isnumeric()) {
        const auto x = operand(a), y = operand(b);
        return x && y ? std::partial_ordering(*x <=> *y) : std::partial_ordering::unordered;
    }
    // The other side decides how the text is read: as a time against a time, otherwise as a date.
    if (a.type() == Value::Text)
        return comparemoments(istime(b) ? Value(a.time()) : todate(a.textref()), b);
    if (b.type() == Value::Text)
        return comparemoments(a, istime(a) ? Value(b.time()) : todate(b.textref()));
    return comparemoments(a, b);
}

// Stricter than the comparison: a Whole 1 and a Number 1 are equal there but not identical.
bool identical(const Value &a, const Value &b) { return a.type() == b.type() && (a.isnull() || a == b); }

Value operator+(const Value &a, const Value &b)
{
    // Two texts are joined even if both are numbers: 1 and 2 give 12. A text and a number are
    // added.
    if (a.type() == Value::Text && b.type() == Value::Text)
        return a.textref() + b.textref();
    return calculate(a, b, [](Decimal x, Decimal y) { return x + y; });
}

Value operator-(const Value &a, const Value &b)
{
    return calculate(a, b, [](Decimal x, Decimal y) { return x - y; });
}

Value operator*(const Value &a, const Value &b)
{
    return calculate(a, b, [](Decimal x, Decimal y) { return x * y; });
}

Value operator/(const Value &a, const Value &b)
{
    const auto x = operand(a), y = operand(b);
    const auto result = x && y ? quotient(*x, *y) : std::nullopt;
    // Null for a division by 0 too. Unlike calculate(), this never turns the result back into a
    // Whole.
    return result ? Value(*result) : Value();
}

Value operator-(const Value &a) { return 0 - a; }

std::strong_ordering comparetexts(QStringView a, QStringView b)
{
    const auto [x, y] = std::mismatch(a.utf16(), a.utf16() + a.size(), b.utf16(), b.utf16() + b.size());
    // One text begins with the other, or they are equal: the shorter comes first.
    if (x == a.utf16() + a.size() || y == b.utf16() + b.size())
        return a.size() <=> b.size();
    // Surrogates stand for the highest code points but lie below U+E000.
    const auto rank = [](char16_t c) { return c < 0xd800 ? c : c < 0xe000 ? c + 0x2000 : c - 0x800; };
    // Gives the order of code points: U+1F600 begins with 0xD83D and ranks as 0xF83D, above U+FF01
    // at 0xF701.
    return rank(*x) <=> rank(*y);
}
