/*
 * Checks that the alert limit may equal but not exceed the reject limit, whichever of the two is
 * typed, and that an empty limit is not compared.
 */
#include "masterfile/w_kh_xyed.h"

#include "tests/masterfile/masterdata.h"

using CreditLimits = MasterData;

TEST_F(CreditLimits, WarnBeforeTheyRefuse)
{
    const struct {
        QString alert, reject, column, text, refusal;
    } cases[] = {
        {"", "1000", "alert_line", "1000", ""},
        {"", "1000", "alert_line", "1000.01", "警报线必须小等于拒绝线"},
        {"1000", "", "reject_line", "999.99", "拒绝线必须大等于警报线"},
        {"1000", "2000", "reject_line", "\b", ""},
        {"900", "", "reject_line", "1000", ""}, // as numbers, not as texts
    };
    auto &window = open<w_kh_xyed>("w_kh_xyed");
    for (const auto &c : cases) {
        window.dw_main.setcell(1, "alert_line", c.alert);
        window.dw_main.setcell(1, "reject_line", c.reject);
        const Answers told = c.refusal.isEmpty() ? Answers{} : Answers{1};
        enter(window.dw_main, 1, c.column, c.text + '\r');
        EXPECT_EQ(told.texts.join(""), c.refusal);
        // Escape drops a refused text, so the next case does not start with it in the cell.
        type(window.dw_main, "\x1b");
    }
}
