/*
 * Checks that the main window's menu bar follows the sheet in front. The buttons registered in the
 * toolbar of a sheet come back as menu items: a disabled button as a disabled item, a hidden one
 * not at all. Triggering an item runs clicked() of its button. The test reads the menus as text
 * through shown() while it opens, changes, closes and reopens one sheet.
 */
#include "templates/w_mismdimain.h"

#include "platform/ui/lifecycle.h"
#include "templates/templates.h"
#include "tests/user.h"
#include "uibase/chrome/u_tb.h"
#include "uibase/uibase.h"

#include <QMenu>
#include <QMenuBar>

namespace
{
struct Sheet : Window {
    struct Button : u_tbbr {
        using u_tbbr::u_tbbr;
        int clicked() override { return ++owner<Sheet>().saved; }
    };
    Sheet() : Window({.title = "进货 & 退货"})
    {
        uo_toolbar.of_register(uo_save, 1);
        uo_toolbar.of_register(uo_lock, 1);
        uo_toolbar.of_register(uo_hidden, 1);
    }
    u_tb uo_toolbar{this};
    Button uo_save{this, {.text = "保存"}}, uo_lock{this, {.text = "完成", .enabled = false}},
        uo_hidden{this, {.text = "核对", .visible = false}};
    int saved = 0;
};

// Opens a menu of the menu bar and returns its items, disabled ones in brackets.
QString shown(const QString &menu)
{
    for (QAction *group : Frame::current()->menubar()->actions()) {
        if (!group->text().startsWith(menu))
            continue;
        // Emitting the signal pops nothing up, but whoever fills the menu on opening does so now,
        // before the items are read.
        emit group->menu()->aboutToShow();
        // An item without text leaves two blanks in a row, as before the list of sheets.
        QStringList texts{group->isEnabled() ? "" : "()"};
        for (const QAction *item : group->menu()->actions())
            texts.append(item->isEnabled() ? item->text() : '(' + item->text() + ')');
        return texts.join(' ').trimmed();
    }
    return "none";
}
}

TEST(MainWindow, OffersWhatTheSheetInFrontCanDo)
{
    registeruibase();
    registertemplates();
    registerclass("sheet", [] { return new Sheet; });
    openwindow("w_mismdimain");
    EXPECT_EQ(shown("操作"), "()");
    EXPECT_EQ(shown("窗口"), "层叠 平铺");

    auto &sheet = static_cast<Sheet &>(*opensheet("sheet"));
    EXPECT_EQ(shown("操作"), "保存 (完成)");
    // A menu text needs "&&" to show the single "&" of the title.
    EXPECT_EQ(shown("窗口"), "层叠 平铺  进货 && 退货");
    sheet.uo_lock.setenabled(true);
    EXPECT_EQ(shown("操作"), "保存 完成");
    Frame::current()->menubar()->actions()[1]->menu()->actions().first()->trigger();
    EXPECT_EQ(sheet.saved, 1);

    closewindow(&sheet);
    EXPECT_EQ(shown("操作"), "()");
    openwindow("sheet"); // as some reports do
    EXPECT_EQ(shown("窗口"), "层叠 平铺  进货 && 退货");
    Lifecycle::deleteall();
}
