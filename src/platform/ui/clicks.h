#pragma once

class QMouseEvent;
class QWidget;
class QWindow;

// Quick clicks on one spot are meant for what the first of them has hit, and for nothing that it has opened or
// uncovered: a double click, also one that has slipped a little, and the third click of an impatient hand. Nor is one
// meant for a button of a box or dialog that was not there yet when the hand aimed.
bool isstray(const QMouseEvent &press);                 // has to see each press, in their order
void dialogopens(const QWindow &dialog, ulong lastkey); // by the clock of keys and clicks
bool isclickedagain();                  // whether the last press came quickly behind another one on the same spot
bool isdoubleclicked();                 // so quickly that nobody has meant two clicks

// But who has picked an entry from a list may click at once on what lay below it. Where that is no plain double
// click, the next key tells: what is typed is for the field that was clicked, which is clicked now. True then.
bool decideclick(ulong typed); // when a letter or digit was; 0 for all else that may come
// The same holds for a click that has chosen nothing but what had just been typed.
void doubtclick(QWidget &below);
