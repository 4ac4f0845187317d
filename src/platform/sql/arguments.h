#pragma once

#include "platform/value/value.h"

#include <QList>
#include <QStringList>

// What is bound to one parameter of a statement: a value, or a list, to which `in (:list)` expands.
class Argument
{
public:
    template <typename T>
    requires std::convertible_to<T, Value> Argument(T &&value) : values_{Value(std::forward<T>(value))} { }
    Argument(const QList<Value> &list) : values_(list), islist_(true) { }
    Argument(const QStringList &list) : values_(list.begin(), list.end()), islist_(true) { }

    bool islist() const { return islist_; }
    const Value &value() const { return values_.first(); } // not for lists
    const QList<Value> &list() const { return values_; }

private:
    QList<Value> values_;
    bool islist_ = false;
};

// Written in braces at the call: exec("delete from p_stock where ckcode = :k", {ckcode}).
using Arguments = QList<Argument>;

// A variable that a column of a SELECT is stored into, given by its address.
class Target
{
public:
    Target(Value *v) : pointer_(v), kind_(Any) { }
    Target(QString *v) : pointer_(v), kind_(Text) { }
    Target(int *v) : pointer_(v), kind_(Whole) { }
    Target(qint64 *v) : pointer_(v), kind_(Whole64) { }
    Target(Decimal *v) : pointer_(v), kind_(Number) { }
    Target(QDate *v) : pointer_(v), kind_(Date) { }
    Target(QDateTime *v) : pointer_(v), kind_(DateTime) { }

    void store(const Value &value) const; // null becomes "", 0 or an invalid date, except in a Value

private:
    enum Kind { Any, Text, Whole, Whole64, Number, Date, DateTime };
    void *pointer_;
    Kind kind_;
};
