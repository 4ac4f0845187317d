/*
 * Translates between type declarations and ColType by one table, which is searched by name when
 * reading and by kind when writing. Several names may lead to one kind, so a text that is read and
 * written again can change its name: varchar(20) becomes char(20).
 */
#include "platform/value/coltype.h"

using namespace Qt::StringLiterals;

// text() writes the first name of a kind; the others occur in the declarations of tables.
static const struct {
    QLatin1StringView name;
    ColType::Kind kind;
    int size = 0;
} names[] = {
    {"any"_L1, ColType::Any},           {"char"_L1, ColType::Char, 50},      {"varchar"_L1, ColType::Char, 50},
    {"text"_L1, ColType::Char, 32766},  {"string"_L1, ColType::Char, 32766}, {"long"_L1, ColType::Long},
    {"integer"_L1, ColType::Long},      {"int"_L1, ColType::Long},           {"bigint"_L1, ColType::Long},
    {"smallint"_L1, ColType::Long},     {"tinyint"_L1, ColType::Long},       {"decimal"_L1, ColType::Decimal},
    {"numeric"_L1, ColType::Decimal},   {"number"_L1, ColType::Number},      {"double"_L1, ColType::Number},
    {"float"_L1, ColType::Number},      {"real"_L1, ColType::Number},        {"date"_L1, ColType::Date},
    {"datetime"_L1, ColType::DateTime}, {"timestamp"_L1, ColType::DateTime}, {"time"_L1, ColType::Time},
};

std::optional<ColType> ColType::fromtext(QStringView text)
{
    text = text.trimmed();
    const qsizetype bracket = text.indexOf(u'(');
    const QStringView word = text.first(bracket < 0 ? text.size() : bracket).trimmed();
    const auto found = std::find_if(std::begin(names), std::end(names),
                                    [&](const auto &row) { return word.compare(row.name, Qt::CaseInsensitive) == 0; });
    if (found == std::end(names))
        return {};

    // Without a bracket the size of the table stays: 50 for char, 0 for decimal.
    ColType type{found->kind, found->size};
    // A bracket after another kind is ignored, so int(11) is a plain long.
    if (bracket < 0 || (type.kind != Char && type.kind != Decimal))
        return type;
    // If there are two numbers, as in numeric(12,4), the second is the number of places.
    if (!text.endsWith(u')'))
        return {};
    const QStringView size = text.sliced(bracket + 1).chopped(1);
    bool ok = false;
    // Without a comma indexOf() gives -1 and the whole text is read; in 12,4 reading starts at the
    // 4.
    type.size = size.sliced(size.indexOf(u',') + 1).toInt(&ok);
    if (!ok || type.size < 0)
        return {};
    // More than 8 places are cut down, not refused: numeric(20,10) becomes decimal(8).
    if (type.kind == Decimal)
        type.size = std::min(type.size, 8);
    return type;
}

QString ColType::text() const
{
    // Finds a row for each kind. A new kind needs one too, or the line below reads past the table.
    const auto row = std::find_if(std::begin(names), std::end(names), [&](const auto &r) { return r.kind == kind; });
    return kind == Char || kind == Decimal ? u"%1(%2)"_s.arg(row->name).arg(size) : QString(row->name);
}
