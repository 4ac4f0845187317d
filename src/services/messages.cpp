#include "services/messages.h"

#include "platform/ui/messagebox.h"

// While the program quits, messagebox shows nothing and returns 0; these still return 1.
int f_msginfo(const QString &text) { return messagebox("提示", text), 1; }

int f_msgerr(const QString &text) { return messagebox("错误", text, StopSign), 1; }

int f_msgokcancel(const QString &text) { return messagebox("提示", text, Question, OKCancel, 2); }
