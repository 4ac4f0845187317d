#pragma once

class QWindow;

// What Qt does not settle between the program and an X11 desktop. On any other these functions do nothing.

// GNOME asks each window that is clicked for a sign of life. After 5 s without one it offers to kill the program, and
// an Enter typed ahead accepts. So no window promises to answer.
void promisenoanswer(QWindow &window);

bool istypedelsewhere(); // the keyboard belongs to another program
void comeforward();      // the next window may take the keyboard all the same

// Some desktops leave the keyboard where it is when the user clicks the x of another window, or closes it from a panel.
void notecall(const void *event); // has to see each of the desktop's events for a window
bool iscalled();                  // whether the user has just done so; the next window then comes forward
