/*
 * Adds SQL functions to one database connection, some under new names and some in place of
 * SQLite's own round and sum. addsqlfunctions() registers the callbacks, and SQLite then calls
 * them with the arguments of each row. Two kinds of state outlive a single call, both kept by
 * SQLite: the Mask of a running statement and the running total of an aggregate. A callback that
 * sets no result answers null, and several rely on this.
 */
#include "platform/sql/sqlfunctions.h"

#include "platform/value/clock.h"
#include "platform/value/convert.h"
#include "platform/value/format.h"
#include "platform/value/naturalorder.h"

#include <QHash>

#include <sqlite3.h>

namespace
{
QByteArrayView bytes(sqlite3_value *value)
{
    // The text must be fetched before its length, because fetching may convert the value and the
    // length is that of the converted form. The view holds only until SQLite converts or frees the
    // value.
    const auto text = reinterpret_cast<const char *>(sqlite3_value_text(value));
    return {text, sqlite3_value_bytes(value)};
}

void answer(sqlite3_context *context, const QByteArray &text)
{
    if (!text.isNull())
        sqlite3_result_text64(context, text.data(), sqlite3_uint64(text.size()), SQLITE_TRANSIENT, SQLITE_UTF8);
}

// A mask with the texts that it has made so far, one for each day: reports compare the dates of all documents in this
// form, and there are far fewer days than documents.
class Mask
{
public:
    explicit Mask(QByteArrayView text) : mask_(QString::fromUtf8(text))
    {
        for (const QChar part : QStringView(u"hs["))
            withtime_ |= mask_.contains(part, Qt::CaseInsensitive);
    }

    QByteArray format(QByteArrayView date)
    {
        if (withtime_ || date.size() < 10 || date[4] != '-')
            return formatted(date);
        const QByteArrayView day = date.first(10);
        // The lookup borrows the caller's bytes without a copy. The key that is inserted must own
        // its bytes, since SQLite's do not last beyond the call.
        const auto known = days_.constFind(QByteArray::fromRawData(day.data(), day.size()));
        return known != days_.constEnd() ? *known : *days_.insert(day.toByteArray(), formatted(day));
    }

private:
    QByteArray formatted(QByteArrayView date) const
    {
        const Value text = string(QString::fromUtf8(date), mask_);
        return text.isnull() ? QByteArray() : text.text().toUtf8();
    }

    QString mask_;
    bool withtime_ = false;
    QHash<QByteArray, QByteArray> days_;
};

void dateformat(sqlite3_context *context, int, sqlite3_value **args)
{
    if (sqlite3_value_type(args[0]) == SQLITE_NULL || sqlite3_value_type(args[1]) == SQLITE_NULL)
        return;
    if (const auto mask = static_cast<Mask *>(sqlite3_get_auxdata(context, 1)))
        return answer(context, mask->format(bytes(args[0])));
    auto mask = std::make_unique<Mask>(bytes(args[1]));
    // Answered before the mask is handed over, since sqlite3_set_auxdata() may delete it at once.
    answer(context, mask->format(bytes(args[0])));
    // Kept while the statement runs, if the mask is the same for all rows.
    sqlite3_set_auxdata(context, 1, mask.release(), [](void *kept) { delete static_cast<Mask *>(kept); });
}

void inorder(sqlite3_context *context, int, sqlite3_value **args)
{
    if (sqlite3_value_type(args[0]) != SQLITE_NULL)
        answer(context, naturalorder(QString::fromUtf8(bytes(args[0]))).toUtf8());
}

void currentday(sqlite3_context *context, int, sqlite3_value **) { answer(context, totext(today()).toUtf8()); }

// Both callers ask for the numeric type first, which turns a text such as '12' into a number in
// place, so the type tested here is already the converted one.
Decimal decimal(sqlite3_value *value)
{
    return sqlite3_value_type(value) == SQLITE_INTEGER ? Decimal(sqlite3_value_int64(value))
                                                       : Decimal::fromdouble(sqlite3_value_double(value));
}

void rounded(sqlite3_context *context, int count, sqlite3_value **args)
{
    const int type = sqlite3_value_numeric_type(args[0]);
    if (type == SQLITE_INTEGER || type == SQLITE_FLOAT)
        sqlite3_result_double(context, decimal(args[0]).rounded(count > 1 ? sqlite3_value_int(args[1]) : 0).todouble());
}

// SQLite supplies this memory zeroed and runs no constructor or destructor, so zero bytes must be
// a valid start for both fields.
struct Sum {
    Decimal total;
    qint64 count;
};

Sum *sum(sqlite3_context *context) { return static_cast<Sum *>(sqlite3_aggregate_context(context, sizeof(Sum))); }

// With sign -1 it takes a row out again as a window moves on: for 1, 2, 3 and a frame of two rows,
// the total is 3, then 3 + 3 - 1 = 5. Nulls are not counted, so a frame of nulls has count 0 and
// sums to null.
template <int sign> void addtosum(sqlite3_context *context, int, sqlite3_value **args)
{
    if (sqlite3_value_numeric_type(args[0]) == SQLITE_NULL)
        return;
    if (Sum *s = sum(context)) {
        s->total += sign < 0 ? -decimal(args[0]) : decimal(args[0]);
        s->count += sign;
    }
}

// Always a floating-point number, so that a division of the sum keeps its fraction.
void answersum(sqlite3_context *context)
{
    const Sum *s = sum(context);
    if (s && s->count > 0)
        sqlite3_result_double(context, s->total.todouble());
}
}

void addsqlfunctions(sqlite3 *database)
{
    // Innocuous: views in the file may call them.
    const int flags = SQLITE_UTF8 | SQLITE_INNOCUOUS | SQLITE_DETERMINISTIC;
    const auto add = [&](const char *name, int count, auto function) {
        sqlite3_create_function_v2(database, name, count, flags, nullptr, function, nullptr, nullptr, nullptr);
    };
    add("dateformat", 2, dateformat);
    add("naturalorder", 1, inorder);
    add("today", 0, currentday); // the same day throughout a statement
    add("round", 1, rounded);
    add("round", 2, rounded);
    sqlite3_create_window_function(database, "sum", 1, flags, nullptr, addtosum<1>, answersum, answersum, addtosum<-1>,
                                   nullptr);
}
