/*
 * Types passwords into the dialogs for changing and for confirming them, and checks the messages,
 * the results and what is stored for the user. The message box hook is replaced for each case and
 * put back afterwards, because it refers to variables of the test.
 */
#include "syskit/w_change_pwd.h"

#include "platform/ui/lifecycle.h"
#include "services/password.h"
#include "syskit/syskit.h"
#include "syskit/w_pub_password_affirm.h"
#include "tests/company.h"
#include "uibase/data/f_validate_password.h"

class Passwords : public CompanyTest
{
protected:
    Passwords() { registersyskit(); }
    ~Passwords() override { Lifecycle::deleteall(); }
};

TEST_F(Passwords, ChangeOnlyForUsersWhoKnowTheOldOne)
{
    // The cases build on each other: after an accepted change, the next former password is the one
    // just set. Letter case is ignored, so "oLD" fits "Old", but "old " with its blank does not.
    const struct {
        QString former, next, again, refusal;
    } cases[] = {
        {"", "new", "new", "请输入原来设置的密码！"},
        {"Old", "", "", "请输入新的的密码！"},
        {"Old", "new", "New", "您所设置的新的密码两次输入并不一致，请检查！"},
        {"old ", "new", "new", "您所输入原密码不对！请重新输入"},
        {"oLD", " ", " ", ""}, // stored in the clear
        {" ", "密码 a", "密码 a", ""},
        {"密码 A", "a password that is much longer than its field", "a password that is much longer than its field",
         ""},
    };
    run("update p_yhxxb set yhmm = 'Old' where yhdm = '00'");
    must(sqlca.commit());
    for (const auto &c : cases) {
        const QString before = rows("select yhmm from p_yhxxb");
        QString refusal;
        setmessageboxhook([&refusal](const MessageBoxCall &call) { return refusal = call.text, 1; });
        const InDialogs dialogs([&](Window &window) {
            auto &dialog = static_cast<w_change_pwd &>(window);
            // Each Enter moves on to the next field, and the one after that confirms the dialog.
            type(dialog.sle_oldpwd, c.former + '\r' + c.next + '\r' + c.again + '\r');
            type("\r");
            // An accepted change has already closed the window, so Esc is only needed after a
            // refusal.
            if (!isinvalid(&window))
                type("\x1b");
        });
        openwindow("w_change_pwd");
        setmessageboxhook(unexpectedbox);
        EXPECT_EQ(refusal, c.refusal);
        sqlca.rollback(); // undoes what was not committed
        const QString stored = rows("select yhmm from p_yhxxb");
        // A refused change must leave the stored text exactly as it was.
        EXPECT_EQ(stored != before, c.refusal.isEmpty());
        EXPECT_FALSE(stored.contains(c.next) && c.refusal.isEmpty()) << "never in the clear";
        // Also shows that the long password was not cut to the width of its field.
        EXPECT_EQ(checkpassword(c.next, stored), c.refusal.isEmpty());
    }
}

TEST_F(Passwords, ConfirmWhoIsAtTheKeyboard)
{
    // A wrong entry brings up one box and leaves the dialog open for another try. Esc ends it as
    // not confirmed.
    const struct {
        QString keys;
        int boxes;
        bool right;
    } cases[] = {{"Brevak\r", 0, true}, {"x\rbrevak\r", 1, true}, {"x\r\x1b", 1, false}, {"\x1b", 0, false}};
    for (const auto &c : cases) {
        int boxes = 0;
        // Counts the box and answers it with 1.
        setmessageboxhook([&boxes](const MessageBoxCall &) { return ++boxes, 1; });
        const InDialogs dialogs(
            [&](Window &window) { type(static_cast<w_pub_password_affirm &>(window).sle_password, c.keys); });
        EXPECT_EQ(f_validate_password(), c.right) << c.keys.toStdString();
        EXPECT_EQ(boxes, c.boxes);
    }
    setmessageboxhook(unexpectedbox);
}
