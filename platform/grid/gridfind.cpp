#include "platform/grid/gridcore.h"
#include "platform/grid/rows.h"

// --- search -------------------------------------------------------------------

namespace
{
// Cuts a range down to the rows that exist; false when none is left.
bool clip(int &first, int &last, int count)
{
    // "From the next row to the last one" is empty behind a match in the last row.
    if (count == 0 || (first > count && last >= count) || (first < 1 && last < 1))
        return false;
    first = std::clamp(first, 1, count);
    last = std::clamp(last, 1, count);
    return true;
}
}

int GridCore::find(const QString &expression, int first, int last) const
{
    const std::shared_ptr<const Expression> compiled = this->compiled(expression);
    if (!compiled)
        return -1;
    if (const auto equality = compiled->equality())
        return findvalue(equality->first, equality->second, first, last);
    if (!clip(first, last, rowcount()))
        return 0;
    for (int row = first;; row += first <= last ? 1 : -1) {
        if (compiled->istrue(*this, row))
            return row;
        if (row == last)
            return 0;
    }
}

int GridCore::findvalue(Col column, const Value &value, int first, int last) const
{
    const int number = columnnumber(column);
    if (number < 1)
        return -1;
    return clip(first, last, rowcount()) ? rows_->find(number, value, first, last) : 0;
}

// --- filter -------------------------------------------------------------------

int GridCore::setfilter(const QString &expression)
{
    const QString trimmed = expression.trimmed();
    if (!trimmed.isEmpty() && !compiled(trimmed))
        return -1;
    rows_->filtertext = trimmed;
    return 1;
}

void GridCore::filterrows()
{
    const std::shared_ptr<const Expression> shown = compiled(rows_->filtertext);
    if (shown)
        rows_->filter([&](int row) { return shown->istrue(*this, row); });
    else
        rows_->filter({});
}

int GridCore::filter()
{
    rearrange([this] { filterrows(); }, 1);
    return 1;
}

// --- sort ---------------------------------------------------------------------

namespace
{
// Values of different kinds have an order too, null first.
int kind(const Value &value)
{
    constexpr int kinds[] = {0, 4, 1, 1, 2, 3, 2}; // null, text, whole, number, date, time, both
    return kinds[value.type()];
}

std::partial_ordering order(const Value &a, const Value &b)
{
    const int x = kind(a), y = kind(b);
    return x != y || x == 0 ? x <=> y : a <=> b;
}

// The beginning of a value as a number of the same order, since most values
// differ there: comparing these spares the way to the texts.
quint64 beginning(const Value &value)
{
    constexpr int bits = 61;
    quint64 digits = 0;
    if (value.type() == Value::Text) {
        // As comparetexts() ranks them: surrogates behind all other characters.
        const auto rank = [](char16_t c) { return c < 0xd800 ? c : c < 0xe000 ? c + 0x2000 : c - 0x800; };
        const QString &text = value.textref();
        for (qsizetype i = 0; i < 4; i++)
            digits = digits << 16 | quint64(i < text.size() ? rank(text[i].unicode()) : 0);
        digits >>= 64 - bits;
    } else if (value.isnumeric()) {
        constexpr int128 limit = (int128(1) << (bits - 1)) - 1;
        digits = quint64(std::clamp(value.number().units(), -limit, limit) + limit);
    } else if (value.type() == Value::Date) {
        digits = quint64(value.ticks() * Value::millisecondsaday);
    } else if (!value.isnull()) {
        digits = quint64(value.ticks());
    }
    return quint64(kind(value)) << bits | digits;
}
}

// The parts of "khdm a, #3 d", nothing when one of them is no column or expression.
std::optional<std::vector<GridCore::SortKey>> GridCore::sortkeys(const QString &columns) const
{
    std::vector<SortKey> keys;
    for (QString part : columns.split(u',', Qt::SkipEmptyParts)) {
        part = part.simplified();
        const QString direction = part.section(u' ', -1).toLower();
        const bool stated = part.contains(u' ') && (direction == u"a" || direction == u"d");
        const QString name = stated ? part.chopped(2) : part;
        SortKey key{findcolumn(name), {}, direction == u"d" && stated};
        if (!key.column && !(key.expression = compiled(name)))
            return {};
        keys.push_back(key);
    }
    return keys;
}

int GridCore::setsort(const QString &columns)
{
    if (!sortkeys(columns))
        return -1;
    rows_->sorttext = columns;
    return 1;
}

int GridCore::sort()
{
    if (GridCore::accepttext() == -1)
        return -1;
    const std::vector<SortKey> keys = sortkeys(rows_->sorttext).value_or(std::vector<SortKey>());
    if (keys.empty())
        return 1;

    // What expressions give is computed once for each row.
    std::vector<std::vector<Value>> computed(keys.size());
    for (size_t key = 0; key < keys.size(); key++)
        for (int row = 1; keys[key].expression && row <= rowcount(); row++)
            computed[key].push_back(keys[key].expression->evaluate(*this, row));
    const auto value = [&](size_t key, int row) -> const Value & {
        return keys[key].expression ? computed[key][size_t(row - 1)] : cell(row, keys[key].column, false);
    };

    struct Entry {
        quint64 beginning;
        int row;
    };
    std::vector<Entry> entries;
    entries.reserve(size_t(rowcount()));
    for (int row = 1; row <= rowcount(); row++) {
        const quint64 first = beginning(value(0, row));
        entries.push_back({keys[0].descending ? ~first : first, row});
    }
    std::ranges::stable_sort(entries, [&](const Entry &a, const Entry &b) {
        if (a.beginning != b.beginning)
            return a.beginning < b.beginning;
        for (size_t key = 0; key < keys.size(); key++)
            if (const auto differ = order(value(key, a.row), value(key, b.row)); differ != 0)
                return keys[key].descending ? differ > 0 : differ < 0;
        return false;
    });

    std::vector<int> numbers;
    numbers.reserve(entries.size());
    for (const Entry &entry : entries)
        numbers.push_back(entry.row);
    rearrange([&] { rows_->reorder(numbers); });
    return 1;
}
