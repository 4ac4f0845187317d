#pragma once

#include <QByteArray>
#include <QPixmap>
#include <QString>

// Pictures by the names that windows use, such as pic\32\save.bmp. Separators, letter case and the extension of a
// built-in picture do not matter. Built-in ones are drawn for the density of the screen, a missing one is null. A name
// such as Custom039! is one of the layer's own.

QString resolvepicture(const QString &name);          // its file, "" when there is none
QPixmap loadpicture(const QString &name);             // in its own size
QPixmap loadpicture(const QString &name, QSize size); // in that size; a drawing stays sharp
void readahead(const QString &name);                  // begins to read it in another thread
QPixmap readpicture(const QByteArray &bytes);         // a picture file's content
QByteArray picturebytes(const QImage &picture);       // the reverse, with the density

// Makes the pixels of that colour transparent; by default, of the top left pixel's colour.
void settransparent(QImage &picture, int colour = -1);
