#pragma once

class QMouseEvent;
class QWidget;
class QWindow;

// True if the user cannot have meant what this press hits. Quick clicks on one spot are meant for what the first of
// them has hit, not for what it has opened or uncovered: a double click, even one that has slipped a little, or the
// third click of an impatient user. Nor is a click meant for a button of a box or dialog that was not there yet when
// the user aimed.
bool isstray(const QMouseEvent &press);                 // has to see every press, in order
void dialogopens(const QWindow &dialog, ulong lastkey); // lastkey: when a key last went down
bool isclickedagain();  // whether the last press came quickly after another one on the same spot
bool isdoubleclicked(); // so quickly that the user cannot have meant two clicks

// But a user who has picked an entry from a list may at once click the field below it. Unless that is a plain double
// click, the next key decides: a letter or digit is for that field, which now gets the click. True if it does.
bool decideclick(ulong typed); // when a letter or digit was typed; 0 for any other input
// A click in a list that has only chosen the entry just typed may be meant for the field below, too.
void doubtclick(QWidget &below);
