/*
 * Ties a grid to its definition: installs a new one, answers and changes its properties by text,
 * and compiles and evaluates the expressions in it. A new definition goes through usedefinition(),
 * which resets what was derived from the old one. Expressions are compiled through one cache by
 * text, compiled_, which is emptied when the structure of the definition changes. Property values
 * come from an expression where there is one and from the fixed setting otherwise.
 */
#include "platform/grid/definitionparts.h"
#include "platform/grid/gridchild.h"
#include "platform/grid/gridcore.h"
#include "platform/grid/gridtrace.h"
#include "platform/grid/rows.h"
#include "platform/value/convert.h"

#include <QLoggingCategory>

using namespace Qt::StringLiterals;

// Starting with an empty definition gives definition_ and rows_ a value from the beginning, so the
// other methods use them without a check.
GridCore::GridCore() { usedefinition(std::make_unique<Definition>(), {}); }
// The row store lists its grids by plain pointers, so a grid gives up its rows before it goes.
GridCore::~GridCore() { userows(nullptr); }

void GridCore::usedefinition(std::unique_ptr<Definition> definition, const QString &name)
{
    // The edit names a column of the old definition, so it goes first. The row store further down
    // takes its column count from the new definition and has to be made after the assignment.
    dropedit();
    definition_ = std::move(definition);
    dataobject_ = name;
    compiled_.clear();
    children_.clear();
    lists_ = Supply::Unread;
    // No revision to compare with, so taborder() works out the order anew even if both definitions
    // have the same revision number.
    taborderof_ = -1;
    userows(std::make_shared<RowStore>(definition_->columncount()));
    column_ = upanddown_ = 0;
    layoutchanged();
    rowschanged();
    currentchanged();
}

int GridCore::create(const QString &text, QString &err)
{
    std::unique_ptr<Definition> definition = Definition::read(text, err);
    // The old definition and its rows are still in place here, so a text that cannot be read
    // changes nothing.
    if (!definition)
        return -1;
    usedefinition(std::move(definition), {});
    return 1;
}

int GridCore::setdataobject(const QString &name)
{
    QString error;
    std::unique_ptr<Definition> definition =
        name.isEmpty() ? std::make_unique<Definition>() : Definition::load(name, error);
    if (!definition) {
        qWarning("%s", qPrintable(error));
        return -1;
    }
    usedefinition(std::move(definition), name);
    return 1;
}

// --- describe and modify -------------------------------------------------------

// The value of evaluate('expression',row); nothing if the path is something else.
std::optional<QString> GridCore::evaluated(const QString &path) const
{
    DefinitionText text(path);
    // Nothing, as opposed to "!", tells describe() to try its other readings of the path.
    if (text.atend() || text.word().compare("evaluate"_L1, Qt::CaseInsensitive) != 0 || !text.take('('))
        return {};
    const std::optional<QString> expression = text.value();
    const bool hasrow = expression && text.take(',');
    const std::optional<QString> row = hasrow ? text.value() : std::nullopt;
    const std::shared_ptr<const Expression> compiled = row ? this->compiled(*expression) : nullptr;
    if (!compiled)
        return u"!"_s;
    const int number = whole(*row);
    // A row that does not exist becomes 0: with 5 rows, both 7 and -1 are evaluated for row 0.
    return totext(compiled->evaluate(*this, number >= 1 && number <= rowcount() ? number : 0));
}

QString GridCore::describe(const QString &path) const
{
    if (const std::optional<QString> answer = evaluated(path))
        return *answer;
    const QString trimmed = path.trimmed().toLower();
    if (trimmed.startsWith("grid."_L1)) {
        if (const QString answer = viewproperty(trimmed); !answer.isEmpty())
            return answer;
    }
    if (trimmed.endsWith(".coltype"_L1)) {
        // A column without a type of its own has that of its values.
        const int column = definition_->columnnumber(QStringView(trimmed).chopped(8));
        if (column && definition_->column(column).coltype.kind == ColType::Any)
            return typeofrows(column);
    }
    return definition_->describe(path);
}

QString GridCore::typeofrows(int column) const
{
    // The first value that is not null decides for the whole column. Without rows, or with nulls
    // alone, the answer is char(255).
    for (int row = 1; row <= rowcount(); ++row) {
        const Value &value = cell(row, column, false);
        if (!value.isnull())
            return value.isnumeric() ? u"number"_s : value.ismoment() ? u"datetime"_s : u"char(255)"_s;
    }
    return u"char(255)"_s;
}

QString GridCore::modify(const QString &statements)
{
    const int structure = definition_->structure();
    const QString error = definition_->modify(statements);

    // Compared even after an error, as is the layout below refreshed, so statements that took
    // effect before the wrong one are not missed.
    if (definition_->structure() != structure)
        compiled_.clear();
    layoutchanged();
    // In a category of its own: the tests fail on this warning.
    static const QLoggingCategory wrong("modify");
    if (!error.isEmpty())
        qCWarning(wrong).noquote() << dataobject_ << error;
    return error;
}

int GridCore::setvalues(Col column, const QList<std::pair<QString, QString>> &shown_and_stored)
{
    const int number = columnnumber(column);
    if (!number)
        return -1;
    definition_->setvalues(number, shown_and_stored);
    layoutchanged();
    return 1;
}

QString GridCore::viewproperty(const QString &) const { return {}; }

// --- objects -------------------------------------------------------------------

int GridCore::columnnumber(Col column) const
{
    // A name goes before a number. 0 means no such column, and callers test for it.
    if (!column.name().isEmpty())
        return definition_->columnnumber(column.name());
    return column.number() >= 1 && column.number() <= definition_->columncount() ? column.number() : 0;
}

Item GridCore::itemof(const GridObject *object) const
{
    if (!object)
        return {};
    return {object->typetext(), object->name, object->id, object->text(Prop::ColType), object->band};
}

Value GridCore::property(const GridObject &object, Prop property, int row) const
{
    const Setting &setting = object[property];
    const bool isnumber = propertyinfo(property).isnumber();
    if (!setting.expression.isEmpty()) {
        // Compiled at the first use and kept in the setting, so later rows need no look into the
        // cache.
        if (!setting.compiled)
            setting.compiled = compiledorreported(setting.expression);
        const Value value = setting.compiled ? setting.compiled->evaluate(*this, row) : Value();
        // A null result, or an expression that does not compile, falls through to the fixed
        // setting: with a fixed 1 the answer is then 1.
        if (!value.isnull())
            return isnumber ? value.number() : value;
    }
    if (setting.text.isNull())
        return {};
    return isnumber ? Value(setting.number) : Value(setting.text);
}

// --- expressions ---------------------------------------------------------------

int GridCore::findcolumn(QStringView name) const { return definition_->columnnumber(name); }

ColType GridCore::columntype(int column) const { return definition_->column(column).coltype; }

std::shared_ptr<const Expression> GridCore::computed(QStringView name) const
{
    const GridObject *field = definition_->find(name);
    return field && field->type == GridObject::Compute ? compiled(field->text(Prop::Expression)) : nullptr;
}

std::shared_ptr<const Expression> GridCore::compiled(const QString &text, QString *error) const
{
    // A failure is kept too, as a null pointer. A caller that wants the reason has such a text
    // compiled again, because the cache holds no reasons.
    if (const auto kept = compiled_.constFind(text); kept != compiled_.constEnd() && (*kept || !error))
        return *kept;

    // Searches bring new texts all the time. Clearing is safe: settings keep their expressions themselves.
    constexpr int most = 1000;
    if (compiled_.size() > most)
        compiled_.clear();
    compiled_.insert(text, nullptr); // an expression that refers to itself finds none
    QString reason;
    std::shared_ptr<const Expression> expression = Expression::compile(text, *this, &reason);
    compiled_.insert(text, expression);
    if (error)
        *error = reason;
    return expression;
}

std::shared_ptr<const Expression> GridCore::compiledorreported(const QString &text) const
{
    // A failure found here was met before and is returned in silence, so a wrong expression is not
    // reported again for each row drawn.
    if (const auto kept = compiled_.constFind(text); kept != compiled_.constEnd())
        return *kept;
    QString reason;
    const std::shared_ptr<const Expression> expression = compiled(text, &reason);
    if (!expression)
        expressionfailed(text, reason);
    return expression;
}

bool GridCore::computes(const QString &text, int row) const
{
    const std::shared_ptr<const Expression> expression = compiled(text);
    // A null is a proper result unless the evaluation failed. evaluate() has to run before
    // hasfailed() is asked, which the order of the operands ensures.
    return expression && !(expression->evaluate(*this, row).isnull() && expression->hasfailed());
}

void GridCore::expressionfailed(const QString &expression, const QString &reason) const
{
    // Evaluation is const, but a handler gets the grid itself. Its answer 1 suppresses the
    // warning.
    if (const_cast<GridCore *>(this)->ask("error", &GridCore::error, 0, reason, dataobject_, expression, 0, 0) != 1)
        qWarning("expression %s: %s", qPrintable(expression), qPrintable(reason));
}
