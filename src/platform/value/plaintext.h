#pragma once

#include <QString>

#include <algorithm>

// What is typed, pasted or scanned, in plain signs.

// Signs that nobody sees, which come along from web pages and phones. Those that join emoji, or the letters of some
// scripts, are none of them.
inline const QString unseensigns =
    QStringLiteral(u"\u00ad\u200b\u200e\u202a\u202c\u202d\u2060\u2066\u2068\u2069\ufeff");

// The text without them.
inline QString withoutunseen(QString text)
{
    for (const QChar sign : unseensigns)
        text.remove(sign);
    return text;
}

// A number or date as an input method for Chinese has written it, in plain digits and
// signs: －１２。５ is -12.5.
inline QString halfwidth(QString text)
{
    text = withoutunseen(text);
    for (QChar &c : text)
        if (c >= u'！' && c <= u'～')
            c = QChar(c.unicode() - u'！' + u'!');
        else if (c == u'。')
            c = u'.';
    return text;
}

// The same for a code. In one with Chinese the signs stay: its brackets may be meant as they are.
inline QString plaincode(QString text)
{
    text.removeIf([](QChar c) { return c.category() == QChar::Other_Format; }); // there is nothing to join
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
