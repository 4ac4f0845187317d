#pragma once

#include <QString>

// The form in which p_yhxxb.yhmm holds a password: salted, one way, and without
// regard to letter case. Takes some hundredths of a second, so that nobody tries many.
QString hashpassword(const QString &password);

// Whether this is the password behind the stored text, which may also be the password in
// the clear. An empty one never matches.
bool checkpassword(const QString &password, const QString &stored);
