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
    // The operand is the step to jump to.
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
    // These depend only on their arguments. First those that accept null and never return it …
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
    // … then those that return null for null. For other values null means that they failed.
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
    Natural,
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
    // A sum or a count over all rows, with its last result and what that was calculated from.
    struct Total {
        bool counts = false;
        size_t end = 0; // the step after its argument
        const ExpressionScope *scope = nullptr;
        quint64 revision = 0;
        quint64 evaluation = 0; // the only one for which the result is valid; 0 = valid until a row changes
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

// Null with a reason if the text is not a valid expression in that scope.
std::unique_ptr<ExpressionCode> parseexpression(const QString &text, const ExpressionScope &scope, QString &error);

// The result of an operation that depends on its arguments alone.
Value compute(Op op, const Value *const *arguments, int count);

// The value of a number, or of a text that reads as one.
std::optional<Decimal> numeric(const Value &value);

// Null counts as false.
inline bool istrue(const Value &condition) { return condition.number() != Decimal(); }
