/*
 * Runs one prepared SQLite statement: checks and binds its arguments, steps through its rows and
 * turns the cells into values of the wanted type. bind() comes first, then next() and value() for
 * each row, then finish(), which tells whether the reading has failed. change() does the stepping
 * and finishing itself. A value that does not fit its type is refused when it is to be stored, but
 * passes unconverted when it is compared or read.
 */
#include "platform/sql/statement.h"

#include "platform/value/convert.h"

#include <QStringDecoder>
#include <QVarLengthArray>

#include <sqlite3.h>

using namespace Qt::StringLiterals;

namespace
{
// Two or four digits; -1 for anything else.
int digits(const char *text, int count)
{
    int number = 0;
    for (; count > 0; --count, ++text) {
        if (*text < '0' || *text > '9')
            return -1;
        number = number * 10 + *text - '0';
    }
    return number;
}

// QString::fromUtf8() keeps room for as many characters as there are bytes, three
// times what Chinese texts need.
QString exacttext(const char *utf8, int size)
{
    // UTF-8 never needs more QChars than it has bytes, so the buffer is large enough, and the copy
    // takes only what was used. Up to 256 bytes stay on the stack.
    QVarLengthArray<QChar, 256> buffer(size);
    QStringDecoder decoder(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QChar *const end = decoder.appendToBuffer(buffer.data(), QByteArrayView(utf8, size));
    return QString(buffer.data(), end - buffer.data());
}

// Reads a date as we store it, "yyyy-mm-dd" and perhaps " hh:mm:ss", without creating a QString. Otherwise null.
Value storedmoment(const char *text, int size, ColType::Kind kind)
{
    // A null result only means that the text has another form, and fitted() then tries the general
    // conversion. The two lengths are those of a day and of a day with its time.
    if ((size != 10 && size != 19) || text[4] != '-' || text[7] != '-' || kind == ColType::Time)
        return {};
    const QDate date(digits(text, 4), digits(text + 5, 2), digits(text + 8, 2));
    if (!date.isValid())
        return {};
    if (kind == ColType::Date)
        return date;
    // For 01:02:03 this gives 3600 + 120 + 3 = 3723 seconds; a day alone counts as its midnight.
    int seconds = 0;
    if (size == 19) {
        const int hour = digits(text + 11, 2), minute = digits(text + 14, 2), second = digits(text + 17, 2);
        if (hour < 0 || minute < 0 || second < 0)
            return {};
        seconds = hour * 3600 + minute * 60 + second;
    }
    return Value::frommilliseconds(date.toJulianDay() * Value::millisecondsaday + seconds * 1000);
}
}

Statement::Statement(sqlite3_stmt *handle, const SqlText &text, const Traits &traits) :
    handle_(handle), text_(text), traits_(traits)
{
}

// The handle belongs to this object from construction on, so nobody else may finalize it.
Statement::~Statement() { sqlite3_finalize(handle_); }

SqlError Statement::bind(const Arguments &args)
{
    // Checked first, because the variables index into args below. The lists must be as long as
    // those that sqltext() was given, since it has numbered one variable for each element.
    if (args.size() != text_.names.size())
        return refusal(u"%1 parameters, but %2 arguments"_s.arg(text_.names.size()).arg(args.size()));
    for (int i = 0; i < text_.variables.size(); ++i) {
        const SqlVariable &variable = text_.variables[i];
        const Argument &argument = args[variable.argument];
        const SqlError error =
            bind(i + 1, variable, argument.islist() ? argument.list()[variable.element] : argument.value());
        if (error)
            return error;
    }
    return {};
}

SqlError Statement::bind(int number, const SqlVariable &variable, const Value &value)
{
    // In a comparison with a numeric column the database itself converts a text; rounding would change the result.
    const bool converts = variable.stored || !variable.type.isnumeric();
    const std::optional<Value> converted = converts ? convert(value, variable.type) : value;
    if (!converted && variable.stored)
        return refusal(u"“%1”不能存入 %2"_s.arg(totext(value), variable.column));

    const Value &bound = converted ? *converted : value;
    if (bound.type() == Value::Number) {
        // Doubles hold some 15 digits. A number that no column stores is checked to 4 places, like an amount.
        const int places = variable.stored ? variable.type.places() : 4;
        // The number is bound as a double, so it must come back the same: 123456789012345.6789
        // would return as 123456789012345.6719 and is refused.
        if (Decimal::fromdouble(bound.number().todouble(), places) != bound.number().rounded(places))
            return {Transaction::TooLarge, u"数字 %1 的位数太多，不能准确保存！"_s.arg(totext(bound))};
    }
    // PostgreSQL has no NUL in its texts, so a file with one could not be lent.
    if (bound.type() == Value::Text && bound.textref().contains(QChar(0)))
        return refusal(u"文字中含有不能保存的字符！"_s);
    put(number, variable, bound);
    return {};
}

void Statement::put(int number, const SqlVariable &, const Value &value)
{
    switch (value.type()) {
    case Value::Null:
        sqlite3_bind_null(handle_, number);
        break;
    case Value::Whole:
        sqlite3_bind_int64(handle_, number, value.whole64());
        break;
    case Value::Number:
        sqlite3_bind_double(handle_, number, value.number().todouble());
        break;
    default: {
        // Everything else goes in as text. SQLite must copy it, as the array is gone when the
        // block ends.
        const QByteArray text = totext(value).toUtf8();
        sqlite3_bind_text64(handle_, number, text.data(), sqlite3_uint64(text.size()), SQLITE_TRANSIENT, SQLITE_UTF8);
    }
    }
}

bool Statement::next() { return sqlite3_step(handle_) == SQLITE_ROW; }

SqlError Statement::finish()
{
    // sqlite3_reset() repeats the error of the last step, which next() could not tell from the end
    // of the rows.
    const int result = sqlite3_reset(handle_);
    return result == SQLITE_OK ? SqlError() : lasterror(sqlite3_db_handle(handle_));
}

SqlError Statement::change(int &rows)
{
    // Statements that never touch rows leave sqlite3_changes() as it was.
    sqlite3 *const database = sqlite3_db_handle(handle_);
    const int before = sqlite3_total_changes(database);
    while (next()) { }
    const SqlError error = finish();
    // A BEGIN after an UPDATE of 5 rows would still find 5 in sqlite3_changes(), but the total has
    // not moved, so 0 is reported.
    rows = error || sqlite3_total_changes(database) == before ? 0 : sqlite3_changes(database);
    return error;
}

QList<Transaction::Column> Statement::columns() const
{
    QList<Transaction::Column> result;
    for (int i = 0; i < sqlite3_column_count(handle_); ++i) {
        const auto declared = ColType::fromtext(QString::fromUtf8(sqlite3_column_decltype(handle_, i)));
        result.append({.name = QString::fromUtf8(sqlite3_column_name(handle_, i)),
                       .table = QString::fromUtf8(sqlite3_column_table_name(handle_, i)).toLower(),
                       .origin = QString::fromUtf8(sqlite3_column_origin_name(handle_, i)).toLower(),
                       .type = declared.value_or(ColType{ColType::Any})});
    }
    return result;
}

Value Statement::value(int column, ColType type) const
{
    // One lookup per cell, not one per call. Safe because only one thread uses the connection.
    sqlite3_value *const cell = sqlite3_column_value(handle_, column);
    const bool exact = type.kind == ColType::Decimal || type.kind == ColType::Number;
    switch (sqlite3_value_type(cell)) {
    case SQLITE_NULL:
        return {};
    case SQLITE_INTEGER:
        return exact ? Decimal(sqlite3_value_int64(cell)) : fitted(sqlite3_value_int64(cell), type);
    case SQLITE_FLOAT: {
        // Rounding to the places of the type removes what binary fractions add: with 2 places,
        // 0.30000000000000004 is read as 0.3.
        const Decimal number = Decimal::fromdouble(sqlite3_value_double(cell), type.places());
        return exact ? number : fitted(number, type);
    }
    }
    const auto text = reinterpret_cast<const char *>(sqlite3_value_text(cell));
    return fitted(text, sqlite3_value_bytes(cell), type);
}

Value Statement::fitted(const Value &found, ColType type) { return convert(found, type).value_or(found); }

Value Statement::fitted(const char *utf8, int size, ColType type)
{
    if (type.ismoment())
        if (Value moment = storedmoment(utf8, size, type.kind); !moment.isnull())
            return moment;
    return type.kind == ColType::Char ? exacttext(utf8, size) : fitted(exacttext(utf8, size), type);
}
