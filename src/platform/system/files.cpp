/*
 * Finds, compares, copies, reads and writes files, after resolvepath() has turned the given name
 * into a real path. Writing goes through QSaveFile, so the old content stays until commit()
 * succeeds. Reading a text settles its encoding by the byte order mark first and then by isutf8().
 * The settings folder, which chosenfolder can override, is where bare names lead.
 */
#include "platform/system/files.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSaveFile>
#include <QStandardPaths>
#include <QStringDecoder>

#include <filesystem>

using namespace Qt::StringLiterals;

static QString chosenfolder; // set only by tests

QString settingsfolder()
{
    return chosenfolder.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::AppConfigLocation) : chosenfolder;
}

void setsettingsfolder(const QString &folder) { chosenfolder = folder; }

// Replaces each part that does not exist with one that differs only in letter case, if there is one.
static QString withrealcase(const QString &path)
{
    QString found;
    for (const QString &part : path.split(u'/', Qt::SkipEmptyParts)) {
        QString name = part;
        // An exact match wins over one in another case. A part without any match keeps its
        // spelling, so the path of a file yet to be created works too: with /data/Reports present,
        // /data/reports/New.txt becomes /data/Reports/New.txt.
        if (!QFileInfo::exists(found + u'/' + part)) {
            const QStringList names = QDir(found + u'/').entryList(QDir::AllEntries | QDir::Hidden);
            const auto same = [&](const QString &other) { return other.compare(part, Qt::CaseInsensitive) == 0; };
            const auto other = std::find_if(names.cbegin(), names.cend(), same);
            name = other == names.cend() ? part : *other;
        }
        found += u'/' + name;
    }
    return found;
}

QString resolvepath(const QString &name)
{
    if (name.isEmpty())
        return {};
    const QString program = QCoreApplication::applicationDirPath();
    // Backslashes must go first, or cleanPath would not see the parts. Since it also removes "./",
    // the name ".\a.txt" counts as a bare one below.
    QString path = QDir::cleanPath(QString(name).replace(u'\\', u'/'));
    if (!path.contains(u'/'))
        path = settingsfolder() + u'/' + path;
    path = QDir(program).absoluteFilePath(path);

    const QFileInfo file(path);
    if (file.path() == program && file.suffix().compare("ini"_L1, Qt::CaseInsensitive) == 0)
        path = settingsfolder() + u'/' + file.fileName();
    return QFileInfo::exists(path) ? path : withrealcase(path);
}

bool fileexists(const QString &name) { return QFileInfo(resolvepath(name)).isFile(); }

bool samefile(const QString &a, const QString &b)
{
    const QString x = resolvepath(a), y = resolvepath(b);
    std::error_code error; // when one of them is missing
    // Equal paths count as the same even if no such file exists. Passing error makes equivalent()
    // return false for a missing file instead of throwing.
    return x == y || std::filesystem::equivalent(x.toStdString(), y.toStdString(), error);
}

int copyfile(const QString &source, const QString &target)
{
    QFile from(resolvepath(source));
    QSaveFile to(resolvepath(target));
    if (!from.open(QIODevice::ReadOnly) || !to.open(QIODevice::WriteOnly))
        return -1;
    while (!from.atEnd()) {
        const QByteArray piece = from.read(1 << 20);
        // An empty piece before the end means that reading failed; without this test the loop
        // might never finish.
        if (piece.isEmpty() || to.write(piece) != piece.size())
            return -1;
    }
    return to.commit() ? 1 : -1;
}

int deletefile(const QString &name) { return QFile::remove(resolvepath(name)) ? 1 : -1; }

int readtext(const QString &name, QString &text)
{
    QFile file(resolvepath(name));
    if (!file.open(QIODevice::ReadOnly))
        return -1;
    const QByteArray bytes = file.readAll();
    const auto marked = QStringConverter::encodingForData(bytes);
    // The mark has to be tried first, since UTF-16 would otherwise be taken for one of the other
    // two encodings.
    if (marked)
        text = QStringDecoder(*marked)(bytes);
    else
        text = isutf8(bytes) ? QString::fromUtf8(bytes) : QString(QStringDecoder("GB18030")(bytes));
    return 1;
}

int writetext(const QString &name, const QString &text)
{
    // The byte order mark shows spreadsheets and old editors the encoding; an ASCII text needs none.
    const QByteArray bytes = text.toUtf8();
    // The sizes agree only for ASCII, because any other character takes more bytes in UTF-8 than
    // units in a QString: 中 has three bytes and one unit.
    const QByteArray mark = bytes.size() == text.size() ? "" : "\xef\xbb\xbf";
    return writebytes(name, mark + bytes);
}

int writebytes(const QString &name, const QByteArray &bytes)
{
    const QString path = resolvepath(name);
    // QSaveFile opens a temporary file in the target's folder, so the folder must exist by then.
    QDir().mkpath(QFileInfo(path).path());
    QSaveFile file(path);
    return file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && file.commit() ? 1 : -1;
}

bool isutf8(QByteArrayView bytes)
{
    // In UTF-8 Chinese characters take three bytes. Two-byte characters prove nothing: many in GB18030 look the same.
    const auto three = [](char c) { return quint8(c) >= 0xe0; };
    // Pure ASCII gives false as well, which makes no difference to readtext(), as GB18030 encodes
    // ASCII the same way.
    return std::any_of(bytes.begin(), bytes.end(), three) && QUtf8StringView(bytes.data(), bytes.size()).isValidUtf8();
}
