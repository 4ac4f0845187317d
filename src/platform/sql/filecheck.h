#pragma once

#include "platform/sql/sqlerror.h"

#include <QObject>

#include <functional>
#include <thread>

// Checks a whole file for damage. Takes some 0.1 s per 30 MB, but 1 s if a hard disk has to read them first.
SqlError checkfile(const QString &file);

// The same in the background, without holding up work on the file. `found` is called from the event loop, and only if
// the file is damaged. Deleting the object ends the check.
class FileCheck
{
public:
    FileCheck(const QString &file, std::function<void(const SqlError &)> found);

private:
    QObject receiver_;
    std::jthread thread_;
};
