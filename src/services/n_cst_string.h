#pragma once

#include <QString>

class n_cst_string
{
public:
    // Where the pattern stands last, counted from 1; 0 for nowhere.
    int of_lastpos(const QString &text, const QString &pattern) const { return int(text.lastIndexOf(pattern)) + 1; }
};
