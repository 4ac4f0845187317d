#pragma once

#include <QList>
#include <QString>

#include <utility>

// Settings in text files: [section], below it key=value. Section and key are
// found in any letter case, and an empty section name is one, too. A value comes
// back exactly as it was written, line breaks included.

// The default only when the file, the section or the key is missing.
QString profilestring(const QString &file, const QString &section, const QString &key, const QString &standard = {});

// 1 or -1. Makes what is missing and leaves every other byte of the file as it
// is; a crash leaves the old file or the new one. A new file is GB18030.
int setprofilestring(const QString &file, const QString &section, const QString &key, const QString &value);
// The same for many keys of a section, with the file written once.
int setprofilestrings(const QString &file, const QString &section, const QList<std::pair<QString, QString>> &values);

// The machine's settings, by key path ("HKEY_LOCAL_MACHINE\Software\…") and name
// in any letter case. A missing one is "". A path without a root does nothing.
QString registryget(const QString &key, const QString &name);
int registryset(const QString &key, const QString &name, const QString &value);
int registryhide();                                          // from other users, from now on; before a password goes in
int registrydelete(const QString &key, const QString &name); // name "": the key with all below it
