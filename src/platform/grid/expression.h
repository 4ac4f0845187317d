#pragma once

#include "platform/value/coltype.h"
#include "platform/value/value.h"

#include <QString>

#include <memory>
#include <optional>
#include <utility>

class Expression;
struct ExpressionCode;

// What an expression sees of the grid that it belongs to. Rows are numbered from 1.
class ExpressionScope
{
public:
    virtual int findcolumn(QStringView name) const = 0;                             // 0 for none; accepts #n, too
    virtual ColType columntype(int /*column*/) const { return {ColType::Any, 0}; }  // Any if it depends on the row
    virtual std::shared_ptr<const Expression> computed(QStringView name) const = 0; // null for none
    virtual int rowcount() const = 0;
    virtual const Value &cell(int row, int column, bool original) const = 0; // valid until a row changes
    virtual bool isrownew(int row) const = 0;
    virtual QString lookupdisplay(int row, int column) const = 0;
    virtual QString describe(const QString &path) const = 0;
    virtual quint64 revision() const = 0; // grows when any row changes; totals are kept until then
    virtual void expressionfailed(const QString &expression, const QString &reason) const = 0;

protected:
    ~ExpressionScope() = default;
};

// A compiled expression, as in computed fields, properties, find, filter, sort and print titles.
//
// It is bound to the columns of the grid that compiled it and has to be compiled again when these change. What cannot
// be computed is null, and reported once.
class Expression
{
public:
    // Null with a reason if the text is not a valid expression for that grid.
    static std::shared_ptr<const Expression> compile(const QString &text, const ExpressionScope &scope,
                                                     QString *error = nullptr);
    ~Expression();

    // Row 0 stands for no row: cells are null then, totals work.
    Value evaluate(const ExpressionScope &scope, int row) const;
    bool istrue(const ExpressionScope &scope, int row) const; // null counts as false
    bool hasfailed() const;                                   // for some row, so far

    // Column and constant when the whole expression is "column = constant".
    std::optional<std::pair<int, Value>> equality() const;
    // The type of the result: 'n' number, 't' text, 'd' date, '?' if it depends on the row.
    char resulttype() const;
    const QString &text() const { return text_; }

private:
    Expression(const QString &text, std::unique_ptr<ExpressionCode> code);

    QString text_;
    std::unique_ptr<ExpressionCode> code_;
};
