#pragma once

#include <QString>

// The form in which p_yhxxb.yhmm holds a password: a salted hash that ignores letter
// case. Takes some hundredths of a second on purpose, to slow down guessing.
QString hashpassword(const QString &password);

// Whether the password matches the stored text: its hash, or the password in plain text.
// An empty stored text matches nothing.
bool checkpassword(const QString &password, const QString &stored);
