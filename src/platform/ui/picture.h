#pragma once

#include <QByteArray>
#include <QPixmap>
#include <QString>

// Pictures by the names that windows use, such as pic\32\save.bmp. Separators,
// letter case and the ending of a built-in picture do not matter. Built-in ones
// are drawn for the density of the screen, a missing one is null. A name such as
// Custom039! is one of the layer's stock.

QString resolvepicture(const QString &name);          // its file, "" when there is none
QPixmap loadpicture(const QString &name);             // in its own size
QPixmap loadpicture(const QString &name, QSize size); // in that one; a drawing stays sharp
void readahead(const QString &name);                  // in another thread, until it is loaded
QPixmap readpicture(const QByteArray &bytes);         // a picture file's content
QByteArray picturebytes(const QImage &picture);       // and back, the density included

// Clears the pixels of that colour; without a colour, of the top left one's.
void settransparent(QImage &picture, int colour = -1);
