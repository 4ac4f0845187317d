#pragma once

#include <QFont>
#include <QFontMetrics>
#include <QString>

// A font by the name that windows and grids give it: 宋体, 楷体_GB2312, Arial. All
// names lead to an installed font with Chinese characters, unknown ones to that
// of 宋体. A negative size is in points, 96 dots to the inch on every screen, so
// that a text keeps its proportion to the layout.
QFont makefont(const QString &face = {}, int size = -9, int weight = 400);

// A text that finds no room loses its middle, since names differ at their beginning or at their end.
QString shortened(const QString &text, const QFontMetricsF &metrics, qreal width);
