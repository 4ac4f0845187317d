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

// The same for a code. In one with Chinese the signs stay: its brackets may be meant as they are.
inline QString plaincode(const QString &text)
{
    QString plain = halfwidth(text);
    if (std::ranges::any_of(plain, [](QChar c) { return c >= QChar(128); }))
        for (qsizetype i = 0; i < text.size(); i++)
            if (!plain[i].isLetterOrNumber())
                plain[i] = text[i];
    return plain;
}

// And as the input method would have written it.
inline QString fullwidth(QString text)
{
    for (QChar &c : text)
        if (c >= u'!' && c <= u'~')
            c = QChar(c.unicode() - u'!' + u'！');
    return text;
}
