#pragma once

class QMouseEvent;

// Quick clicks on one spot are meant for what the first of them has hit, and for nothing that it has opened or
// uncovered: a double click, also one that has slipped a little, and the third click of an impatient hand.
// Qt tells of a double click twice: as a press, which reaches no widget, and as a double click.
bool isstray(const QMouseEvent &press); // has to see each press, in their order
bool isclickedagain(); // whether the last press came quickly behind another one on the same spot
