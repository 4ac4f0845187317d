#pragma once

#include <QString>

// Show a notice or an error box. Both return 1, the value with which most events
// refuse: return f_msginfo("…").
int f_msginfo(const QString &text);
int f_msgerr(const QString &text);

// A question: 1 for OK, 2 for Cancel, which is preselected.
int f_msgokcancel(const QString &text);
