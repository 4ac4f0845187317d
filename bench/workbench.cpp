// Toolbar, trees, splitter and status bar in one window over the demo company, to use them by hand.
#include "uibase/u_st_splitbar.h"
#include "uibase/u_stb.h"
#include "uibase/u_tb.h"
#include "uibase/uibase.h"

#include "platform/ui/application.h"
#include "platform/ui/frame.h"
#include "platform/ui/label.h"
#include "services/messages.h"

#include <QApplication>

namespace
{
// A sheet with fourteen buttons on a toolbar, and below it two plain areas with a splitter between
// them. The constructor body connects them, once all members exist.
class Sheet : public Window
{
public:
    Sheet() : Window({.title = "商品基本信息", .width = 4480, .height = 1776})
    {
        uo_undo.is_tiptext = "放弃没有保存的修改";
        int group = 0;
        // The number is raised before it is halved, so the buttons get 0, 1, 1, 2, 2 and so on up
        // to 7: the first and the last stand alone and the others go in pairs.
        for (u_tbb *button :
             std::initializer_list<u_tbb *>{&uo_new, &uo_delete, &uo_save, &uo_undo, &uo_add, &uo_remove, &uo_prior,
                                            &uo_next, &uo_query, &uo_print, &uo_preview, &uo_check, &uo_lock, &uo_exit})
            uo_toolbar.of_register(*button, ++group / 2);
        uo_lock.setenabled(false);
        // The splitter has to be told of both its neighbours, one on each side.
        splitbar.of_register(&st_left, u_st_splitbar::left);
        splitbar.of_register(&st_right, u_st_splitbar::right);
    }

private:
    // A click only shows the button's own text in a box, so that no button needs data behind it.
    struct Button : u_tbbr {
        // "new.bmp" becomes pic\32\new.bmp.
        Button(ControlOwner *owner, const QString &text, const QString &picture) :
            u_tbbr(owner, {.text = text, .picturename = "pic\\32\\" + picture})
        {
        }
        int clicked() override { return f_msginfo(is_text); }
    };

    u_tb uo_toolbar{this};
    Button uo_new{this, "新单", "new.bmp"}, uo_delete{this, "删除", "delete.bmp"}, uo_save{this, "保存", "save.bmp"},
        uo_undo{this, "恢复", "undo.bmp"}, uo_add{this, "商品", "add.bmp"}, uo_remove{this, "删除商品", "remove.bmp"},
        uo_prior{this, "上一张", "prior.bmp"}, uo_next{this, "下一张", "next.bmp"}, uo_query{this, "查询", "query.bmp"},
        uo_print{this, "打印", "print.bmp"}, uo_preview{this, "预览", "preview.bmp"},
        uo_check{this, "自动核对", "check.bmp"}, uo_lock{this, "完成", "lock.bmp"}, uo_exit{this, "退出", "exit.bmp"};
    StaticText st_left{this, {.x = 0, .y = 168, .width = 1000, .height = 1600, .text = "1", .backcolor = 0xffffff - 1}};
    // The three controls touch: the left area ends at 1000, and the bar is 23 wide, so the right
    // one begins at 1023.
    u_st_splitbar splitbar{this, {.x = 1000, .y = 168, .width = 23, .height = 1600}};
    StaticText st_right{this,
                        {.x = 1023, .y = 168, .width = 3000, .height = 1600, .text = "2", .backcolor = 0xffffff - 1}};
};

// The frame around the sheet. Its status bar is a member and does not exist yet while the base
// class is constructed, so the body hands it over, after setting the number of items.
struct Main : Frame {
    Main() : Frame({.title = "外观", .width = 5900, .height = 3200})
    {
        uo_statusbar.ii_itemcount = 4;
        setstatusbar(&uo_statusbar);
    }
    int open() override
    {
        // The first of the four items gets no text here.
        uo_statusbar.of_settext(2, "用户：系统管理员");
        uo_statusbar.of_settext(3, "2月10，2004");
        uo_statusbar.of_settext(4, "演示商贸有限公司");
        return 0;
    }
    u_stb uo_statusbar{this};
};

// Opens windows by name, so the classes must be registered under these names first. The frame
// opens before the sheet that belongs in it.
struct Program : Application {
    int open(const QString &) override
    {
        registeruibase();
        registerclass<Sheet>("sheet");
        registerclass<Main>("main");
        openwindow("main");
        opensheet("sheet");
        return 0;
    }
};
}

int main(int argc, char **argv)
{
    // Declared before the program, so that it is destroyed after it.
    QApplication application(argc, argv);
    Program program;
    return run(program, {});
}
