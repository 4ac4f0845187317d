/*
 * Hands the command line to runcommand() and exits with its result.
 */
#include "dbserver/commands.h"

int main(int argc, char **argv) { return runcommand(argc, argv); }
