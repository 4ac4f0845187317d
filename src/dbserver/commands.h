#pragma once

#include "dbserver/keeper.h"

// The keeper's command line. It exits with 0, or with 1 and the reason on standard error.
//
//     dbserver FILE       lends the file, with the desks' password from standard input; exits once
//                         they can log in, and leaves a keeper running that serves them. Until then
//                         it kills a keeper that makes no progress for five minutes
//     dbserver --stop     makes that keeper return the file, and waits; or finishes a loan that a crash has left
//     dbserver --recover  does only the latter, and prints what the user has to know about earlier
//                         returns; the caller deletes this notice once the user has been told
//     dbserver --status   prints the number of desks and the file, each on a line; nothing without a server
int runcommand(int argc, char **argv, const Keeper::Progress &progress = {});
