#pragma once

class QMouseEvent;

// Quick clicks on one spot are meant for what the first of them has hit, and for nothing that it has opened or
// uncovered: a double click, also one that has slipped a little, and the third click of an impatient hand.
bool isstray(const QMouseEvent &press); // has to see each press, in their order
bool isclickedagain();                  // whether the last press came quickly behind another one on the same spot

// But who has picked an entry from a list may click at once on what lay below it. Where that is no plain double
// click, the next key tells: what is typed is for the field that was clicked, which is clicked now. True then.
bool decideclick(bool typed); // a letter or digit; false for all else that may come
