#pragma once

#include <QString>
#include <QStringView>

#include <compare>
#include <concepts>
#include <optional>

__extension__ typedef __int128 int128;

// A fixed-point number with 8 places, for money and quantities.
//
// Every operation rounds half away from zero. Results beyond the range of some 10^30 stay at its end. There is no
// operator /, since a division by 0 has no result: see quotient().
class Decimal
{
public:
    static constexpr int places = 8;
    static constexpr qint64 one = 100000000; // units of the number 1

    constexpr Decimal() = default;
    template <std::integral T> constexpr Decimal(T whole) : Decimal(fromunits(int128(whole) * one)) { }
    Decimal(double) = delete; // money never passes through a double

    static constexpr Decimal fromunits(int128 units)
    {
        Decimal d;
        d.low_ = quint64(units);
        d.high_ = qint64(units >> 64);
        return d;
    }
    // Sign, digits and one point, blanks around; nothing for any other text.
    static std::optional<Decimal> fromtext(QStringView text);

    // For the database, whose numbers are doubles: the nearest decimal with that number of places, and back.
    static Decimal fromdouble(double number, int places = Decimal::places);
    double todouble() const;

    constexpr int128 units() const { return int128(high_) * (int128(1) << 64) + int128(low_); }
    qint64 whole() const; // cut toward zero
    QString text() const; // shortest plain form: 12, 12.5, -0.3

    Decimal rounded(int places) const;
    Decimal truncated(int places) const;
    Decimal floor() const;
    Decimal ceiling() const;
    Decimal abs() const { return units() < 0 ? -*this : *this; }

    Decimal operator-() const;
    Decimal &operator+=(Decimal other) { return *this = *this + other; }
    Decimal &operator-=(Decimal other) { return *this = *this - other; }
    Decimal &operator*=(Decimal other) { return *this = *this * other; }

    friend Decimal operator+(Decimal a, Decimal b);
    friend Decimal operator-(Decimal a, Decimal b);
    friend Decimal operator*(Decimal a, Decimal b);
    friend constexpr bool operator==(Decimal a, Decimal b) { return a.low_ == b.low_ && a.high_ == b.high_; }
    friend constexpr std::strong_ordering operator<=>(Decimal a, Decimal b) { return a.units() <=> b.units(); }

private:
    // Two words instead of one of 128 bits, so that a Value needs 32 bytes, not 48.
    quint64 low_ = 0;
    qint64 high_ = 0;
};

// The quotient, rounded; nothing when b is 0.
std::optional<Decimal> quotient(Decimal a, Decimal b);
