// Toolbar buttons of all kinds, pages, the progress bar and a status bar with all that it can do.
#include "gallery/action.h"
#include "gallery/pages.h"

#include "templates/w_master.h"
#include "uibase/chrome/u_pages.h"
#include "uibase/chrome/u_progressbar.h"
#include "uibase/chrome/u_stb.h"
#include "uibase/chrome/u_tbb.h"
#include "uibase/chrome/uo_separator.h"

namespace
{
struct Page : u_page {
    // The second parameter goes unused: a page starts with the place and size given here, whatever
    // design the caller hands in.
    Page(ControlOwner *owner, const Design &) : u_page(owner, {.x = 9, .y = 8, .width = 1400, .height = 280})
    {
        // Shared by all pages of the process, so the number goes on rising after a page is dropped
        // or the window is opened again.
        static int made = 0;
        st_1.settext(QString("这是添加的第 %1 页").arg(++made));
    }
    u_st st_1{this, {.x = 40, .y = 40, .width = 1000}};
    u_sle sle_1{this, {.x = 40, .y = 140, .width = 1000}};
};

struct Progress : u_progressbar {
    Progress(ControlOwner *owner, const Design &) : u_progressbar(owner, {.width = 700, .height = 60, .textsize = -9})
    {
        setvalue(60);
    }
};

class Sheet : public w_master
{
public:
    Sheet() : w_master({.title = "状态栏、页面和进度", .width = 4200, .height = 1700})
    {
        // pfc_open and the buttons ask for these objects by name, as text, so both names must be
        // registered before the first of those calls.
        registerclass<Page>("page");
        registerclass<Progress>("progress");
        uo_plain.is_tiptext = "没有标题的按钮";
        uo_small.picwidth = uo_small.picheight = 20;
        uo_small.i_l_transparent_color = 0xc0f0ff;
        uo_pages.ib_border = true;
        // Four cells, but the text below has only two parts, split at the #. The long one is for
        // cell 1, which the scroll buttons move, and the prompt is for cell 2, which gets a
        // picture in pfc_open.
        uo_bar.ii_itemcount = 4;
        uo_bar.is_itemtext = "这一行字比它的格子长，滚动起来才能读完#点一下图片";
    }

    int pfc_open() override
    {
        uo_lit.i_l_mouseover_color = 0xc0f0ff;
        uo_lit.is_tiptext = "鼠标经过时变色";
        uo_pages.of_addpages("page,page");
        uo_pages.of_selnextpg();
        uo_tab.of_addpages("page#progress"); // any objects
        // Pages count from 1, so this is the progress object named second above. It is hidden, and
        // page 1 is the one selected at the start.
        uo_tab.of_getpage(2)->setvisible(false);
        uo_tab.of_selectpage(1);
        uo_progress.setvalue(48);
        uo_bar.of_getcell(2)->of_set_bmp("pic\\16\\book.bmp");
        uo_bar.of_getcell(2)->of_set_cell_style(u_stb_cell::csbmp);
        uo_bar.of_getcell(2)->of_setfontcolor(0x8b6f1f);
        return uo_bar.of_openobject("progress", 3);
    }

private:
    struct bar : u_stb {
        using u_stb::u_stb;
        // The text goes into whichever cell was clicked; the second argument is not needed.
        int pfc_cell_click(int index, int) override { return of_settext(index, "点过了"); }
    };
    struct pages : u_pages {
        using u_pages::u_pages;
        // A ticked box gives 1, which refuses the change, and an empty one gives 0. The box is
        // declared after uo_pages, which works because pages are added only in pfc_open, when all
        // members exist.
        int pfc_pagechanging(int, int) override { return owner<Sheet>().cbx_stay.checked(); }
    };
    static Design button(int column, int y, const QString &text)
    {
        // Columns count from 0. Column 3 starts at 60 + 3 * 400 = 1260 and ends at 1630, level
        // with the right edge of uo_pages, and 30 units stay free between neighbours.
        return {.x = 60 + column * 400, .y = y, .width = 370, .text = text};
    }
    u_stb_cell &first() { return *uo_bar.of_getcell(1); }

    uo_separatorex uo_grip{this, {.x = 30, .y = 40, .height = 136}};
    u_tbb uo_plain{this, {.x = 60, .y = 40, .height = 136}};
    u_tbbr uo_small{this, {.x = 240, .y = 40, .text = "小图"}};
    u_tbbr uo_lit{this, {.x = 520, .y = 40, .text = "保存", .picturename = "pic\\32\\save.bmp"}};
    uo_separator uo_1{this, {.x = 860, .y = 40, .height = 136}};
    u_tbbb uo_high{this, {.x = 900, .y = 30, .text = "打印", .picturename = "pic\\32\\print.bmp"}};
    u_tbbr_large uo_own{this, {.x = 1230, .y = 38, .text = "原图大小", .picturename = "pic\\16\\bag.bmp"}};
    Action<u_tbbr> uo_lock{this, {.x = 1620, .y = 40, .text = "停用保存", .picturename = "pic\\32\\lock.bmp"}, [this] {
                               // Toggles uo_lit and not the clicked button, so a second click
                               // undoes the first.
                               uo_lit.of_setenabled(!uo_lit.enabled());
                           }};
    uo_separatorh uo_2{this, {.x = 30, .y = 200, .width = 3700}};

    pages uo_pages{this, {.x = 60, .y = 280, .width = 1570, .height = 300}};
    u_cbx cbx_stay{this, {.x = 1700, .y = 290, .width = 500, .text = "不许换页"}};
    Action<> cb_back{this, button(0, 610, "上一页"), [this] { uo_pages.of_sellastpg(); }};
    Action<> cb_next{this, button(1, 610, "下一页"), [this] { uo_pages.of_selnextpg(); }};
    Action<> cb_add{this, button(2, 610, "添加一页"), [this] { uo_pages.of_addpage("page"); }};
    Action<> cb_drop{this, button(3, 610, "删除本页"), [this] { uo_pages.of_droppage(uo_pages.of_getcurrentpage()); }};

    u_tab uo_tab{this, {.x = 2200, .y = 280, .width = 1530, .height = 300, .border = 1}};
    Action<> cb_other{this, {.x = 2200, .y = 610, .width = 370, .text = "换一页"}, [this] {
                          // Swaps the two pages, as 3 - 1 = 2 and 3 - 2 = 1. This holds only while
                          // uo_tab has exactly the two pages that pfc_open adds.
                          uo_tab.of_selectpage(3 - uo_tab.of_getcurrentpage());
                      }};

    u_progressbar uo_progress{this, {.x = 60, .y = 850, .width = 1570}};
    // From the 48 set in pfc_open, six clicks lead down to 6 and the seventh asks for -1; upwards,
    // seven lead to 97 and the eighth asks for 104.
    Action<> cb_less{this, button(0, 960, "减少"), [this] { uo_progress.increase(-7); }};
    Action<> cb_more{this, button(1, 960, "增加"), [this] { uo_progress.increase(7); }};

    bar uo_bar{this, {.x = 60, .y = 1200, .width = 3670}};
    Action<> cb_move{this, button(0, 1330, "滚动"), [this] { first().of_beginmove(); }};
    Action<> cb_pause{this, button(1, 1330, "暂停/继续"), [this] { first().of_pausemove(); }};
    Action<> cb_stop{this, button(2, 1330, "停止"), [this] { first().of_stopmove(); }};
    Action<> cb_fewer{this, button(3, 1330, "少一格"),
                      [this] { uo_bar.of_setitemcount(uo_bar.of_getitemcount() - 1); }};
    Action<> cb_cell{this, button(4, 1330, "多一格"), [this] { uo_bar.of_setitemcount(uo_bar.of_getitemcount() + 1); }};
    // Makes the same call as pfc_open, with the same cell, so it puts back what cb_close has taken
    // out.
    Action<> cb_open{this, button(5, 1330, "放入进度"), [this] { uo_bar.of_openobject("progress", 3); }};
    Action<> cb_close{this, button(6, 1330, "取出进度"), [this] { uo_bar.of_closeobject(3); }};
};
}

Window *makechrome() { return new Sheet; }
