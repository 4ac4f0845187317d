#pragma once

#include <QString>

#include <algorithm>

// A number or date as an input method for Chinese has written it, in plain digits and
// signs: －１２。５ is -12.5. The text keeps its length.
inline QString halfwidth(QString text)
{
    for (QChar &c : text)
        if (c >= u'！' && c <= u'～')
            c = QChar(c.unicode() - u'！' + u'!');
        else if (c == u'。')
            c = u'.';
    return text;
}

// The same for a code, unless it has Chinese in it: there the brackets may be meant as they are.
inline QString plaincode(const QString &text)
{
    const QString plain = halfwidth(text);
    return std::ranges::all_of(plain, [](QChar c) { return c < QChar(128); }) ? plain : text;
}
