#pragma once

class QWindow;

// What Qt leaves open between the program and an X11 desktop. On any other nothing is known or done here.

// GNOME asks each window that is clicked for a sign of life. After 5 s without one it offers to end the program, and
// Enter, typed ahead, does. So no window promises to answer.
void promisenoanswer(QWindow &window);

bool istypedelsewhere(); // the keyboard belongs to another program
void comeforward();      // what opens next may take it all the same

// Some desktops leave the keyboard where it is when the user clicks the x of another window, or closes it from a panel.
void notecall(const void *event); // each of the desktop's events for a window
bool iscalled();                  // in that way, and just now; what opens next comes forward then
