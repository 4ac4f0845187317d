#pragma once

class QKeyEvent;
class QObject;
class QWindow;

// Begins to keep keys and clicks in order with posted calls, boxes and dialogs. Returns the event filter that does it,
// which has to see every event first.
QObject *queuekeys();

void forgetbehind(const QWindow *dialog); // drops what was typed before it opened, and waits for it to close
// Drops what was typed and clicked in the window in front while the program was busy. Other events run.
void dropinput();

bool iscomposing();                    // whether the input method is composing a text
bool iscomposed(const QKeyEvent &key); // offers the input method a key that has just opened an edit; true if taken
// Whether a key that waits for the window behind was pressed less than `pause` milliseconds before this one.
bool istypedon(const QKeyEvent &key, ulong pause);
