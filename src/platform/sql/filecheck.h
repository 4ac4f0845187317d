#pragma once

#include "platform/sql/sqlerror.h"

#include <QObject>

#include <functional>
#include <thread>

// Looks through a whole file for damage: some 0.1 s for each 30 MB, but 1 s when a hard disk has to read them first.
SqlError checkfile(const QString &file);

// The same beside the work on the file, which it does not hold up. What it finds arrives
// through the event loop; a sound file is not reported. Deleting it ends the search.
class FileCheck
{
public:
    FileCheck(const QString &file, std::function<void(const SqlError &)> found);

private:
    QObject receiver_;
    std::jthread thread_;
};
