#pragma once

#include "dbserver/keeper.h"

// The keeper's command line. It ends with 0, or with 1 and the reason on standard error.
//
//     dbserver FILE       lends the file, with the desks' password from standard input; ends when
//                         they may log in, and leaves a keeper behind that serves them. One that
//                         gets no further for five minutes is ended
//     dbserver --stop     has that keeper return the file, and waits; or returns what a crash has left
//     dbserver --recover  only the latter; prints what the user has to know of former returns,
//                         until whoever has told it removes the notice
//     dbserver --status   prints the number of desks and the file, a line each; nothing without a server
int runcommand(int argc, char **argv, const Keeper::Progress &progress = {});
