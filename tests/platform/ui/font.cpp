/*
 * Checks that a name too wide for the given pixels loses its middle to an ellipsis, while its
 * start and end stay readable and a fitting name is unchanged.
 */
#include "platform/ui/font.h"

#include "tests/platform/print.h"

TEST(Names, LoseTheirMiddleWhenTheyAreTooWide)
{
    const struct {
        QString name;
        int width;
        QString shown;
    } cases[] = {
        {"DN50 手动", 60, "DN50 手动"},
        {"DN50 不锈钢 法兰式 手动", 80, "DN50 … 手动"},
        {"GN-B5033 10A 总控开关 1.8 米 白色", 112, "GN-B5…1.8 米 白色"}, // not 8 米
        {"2000000000015", 50, "200…15"},
        {"张建国", 25, "张…"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(shortened(c.name, QFontMetrics(makefont()), c.width), c.shown);
}
