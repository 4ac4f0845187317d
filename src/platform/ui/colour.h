#pragma once

#include <QColor>

// Colours are numbers: red + 256 × green + 65536 × blue, or one of these.
constexpr int WindowText = 33554432;
constexpr int ButtonFace = 67108864; // 79741120 is the same
constexpr int Transparent = 536870912;
constexpr int NoColour = -1;

QColor textcolour(int colour); // any negative number is window text
QColor fillcolour(int colour); // invalid when nothing is filled
bool ispaper(int colour);      // white, the windows' own colour or none: labels do not paint these
int colournumber(const QColor &colour);
int getsyscolor(int index); // 15 is the button face
