#pragma once

class QWindow;

// What Qt leaves open between the program and an X11 desktop. On any other nothing is known or done here.

// GNOME asks each window that is clicked for a sign of life. After 5 s without one it offers to end the program, and
// Enter, typed ahead, does. So no window promises to answer.
void promisenoanswer(QWindow &window);

bool istypedelsewhere(); // the keyboard belongs to another program
void comeforward();      // what opens next may take it all the same
