#pragma once

#include "platform/system/files.h"

// Files, with the return values that windows expect.
class n_cst_filesrv
{
public:
    int of_readfile(const QString &path, QString &text) const { return readtext(path, text); } // below 0: failed
    int of_writefile(const QString &path, const QString &text) const { return writetext(path, text); } // 1 or -1
    int of_copyfile(const QString &from, const QString &to) const { return copyfile(from, to) == 1 ? 1 : 0; }
};
