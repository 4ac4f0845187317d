#pragma once

// The number of message boxes and file dialogs shown so far; code that shows one counts it here first. If the number
// grows while a handler runs, the handler has shown one: a refused edit, for example, is then not explained again.
inline int messageboxes = 0;
