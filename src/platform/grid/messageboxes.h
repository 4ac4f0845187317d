#pragma once

// Message boxes shown so far. Whoever shows one counts it here before it opens,
// so that a refused edit, already explained by a handler, is not explained twice.
inline int messageboxes = 0;
