#include "platform/grid/gridcore.h"
#include "platform/grid/rows.h"

#include <numeric>
#include <span>

// --- search -------------------------------------------------------------------

namespace
{
// Cuts a range down to the rows that exist; false when none is left.
bool clip(int &first, int &last, int count)
{
    // "From the next row to the last one" is empty after a match in the last row.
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

int GridCore::filterby(const std::function<bool(int row)> &shown)
{
    rearrange([&] { rows_->filter(shown); }, 1);
    return 1;
}

// --- sort ---------------------------------------------------------------------

namespace
{
// A row and the value to sort it by, laid out so that a comparison need not access the rows.
struct Sortable {
    static constexpr int text_kind = 4;

    Sortable(const Value &value, int number) : row(number)
    {
        constexpr int kinds[] = {0, text_kind, 1, 1, 2, 3, 2}; // null, text, whole, number, date, time, both
        kind = kinds[value.type()];
        if (value.type() == Value::Text)
            text = value.textref();
        else if (value.isnumeric())
            rank = value.number();
        else if (!value.isnull())
            rank = value.ticks() * (value.type() == Value::Date ? Value::millisecondsaday : 1);
    }

    // Turns the next characters of the text into a number of the same order.
    void ranktext(qsizetype from)
    {
        constexpr qsizetype characters = 7;
        text = text.sliced(from);
        int128 units = 0;
        for (qsizetype i = 0; i < characters; i++) {
            const int c = i < text.size() ? text[i].unicode() : 0;
            units = units << 16 | (c < 0xd800 ? c : c < 0xe000 ? c + 0x2000 : c - 0x800); // as comparetexts()
        }
        rank = Decimal::fromunits(units);
        text = text.sliced(std::min(characters, text.size()));
    }

    bool operator==(const Sortable &other) const { return kind == other.kind && rank == other.rank; }
    bool operator<(const Sortable &other) const { return kind != other.kind ? kind < other.kind : rank < other.rank; }

    int kind; // values of different kinds have an order too, null first
    int row;
    Decimal rank;
    QStringView text; // the part that rank does not cover yet
};

// Equal values keep their order.
void sortvalues(std::span<Sortable> values, bool descending)
{
    // Codes and names often begin alike: skip what all have in common.
    std::optional<QStringView> common;
    for (const Sortable &value : values)
        if (value.kind == Sortable::text_kind)
            common =
                common ? common->first(std::ranges::mismatch(*common, value.text).in1 - common->begin()) : value.text;
    for (Sortable &value : values)
        if (value.kind == Sortable::text_kind)
            value.ranktext(common->size());

    if (descending)
        std::stable_sort(values.begin(), values.end(), [](const Sortable &a, const Sortable &b) { return b < a; });
    else
        std::stable_sort(values.begin(), values.end());

    // Texts that are still equal are sorted by what follows.
    for (auto begin = values.begin(); begin != values.end();) {
        const auto end = std::find_if(begin, values.end(), [&](const Sortable &value) { return value != *begin; });
        if (end - begin > 1 && std::any_of(begin, end, [](const Sortable &value) { return !value.text.isEmpty(); }))
            sortvalues({begin, end}, descending);
        begin = end;
    }
}
}

// The parts of "khdm a, #3 d"; nothing if one is neither a column nor an expression.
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

    std::vector<int> numbers;
    numbers.resize(size_t(rowcount()));
    std::iota(numbers.begin(), numbers.end(), 1);
    // By the last column first, since each sort keeps the order of equal rows.
    for (auto key = keys.rbegin(); key != keys.rend(); ++key) {
        std::vector<Value> computed; // texts have to live while they are compared
        computed.reserve(key->expression ? numbers.size() : 0);
        std::vector<Sortable> sortables;
        sortables.reserve(numbers.size());
        for (const int row : numbers) {
            if (key->expression)
                computed.push_back(key->expression->evaluate(*this, row));
            sortables.emplace_back(key->expression ? computed.back() : cell(row, key->column, false), row);
        }
        sortvalues(sortables, key->descending);
        std::ranges::transform(sortables, numbers.begin(), &Sortable::row);
    }
    rearrange([&] { rows_->reorder(numbers); });
    return 1;
}
