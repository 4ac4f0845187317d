/*
 * Gives each test a temporary settings folder of its own and clears the global setting again when
 * the test ends.
 */
#pragma once

#include "tests/platform/print.h"

#include "platform/system/files.h"

#include <QTemporaryDir>

// An empty settings folder.
class SettingsTest : public testing::Test
{
protected:
    SettingsTest() { setsettingsfolder(folder.path()); }
    ~SettingsTest() override { setsettingsfolder({}); }

    // The text for a missing file keeps it apart from an empty one.
    QByteArray bytes(const QString &name) const
    {
        QFile file(folder.filePath(name));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : "no file";
    }

    QTemporaryDir folder;
};
