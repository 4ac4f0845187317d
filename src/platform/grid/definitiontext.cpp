/*
 * Splits the text of definitions into clauses of name=value pairs. One position, at_, moves
 * forward through the text, and clause() drives it: it reads the keyword, then for each property a
 * word(), the "=" and a plain, quoted or bracketed value. take() and atend() skip blanks and
 * comments before they look at a character. A malformed property leaves an error in the clause and
 * reading goes on, while a value or clause without an end stops it.
 */
#include "platform/grid/definitionparts.h"

QString atline(int line, const QString &reason) { return QStringLiteral("line %1: %2").arg(line).arg(reason); }

// Only ASCII blanks separate words; full-width ones occur in titles.
static bool isseparator(QChar c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }

bool DefinitionText::isblank() const { return isseparator(text_[at_]); }

bool DefinitionText::atend()
{
    for (; at_ < text_.size(); ++at_) {
        if (isblank())
            continue;
        if (QStringView(text_).mid(at_, 2) != u"//")
            return false;
        // Without a line break before it lastIndexOf gives -1, so the first line begins at 0. In
        // a=b // c the // is no comment but text.
        const qsizetype begin = text_.lastIndexOf('\n', at_) + 1;
        if (!QStringView(text_).mid(begin, at_ - begin).trimmed().isEmpty())
            return false; // only blanks may stand before a comment
        // Stops on the line break, or on the last character if there is none, because the loop
        // still adds one.
        at_ = text_.indexOf('\n', at_);
        if (at_ < 0)
            at_ = text_.size() - 1;
    }
    return true;
}

int DefinitionText::line() const
{
    // at_ does not move back, so counting on from the last position asked for finds each line
    // break once.
    line_ += int(QStringView(text_).mid(counted_, at_ - counted_).count('\n'));
    counted_ = at_;
    return line_;
}

QString DefinitionText::word()
{
    const qsizetype begin = at_;
    while (at_ < text_.size() && !isblank() && text_[at_] != '=' && text_[at_] != '(' && text_[at_] != ')')
        ++at_;
    if (at_ == begin && at_ < text_.size())
        ++at_; // a stray character is skipped, or the reader would never end
    return text_.mid(begin, at_ - begin);
}

bool DefinitionText::take(QChar sign)
{
    if (atend() || text_[at_] != sign)
        return false;
    ++at_;
    return true;
}

std::optional<QString> DefinitionText::value()
{
    if (atend())
        return QString();
    if (text_[at_] == '"' || text_[at_] == '\'')
        return quotedvalue();

    // A closing bracket without a partner inside the value belongs to the clause and is left
    // there: of f(1)) the value is f(1).
    const qsizetype begin = at_;
    for (int depth = 0; at_ < text_.size() && !isblank(); ++at_) {
        if (text_[at_] == '(')
            ++depth;
        else if (text_[at_] == ')' && --depth < 0)
            break;
    }
    return text_.mid(begin, at_ - begin);
}

std::optional<QString> DefinitionText::quotedvalue()
{
    const QChar quote = text_[at_];
    QString value;
    for (qsizetype begin = ++at_; at_ < text_.size(); ++at_) {
        if (text_[at_] != quote && text_[at_] != '~')
            continue;
        value += QStringView(text_).mid(begin, at_ - begin);
        if (text_[at_] == quote) {
            ++at_;
            return value;
        }
        if (++at_ == text_.size())
            break;
        value += text_[at_] == 't' ? QChar('\t') : text_[at_] == 'n' ? QChar('\n') : text_[at_];
        begin = at_ + 1;
    }
    return {};
}

std::optional<QStringList> DefinitionText::list()
{
    QStringList items;
    while (!take(')')) {
        if (take(','))
            continue;
        const std::optional<QString> item = value();
        // At the end of the text value() gives an empty text, not nothing, so the position has to
        // be checked or the loop would go on for ever.
        if (!item || at_ == text_.size())
            return {};
        items += *item;
    }
    return items;
}

DefinitionClause DefinitionText::clause()
{
    DefinitionClause clause;
    atend();
    clause.line = line();
    clause.keyword = word().toLower();
    const auto wrong = [this, &clause](const QString &reason) {
        if (clause.error.isEmpty())
            clause.error = atline(line(), reason);
    };
    if (!take('(')) {
        wrong("no ( after " + clause.keyword);
        return clause;
    }
    while (!take(')')) {
        if (atend()) {
            // Overwrites what wrong() kept, which is otherwise the first error in the clause.
            clause.error = atline(clause.line, clause.keyword + "( is never closed");
            return clause;
        }
        DefinitionClause::Property property;
        property.line = line();
        property.name = word().toLower();
        if (!take('=')) {
            wrong("no = after " + property.name);
            continue;
        }
        std::optional<QString> value;
        if (take('(')) {
            if (const std::optional<QStringList> items = list()) {
                property.list = *items;
                value = items->join(' ');
            }
        } else {
            value = this->value();
        }
        if (!value) {
            clause.error = atline(property.line, "the value of " + property.name + " is never closed");
            return clause;
        }
        property.value = *value;
        clause.properties += property;
    }
    return clause;
}
