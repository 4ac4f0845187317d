/*
 * Runs compiled expressions on a small stack machine. compile() has the parser turn a text into
 * steps, and evaluate() makes a Machine that follows them for one row until a Return. Computed
 * fields call evaluate() again, and totals run their own steps once per row within the same
 * Machine. The counters nesting, evaluation and outside_answers are shared by all expressions:
 * they limit recursion and decide how long a total may be reused. They are plain globals, so all
 * evaluation has to happen in one thread.
 */
#include "platform/grid/expression.h"

#include "platform/grid/expressioncode.h"
#include "platform/value/clock.h"

#include <QVarLengthArray>

namespace
{
const Value nothing;

int nesting = 0; // evaluations inside one another: computed fields, describe('evaluate(…)')
constexpr int deepest_nesting = 100;

quint64 evaluation = 0; // grows with each one that is not inside another

// Grows with each result that may change although no row does. A total of such results is valid for one evaluation.
quint64 outside_answers = 0;

// Runs the steps of one expression.
class Machine
{
public:
    Machine(const Expression &expression, ExpressionCode &code, const ExpressionScope &scope) :
        expression_(expression), code_(code), scope_(scope), stack_(code.height), rooms_(code.height)
    {
        // Must come before nesting grows: only an outermost evaluation gets a new number, and what
        // it calls shares it. The first one is 1, which leaves 0 free for totals that are not tied
        // to an evaluation.
        evaluation += nesting == 0;
        ++nesting;
        code_.running = true;
    }
    ~Machine()
    {
        --nesting;
        code_.running = false;
    }

    // Starts at a step, with top as the first free place. The result may refer to a cell, a
    // constant or a room, so it has to be used or copied before the next run or the end of the
    // Machine.
    const Value &run(size_t at, int row, int top);

private:
    void put(int place, Value value)
    {
        rooms_[place] = std::move(value);
        stack_[place] = &rooms_[place];
    }
    void operation(ExpressionCode::Step step, int first);
    Value total(ExpressionCode::Total &total, size_t at, int top);

    const Expression &expression_;
    ExpressionCode &code_;
    const ExpressionScope &scope_;
    // The stack points to cells, to constants and into rooms_.
    QVarLengthArray<const Value *, 8> stack_;
    QVarLengthArray<Value, 8> rooms_;
};

void report(const Expression &expression, ExpressionCode &code, const ExpressionScope &scope, const QString &reason)
{
    if (!std::exchange(code.reported, true))
        scope.expressionfailed(expression.text(), reason);
}

const Value &Machine::run(size_t at, int row, int top)
{
    for (;;) {
        const ExpressionCode::Step step = code_.steps[at++];
        switch (step.op) {
        case Op::Constant:
            stack_[top++] = &code_.constants[size_t(step.operand)];
            break;
        case Op::Column:
        case Op::Original:
            stack_[top++] = row ? &scope_.cell(row, step.operand, step.op == Op::Original) : &nothing;
            break;
        case Op::Computed:
            put(top++, code_.computed[size_t(step.operand)]->evaluate(scope_, row));
            break;
        case Op::Total: {
            ExpressionCode::Total &sum = code_.totals[size_t(step.operand)];
            // The total's own steps begin at at and use the places from top on. top grows in a
            // statement of its own because the order in which the arguments of a call are
            // evaluated is not fixed.
            put(top, total(sum, at, top));
            ++top;
            at = sum.end;
            break;
        }
        case Op::LookupDisplay:
            ++outside_answers;
            put(top++, row ? Value(scope_.lookupdisplay(row, step.operand)) : Value());
            break;
        case Op::Own: {
            ++outside_answers;
            const OwnFunction &function = code_.own[size_t(step.operand)];
            top -= function.arguments;
            QList<Value> arguments;
            for (int i = 0; i < function.arguments; ++i)
                arguments << *stack_[top + i];
            put(top++, function.call(arguments));
            break;
        }
        case Op::Jump:
            at = size_t(step.operand);
            break;
        case Op::Unless:
            if (!istrue(*stack_[--top]))
                at = size_t(step.operand);
            break;
        case Op::And:
        case Op::Or:
            // A left side that settles the result is put back as a yes or no and the right side is
            // skipped, as for a false one before "and". Otherwise the value is dropped and the
            // right side supplies the result.
            if (const bool so = istrue(*stack_[--top]); so == (step.op == Op::Or)) {
                put(top++, so);
                at = size_t(step.operand);
            }
            break;
        case Op::Return:
            return *stack_[top - 1];
        case Op::Describe:
            ++outside_answers;
            put(top - 1, stack_[top - 1]->isnull() ? Value() : Value(scope_.describe(stack_[top - 1]->text())));
            break;
        case Op::GetRow:
            put(top++, row);
            break;
        case Op::IsRowNew:
            put(top++, row && scope_.isrownew(row));
            break;
        case Op::Today:
            ++outside_answers;
            put(top++, today());
            break;
        default:
            top -= step.operand;
            operation(step, top++);
        }
    }
}

void Machine::operation(ExpressionCode::Step step, int first)
{
    const Value *const *arguments = &stack_[first];
    // Computed before put(), since the first argument may lie in the very room that takes the
    // result.
    Value result = compute(step.op, arguments, step.operand);
    if (result.isnull() && !code_.reported) {
        QStringList values;
        for (int i = 0; i < step.operand; ++i) {
            if (!arguments[i]->isnull())
                values += arguments[i]->text();
        }
        // A null among the arguments explains a null result; only a failure with all values
        // present is reported.
        if (values.size() == step.operand)
            report(expression_, code_, scope_, "no result for " + values.join(", "));
    }
    put(first, std::move(result));
}

Value Machine::total(ExpressionCode::Total &total, size_t at, int top)
{
    const quint64 revision = scope_.revision();
    if (total.scope == &scope_ && total.revision == revision && (!total.evaluation || total.evaluation == evaluation)) {
        // A total that holds for this evaluation only makes an enclosing total just as
        // short-lived.
        outside_answers += total.evaluation != 0;
        return total.result;
    }

    const quint64 answers_before = outside_answers;
    Decimal sum;
    int values = 0;
    for (int row = 1, rows = scope_.rowcount(); row <= rows; ++row) {
        const Value &value = run(at, row, top);
        if (value.isnull())
            continue;
        if (!total.counts) {
            const std::optional<Decimal> number = numeric(value);
            if (!number) {
                report(expression_, code_, scope_, "not a number to add: " + value.text());
                continue;
            }
            sum += *number;
        }
        ++values;
    }
    total.scope = &scope_;
    total.revision = revision;
    // If the counter stood still, no step under this total used an outside answer, and 0 lets the
    // result last until the revision changes.
    total.evaluation = outside_answers == answers_before ? 0 : evaluation;
    // For 3, null and 4 the sum is 7 and the count 2. Without any value the sum is null but the
    // count 0.
    total.result = total.counts ? Value(values) : values ? Value(sum) : Value();
    return total.result;
}
}

Expression::Expression(const QString &text, std::unique_ptr<ExpressionCode> code) : text_(text), code_(std::move(code))
{
}

Expression::~Expression() = default;

std::shared_ptr<const Expression> Expression::compile(const QString &text, const ExpressionScope &scope, QString *error)
{
    QString reason;
    std::unique_ptr<ExpressionCode> code = parseexpression(text, scope, reason);
    if (error)
        *error = reason;
    return code ? std::shared_ptr<const Expression>(new Expression(text, std::move(code))) : nullptr;
}

Value Expression::evaluate(const ExpressionScope &scope, int row) const
{
    if (code_->running || nesting == deepest_nesting) {
        report(*this, *code_, scope, "it refers to itself");
        return {};
    }
    // A row below 1 or beyond the last becomes 0, no row. The result is copied before the
    // temporary Machine goes.
    return Machine(*this, *code_, scope).run(0, row <= scope.rowcount() ? std::max(row, 0) : 0, 0);
}

bool Expression::istrue(const ExpressionScope &scope, int row) const { return ::istrue(evaluate(scope, row)); }

bool Expression::hasfailed() const { return code_->reported; }

std::optional<std::pair<int, Value>> Expression::equality() const
{
    const auto &steps = code_->steps;
    // "column = constant" is exactly Column, Constant, Equal and Return in some order of the first
    // two. Constants are folded while parsing, so a = 1 + 2 matches, too, with 3 as the only
    // constant.
    if (steps.size() != 4 || steps[2].op != Op::Equal)
        return {};
    if (steps[0].op == Op::Column && steps[1].op == Op::Constant)
        return std::pair(steps[0].operand, code_->constants[0]);
    if (steps[0].op == Op::Constant && steps[1].op == Op::Column)
        return std::pair(steps[1].operand, code_->constants[0]);
    return {};
}

char Expression::resulttype() const { return code_->type; }
