#pragma once

#include <QString>
#include <QStringList>

// The code behind a code: KH009 → KH010, 999 → 1000, A → A1; empty stays empty.
QString f_inccode(const QString &code);

// What a name is found by: the initials of its characters' readings and its Latin
// letters and digits, all small: A4红茶 → a4hc.
QString f_getfirstletter(const QString &text);

// How long the codes of a level are in a code list whose levels add so many digits:
// ("233", 2) → 5. 0 when there is no such level.
int f_getlevellen(const QString &lengths, int level);

QString f_replace(QString text, const QString &from, const QString &to); // letter case counts

// The parts between commas without the blanks around them; empty parts are left out.
void f_decodestrtoarray(const QString &text, QStringList &parts);

inline bool f_str_isnull(const QString &text) { return text.isEmpty(); }

template <typename T> T f_iif(bool condition, const T &a, const T &b) { return condition ? a : b; }
