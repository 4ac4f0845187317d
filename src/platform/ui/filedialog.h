#pragma once

#include <QString>

#include <functional>

// Lets the user choose a file: 1 when one was chosen. Path is the whole path and name the file's own
// name; both say where to begin, an empty path among the user's documents. The filter is "text,pattern"
// as often as wanted; patterns match in any letter case. A missing extension is added.
int getopenfilename(const QString &title, QString &path, QString &name, const QString &extension = {},
                    const QString &filter = {});
int getsavefilename(const QString &title, QString &path, QString &name, const QString &extension = {},
                    const QString &filter = {});

// Answers the dialogs in place of the user, for tests: the path chosen, "" for none.
struct FileDialogCall {
    QString title, path, name, extension, filter;
    bool saves;
};
void setfiledialoghook(std::function<QString(const FileDialogCall &)> hook);
