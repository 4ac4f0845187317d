/*
 * Compiles the text of an expression in one pass into the steps that the stack machine runs.
 * next() supplies one token ahead, expression() orders the operators by strength, and operand()
 * and the methods it calls write the steps for values, names and functions, operands before their
 * operation. Along the way write() follows the height of the stack, from which the machine sizes
 * its own, and operations on constants are computed at once. The first error ends the text, so
 * callers can go on without checks, and parse() then returns no code.
 */
#include "platform/grid/expressioncode.h"

#include <QHash>

#include <algorithm>

namespace
{
struct Operator {
    const char *name;
    Op op;
    // The higher one binds more tightly; all are above 0, the strength with which expression()
    // starts.
    int strength;
};

constexpr Operator operators[] = {
    {"or", Op::Or, 1},     {"and", Op::And, 2},   {"=", Op::Equal, 3},      {"<>", Op::Unequal, 3},
    {"<", Op::Less, 3},    {">", Op::Greater, 3}, {"<=", Op::LessEqual, 3}, {">=", Op::GreaterEqual, 3},
    {"like", Op::Like, 3}, {"+", Op::Add, 4},     {"-", Op::Subtract, 4},   {"*", Op::Multiply, 5},
    {"/", Op::Divide, 5},
};

struct Function {
    const char *name;
    Op op;
    // At most 3, the size of the arrays in writeoperation() and ofnumbers().
    int arguments;
    char type;
};

// All but if, sum, count and lookupdisplay, whose arguments are not just values.
constexpr Function functions[] = {
    {"isnull", Op::IsNull, 1, 'n'},     {"isrownew", Op::IsRowNew, 0, 'n'}, {"getrow", Op::GetRow, 0, 'n'},
    {"abs", Op::Abs, 1, 'n'},           {"round", Op::Round, 2, 'n'},       {"truncate", Op::Truncate, 2, 'n'},
    {"int", Op::Int, 1, 'n'},           {"ceiling", Op::Ceiling, 1, 'n'},   {"mod", Op::Mod, 2, 'n'},
    {"long", Op::Long, 1, 'n'},         {"number", Op::Number, 1, 'n'},     {"len", Op::Len, 1, 'n'},
    {"left", Op::Left, 2, 't'},         {"right", Op::Right, 2, 't'},       {"mid", Op::Mid, 3, 't'},
    {"trim", Op::Trim, 1, 't'},         {"lower", Op::Lower, 1, 't'},       {"upper", Op::Upper, 1, 't'},
    {"pos", Op::Pos, 2, 'n'},           {"string", Op::String, 2, 't'},     {"date", Op::Date, 1, 'd'},
    {"adddays", Op::AddDays, 2, 'd'},   {"today", Op::Today, 0, 'd'},       {"naturalorder", Op::Natural, 1, 't'},
    {"describe", Op::Describe, 1, 't'}, {"rgb", Op::Rgb, 3, 'n'},
};

// Each compiled expression takes a copy, so registering a name again affects only what is compiled
// later.
QHash<QString, OwnFunction> ownfunctions; // by name in lower case

bool same(QStringView word, const char *name)
{
    return word.compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0;
}

template <typename T, size_t n> const T *named(const T (&table)[n], QStringView word)
{
    const T *found = std::find_if(table, table + n, [&](const T &entry) { return same(word, entry.name); });
    return found == table + n ? nullptr : found;
}

bool isdigit(QChar c) { return c >= u'0' && c <= u'9'; }
// Surrogates are halves of a character, which isLetterOrNumber() cannot judge; accepting them lets
// letters outside the basic plane be part of a name.
bool isnamepart(QChar c) { return c.isLetterOrNumber() || c == u'_' || c.isSurrogate(); }

// Nested brackets, signs and arguments, counted across all expressions that are being compiled because one refers to
// the next. The limit also ends a cycle of computed fields.
int nesting = 0;
constexpr int deepest_nesting = 200;

struct Nested {
    Nested() { ++nesting; }
    ~Nested() { --nesting; }
};

// Reads a text once from left to right and writes the steps as it goes. After an error the text counts as ended.
class Parser
{
public:
    Parser(const QString &text, const ExpressionScope &scope) : text_(text), scope_(scope) { next(); }
    std::unique_ptr<ExpressionCode> parse(QString &error);

private:
    struct Token {
        enum Kind { End, Number, Text, Name, Symbol } kind = End;
        QStringView text;
    };
    // What the steps of an operand leave on the stack.
    struct Operand {
        char type = '?';
        bool constant = false; // its steps are then a single Constant
    };

    void next();
    void readtext(QChar quote);
    void fail(const QString &reason);
    bool accept(const char *symbol);
    void expect(const char *symbol);

    void write(Op op, int operand, int growth); // growth of the stack
    size_t writejump(Op op);
    void endjump(size_t jump) { code_->steps[jump].operand = int(code_->steps.size()); }
    Operand writeconstant(const Value &value);
    Operand writeoperation(Op op, int arguments, bool constant, char type);

    Operand expression(int strength = 0);
    Operand operand();
    Operand number();
    Operand name();
    Operand function(QStringView name);
    Operand ownfunction(QStringView name);
    bool arguments(int count); // true when all are constants
    Operand condition();
    Operand total(bool counts);
    Operand lookupdisplay();

    QStringView text_;
    const ExpressionScope &scope_;
    std::unique_ptr<ExpressionCode> code_ = std::make_unique<ExpressionCode>();
    int height_ = 0;
    qsizetype at_ = 0;
    Token token_;
    QString literal_; // the token's text without its escapes
    QString error_;
};

void Parser::next()
{
    while (at_ < text_.size() && text_[at_].isSpace())
        ++at_;
    token_ = {};
    if (at_ == text_.size())
        return;

    const qsizetype start = at_;
    const QChar first = text_[at_++];
    const auto skip = [&](auto belongs) {
        while (at_ < text_.size() && belongs(text_[at_]))
            ++at_;
    };
    if (first == u'"' || first == u'\'')
        return readtext(first);
    // Digits have to be tested before names, since isnamepart() accepts them, too. A dot without a
    // digit behind it becomes a symbol, as in price.original.
    if (isdigit(first) || (first == u'.' && at_ < text_.size() && isdigit(text_[at_]))) {
        token_.kind = Token::Number;
        skip([](QChar c) { return isdigit(c) || c == u'.'; });
    } else if (isnamepart(first) || first == u'#') {
        token_.kind = Token::Name;
        skip(isnamepart);
    } else {
        token_.kind = Token::Symbol;
        const QChar second = at_ < text_.size() ? text_[at_] : QChar();
        if ((first == u'<' && (second == u'>' || second == u'=')) || (first == u'>' && second == u'='))
            ++at_;
    }
    token_.text = text_.sliced(start, at_ - start);
}

// Leaves token_.text empty: the content goes to literal_, because escapes make it differ from the
// source.
void Parser::readtext(QChar quote)
{
    literal_.clear();
    for (; at_ < text_.size(); ++at_) {
        QChar c = text_[at_];
        if (c == quote) {
            ++at_;
            token_.kind = Token::Text;
            return;
        }
        if (c == u'~' && at_ + 1 < text_.size()) {
            c = text_[++at_];
            c = c == u't' ? u'\t' : c == u'n' ? u'\n' : c;
        }
        literal_ += c;
    }
    fail("a text has no end");
}

void Parser::fail(const QString &reason)
{
    if (error_.isEmpty())
        error_ = reason;
    // With the text at its end every later next() gives End, so the recursion unwinds by itself.
    // Errors that follow from this do not replace the first reason.
    at_ = text_.size();
    token_ = {};
}

bool Parser::accept(const char *symbol)
{
    if (token_.kind != Token::Symbol || !same(token_.text, symbol))
        return false;
    next();
    return true;
}

void Parser::expect(const char *symbol)
{
    if (!accept(symbol))
        fail(QString("\"%1\" is missing").arg(symbol));
}

void Parser::write(Op op, int operand, int growth)
{
    code_->steps.push_back({op, operand});
    height_ += growth;
    code_->height = std::max(code_->height, height_);
}

// The stack shrinks by one: the jump takes a condition, or the other branch starts without the value of this one.
size_t Parser::writejump(Op op)
{
    write(op, 0, -1);
    return code_->steps.size() - 1;
}

Parser::Operand Parser::writeconstant(const Value &value)
{
    write(Op::Constant, int(code_->constants.size()), 1);
    code_->constants.push_back(value);
    return {value.type() == Value::Text ? 't' : value.ismoment() ? 'd' : 'n', true};
}

Parser::Operand Parser::writeoperation(Op op, int arguments, bool constant, char type)
{
    if (constant) {
        // Each constant argument is a single step and the newest constants belong to them, so both
        // lists can be cut at the end. For 2 * 3 the constants 2 and 3 are replaced by one 6.
        const size_t first = code_->constants.size() - size_t(arguments);
        const Value *values[3];
        for (int i = 0; i < arguments; ++i)
            values[i] = &code_->constants[first + size_t(i)];
        // An operation without a result is kept, so that it fails only when it is reached.
        if (const Value result = compute(op, values, arguments); !result.isnull()) {
            code_->constants.resize(first);
            code_->steps.resize(code_->steps.size() - size_t(arguments));
            height_ -= arguments;
            return writeconstant(result);
        }
    }
    write(op, arguments, 1 - arguments);
    return {type};
}

// Reads on while operators bind more tightly than strength. In 2 + 3 * 4 the + (4) asks for its
// right side, where * (5) is stronger and takes 3 and 4 first. In 8 - 3 - 2 the second - is not
// stronger than the first, so that right side ends at 3 and the result is (8 - 3) - 2.
Parser::Operand Parser::expression(int strength)
{
    Operand left = operand();
    for (;;) {
        const bool possible = token_.kind == Token::Symbol || token_.kind == Token::Name;
        const Operator *found = possible ? named(operators, token_.text) : nullptr;
        if (!found || found->strength <= strength)
            return left;
        next();
        if (found->op == Op::And || found->op == Op::Or) {
            const size_t settled = writejump(found->op);
            expression(found->strength);
            // Makes the right side a yes or no, as the jump leaves for the left one. Both ways
            // meet behind this step with one value on the stack.
            write(Op::Truth, 1, 0);
            endjump(settled);
            left = {'n'};
            continue;
        }
        const Operand right = expression(found->strength);
        char type = 'n';
        // One number makes the type of + a number. Without any, a text on either side makes it a
        // text, and otherwise it stays open until the row is known.
        if (found->op == Op::Add && left.type != 'n' && right.type != 'n')
            type = left.type == 't' || right.type == 't' ? 't' : '?';
        left = writeoperation(found->op, 2, left.constant && right.constant, type);
    }
}

Parser::Operand Parser::operand()
{
    const Nested nested;
    if (nesting > deepest_nesting)
        fail("it is nested too deeply or refers to itself");

    if (token_.kind == Token::Number)
        return number();
    if (token_.kind == Token::Text) {
        // Copied before next(), which may overwrite literal_ with the following text.
        const QString text = literal_;
        next();
        return writeconstant(text);
    }
    if (token_.kind == Token::Name)
        return name();
    if (accept("(")) {
        const Operand inner = expression();
        expect(")");
        return inner;
    }
    // operand() has written its steps before writeoperation() starts. It reads a single operand,
    // so the sign binds more tightly than any operator: -2 + 3 is 1.
    if (accept("-"))
        return writeoperation(Op::Negate, 1, operand().constant, 'n');
    if (accept("+"))
        return operand();
    fail(token_.kind == Token::End ? QString("a value is missing at the end")
                                   : QString("a value is missing before \"%1\"").arg(token_.text));
    return {};
}

Parser::Operand Parser::number()
{
    const QStringView digits = token_.text;
    next();
    bool whole = false;
    if (const qint64 number = digits.toLongLong(&whole); whole)
        return writeconstant(number);
    if (const std::optional<Decimal> number = Decimal::fromtext(digits))
        return writeconstant(*number);
    fail(QString("\"%1\" is not a number").arg(digits));
    return {};
}

Parser::Operand Parser::name()
{
    const QStringView name = token_.text;
    next();
    // Like the sign, not takes a single operand: not a = 1 is read as (not a) = 1.
    if (same(name, "not"))
        return writeoperation(Op::Not, 1, operand().constant, 'n');
    if (accept("("))
        return function(name);

    // A column hides a computed field of the same name.
    if (const int column = scope_.findcolumn(name)) {
        const bool original = accept(".");
        if (original) {
            if (!same(token_.text, "original"))
                fail(QString("only \".original\" may follow \"%1\"").arg(name));
            next();
        }
        write(original ? Op::Original : Op::Column, column, 1);
        const ColType type = scope_.columntype(column);
        return {type.isnumeric() ? 'n' : type.ismoment() ? 'd' : type.kind == ColType::Char ? 't' : '?'};
    }
    if (std::shared_ptr<const Expression> computed = scope_.computed(name)) {
        write(Op::Computed, int(code_->computed.size()), 1);
        code_->computed.push_back(computed);
        return {computed->resulttype()};
    }
    fail(QString("there is no column and no valid computed field \"%1\"").arg(name));
    return {};
}

Parser::Operand Parser::function(QStringView name)
{
    // These need more than values on the stack: branches, steps for each row or a column number.
    // Names in the table come before registered functions, which therefore cannot replace them.
    if (same(name, "if"))
        return condition();
    if (same(name, "sum") || same(name, "count"))
        return total(same(name, "count"));
    if (same(name, "lookupdisplay"))
        return lookupdisplay();

    const Function *found = named(functions, name);
    if (!found)
        return ownfunction(name);
    // A function without arguments counts as constant, too, so the order of Op decides: what
    // stands before Equal is left to the evaluation, whatever its arguments.
    const bool constant = arguments(found->arguments) && found->op >= Op::Equal;
    return writeoperation(found->op, found->arguments, constant, found->type);
}

Parser::Operand Parser::ownfunction(QStringView name)
{
    const OwnFunction found = ownfunctions.value(name.toString().toLower());
    if (!found.call) {
        fail(QString("there is no function \"%1\"").arg(name));
        return {};
    }
    arguments(found.arguments);
    write(Op::Own, int(code_->own.size()), 1 - found.arguments);
    code_->own.push_back(found);
    return {found.type};
}

bool Parser::arguments(int count)
{
    bool constant = true;
    for (int i = 0; i < count; ++i) {
        if (i > 0)
            expect(",");
        // With && instead of &= the arguments after the first variable one would not be read.
        constant &= expression().constant;
    }
    expect(")");
    return constant;
}

Parser::Operand Parser::condition()
{
    // Written as condition, Unless, first value, Jump, second value. Unless leads behind the Jump
    // and the Jump to the end, so one branch runs. The Jump takes the first value off the counted
    // height, as both values share one place.
    expression();
    expect(",");
    const size_t otherwise = writejump(Op::Unless);
    const char type = expression().type;
    expect(",");
    const size_t end = writejump(Op::Jump);
    endjump(otherwise);
    const bool alike = expression().type == type;
    expect(")");
    endjump(end);
    return {alike ? type : '?'};
}

Parser::Operand Parser::total(bool counts)
{
    // Kept as an index, since an inner total adds to the list and may move its elements.
    const size_t index = code_->totals.size();
    code_->totals.emplace_back().counts = counts;
    // Grows by 0 because the steps up to Return already count the place of the result. sum(a)
    // becomes Total, Column, Return, and end is the step after Return, where the outer steps go
    // on.
    write(Op::Total, int(index), 0);
    expression();
    expect(")");
    write(Op::Return, 0, 0);
    code_->totals[index].end = code_->steps.size();
    return {'n'};
}

Parser::Operand Parser::lookupdisplay()
{
    const int column = token_.kind == Token::Name ? scope_.findcolumn(token_.text) : 0;
    if (!column)
        fail("lookupdisplay needs a column");
    next();
    expect(")");
    write(Op::LookupDisplay, column, 1);
    return {'t'};
}

std::unique_ptr<ExpressionCode> Parser::parse(QString &error)
{
    code_->type = expression().type;
    // A complete expression may be followed by more, such as the second number in 1 2.
    if (token_.kind != Token::End)
        fail(QString("\"%1\" is not expected").arg(token_.kind == Token::Text ? literal_ : token_.text));
    write(Op::Return, 0, 0);
    error = error_;
    return error_.isEmpty() ? std::move(code_) : nullptr;
}
}

std::unique_ptr<ExpressionCode> parseexpression(const QString &text, const ExpressionScope &scope, QString &error)
{
    return Parser(text, scope).parse(error);
}

// Has to happen before an expression that uses the name is compiled.
void registerfunction(const OwnFunction &function) { ownfunctions.insert(function.name.toLower(), function); }
