#pragma once

#include <QString>

// A number, date or code as an input method for Chinese has written it, in plain digits and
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
