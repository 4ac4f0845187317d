#pragma once

#include <QByteArray>
#include <QString>

// Files by the names that windows use: with \ or /, in any letter case, relative
// ones too. Every function here and in profile.h passes them through resolvepath.

// Where settings lie. By default what the desktop keeps for each user and program.
QString settingsfolder();
void setsettingsfolder(const QString &folder); // for tests

// The full path. A bare name and an ini file of the application folder mean the
// settings folder, another relative name the application folder. A file that
// exists is found whatever its letter case.
QString resolvepath(const QString &name);

bool fileexists(const QString &name);
bool samefile(const QString &a, const QString &b); // links to one file count as the same

// These answer 1, or -1 when it could not be done. A file is replaced as a whole or
// not at all, and writing makes its folder.
int copyfile(const QString &source, const QString &target);
int deletefile(const QString &name);
// Reads UTF-8, UTF-16 and GB18030, writes UTF-8.
int readtext(const QString &name, QString &text);
int writetext(const QString &name, const QString &text);
int writebytes(const QString &name, const QByteArray &bytes);

// Whether a text of unknown origin is UTF-8; else it counts as GB18030.
bool isutf8(QByteArrayView bytes);
