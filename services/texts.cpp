/*
 * Helpers for codes, initials, level lengths and comma lists; they share no state, and
 * f_getfirstletter keeps its index from the first call on.
 */
#include "services/texts.h"

#include <unicode/alphaindex.h>

using namespace Qt::StringLiterals;

static bool isdigit(QChar c) { return c >= u'0' && c <= u'9'; }

QString f_inccode(const QString &code)
{
    if (code.isEmpty())
        return {};
    // Trailing nines turn to zeros and the digit before them goes up by one: A19 gives A20.
    // Without such a digit a 1 is put in: A99 gives A100, AB gives AB1.
    qsizetype end = code.size();
    while (end > 0 && code[end - 1] == u'9')
        end--;
    const QString zeros(code.size() - end, u'0');
    if (end > 0 && isdigit(code[end - 1]))
        return code.first(end - 1) + QChar(code[end - 1].unicode() + 1) + zeros;
    return code.first(end) + u'1' + zeros;
}

QString f_getfirstletter(const QString &text)
{
    // The headings of an index for Chinese names: A to Z, by the pinyin of characters.
    static UErrorCode error = U_ZERO_ERROR;
    static const std::unique_ptr<icu::AlphabeticIndex::ImmutableIndex> index(
        icu::AlphabeticIndex(icu::Locale::getChinese(), error).buildImmutableIndex(error));
    Q_ASSERT(index);

    QString letters;
    for (const char32_t character : text.toUcs4()) {
        if (const int digit = QChar::digitValue(character); digit >= 0) {
            letters += QString::number(digit);
            continue;
        }
        if (character == U'长') { // in names as in 长江, not as in 校长
            letters += u'c';
            continue;
        }
        // Characters outside the normal headings, such as punctuation, add nothing.
        const auto *heading = index->getBucket(index->getBucketIndex(icu::UnicodeString(UChar32(character)), error));
        if (heading && heading->getLabelType() == U_ALPHAINDEX_NORMAL)
            letters += QChar(heading->getLabel()[0]).toLower();
    }
    return letters;
}

int f_getlevellen(const QString &lengths, int level)
{
    int length = 0;
    // Sums the first digits: 422 at level 2 gives 6. A level beyond the text gives 0.
    if (level <= lengths.size())
        for (int i = 0; i < level; i++)
            length += lengths[i].digitValue();
    return length;
}

QString f_replace(QString text, const QString &from, const QString &to)
{
    // Qt would insert the new text around each character if the searched text were empty.
    return from.isEmpty() ? text : text.replace(from, to);
}

void f_decodestrtoarray(const QString &text, QStringList &parts)
{
    parts.clear();
    // Blank parts are dropped: "a, ,b" gives a and b.
    for (const QString &part : text.split(u','))
        if (const QString trimmed = part.trimmed(); !trimmed.isEmpty())
            parts.append(trimmed);
}
