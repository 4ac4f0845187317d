#pragma once

#include <QString>

class n_cst_string
{
public:
    // The last position of the pattern, counted from 1; 0 if there is none.
    int of_lastpos(const QString &text, const QString &pattern) const { return int(text.lastIndexOf(pattern)) + 1; }
};
