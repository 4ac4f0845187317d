#pragma once

// Saves the keys that X11 loses while a box or dialog closes; nothing elsewhere.
void savelostkeys();
