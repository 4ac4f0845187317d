#pragma once

// Saves the keys that X11 loses while a box or dialog closes; does nothing without X11.
void savelostkeys();
