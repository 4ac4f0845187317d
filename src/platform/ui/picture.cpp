/*
 * Finds the file for a picture name, reads it and keeps the result in Qt's pixmap cache. A
 * built-in drawing is preferred to a file on disk, and is rendered with as many pixels as the
 * screen's density asks for. readahead() starts the reading in a thread, and a later loadpicture()
 * without a size collects the image from there. The table between them has no lock, so both belong
 * on the GUI thread. The remaining functions carry a picture with its density to and from bytes,
 * and clear one colour.
 */
#include "platform/ui/picture.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QGuiApplication>
#include <QImageReader>
#include <QPainter>
#include <QPixmapCache>
#include <QSvgRenderer>

#include <future>

namespace
{
const QString density = "density"; // pixels of the picture for each pixel of the layout

QHash<QString, std::shared_future<QImage>> ahead; // what readahead() has begun to read, by file

bool isdrawing(const QString &file) { return file.endsWith(".svg"); }

// In its own size unless another is given.
QImage readfile(const QString &file, qreal ratio, QSize size = {})
{
    if (!isdrawing(file)) {
        QImageReader reader(file);
        // Without a size this stays an invalid one, and the reader then does not scale.
        reader.setScaledSize(size * ratio);
        return reader.read();
    }
    QSvgRenderer drawing(file);
    // A drawing of 24 by 24 at a ratio of 1.5 gets 36 by 36 pixels; the caller then sets the
    // ratio, which brings it back to 24 in the layout.
    QImage picture((size.isValid() ? size : drawing.defaultSize()) * ratio, QImage::Format_ARGB32_Premultiplied);
    // A new QImage holds arbitrary memory, which would show through wherever the drawing paints
    // nothing.
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    drawing.render(&painter);
    return picture;
}

qreal ratioof(const QString &file) { return isdrawing(file) ? qGuiApp->devicePixelRatio() : 1; }

// The file at that path below the folder, in any letter case.
QString findbelow(const QString &folder, const QString &path)
{
    QString found = folder;
    const QStringList parts = path.split('/', Qt::SkipEmptyParts);
    // Goes down one level at a time, since the file system may tell letter case apart:
    // Pic/SAVE.bmp finds pic/save.bmp.
    for (const QString &part : parts) {
        const QStringList names = QDir(found).entryList();
        const auto same = [&part](const QString &name) { return name.compare(part, Qt::CaseInsensitive) == 0; };
        const auto name = std::find_if(names.begin(), names.end(), same);
        if (name == names.end())
            return {};
        found += '/' + *name;
    }
    return QFileInfo(found).isFile() ? found : QString();
}
}

QString resolvepicture(const QString &name)
{
    const QString path = QString(name).replace('\\', '/');
    if (path.isEmpty())
        return {};
    // Custom039! becomes stock/custom039. and pic\32\save.bmp becomes pic/32/save. so that only
    // svg has to be added.
    QString builtin = path.endsWith('!') ? "stock/" + path.toLower().chopped(1) + '.' : path.toLower();
    builtin.truncate(builtin.lastIndexOf('.') + 1);
    for (const QString folder : {":/", ":/pic/"})
        if (QFile::exists(folder + builtin + "svg"))
            return folder + builtin + "svg";
    if (QFileInfo(path).isAbsolute())
        return QFileInfo(path).isFile() ? path : QString();
    return findbelow(QCoreApplication::applicationDirPath(), path);
}

void readahead(const QString &name)
{
    const QString file = resolvepicture(name);
    // The ratio is worked out before the thread starts. The thread makes a QImage, as a QPixmap
    // belongs to the GUI thread.
    ahead.insert(file, std::async(std::launch::async, readfile, file, ratioof(file), QSize()));
}

QPixmap loadpicture(const QString &name)
{
    const QString file = resolvepicture(name);
    if (file.isEmpty())
        return {};
    const qreal ratio = ratioof(file);
    const QString key = file + '@' + QString::number(ratio);
    QPixmap picture;
    if (QPixmapCache::find(key, &picture))
        return picture;

    // Each image read ahead is used once, and get() waits if the thread is still busy. After that
    // the cache answers, or the file is read again.
    const std::shared_future<QImage> begun = ahead.take(file);
    picture = QPixmap::fromImage(begun.valid() ? begun.get() : readfile(file, ratio));
    picture.setDevicePixelRatio(ratio);
    QPixmapCache::insert(key, picture);
    return picture;
}

QPixmap loadpicture(const QString &name, QSize size)
{
    const qreal ratio = qGuiApp->devicePixelRatio();
    const QString key = QStringLiteral("%1@%2 %3x%4").arg(name).arg(ratio).arg(size.width()).arg(size.height());
    QPixmap picture;
    if (QPixmapCache::find(key, &picture))
        return picture;
    picture = QPixmap::fromImage(readfile(resolvepicture(name), ratio, size));
    picture.setDevicePixelRatio(ratio);
    QPixmapCache::insert(key, picture);
    return picture;
}

QPixmap readpicture(const QByteArray &bytes)
{
    QImage picture = QImage::fromData(bytes);
    // Without a stored density the text is empty and gives 0, so the picture keeps its own ratio.
    if (const qreal ratio = picture.text(density).toDouble(); ratio > 0)
        picture.setDevicePixelRatio(ratio);
    return QPixmap::fromImage(picture);
}

QByteArray picturebytes(const QImage &picture)
{
    QImage copy = picture;
    // The image format does not keep Qt's pixel ratio by itself, so it travels as a text in the
    // PNG.
    copy.setText(density, QString::number(picture.devicePixelRatio()));
    QByteArray bytes;
    QBuffer buffer(&bytes);
    copy.save(&buffer, "PNG");
    return bytes;
}

void settransparent(QImage &picture, int colour)
{
    if (picture.isNull())
        return;
    picture.convertTo(QImage::Format_ARGB32);
    // Red is in the lowest byte: 255 is pure red, 65280 pure green. Only exact matches are
    // cleared, so blended edges stay.
    const QRgb cleared = colour < 0 ? picture.pixel(0, 0) : qRgb(colour & 255, colour >> 8 & 255, colour >> 16 & 255);
    for (int y = 0; y < picture.height(); ++y) {
        QRgb *line = reinterpret_cast<QRgb *>(picture.scanLine(y));
        std::replace(line, line + picture.width(), cleared, qRgba(0, 0, 0, 0));
    }
}
