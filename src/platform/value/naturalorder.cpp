/*
 * Builds the key in one pass, with the length of a digit run, plus 10, before the run: A2 becomes
 * a112 and A10 becomes a1210.
 */
#include "platform/value/naturalorder.h"

static bool isdigit(QChar c) { return c >= u'0' && c <= u'9'; }

QString naturalorder(const QString &code)
{
    QString key;
    key.reserve(code.size() + 6);
    for (qsizetype at = 0, end; at < code.size(); at = end) {
        end = at + 1;
        if (!isdigit(code[at])) {
            key += code[at] >= u'A' && code[at] <= u'Z' ? QChar(code[at].unicode() + 32) : code[at];
            continue;
        }
        while (end < code.size() && isdigit(code[end]))
            end++;
        // Starting at 10 keeps the prefix two digits wide for runs of up to 89.
        if (code[at] != u'0')
            key += QString::number(10 + end - at); // a longer number is greater
        key += QStringView(code).sliced(at, end - at);
    }
    return key;
}
