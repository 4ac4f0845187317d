#pragma once

#include <QString>

#include <algorithm>

// Functions that turn what is typed, pasted or scanned into plain characters.

// Invisible characters that come along from web pages and phones. Those that join emoji, or the letters of some
// scripts, are not among them.
inline const QString unseensigns =
    QStringLiteral(u"\u00ad\u200b\u200e\u202a\u202c\u202d\u2060\u2066\u2068\u2069\ufeff");

// The text without them.
inline QString withoutunseen(QString text)
{
    for (const QChar sign : unseensigns)
        text.remove(sign);
    return text;
}

// A number or date typed with a Chinese input method, in plain characters: －１２。５ becomes -12.5.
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

// The same for a code. If it contains Chinese, only letters and digits change: its wide brackets may be intended.
inline QString plaincode(QString text)
{
    text.removeIf([](QChar c) { return c.category() == QChar::Other_Format; }); // a code has nothing to join
    QString plain = halfwidth(text);
    if (std::ranges::any_of(plain, [](QChar c) { return c >= QChar(128); }))
        for (qsizetype i = 0; i < text.size(); i++)
            if (!plain[i].isLetterOrNumber())
                plain[i] = text[i];
    return plain;
}

// The reverse: as the input method writes it.
inline QString fullwidth(QString text)
{
    for (QChar &c : text)
        if (c >= u'!' && c <= u'~')
            c = QChar(c.unicode() - u'!' + u'！');
    return text;
}
