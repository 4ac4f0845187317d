// gallery [PAGE]: every control and every grid, to try by hand on a copy of the demo company.
// gallery --pictures FOLDER: writes a picture of each page and each grid definition instead.
#include "gallery/pages.h"

#include "app/folders.h"
#include "uibase/chrome/u_stb.h"

#include "platform/system/files.h"
#include "platform/ui/application.h"
#include "platform/ui/frame.h"
#include "platform/ui/menu.h"
#include "platform/ui/messagebox.h"
#include "platform/ui/testing.h"
#include "platform/value/clock.h"
#include "services/globals.h"
#include "services/messages.h"

#include <QApplication>
#include <QLocale>
#include <QTemporaryDir>

namespace
{
// The order of this table is the order of the menu and of the pictures. The name opens the page
// and also names its picture file, so it must be unique and fit for a file name.
const struct {
    const char *name, *text;
    Window *(*make)() = nullptr; // null: a window of the program itself
} pages[] = {
    {"look", "控件一览", makelook},
    {"controls", "查询条件和对话框", makecontrols},
    {"chrome", "状态栏、页面和进度", makechrome},
    {"library", "备用控件", makelibrary},
    {"menus", "菜单条和菜单面板", makemenus},
    {"definitions", "表格", makedefinitions},
    {"w_spxx", "商品基本信息"},
    {"w_kh_wl_xsd", "销售开单"},
};

// A menu item that runs a function given to it, so that each entry needs no class of its own.
class Command : public MenuItem
{
public:
    Command(const QString &text, std::function<void()> run) : MenuItem({.text = text}), run_(std::move(run)) { }
    int clicked() override { return run_(), 0; }

private:
    std::function<void()> run_;
};

class Main : public Frame
{
public:
    Main() : Frame({.title = "外观", .width = 5900, .height = 3000, .maximized = true})
    {
        uo_statusbar.ii_itemcount = 4;
        setstatusbar(&uo_statusbar);
        menu.additem(&shown);
        // The lambda may keep a reference to page, because the loop runs over the elements of a
        // static table that outlive every window.
        for (const auto &page : pages)
            shown.additem(new Command(page.text, [&page] { opensheet(page.name); }));
        menu.additem(&windows);
        windows.additem(new Command("层叠", [this] { cascade(); }));
        windows.additem(new Command("平铺", [this] { tile(); }));
        windows.additem(new MenuItem({.text = "-"}));
        windows.additem(new MenuItem({.text = "停用", .enabled = false}));
        windows.additem(new Command("提问", [] { messagebox("提示:", "数据是否需要保存?", Question, YesNoCancel); }));
        showmenu(menu, *menubar());
    }

private:
    u_stb uo_statusbar{this};
    Menu menu;
    MenuItem shown{{.text = "页面(&P)"}}, windows{{.text = "窗口(&W)"}};
};

// Needs the main window to be open. Each page is opened in turn and the whole frame is grabbed,
// not just the sheet.
void writepictures(const QString &folder)
{
    QDir().mkpath(folder);
    for (const auto &page : pages) {
        opensheet(page.name);
        // save() answers false when the file cannot be written; qFatal then ends the program, so a
        // run that gets through has a picture for each page.
        if (!Frame::current()->widget()->grab().save(folder + '/' + page.name + ".png"))
            qFatal("no picture of the page %s", page.name);
    }
    writedefinitions(folder);
}

class Program : public Application
{
public:
    // The order counts: classes are registered before anything is opened by name, and the company
    // is connected and the user set before the main window appears.
    int open(const QString &page) override
    {
        registerfolders();
        registerclass<Main>("main");
        for (const auto &each : pages)
            if (each.make)
                registerclass(each.name, each.make);

        gnv_logininf.of_setworkdate(today());
        // Work goes on in a copy inside a temporary folder, which QTemporaryDir removes when
        // Program is destroyed. Changes made by hand thus leave the demo file as it was.
        const QString company = folder.filePath("company.vtd");
        copyfile(gnv_app.is_apppath() + "/" + g_s_demo_file, company);
        // Without a connection the message is shown and the program quits before any window is
        // opened.
        if (sqlca.connect(company) != 0) {
            f_msgerr(sqlca.sqlerrtext);
            return quit(false), 0;
        }
        gnv_logininf.of_setuser("00", "系统管理员");
        openwindow("main");
        if (page == "--pictures") {
            // For "gallery --pictures out" argument 2 is "out"; when it is left out, the pictures
            // go to the current folder.
            writepictures(QApplication::arguments().value(2, "."));
            return quit(true), 0;
        }
        opensheet(page);
        return 0;
    }
    int close() override { return sqlca.disconnect(); }

private:
    QTemporaryDir folder;
};
}

int main(int argc, char **argv)
{
    // Read from argv directly, since this has to happen before the QApplication exists: its
    // constructor already chooses the platform to draw on.
    if (argc > 1 && qstrcmp(argv[1], "--pictures") == 0)
        withoutdesktop();
    QLocale::setDefault(QLocale(QLocale::Chinese, QLocale::China));
    QApplication application(argc, argv);
    Program program;
    // Without an argument the page is "look". The same first argument may be "--pictures", which
    // open() tells apart from a page name.
    return run(program, application.arguments().value(1, "look"));
}
