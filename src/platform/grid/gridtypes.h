#pragma once

#include "platform/value/value.h"

#include <QString>

enum Buffer { Primary = 0, Delete = 1, Filter = 2 };
enum RowStatus { NotModified = 0, DataModified = 1, New = 2, NewModified = 3 };

// A column, named by its number, its name or "#n".
class Col
{
public:
    Col(int number) : number_(number) { }
    Col(const QString &name) : name_(name) { }
    Col(const char *name) : name_(QString::fromUtf8(name)) { }

    int number() const { return number_; }
    const QString &name() const { return name_; } // "" when given by number

private:
    int number_ = 0;
    QString name_;
};

// The object of a grid that an event is about; empty on empty space.
struct Item {
    QString type; // column, compute, text, button or line
    QString name;
    int id = 0; // a column's number
    QString coltype;
    QString band;
};
