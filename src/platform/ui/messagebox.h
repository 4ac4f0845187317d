#pragma once

#include <QString>

#include <functional>

enum Icon { Information, Question, Exclamation, StopSign };
enum Buttons { OK, OKCancel, YesNo, YesNoCancel };
// Whose next Enter comes too soon to have read anything, and who has not even looked at the screen yet.
enum Reader { Looks, TypesOn, ComesBack };

// Shows a text and answers the number of the button pressed, counted from 1. Esc
// and the close box answer Cancel, else the last button. A long text is scrolled.
int messagebox(const QString &title, const QString &text, Icon icon = Information, Buttons buttons = OK,
               int defaultbutton = 1, Reader reader = Looks);

// Answers boxes in place of the user, for tests. The box stands while the function
// runs; 0 leaves it to the user.
struct MessageBoxCall {
    QString title, text;
    Icon icon;
    Buttons buttons;
    int defaultbutton;
};
void setmessageboxhook(std::function<int(const MessageBoxCall &)> hook);
