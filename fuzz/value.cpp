/*
 * Checks properties of value conversion, column types and decimals on arbitrary input, and aborts
 * when one does not hold. The entry point decodes the bytes as UTF-8 and splits them at the first
 * line break. The first part goes through the listed column kinds, then through type parsing and
 * decimal arithmetic, where the rest serves as the second operand.
 */
#include "platform/value/convert.h"
#include "platform/value/format.h"

#include <cstdlib>

// Unlike assert, this also checks in builds that define NDEBUG.
static void require(bool holds)
{
    if (!holds)
        abort();
}

// The first line is a value, the second a mask.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    const QString input = QString::fromUtf8(reinterpret_cast<const char *>(data), qsizetype(size));
    const Value text = input.section(u'\n', 0, 0);
    const QString mask = input.section(u'\n', 1);

    for (const ColType::Kind kind : {ColType::Char, ColType::Long, ColType::Decimal, ColType::Number, ColType::Date,
                                     ColType::DateTime, ColType::Time}) {
        const ColType type{kind, 4};
        const auto value = convert(text, type);
        if (!value)
            continue;
        // A converted value, and also its text, converts to the same value again.
        require(identical(convert(*value, type).value(), *value));
        require(value->isnull() || identical(convert(totext(*value), type).value(), *value));
        require(string(*value, mask).isnull() == value->isnull());
    }

    const auto type = ColType::fromtext(text.text());
    require(!type || ColType::fromtext(type->text()) == type);

    const Decimal number = text.number(), other = Value(mask).number();
    require(number + other == other + number && number * other == other * number);
    require(Decimal::fromtext(number.text()) == number);
    // The results of these two calls are dropped, so only a crash inside them would show.
    Decimal::fromdouble(number.todouble());
    quotient(number, other);
    return 0;
}
