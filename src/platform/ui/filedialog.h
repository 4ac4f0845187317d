#pragma once

#include <QString>

#include <functional>

// Lets the user choose a file; returns 1 if one was chosen, otherwise 0. `path` is the whole path and `name` the file's
// own name; both also say where to begin, and an empty path means the user's documents. The filter is "text,pattern",
// repeated as needed; patterns match in any letter case. A missing extension is added.
int getopenfilename(const QString &title, QString &path, QString &name, const QString &extension = {},
                    const QString &filter = {});
int getsavefilename(const QString &title, QString &path, QString &name, const QString &extension = {},
                    const QString &filter = {});

// For tests: answers the dialogs in place of the user, with the path chosen or "".
struct FileDialogCall {
    QString title, path, name, extension, filter;
    bool saves;
};
void setfiledialoghook(std::function<QString(const FileDialogCall &)> hook);
