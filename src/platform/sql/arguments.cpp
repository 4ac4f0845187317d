/*
 * Writes a column's value through an untyped pointer; the constructors set kind_ from the
 * pointer's type, so each cast here matches the variable.
 */
#include "platform/sql/arguments.h"

// The variable must still exist at this call, since Target holds just its address.
void Target::store(const Value &value) const
{
    switch (kind_) {
    case Any:
        *static_cast<Value *>(pointer_) = value;
        break;
    case Text:
        *static_cast<QString *>(pointer_) = value.text();
        break;
    case Whole:
        *static_cast<int *>(pointer_) = value.whole();
        break;
    case Whole64:
        *static_cast<qint64 *>(pointer_) = value.whole64();
        break;
    case Number:
        *static_cast<Decimal *>(pointer_) = value.number();
        break;
    case Date:
        *static_cast<QDate *>(pointer_) = value.date();
        break;
    case DateTime:
        *static_cast<QDateTime *>(pointer_) = value.datetime();
        break;
    }
}
