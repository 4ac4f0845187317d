/*
 * Helpers for codes and short texts: counting a code up, measuring its levels, splitting,
 * replacing and shortening. The largest part derives search initials: f_getfirstletter walks
 * through a name once, tries the table of words at each place and falls back on initial() for a
 * single character.
 */
#include "services/texts.h"

#include <unicode/alphaindex.h>

// ASCII digits only, because f_inccode adds one to the character itself.
static bool isdigit(QChar c) { return c >= u'0' && c <= u'9'; }

QString f_inccode(const QString &code)
{
    if (code.isEmpty())
        return {};
    qsizetype end = code.size();
    // Skips the trailing nines, which turn into zeros. KH099 stops after KH0; the 0 becomes 1 and
    // two zeros follow, giving KH100.
    while (end > 0 && code[end - 1] == u'9')
        end--;
    const QString zeros(code.size() - end, u'0');
    if (end > 0 && isdigit(code[end - 1]))
        return code.first(end - 1) + QChar(code[end - 1].unicode() + 1) + zeros;
    // No digit is left to take the carry, so the code grows by one character: K99 becomes K100.
    return code.first(end) + u'1' + zeros;
}

QString f_firstlines(const QStringList &lines)
{
    return lines.mid(0, mostlines).join("\r\n") + (lines.size() > mostlines ? "\r\n…" : "");
}

// Words in which a character does not have its usual reading. The first match is used.
static const std::pair<QStringView, QStringView> words[] = {
    {u"银行", u"yh"}, {u"商行", u"sh"}, {u"行业", u"hy"}, {u"分行", u"fh"},    {u"支行", u"zh"},    {u"总行", u"zh"},
    {u"农行", u"nh"}, {u"建行", u"jh"}, {u"工行", u"gh"}, {u"洋行", u"yh"},    {u"琴行", u"qh"},    {u"茶行", u"ch"},
    {u"酒行", u"jh"}, {u"米行", u"mh"}, {u"粮行", u"lh"}, {u"药行", u"yh"},    {u"车行", u"ch"},    {u"金行", u"jh"},
    {u"布行", u"bh"}, {u"鞋行", u"xh"}, {u"闵行", u"mh"}, {u"贸易行", u"myh"}, {u"批发行", u"pfh"}, {u"重庆", u"cq"},
    {u"重阳", u"cy"}, {u"厦门", u"xm"}, {u"蚌埠", u"bb"}, {u"番禺", u"py"},    {u"乐清", u"yq"},    {u"西藏", u"xz"},
    {u"藏族", u"zz"}, {u"会计", u"kj"}, {u"音乐", u"yy"}, {u"乐器", u"yq"},    {u"人参", u"rs"},    {u"海参", u"hs"},
    {u"洋参", u"ys"}, {u"调味", u"tw"}, {u"调料", u"tl"}, {u"调和", u"th"},    {u"空调", u"kt"},    {u"便宜", u"py"},
    {u"薄荷", u"bh"}, {u"厂长", u"cz"}, {u"店长", u"dz"}, {u"校长", u"xz"},    {u"董事长", u"dsz"}, {u"咖喱", u"gl"},
    {u"阿胶", u"ej"}, {u"茄", u"q"},    {u"弹", u"t"},    {u"蛤", u"g"},       {u"曾", u"z"},       {u"翟", u"z"},
    {u"晟", u"s"},    {u"长", u"c"}, // in names as in 长江 and 长沙
};

// The initial of a single character; empty for punctuation and symbols.
static QString initial(char32_t character)
{
    // The headings of an index for Chinese names: A to Z, by the pinyin of characters.
    static UErrorCode error = U_ZERO_ERROR;
    // Built on the first call and kept for the life of the program.
    static const std::unique_ptr<icu::AlphabeticIndex::ImmutableIndex> index(
        icu::AlphabeticIndex(icu::Locale::getChinese(), error).buildImmutableIndex(error));
    Q_ASSERT(index);

    // Digits of other scripts and widths become plain ones too: a full-width ５ gives 5.
    if (const int digit = QChar::digitValue(character); digit >= 0)
        return QString::number(digit);
    const auto *heading = index->getBucket(index->getBucketIndex(icu::UnicodeString(UChar32(character)), error));
    // Characters outside the headings fall into buckets of another label type.
    if (!heading || heading->getLabelType() != U_ALPHAINDEX_NORMAL)
        return {};
    return QChar(heading->getLabel()[0]).toLower();
}

QString f_getfirstletter(const QString &text)
{
    QString letters;
    for (QStringView rest = text; !rest.isEmpty();) {
        // The table's order decides, so an entry hides any later one that begins with it. 重庆店
        // takes cq from the table, then d from initial().
        const auto word = std::ranges::find_if(words, [&](const auto &each) { return rest.startsWith(each.first); });
        if (word != std::end(words)) {
            letters += word->second;
            rest = rest.sliced(word->first.size());
            continue;
        }
        // A character beyond the basic plane takes two QChars, which must be read and skipped
        // together.
        const bool pair = rest.size() > 1 && rest[0].isHighSurrogate();
        letters += initial(pair ? QChar::surrogateToUcs4(rest[0], rest[1]) : rest[0].unicode());
        rest = rest.sliced(pair ? 2 : 1);
    }
    return letters;
}

int f_getlevellen(const QString &lengths, int level)
{
    int length = 0;
    // Level 3 of "233" gives 2 + 3 + 3 = 8. Level 4 is past the end and gives 0, not the sum so
    // far.
    if (level <= lengths.size())
        for (int i = 0; i < level; i++)
            length += lengths[i].digitValue();
    return length;
}

QString f_replace(QString text, const QString &from, const QString &to)
{
    // QString::replace with an empty pattern would insert the new text around every character.
    return from.isEmpty() ? text : text.replace(from, to);
}

void f_decodestrtoarray(const QString &text, QStringList &parts)
{
    // The former contents are dropped before text is read, so text must not be an entry of parts.
    // "a, ,b" gives a and b.
    parts.clear();
    for (const QString &part : text.split(u','))
        if (const QString trimmed = part.trimmed(); !trimmed.isEmpty())
            parts.append(trimmed);
}
