#include "platform/system/profile.h"
#include "platform/system/files.h"

#include <QCoreApplication>
#include <QTemporaryDir>

#include <cstdlib>

static void require(bool holds)
{
    if (!holds)
        abort();
}

// The input is a file, a zero byte, and the section, key and value to write into the file, each on a line.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    static int count = 0;
    static QCoreApplication application(count, nullptr);
    static const QTemporaryDir folder(QStringLiteral("/dev/shm/fuzz"));
    setsettingsfolder(folder.path());

    const QByteArray input(reinterpret_cast<const char *>(data), qsizetype(size));
    const qsizetype end = input.indexOf('\0');
    if (end < 0)
        return -1;
    const QString words = QString::fromUtf8(input.sliced(end + 1));
    const QString file = QStringLiteral("a.ini"), section = words.section(u'\n', 0, 0),
                  key = words.section(u'\n', 1, 1), value = words.section(u'\n', 2);
    // The beginning fixes the encoding, which could otherwise change with the random bytes; the end
    // keeps half a character from being completed by what is written after it.
    const QByteArray begin = size % 2 ? "\xef\xbb\xbf" : ";\xff\n";
    writebytes(file, begin + input.first(end) + '\n');

    const QString neighbour = key + u'2', before = profilestring(file, section, neighbour);
    if (setprofilestring(file, section, key, value) == 1)
        require(profilestring(file, section, key) == value);
    require(profilestring(file, section, neighbour) == before);
    return 0;
}
