#pragma once

#include "vantor/n_cst_spec.h"

// Runs the statements of an upgrade file one by one and answers the log: a numbered line
// for each, then how it went. What succeeds is committed, also when others fail; the
// company gets the file's version only when none did.
QString runupgrade(const upgrade_file &file);
