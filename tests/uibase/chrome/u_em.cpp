/*
 * Checks that Enter moves the focus from the second masked field to the third, whatever the key
 * flags; each round starts again on the second field.
 */
#include "uibase/chrome/u_em.h"

#include "platform/ui/lifecycle.h"
#include "tests/user.h"

#include <QApplication>

TEST(MaskedField, MovesOnWithEnterWhateverKeysAreHeld)
{
    struct Form : Window {
        Form() : Window({.windowtype = WindowType::Popup}) { }
        u_em first{this}, second{this, {.y = 100}}, third{this, {.y = 200}};
    } &form = *new Form;
    openwindow(form);
    for (const int flags : {0, 1, 2, 3}) {
        press(form.second, EnterKey, flags);
        EXPECT_EQ(Lifecycle::controlof(QApplication::focusWidget()), &form.third) << flags;
    }
    Lifecycle::deleteall();
}
