#include "services/messages.h"

#include "platform/ui/messagebox.h"

int f_msginfo(const QString &text) { return messagebox("提示", text); }

int f_msgerr(const QString &text) { return messagebox("错误", text, StopSign); }

int f_msgokcancel(const QString &text) { return messagebox("提示", text, Question, OKCancel, 2); }
