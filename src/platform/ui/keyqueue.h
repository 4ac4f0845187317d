#pragma once

class QKeyEvent;
class QObject;

// Begins to keep keys and clicks in one order with posted calls, boxes and dialogs. Answers
// the event filter that does it, which has to see every event first.
QObject *queuekeys();

bool iscomposing();                    // a text in the input method
bool iscomposed(const QKeyEvent &key); // by the input method, to which a key belongs that has just led to a text
// Whether a key that waits for the window behind was pressed just before this one; in milliseconds.
bool istypedon(const QKeyEvent &key, ulong pause);
