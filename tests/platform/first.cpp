/*
 * Checks with a single case that unittoxpix() turns 5 into 1.
 */
#include <gtest/gtest.h>
#include "platform/value/units.h"
#include "platform/grid/datastore.h"
TEST(A,B){ EXPECT_EQ(unittoxpix(5),1);}
//x
