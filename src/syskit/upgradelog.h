#pragma once

#include "vantor/n_cst_spec.h"

// Runs the statements of an upgrade file one by one and returns the log: a numbered line
// for each, then the overall result. Statements that succeed are committed even if others
// fail; the company gets the file's version only if none fails.
QString runupgrade(const upgrade_file &file);
