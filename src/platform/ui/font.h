#pragma once

#include <QFont>
#include <QFontMetrics>
#include <QString>

// A font by the name that windows and grids give it: 宋体, 楷体_GB2312, Arial. Every name gets an installed font with
// Chinese characters, an unknown one the font of 宋体. A negative size is in points, at 96 dots to the inch on every
// screen, so that a text keeps its proportion to the layout.
QFont makefont(const QString &face = {}, int size = -9, int weight = 400);

// Cuts the middle out of a text that is too wide, since names differ at their beginning or at their end.
QString shortened(const QString &text, const QFontMetricsF &metrics, qreal width);
