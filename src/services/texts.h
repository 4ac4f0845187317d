#pragma once

#include <QString>
#include <QStringList>

// The next code: KH009 → KH010, 999 → 1000, A → A1; empty stays empty.
QString f_inccode(const QString &code);

// What a name is found by: the pinyin initials of its Chinese characters and its Latin
// letters and digits, all in lower case: A4红茶 → a4hc.
QString f_getfirstletter(const QString &text);

// The length of a code at that level, given how many digits each level adds:
// ("233", 2) → 5. 0 when there is no such level.
int f_getlevellen(const QString &lengths, int level);

// The first of these lines, as a message box with all of them might not fit on the screen.
inline constexpr int mostlines = 8;
QString f_firstlines(const QStringList &lines);

QString f_replace(QString text, const QString &from, const QString &to); // case-sensitive

// The parts between commas without the blanks around them; empty parts are left out.
void f_decodestrtoarray(const QString &text, QStringList &parts);

inline bool f_str_isnull(const QString &text) { return text.isEmpty(); }

template <typename T> T f_iif(bool condition, const T &a, const T &b) { return condition ? a : b; }
