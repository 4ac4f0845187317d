#pragma once

#include "platform/grid/expression.h"
#include "platform/grid/ownfunction.h"

#include <vector>

// The compiled form of an expression: steps for a machine that keeps values on
// a stack. Each operation takes its arguments from there and leaves its result.
enum class Op : quint8 {
    // The operand is an index or a column.
    Constant,
    Column,
    Original,
    Computed,
    Total, // the steps of its argument follow, up to a Return
    LookupDisplay,
    Own,
    // The operand is the step to go on with.
    Jump,
    Unless, // jumps when the condition is false
    And,    // keeps the condition and jumps when that settles the result
    Or,
    Return,
    // From here on the operand is the number of arguments.
    Describe,
    GetRow,
    IsRowNew,
    Today,
    // These depend on their arguments alone. First those that take null too and never give it …
    Equal,
    Unequal,
    Less,
    Greater,
    LessEqual,
    GreaterEqual,
    Like,
    Not,
    Truth,
    IsNull,
    Long,
    Number,
    // … then those that give null for null. From other values it means that they failed.
    Add,
    Subtract,
    Multiply,
    Divide,
    Negate,
    Len,
    Left,
    Right,
    Mid,
    Trim,
    Lower,
    Upper,
    Pos,
    String,
    Date,
    AddDays,
    // All arguments are numbers.
    Abs,
    Round,
    Truncate,
    Int,
    Ceiling,
    Mod,
    Rgb
};

struct ExpressionCode {
    struct Step {
        Op op;
        int operand;
    };
    // A sum or a count over all rows, with its last result and what that was made from.
    struct Total {
        bool counts = false;
        size_t end = 0; // the step behind its argument
        const ExpressionScope *scope = nullptr;
        quint64 revision = 0;
        quint64 evaluation = 0; // the only one that it holds for; 0 = it holds until a row changes
        Value result;
    };

    std::vector<Step> steps;
    std::vector<Value> constants;
    std::vector<std::shared_ptr<const Expression>> computed;
    std::vector<Total> totals;
    std::vector<OwnFunction> own;
    int height = 0;  // the most values on the stack at one time
    char type = '?'; // as Expression::resulttype()
    bool running = false;
    bool reported = false;
};

// Null with a reason when the text is no expression of that scope.
std::unique_ptr<ExpressionCode> parseexpression(const QString &text, const ExpressionScope &scope, QString &error);

// The result of an operation that depends on its arguments alone.
Value compute(Op op, const Value *const *arguments, int count);

// A number or a text that is one.
std::optional<Decimal> numeric(const Value &value);

// Null counts as false.
inline bool istrue(const Value &condition) { return condition.number() != Decimal(); }
