#pragma once

#include <QList>
#include <QString>

#include <utility>

// Settings in text files: [section], below it key=value. Section and key are found in any letter case, and a section
// name may be empty. A value comes back exactly as it was written, line breaks included.

// Returns `standard` only if the file, the section or the key is missing.
QString profilestring(const QString &file, const QString &section, const QString &key, const QString &standard = {});

// Returns 1 or -1. Creates what is missing and leaves every other byte of the file as it is; a crash leaves the old
// file or the new one. A new file is GB18030.
int setprofilestring(const QString &file, const QString &section, const QString &key, const QString &value);
// The same for many keys of a section, with the file written once.
int setprofilestrings(const QString &file, const QString &section, const QList<std::pair<QString, QString>> &values);

// The machine's settings, by key path ("HKEY_LOCAL_MACHINE\Software\…") and name
// in any letter case. A missing one is "". A path without a root does nothing.
QString registryget(const QString &key, const QString &name);
int registryset(const QString &key, const QString &name, const QString &value);
int registryhide();                                          // from other users; call it before storing a password
int registrydelete(const QString &key, const QString &name); // "" deletes the key with all below it
