/*
 * Rewrites the first statement of an SQL text for the database without a full parser. The
 * constructor of Analysis cuts the text into tokens, finds by the neighbours of a parameter which
 * column it is stored into or compared with, and notes what is to be inserted around a token.
 * sqltext() then copies the original piece by piece, blanks and comments included, and puts in the
 * numbers and insertions. Tokens are views into the caller's text, so that text must stay
 * unchanged until the copying is done.
 */
#include "platform/sql/sqltext.h"

using namespace Qt::StringLiterals;

namespace
{
struct Token {
    enum Kind { Word, Name, Literal, Parameter, Sign }; // a Name is a quoted word
    Kind kind;
    QStringView text;
    QString before{}, after{}; // what the rewritten text adds around it
    SqlVariable variable{};    // for a parameter: what its context shows

    bool is(const char *word) const
    {
        return (kind == Word || kind == Sign) && text.compare(QLatin1StringView(word), Qt::CaseInsensitive) == 0;
    }
    template <typename... Words> bool is(const char *word, Words... others) const
    {
        return is(word) || (is(others) || ...);
    }
    bool isname() const { return kind == Word || kind == Name; }
    QString name() const { return (kind == Name ? text.sliced(1).chopped(1) : text).toString().toLower(); }
};

bool isletter(QChar c) { return c.isLetterOrNumber() || c == u'_' || c.unicode() >= 0x80; }

// Returns the position after the closing quote. A doubled quote is part of the text.
qsizetype quotedend(QStringView sql, qsizetype begin, QChar close)
{
    // In 'it''s' the first inner quote is followed by another, and both are passed over. Square
    // brackets know no doubling, so the first ] ends the name. Without a closing quote the token
    // runs to the end of the text.
    qsizetype i = begin + 1;
    for (; i < sql.size(); ++i) {
        if (sql[i] != close)
            continue;
        if (close == u']' || i + 1 == sql.size() || sql[i + 1] != close)
            return i + 1;
        ++i;
    }
    return sql.size();
}

// Returns the position after the blanks and comments that begin at `i`.
qsizetype skipped(QStringView sql, qsizetype i)
{
    while (i < sql.size()) {
        const QStringView rest = sql.sliced(i);
        qsizetype end = -1;
        if (rest.front().isSpace())
            end = i + 1;
        else if (rest.startsWith(u"--"))
            end = sql.indexOf(u'\n', i);
        else if (rest.startsWith(u"/*"))
            end = sql.indexOf(u"*/"_s, i + 2) < 0 ? -1 : sql.indexOf(u"*/"_s, i + 2) + 2;
        else
            return i;
        i = end < 0 ? sql.size() : end;
    }
    return i;
}

Token tokenat(QStringView sql, qsizetype begin)
{
    const QChar first = sql[begin];
    const auto upto = [&](qsizetype end) { return sql.sliced(begin, end - begin); };
    const auto word = [&](qsizetype i) {
        while (i < sql.size() && isletter(sql[i]))
            ++i;
        return upto(i);
    };
    if (first == u'\'')
        return {Token::Literal, upto(quotedend(sql, begin, first))};
    if (first == u'"' || first == u'`' || first == u'[')
        return {Token::Name, upto(quotedend(sql, begin, first == u'[' ? u']' : first))};
    if (first == u'?' || (first == u':' && begin + 1 < sql.size() && isletter(sql[begin + 1])))
        return {Token::Parameter, word(begin + 1)};
    if (first.isDigit())
        return {Token::Literal, word(begin)};
    if (isletter(first))
        return {Token::Word, word(begin)};
    // Two-character signs come before single ones, or <= would be read as < and =, and the column
    // before it would not be found.
    for (const QStringView sign : {u"<>", u"<=", u">=", u"!=", u"==", u"||", u"<<", u">>"})
        if (sql.sliced(begin).startsWith(sign))
            return {Token::Sign, upto(begin + 2)};
    return {Token::Sign, upto(begin + 1)};
}

class Analysis
{
public:
    Analysis(const QString &sql, const SqlColumnsOf &columnsof) : columnsof_(columnsof)
    {
        const QStringView all(sql);
        for (qsizetype i = skipped(all, 0); i < all.size(); i = skipped(all, i)) {
            tokens_.append(tokenat(all, i));
            i += tokens_.last().text.size();
            // A decimal column holds 10 as a whole number, and without this 10 / 4 would be 2.
            if (tokens_.last().is("/"))
                tokens_.last().before = u"*1.0"_s;
            // What follows the semicolon gets no tokens, so sqltext() copies it as it stands.
            if (tokens_.last().is(";"))
                break;
        }
        if (at(0).is("update"))
            readupdate();
        else if (at(0).is("insert", "replace"))
            readinsert();
        for (int i = 0; i < tokens_.size(); ++i)
            if (tokens_[i].kind == Token::Parameter && !tokens_[i].variable.stored)
                readcomparison(i);
        for (int i = 0; i < tokens_.size(); ++i)
            tokens_[i].variable.tested = at(i + 1).is("is");
    }

    const QList<Token> &tokens() const { return tokens_; }

private:
    const Token &at(qsizetype i) const
    {
        // A position outside the tokens gives an empty sign that matches no word, so callers may
        // look several places to either side without checking the range.
        static const Token none{Token::Sign, {}};
        return i >= 0 && i < tokens_.size() ? tokens_[i] : none;
    }

    // Where an expression ends: at the first of these outside its brackets.
    template <typename... Words> int endof(int i, Words... ends) const
    {
        // The test comes before the count, so that a ) at depth 0 can itself be an end. In "max(a,
        // b), c" the first comma has depth 1, and only the second one stops a search for commas.
        // Without a match the result is the number of tokens.
        for (int depth = 0; i < tokens_.size(); ++i) {
            if (depth == 0 && at(i).is(ends...))
                break;
            depth += at(i).is("(") ? 1 : at(i).is(")") ? -1 : 0;
        }
        return i;
    }

    // Reads "[schema.]table" and moves past it.
    QString table(int &i) const
    {
        if (at(i + 1).is("."))
            i += 2;
        return at(i++).name();
    }

    void readupdate()
    {
        int i = at(1).is("or") ? 3 : 1;
        const QString name = table(i);
        const QList<SqlColumn> columns = columnsof_(name);
        i = endof(i, "set");
        // In "update docs set a = :a, b = :b" the value of a is token 5 and its end is the comma
        // at 6, from which the next round reads b. A bracketed column list after SET does not fit
        // the pattern and ends the loop.
        while (at(i).is("set", ",") && at(i + 2).is("=")) {
            const int end = endof(i + 3, ",", "where", "from", "returning", ";");
            store(name, columns, at(i + 1).name(), i + 3, end);
            i = end;
        }
    }

    void readinsert()
    {
        int i = endof(0, "into") + 1;
        const QString name = table(i);
        const QList<SqlColumn> columns = columnsof_(name);
        QStringList names;
        if (at(i).is("(")) {
            for (; at(i).is("(", ","); i += 2)
                names.append(at(i + 1).name());
            ++i;
        } else {
            // Without a column list the values belong to the columns in the order in which
            // columnsof_ gives them.
            for (const SqlColumn &column : columns)
                names.append(column.name);
        }
        i = endof(i, "values", "select", ";");
        while (at(i).is("values", ",") && at(i + 1).is("(")) {
            ++i;
            for (int n = 0; at(i).is("(", ","); ++n) {
                const int end = endof(i + 1, ",", ")");
                store(name, columns, names.value(n), i + 1, end);
                i = end;
            }
            ++i;
        }
    }

    // Notes that the tokens from begin to end are stored into that column.
    void store(const QString &table, const QList<SqlColumn> &columns, const QString &column, int begin, int end)
    {
        // Names are compared exactly, and those from the statement are in lower case, so
        // columnsof_ must answer in lower case too.
        const auto declared =
            std::find_if(columns.begin(), columns.end(), [&](const SqlColumn &c) { return c.name == column; });
        if (declared == columns.end() || begin >= end)
            return;
        // A lone parameter gets the column's type, by which Statement converts it when binding. A
        // calculation is rounded by the database instead: with 2 places, :a * 3 becomes round($1 *
        // 3,2).
        if (end - begin == 1 && at(begin).kind == Token::Parameter) {
            tokens_[begin].variable = {.table = table, .column = column, .stored = true, .type = declared->type};
        } else if (declared->type.kind == ColType::Decimal && end - begin > 1) {
            tokens_[begin].before = u"round("_s;
            tokens_[end - 1].after = u",%1)"_s.arg(declared->type.size);
        }
    }

    // A parameter is compared with a column only where neither is part of a calculation:
    // column = :p, column between :a and :b, column in (:a, :b), :p <= column, :p between column and …
    void readcomparison(int i)
    {
        // First the parameter on the left, as in ":p <= d.day", where the column is at i + 4. A
        // function call or a calculation on either side rules this form out.
        if (iscomparison(i + 1) && at(i + 2).isname() && !iscalculation(i - 1)) {
            const int column = at(i + 3).is(".") ? i + 4 : i + 2;
            if (!at(column + 1).is("(") && !iscalculation(column + 1))
                return compare(i, column);
        }
        if (iscalculation(i + 1))
            return;

        // From here the index walks left from the parameter to the column. For :c in "x not in
        // (:a, :b, :c)" it steps over two commas to the bracket, then to IN, past NOT and on to x.
        // For :b in "x between :a and :b" it jumps from AND to BETWEEN.
        int column = i - 1;
        if (at(column).is("and") && at(column - 2).is("between"))
            column -= 2;
        while (at(column).is(",") && (at(column - 1).kind == Token::Parameter || at(column - 1).kind == Token::Literal))
            column -= 2;
        if (at(column).is("(") && at(column - 1).is("in"))
            --column;
        else if (at(column).is("not") && at(column - 1).is("is"))
            --column;
        else if (!iscomparison(column))
            return;
        --column;
        if (at(column).is("not"))
            --column;
        if (at(column).isname() && !iscalculation(at(column - 1).is(".") ? column - 3 : column - 1))
            compare(i, column);
    }

    void compare(int parameter, int column)
    {
        SqlVariable &variable = tokens_[parameter].variable;
        variable.column = at(column).name();
        if (at(column - 1).is("."))
            variable.table = at(column - 2).name();
    }

    bool iscomparison(int i) const { return at(i).is("=", "==", "<>", "!=", "<", ">", "<=", ">=", "is", "between"); }
    bool iscalculation(int i) const { return at(i).is("+", "-", "*", "/", "%", "||", "&", "|", "<<", ">>"); }

    const SqlColumnsOf &columnsof_;
    QList<Token> tokens_;
};
}

SqlText sqltext(const QString &sql, const Arguments &args, const SqlColumnsOf &columnsof)
{
    const Analysis analysis(sql, columnsof);
    SqlText result;
    QString text;
    qsizetype copied = 0; // characters of the original

    // The numbers grow in the order of appearance, which is also how SQLite counts parameters
    // written as $1, so Statement can use them as positions. The same argument in the same context
    // shares a number; in another context it gets a new one, since a number can have only one
    // column and type.
    const auto numbered = [&](const SqlVariable &variable) {
        qsizetype i = result.variables.indexOf(variable);
        if (i < 0) {
            i = result.variables.size();
            result.variables.append(variable);
        }
        return u'$' + QString::number(i + 1);
    };
    // Each ? is an argument of its own, while :p and :P are the same one. An argument that args
    // lacks counts as a single value, so a text can be analysed without any arguments.
    const auto parameter = [&](const Token &token) {
        const QString name = token.text.startsWith(u'?') ? QString() : token.text.sliced(1).toString().toLower();
        SqlVariable variable = token.variable;
        variable.argument = int(name.isEmpty() ? -1 : result.names.indexOf(name));
        if (variable.argument < 0) {
            variable.argument = int(result.names.size());
            result.names.append(name);
        }
        if (variable.argument >= args.size() || !args[variable.argument].islist())
            return numbered(variable);
        QStringList numbers;
        for (; variable.element < args[variable.argument].list().size(); ++variable.element)
            numbers.append(numbered(variable));
        return numbers.join(u',');
    };

    const QList<Token> &tokens = analysis.tokens();
    QString behindlist; // after an empty list: a server refuses "in ()", so it becomes "in (null) is true"
    for (qsizetype i = 0; i < tokens.size(); ++i) {
        const Token &token = tokens[i];
        const qsizetype begin = token.text.begin() - QStringView(sql).begin();
        text += QStringView(sql).sliced(copied, begin - copied);
        text += token.before;
        const QString written = token.kind == Token::Parameter ? parameter(token) : token.text.toString();
        // Only an empty list is written as nothing. "id in (:ids)" then becomes "id in (null) is
        // true", which is false for each row, and NOT IN gets "is not false", which is true for
        // each row. The addition waits for the next token, the closing bracket, and goes behind
        // it.
        text += written.isEmpty() ? u"null"_s : written + std::exchange(behindlist, {});
        if (written.isEmpty())
            behindlist = i >= 3 && tokens[i - 3].is("not") ? u" is not false"_s : u" is true"_s;
        text += token.after;
        copied = begin + token.text.size();
    }
    text += QStringView(sql).sliced(copied);
    result.text = text.toUtf8();
    return result;
}
