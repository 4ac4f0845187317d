/*
 * Rewrites SQL by means of a second text of the same length, the shape, in which shapeof() has
 * masked comments and quoted parts. The patterns are matched against the shape, and the positions
 * found there are applied to the original text. upgradesql() does this for one statement after
 * another and joins the results again; rollsback() uses the shape only to tell whether a word is
 * masked.
 */
#include "platform/sql/upgradesql.h"

#include "platform/value/coltype.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace
{
QRegularExpression pattern(const QString &text)
{
    return QRegularExpression(text,
                              QRegularExpression::CaseInsensitiveOption |
                                  QRegularExpression::DotMatchesEverythingOption |
                                  QRegularExpression::UseUnicodePropertiesOption);
}

// The text with each character in its place, but with blanks for comments and a run of q for each quoted part.
QString shapeof(const QString &text)
{
    // Only comments are captured, which selects the blank below. A quoted name becomes a run of q,
    // so \w+ still matches it as one word. An unclosed quote or comment is masked to the end of
    // the text.
    static const auto hidden = pattern(uR"((--[^\n]*|/\*.*?(?:\*/|$))|'[^']*'?|"[^"]*"?|`[^`]*`?|\[[^\]]*\]?)"_s);
    QString shape = text;
    for (const QRegularExpressionMatch &match : hidden.globalMatch(text))
        std::fill_n(shape.begin() + match.capturedStart(), match.capturedLength(), match.hasCaptured(1) ? u' ' : u'q');
    return shape;
}

QString withoutcase(QString statement, const QString &shape)
{
    static const auto column = pattern(uR"((?:[(,]|\sadd(?:\s+column)?\s)\s*\w+\s+)"
                                       R"((?:(?:long\s+)?(?:var)?char|text)\b(?:\s*\(\s*\d+\s*\))?)"_s);
    const QString collation = u" collate nocase"_s; // one in the file itself comes later and wins
    // Positions come from the unchanged shape, so each insertion moves the later ones by the 15
    // characters of the collation.
    qsizetype added = 0;
    for (const QRegularExpressionMatch &match : column.globalMatch(shape)) {
        statement.insert(match.capturedEnd() + added, collation);
        added += collation.size();
    }
    return statement;
}

QString rewritten(QString statement, const QString &shape)
{
    static const auto deletes = pattern(uR"(^\s*alter\s+table\s+\S+\s+(delete(?:\s+column)?)\s)"_s);
    static const auto modifies =
        pattern(uR"(^\s*alter\s+table\s+(\S+)\s+modify\s+(\w+)\s+(\w+(?:\s*\([\d\s,]+\))?)(?:\s+null)?\s*$)"_s);
    static const auto declares =
        pattern(uR"(^\s*(?:create\s+table\s+(?:if\s+not\s+exists\s+)?[\w.]+\s*\(|alter\s+table\s+\S+\s+add\s))"_s);

    if (const auto match = deletes.match(shape); match.hasMatch())
        return statement.replace(match.capturedStart(1), match.capturedLength(1), u"drop column"_s);
    // "alter table t modify c varchar(80)" becomes "update t set c = c where 0", which changes no
    // row but fails if c is missing. With a type that fromtext() does not know, the statement
    // stays as it is.
    if (const auto match = modifies.match(shape); match.hasMatch() && ColType::fromtext(match.captured(3))) {
        const auto name = [&](int n) { return statement.sliced(match.capturedStart(n), match.capturedLength(n)); };
        return u"update %1 set %2 = %2 where 0"_s.arg(name(1), name(2));
    }
    return declares.match(shape).hasMatch() ? withoutcase(statement, shape) : statement;
}
}

QString upgradesql(const QString &text)
{
    QStringList statements;
    qsizetype begin = 0;
    // Semicolons in quotes and comments are masked and do not separate. A trigger body is cut at
    // its own semicolons, but the join puts them back.
    for (const QString &shape : shapeof(text).split(u';')) {
        statements.append(rewritten(text.sliced(begin, shape.size()), shape));
        begin += shape.size() + 1;
    }
    return statements.join(u';');
}

bool rollsback(const QString &text)
{
    static const auto word = pattern(uR"(\brollback\b)"_s);
    const QString shape = shapeof(text);
    // A masked position holds a blank or q, which never equals the r or R that begins the word.
    for (const QRegularExpressionMatch &match : word.globalMatch(text))
        if (shape[match.capturedStart()] == text[match.capturedStart()])
            return true;
    return false;
}
