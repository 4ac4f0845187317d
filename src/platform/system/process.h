#pragma once

#include <QString>
#include <QStringList>

#include <functional>

// Starts a program: its name, or its path with or without quotes, then its
// arguments. 1 when it has started, else -1. The desktop cannot hide its windows.
int run(const QString &command, const QString &directory = {}, bool hidden = false);

// The same, and waits until it has ended; after the time-out in milliseconds it is
// ended by force. Without one it waits as long as it takes.
int runandwait(const QString &command, const QString &directory = {}, bool hidden = false, int timeout = -1);

// Both in one, for whoever wants to say more or has to know why it failed.
struct Launch {
    QString command, directory = {};
    int niceness = 0; // above 0 it gives way to others; below 0 counts only for those who may ask that
    bool wait = false;
    int timeout = -1;
};
struct Launched {
    int starterror = 0, waiterror = 0; // numbers of the operating system; 0 = none
};
Launched launch(const Launch &wanted);

// Lets the application answer for a program that does not exist here, by its file
// name in any letter case. The function gets the arguments; its answer is that of run.
void registerprogram(const QString &name, std::function<int(const QStringList &arguments)> function);

// Whether another process of this user has asked the same before and still runs.
bool alreadyrunning(const QString &name);
