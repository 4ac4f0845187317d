/*
 * Defines the defaulted constructor and destructor of Definition outside the class, so they are
 * compiled here once.
 */
#include "platform/grid/definition.h"

Definition::Definition() = default;
Definition::~Definition() = default;
