#pragma once

#include <QByteArray>
#include <QString>

// Files by the names that the application uses: with \ or /, in any letter case, relative ones too. Every function here
// and in profile.h passes them through resolvepath.

// The folder of the settings. By default the one that the desktop keeps for each user and program.
QString settingsfolder();
void setsettingsfolder(const QString &folder); // for tests

// The full path. A bare name, or an ini file in the application folder, means a file in the settings folder; other
// relative names begin at the application folder. An existing file is found whatever its letter case.
QString resolvepath(const QString &name);

bool fileexists(const QString &name);
bool samefile(const QString &a, const QString &b); // links to one file count as the same

// These return 1, or -1 on failure. A file is replaced as a whole or not at all. writetext and writebytes create
// its folder, copyfile does not.
int copyfile(const QString &source, const QString &target);
int deletefile(const QString &name);
// Reads UTF-8, UTF-16 and GB18030, writes UTF-8.
int readtext(const QString &name, QString &text);
int writetext(const QString &name, const QString &text);
int writebytes(const QString &name, const QByteArray &bytes);

// Whether a text of unknown origin is UTF-8; otherwise it is taken for GB18030.
bool isutf8(QByteArrayView bytes);
