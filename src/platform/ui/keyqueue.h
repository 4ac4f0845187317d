#pragma once

class QKeyEvent;
class QObject;
class QWindow;

// Begins to keep keys and clicks in one order with posted calls, boxes and dialogs. Answers
// the event filter that does it, which has to see every event first.
QObject *queuekeys();

void forgetbehind(const QWindow *dialog); // what was typed before it stood
// Forgets what was typed and clicked in the window in front while the program was busy. Other events run.
void dropinput();

bool iscomposing();                    // a text in the input method
bool iscomposed(const QKeyEvent &key); // offers the input method a key that has just opened an edit; true if taken
// Whether a key that waits for the window behind was pressed less than `pause` milliseconds before this one.
bool istypedon(const QKeyEvent &key, ulong pause);
