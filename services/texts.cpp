#include "services/texts.h"

#include <QHash>

#include <unicode/translit.h>

using namespace Qt::StringLiterals;

static bool isdigit(QChar c) { return c >= u'0' && c <= u'9'; }

QString f_inccode(const QString &code)
{
    if (code.isEmpty())
        return {};
    qsizetype end = code.size();
    while (end > 0 && code[end - 1] == u'9')
        end--;
    const QString zeros(code.size() - end, u'0');
    if (end > 0 && isdigit(code[end - 1]))
        return code.first(end - 1) + QChar(code[end - 1].unicode() + 1) + zeros;
    return code.first(end) + u'1' + zeros;
}

// The letter or digit that a character adds, 0 for none.
static char16_t initial(char32_t character)
{
    static UErrorCode error = U_ZERO_ERROR;
    static const std::unique_ptr<icu::Transliterator> reading(icu::Transliterator::createInstance(
        u"Fullwidth-Halfwidth; Han-Latin; Latin-ASCII; Lower", UTRANS_FORWARD, error));
    Q_ASSERT(reading);
    icu::UnicodeString text{UChar32(character)};
    reading->transliterate(text);
    const char16_t first = text[0];
    return (first >= u'a' && first <= u'z') || isdigit(first) ? first : u'\0';
}

QString f_getfirstletter(const QString &text)
{
    static QHash<char32_t, char16_t> known; // a reading takes some microseconds
    QString letters;
    for (const char32_t character : text.toUcs4()) {
        const auto found = known.constFind(character);
        if (const char16_t letter = found != known.cend() ? *found : *known.insert(character, initial(character)))
            letters += letter;
    }
    return letters;
}

int f_getlevellen(const QString &lengths, int level)
{
    int length = 0;
    if (level <= lengths.size())
        for (int i = 0; i < level; i++)
            length += lengths[i].digitValue();
    return length;
}

QString f_replace(QString text, const QString &from, const QString &to)
{
    return from.isEmpty() ? text : text.replace(from, to);
}

void f_decodestrtoarray(const QString &text, QStringList &parts)
{
    parts.clear();
    for (const QString &part : text.split(u','))
        if (const QString trimmed = part.trimmed(); !trimmed.isEmpty())
            parts.append(trimmed);
}
