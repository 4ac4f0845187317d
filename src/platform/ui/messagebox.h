#pragma once

#include <QString>

#include <functional>

enum Icon { Information, Question, Exclamation, StopSign };
enum Buttons { OK, OKCancel, YesNo, YesNoCancel };
// TypesOn may press Enter before reading anything; ComesBack has not even looked at the screen yet.
enum Reader { Looks, TypesOn, ComesBack };

// Shows a text and returns the number of the button pressed, counted from 1. Esc and the x of the box press its last
// button. A long text is scrolled.
int messagebox(const QString &title, const QString &text, Icon icon = Information, Buttons buttons = OK,
               int defaultbutton = 1, Reader reader = Looks);

// For tests: answers boxes in place of the user. The box is open while the function runs; 0 leaves it to the user.
struct MessageBoxCall {
    QString title, text;
    Icon icon;
    Buttons buttons;
    int defaultbutton;
};
void setmessageboxhook(std::function<int(const MessageBoxCall &)> hook);
