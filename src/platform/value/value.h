#pragma once

#include "platform/value/decimal.h"

#include <QDate>
#include <QDateTime>
#include <QString>
#include <QTime>

#include <compare>
#include <concepts>
#include <new>
#include <utility>

// A text, a whole number, a decimal, a date, a time, a date with time, or null.
//
// Null is neither 0 nor "": arithmetic with it gives null, and every comparison with it is false, == and != too. To
// test for null, use isnull() or identical().
class Value
{
public:
    enum Type : quint8 { Null, Text, Whole, Number, Date, Time, DateTime };

    Value() : plain_() { }
    Value(std::nullptr_t) : Value() { }
    Value(const QString &text) : text_(text), type_(Text) { }
    Value(QString &&text) : text_(std::move(text)), type_(Text) { }
    Value(const char *utf8) : Value(QString::fromUtf8(utf8)) { }
    Value(const char16_t *text) : Value(QString::fromUtf16(text)) { }
    template <std::integral T> Value(T whole) : Value(Whole, qint64(whole)) { }
    Value(Decimal number) : plain_(number), type_(Number) { }
    Value(double) = delete;
    Value(QDate date); // an invalid one is null, here and below
    Value(QTime time);
    Value(const QDateTime &moment); // as its clock shows it; no time zones
    static Value fromjulianday(qint64 day) { return Value(Date, day); }
    static Value frommilliseconds(qint64 since_julian_day_0) { return Value(DateTime, since_julian_day_0); }
    static constexpr qint64 millisecondsaday = 86400000;

    Value(const Value &other) { copy(other); }
    Value(Value &&other) noexcept { move(std::move(other)); }
    Value &operator=(const Value &other)
    {
        if (this != &other)
            *this = Value(other);
        return *this;
    }
    Value &operator=(Value &&other) noexcept
    {
        if (this != &other) {
            clear();
            move(std::move(other));
        }
        return *this;
    }
    ~Value() { clear(); }

    Type type() const { return type_; }
    bool isnull() const { return type_ == Null; }
    bool isnumeric() const { return type_ == Whole || type_ == Number; }
    bool ismoment() const { return type_ >= Date; }

    // Conversions for control flow: null and whatever does not fit give "", 0
    // or an invalid date.
    QString text() const;   // the text itself, everything else as totext()
    qint64 whole64() const; // cut toward zero
    int whole() const;
    Decimal number() const;
    QDate date() const; // of a text too, as todate() reads it
    QTime time() const;
    QDateTime datetime() const;

    // The text without a copy; only for values of type Text.
    const QString &textref() const { return text_; }
    // Days or milliseconds since julian day 0; only for dates, times and both.
    qint64 ticks() const { return qint64(plain_.units()); }

    friend bool operator==(const Value &a, const Value &b) { return (a <=> b) == 0; }
    friend bool operator!=(const Value &a, const Value &b)
    {
        const std::partial_ordering order = a <=> b;
        return order < 0 || order > 0;
    }
    // Texts by code point, numbers by value, dates by time. A text compared with a number or a date is read as one;
    // what cannot be compared is unordered.
    friend std::partial_ordering operator<=>(const Value &a, const Value &b);

private:
    Value(Type type, qint64 count) : plain_(Decimal::fromunits(count)), type_(type) { }
    void copy(const Value &other);
    void move(Value &&other) noexcept;
    void clear()
    {
        if (type_ == Text)
            text_.~QString();
    }

    union {
        QString text_;
        Decimal plain_; // whole numbers, days and milliseconds are counted in its units
    };
    Type type_ = Null;
};

inline void Value::copy(const Value &other)
{
    if (other.type_ == Text)
        new (&text_) QString(other.text_);
    else
        new (&plain_) Decimal(other.plain_);
    type_ = other.type_;
}

inline void Value::move(Value &&other) noexcept
{
    if (other.type_ == Text)
        new (&text_) QString(std::move(other.text_));
    else
        new (&plain_) Decimal(other.plain_);
    type_ = other.type_;
}

static_assert(sizeof(Value) == 32);

// The same type and content; two nulls are identical.
bool identical(const Value &a, const Value &b);

// Null if either side is null or not a number; + also joins texts.
Value operator+(const Value &a, const Value &b);
Value operator-(const Value &a, const Value &b);
Value operator*(const Value &a, const Value &b);
Value operator/(const Value &a, const Value &b); // null for a division by 0
Value operator-(const Value &a);

// Compares texts by code point, which QString does not do beyond the basic plane.
std::strong_ordering comparetexts(QStringView a, QStringView b);
