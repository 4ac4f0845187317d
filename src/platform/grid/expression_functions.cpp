/*
 * Computes the operators and functions that depend on nothing but their arguments. The parser
 * calls compute() to fold constants, and the machine calls it for each such step. compute() first
 * serves the operations that take null themselves, then returns null for any null argument and
 * hands most of the rest to oftexts() or ofnumbers(). Null is also the answer where there is no
 * result, such as for a text that is no number or a remainder of a division by 0.
 */
#include "platform/grid/expressioncode.h"
#include "platform/value/convert.h"
#include "platform/value/format.h"
#include "platform/value/naturalorder.h"

#include <algorithm>

namespace
{
// A character outside the basic plane takes two units, and both _ and % have to step over the
// pair.
qsizetype characterlength(QStringView text, qsizetype at)
{
    return text[at].isHighSurrogate() && at + 1 < text.size() ? 2 : 1;
}

// % matches any run of characters, _ a single one. After a mismatch it is enough to extend the run of the last %.
bool like(QStringView text, QStringView pattern)
{
    qsizetype at = 0, p = 0, run_end = 0, behind_run = -1;
    while (at < text.size()) {
        if (p < pattern.size() && pattern[p] == u'%') {
            behind_run = ++p;
            run_end = at;
        } else if (p < pattern.size() && pattern[p] == u'_') {
            at += characterlength(text, at);
            ++p;
        } else if (p < pattern.size() && pattern[p] == text[at]) {
            ++at;
            ++p;
        } else if (behind_run >= 0) {
            // For aab like %ab the run is empty at first; a matches, then a meets b, so the run
            // grows to one character and ab is tried again behind it.
            run_end += characterlength(text, run_end);
            at = run_end;
            p = behind_run;
        } else {
            return false;
        }
    }
    return std::all_of(pattern.begin() + p, pattern.end(), [](QChar c) { return c == u'%'; });
}

QString withoutblanks(QStringView text)
{
    while (text.startsWith(u' '))
        text = text.sliced(1);
    while (text.endsWith(u' '))
        text.chop(1);
    return text.toString();
}

Value oftexts(Op op, const Value *const *x)
{
    const QString text = x[0]->text();
    // Limits a number of characters to the length of the text.
    const auto within = [&](const Value &count) { return std::clamp<qint64>(count.whole64(), 0, text.size()); };

    switch (op) {
    case Op::Len:
        return text.size();
    case Op::Left:
        return text.left(within(*x[1]));
    case Op::Right:
        return text.right(within(*x[1]));
    case Op::Mid:
        // Positions count from 1: mid of hello with 2 and 3 skips one character and gives ell. A
        // start of 0 or less counts as 1.
        return text.mid(within(*x[1] - Value(1)), within(*x[2]));
    case Op::Trim:
        return withoutblanks(text);
    case Op::Lower:
        return text.toLower();
    case Op::Upper:
        return text.toUpper();
    case Op::Natural:
        return x[0]->type() == Value::Text ? Value(naturalorder(text)) : *x[0];
    case Op::Pos:
        return text.indexOf(x[1]->text()) + 1;
    default:
        Q_UNREACHABLE();
    }
}

Value adddays(QDate date, qint64 days) { return date.isValid() ? Value(date.addDays(days)) : Value(); }

Value ofnumbers(Op op, const Value *const *x, int count)
{
    Decimal n[3];
    for (int i = 0; i < count; ++i) {
        const std::optional<Decimal> number = numeric(*x[i]);
        if (!number)
            return {};
        n[i] = *number;
    }
    const auto places = [&] { return int(std::clamp<qint64>(n[1].whole(), -40, Decimal::places)); };

    switch (op) {
    case Op::Abs:
        return n[0].abs();
    case Op::Round:
        return n[0].rounded(places());
    case Op::Truncate:
        return n[0].truncated(places());
    case Op::Int:
        return n[0].floor();
    case Op::Ceiling:
        return n[0].ceiling();
    case Op::Mod:
        // Both numbers are in the same units, so the remainder keeps fractions: 7.5 and 2 give
        // 1.5.
        return n[1] == Decimal() ? Value() : Value(Decimal::fromunits(n[0].units() % n[1].units()));
    case Op::Rgb:
        // The first part weighs least: 1, 2 and 3 give 1 + 512 + 196608 = 197121.
        return n[0] + n[1] * 256 + n[2] * 65536;
    default:
        Q_UNREACHABLE();
    }
}
}

std::optional<Decimal> numeric(const Value &value)
{
    if (value.type() == Value::Text)
        return Decimal::fromtext(value.textref());
    return value.isnumeric() ? std::optional(value.number()) : std::nullopt;
}

Value compute(Op op, const Value *const *x, int count)
{
    switch (op) {
    case Op::Equal:
        return *x[0] == *x[1];
    case Op::Unequal:
        return *x[0] != *x[1];
    case Op::Less:
        return *x[0] < *x[1];
    case Op::Greater:
        return *x[0] > *x[1];
    case Op::LessEqual:
        return *x[0] <= *x[1];
    case Op::GreaterEqual:
        return *x[0] >= *x[1];
    case Op::Like:
        return !x[0]->isnull() && !x[1]->isnull() && like(x[0]->text(), x[1]->text());
    case Op::Not:
        return !istrue(*x[0]);
    case Op::Truth:
        return istrue(*x[0]);
    case Op::IsNull:
        return x[0]->isnull();
    case Op::Long:
        return x[0]->whole64();
    case Op::Number:
        return x[0]->number();
    case Op::Add:
        return *x[0] + *x[1];
    case Op::Subtract:
        return *x[0] - *x[1];
    case Op::Multiply:
        return *x[0] * *x[1];
    case Op::Divide:
        return *x[0] / *x[1];
    case Op::Negate:
        return -*x[0];
    default:
        break;
    }
    // Has to follow the switch above: isnull and like give an answer for null, too, and would lose
    // it behind this test.
    if (std::any_of(x, x + count, [](const Value *value) { return value->isnull(); }))
        return {};
    switch (op) {
    case Op::String:
        return string(*x[0], x[1]->text());
    case Op::Date:
        return x[0]->date();
    case Op::AddDays:
        return adddays(x[0]->date(), x[1]->whole64());
    default:
        // Relies on the order of Op: the functions of texts stand before Abs, those of numbers
        // from Abs on. A new one on the wrong side ends in Q_UNREACHABLE.
        return op < Op::Abs ? oftexts(op, x) : ofnumbers(op, x, count);
    }
}
