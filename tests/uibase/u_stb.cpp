/*
 * Checks which texts a status bar keeps while its number of cells changes, and how one string
 * fills the cells.
 */
#include "uibase/u_stb.h"

#include "platform/ui/lifecycle.h"
#include "tests/user.h"
#include "uibase/uibase.h"

namespace
{
struct Form : Window {
    Form() : Window({.width = 4000, .height = 800, .windowtype = WindowType::Popup}) { uo_statusbar.ii_itemcount = 4; }

    QString shown() const
    {
        QStringList texts;
        for (int i = 1; i <= uo_statusbar.of_getitemcount(); ++i)
            texts.append(uo_statusbar.of_gettext(i));
        return texts.join(" | ");
    }

    u_stb uo_statusbar{this};
};
}

TEST(StatusBar, KeepsTheTextsOfItsCells)
{
    registeruibase();
    auto &form = *new Form;
    openwindow(form);
    u_stb &bar = form.uo_statusbar;

    bar.of_settext(2, "用户：李四");
    bar.of_settext(4, "公司");
    EXPECT_EQ(bar.of_settext(5, "太多"), -1);
    EXPECT_EQ(form.shown(), " | 用户：李四 |  | 公司");

    // Cells 3 and 4 are cut off, yet their texts are back once the bar grows to five; the new cell
    // 5 is empty.
    bar.of_setitemcount(2);
    bar.of_setitemcount(5);
    EXPECT_EQ(form.shown(), " | 用户：李四 |  | 公司 | ");

    bar.of_setalltext("a#b");
    EXPECT_EQ(form.shown(), "a | b |  |  | ");
    // One cell remains, and it keeps its text.
    bar.of_clear();
    EXPECT_EQ(form.shown(), "a");
    Lifecycle::deleteall();
}
