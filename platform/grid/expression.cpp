/*
 * Completes Node, which has no members, before the defaulted constructor and destructor of
 * Expression are defined.
 */
#include "platform/grid/expression.h"

struct Expression::Node {
};
Expression::Expression() = default;
Expression::~Expression() = default;
