#pragma once

#include <QString>
#include <QStringList>

#include <functional>

// Starts a program. `command` is its name, or its path with or without quotes, followed by its arguments. Returns 1, or
// -1 if it has not started. `hidden` has no effect, since the desktop cannot hide windows.
int run(const QString &command, const QString &directory = {}, bool hidden = false);

// The same, and waits until the program has ended; it is killed after the time-out in milliseconds, if there is one.
int runandwait(const QString &command, const QString &directory = {}, bool hidden = false, int timeout = -1);

// Both in one, with more options and the reason for a failure.
struct Launch {
    QString command, directory = {};
    int niceness = 0; // above 0 it gives way to others; below 0 has an effect only with the privilege for it
    bool wait = false;
    int timeout = -1;
};
struct Launched {
    int starterror = 0, waiterror = 0; // errno; 0 = none
};
Launched launch(const Launch &wanted);

// Registers a function that stands in for a program that does not exist here. `name` is the program's file name, in any
// letter case. The function gets the arguments, and returns 1 or -1 as run() does.
void registerprogram(const QString &name, std::function<int(const QStringList &arguments)> function);

// Whether another process of this user has called this with the same name and is still running.
bool alreadyrunning(const QString &name);
