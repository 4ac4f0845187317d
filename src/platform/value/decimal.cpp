#include "platform/value/decimal.h"

#include <array>
#include <cmath>
#include <limits>

namespace
{
__extension__ typedef unsigned __int128 uint128;

// The range is the same on both sides of 0, so that every number can change its sign.
constexpr uint128 greatest = ~uint128(0) >> 1;
constexpr uint128 one = Decimal::one;

constexpr auto powers = [] {
    std::array<uint128, 39> table{1};
    for (size_t i = 1; i < table.size(); ++i)
        table[i] = table[i - 1] * 10;
    return table;
}();
constexpr double doublepowers[] = {1e0, 1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                   1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};

uint128 magnitude(Decimal d) { return d.units() < 0 ? -uint128(d.units()) : uint128(d.units()); }

Decimal withsign(bool negative, uint128 units)
{
    const int128 bounded = int128(std::min(units, greatest));
    return Decimal::fromunits(negative ? -bounded : bounded);
}

uint128 divided(uint128 a, uint128 b)
{
    const uint128 rest = a % b;
    return a / b + (rest >= b - rest);
}

// part * one / b for part < b, when the product needs more than 128 bits: the product grows bit by bit and is reduced
// by b at each step.
uint128 widefraction(uint128 part, uint128 b)
{
    uint128 result = 0, rest = 0;
    const auto add = [&](uint128 more) {
        rest += more;
        if (rest >= b)
            rest -= b, ++result;
    };
    for (int bit = std::bit_width(quint64(one)) - 1; bit >= 0; --bit) {
        result *= 2;
        add(rest);
        if (one >> bit & 1)
            add(part);
    }
    return result + (rest >= b - rest);
}

// Writes the digits backwards from `end`, with leading zeros up to `least` digits. Returns where they begin.
char16_t *writedigits(char16_t *end, quint64 number, int least)
{
    for (; number || least > 0; number /= 10, --least)
        *--end = char16_t(u'0' + number % 10);
    return end;
}
}

std::optional<Decimal> Decimal::fromtext(QStringView text)
{
    text = text.trimmed();
    const bool negative = text.startsWith(u'-');
    if (negative || text.startsWith(u'+'))
        text = text.sliced(1);

    uint128 units = 0;
    const auto append = [&](int digit) {
        units = units > (greatest - 9) / 10 ? greatest : units * 10 + uint128(digit);
    };
    bool digits = false, point = false, up = false;
    int taken = 0; // digits after the point, up to the one that decides the rounding
    for (const QChar c : text) {
        if (c == u'.' && !point) {
            point = true;
            continue;
        }
        const int digit = c.unicode() - u'0';
        if (digit < 0 || digit > 9)
            return {};
        digits = true;
        if (taken < places)
            append(digit);
        else if (taken == places)
            up = digit >= 5;
        taken += point && taken <= places;
    }
    if (!digits)
        return {};
    for (; taken < places; ++taken)
        append(0);
    return withsign(negative, units + up);
}

Decimal Decimal::fromdouble(double number, int places)
{
    const double size = std::abs(number);
    if (std::isnan(number))
        return {};
    if (size >= double(greatest) / double(one))
        return withsign(number < 0, greatest);

    // Most numbers have no more places than their column, and then need no division.
    if (places >= 0 && places < Decimal::places) {
        const double few = size * doublepowers[places];
        const qint64 units = few < 0x1p50 ? std::llround(few) : 0;
        if (std::abs(few - double(units)) < 1e-5)
            return withsign(number < 0, uint128(units) * powers[size_t(Decimal::places - places)]);
    }

    // Scaled to the greatest whole number that a double still holds safely after a multiplication: any further digits
    // are the double's own noise.
    int power = Decimal::places;
    double scaled = size * doublepowers[power];
    while (scaled >= (power > 0 ? 0x1p51 : 0x1p53)) {
        --power;
        scaled = power >= 0 ? size * doublepowers[power] : size / doublepowers[-power];
    }
    const uint128 units = uint128(std::llround(scaled)) * powers[size_t(Decimal::places - power)];
    const Decimal result = withsign(number < 0, units);
    return places < Decimal::places ? result.rounded(places) : result;
}

double Decimal::todouble() const
{
    // Without its trailing zeros the number mostly fits a double exactly, and so
    // only the division rounds.
    int128 count = units();
    int power = places;
    while (power > 0 && std::abs(double(count)) > 0x1p53 && count % 10 == 0)
        count /= 10, --power;
    return double(count) / doublepowers[power];
}

qint64 Decimal::whole() const
{
    using limits = std::numeric_limits<qint64>;
    return qint64(std::clamp<int128>(units() / one, limits::min(), limits::max()));
}

QString Decimal::text() const
{
    const uint128 size = magnitude(*this);
    uint128 whole = size / one;
    quint64 fraction = quint64(size % one);

    char16_t buffer[48], *const end = buffer + 48, *begin = end;
    if (fraction) {
        int count = places;
        for (; fraction % 10 == 0; fraction /= 10)
            --count;
        begin = writedigits(begin, fraction, count);
        *--begin = u'.';
    }
    for (; whole >> 64; whole /= powers[18])
        begin = writedigits(begin, quint64(whole % powers[18]), 18);
    begin = writedigits(begin, quint64(whole), 1);
    if (units() < 0)
        *--begin = u'-';
    return QString(reinterpret_cast<QChar *>(begin), end - begin);
}

Decimal Decimal::rounded(int places) const
{
    const size_t power = size_t(std::max(0, Decimal::places - places));
    if (power >= powers.size())
        return {};
    return power ? withsign(units() < 0, divided(magnitude(*this), powers[power]) * powers[power]) : *this;
}

Decimal Decimal::truncated(int places) const
{
    const size_t power = size_t(std::max(0, Decimal::places - places));
    return power < powers.size() ? fromunits(units() - units() % int128(powers[power])) : Decimal();
}

Decimal Decimal::floor() const
{
    const Decimal cut = truncated(0);
    return cut > *this ? cut - 1 : cut;
}

Decimal Decimal::ceiling() const { return -(-*this).floor(); }

Decimal Decimal::operator-() const { return fromunits(-units()); }

Decimal operator+(Decimal a, Decimal b)
{
    int128 sum;
    if (__builtin_add_overflow(a.units(), b.units(), &sum))
        return withsign(a.units() < 0, greatest);
    return withsign(sum < 0, magnitude(Decimal::fromunits(sum)));
}

Decimal operator-(Decimal a, Decimal b) { return a + -b; }

Decimal operator*(Decimal a, Decimal b)
{
    const bool negative = (a.units() < 0) != (b.units() < 0);
    const uint128 x = magnitude(a), y = magnitude(b);
    uint128 product;
    if (!__builtin_mul_overflow(x, y, &product))
        return withsign(negative, divided(product, one));

    // Multiplies whole parts and fractions separately, since the product needs up to 254 bits.
    const uint128 fraction = x % one * (y / one) + divided(x % one * (y % one), one);
    if (__builtin_mul_overflow(x / one, y, &product) || __builtin_add_overflow(product, fraction, &product))
        product = greatest;
    return withsign(negative, product);
}

std::optional<Decimal> quotient(Decimal a, Decimal b)
{
    if (b == Decimal())
        return {};
    const bool negative = (a.units() < 0) != (b.units() < 0);
    const uint128 x = magnitude(a), y = magnitude(b);
    uint128 product;
    if (!__builtin_mul_overflow(x, one, &product))
        return withsign(negative, divided(product, y));
    if (__builtin_mul_overflow(x / y, one, &product) ||
        __builtin_add_overflow(product, widefraction(x % y, y), &product))
        product = greatest;
    return withsign(negative, product);
}
