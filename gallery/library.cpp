// The small controls that no window of the program uses yet, most of them with their default design.
#include "gallery/action.h"
#include "gallery/pages.h"

#include "services/messages.h"
#include "templates/w_master.h"
#include "uibase/chrome/wrappers.h"
#include "uicustom/u_custom_dw.h"
#include "uiextend/u_custom_st_mouseinout.h"

namespace
{
class Sheet : public w_master
{
public:
    Sheet() : w_master({.title = "备用控件", .width = 4200, .height = 2200})
    {
        st_hover.i_l_mousein_textcolor = 0x8b6f1f;
        p_yellow.transparent_color = 0xc0f0ff;
        p_face.transparent_btnface = true;
        // The item is created here and handed to the menu; nothing in this class deletes it.
        auto *command = new save({.name = "m_save", .text = "保存"});
        m_sheet.additem(command);
        // The button has no handler of its own and is tied to the item by this name, so it must be
        // the name the item was given above.
        m_sheet.of_registercmd(&cb_save, "m_save");
        rte_1.setrichtext("<b>粗体</b>、<i>斜体</i>和<font color=#1f6f8b>颜色</font>");
        lv_small.setview(ListView::SmallIcon);
        for (const QString name : {"饮料", "食品", "日用百货"}) {
            ddplb_1.additem(name, 1);
            lv_small.additem(name, 1);
        }
        ddplb_1.selectitem(1);
        // addlargepicture returns the number of the picture it has loaded and additem uses it, so
        // each item gets its own picture without a fixed number.
        lv_large.additem("仓库", lv_large.addlargepicture("pic\\nav\\w_ckxx.bmp"));
        lv_large.additem("供应商", lv_large.addlargepicture("pic\\nav\\w_gysxx.bmp"));
    }

    int pfc_open() override
    {
        QString error;
        // The call fills the error text when it fails; the message is then shown, and its result
        // becomes that of the event.
        return dw_1.of_getdatafromsql("select ckcode, ckmc from p_stock order by ckcode", error) ? 0 : f_msgerr(error);
    }

private:
    struct grid : u_custom_dw {
        using u_custom_dw::u_custom_dw;
        // The save button follows the state of the grid: on with changes, off without. It is
        // declared after the grid, which works because data is loaded only in pfc_open, when both
        // exist.
        int pfc_modified() override { return owner<Sheet>().cb_write.setenabled(true), 0; }
        int pfc_nomodified() override { return owner<Sheet>().cb_write.setenabled(false), 0; }
    };
    void write()
    {
        // The false keeps the change marks during the update, so that after a failed commit the
        // rows still count as changed and can be saved again. They are cleared only once the
        // commit has succeeded, as its result tests false then. If either step fails, the
        // transaction is rolled back.
        if (dw_1.update(true, false) == 1 && !sqlca.commit())
            dw_1.resetupdate();
        else
            sqlca.rollback();
    }
    struct save : MenuItem {
        using MenuItem::MenuItem;
        int clicked() override { return f_msginfo("菜单命令“保存”运行了。"); }
    };
    struct chooser : u_sle_elipsis {
        using u_sle_elipsis::u_sle_elipsis;
        int pfc_elipsis_click() override { return settext("点过按钮了"), 0; }
    };
    struct upright : u_vsb {
        using u_vsb::u_vsb;
        // Up means a smaller position: from 50, one step up gives 40 and one step down gives 60.
        int lineup() override { return setposition(position() - 10), 0; }
        int linedown() override { return setposition(position() + 10), 0; }
    };

    struct counter : u_embed { // a window may send it a grid's commands
        using u_embed::u_embed;
        // Counts the calls, as no real rows exist here, and returns the new count, so the first
        // call gives 1.
        int pfc_append() override { return st_rows.settext(QString("嵌入对象：%1 行").arg(++rows)), rows; }
        u_st st_rows{this, {.x = 20, .y = 12, .width = 560, .text = "嵌入对象"}};
        int rows = 0;
    };

    u_m m_sheet;
    chooser sle_1{this, {.x = 60, .y = 60, .width = 800}};
    u_ddplb ddplb_1{this, {.x = 920, .y = 56}};
    u_custom_st_mouseinout st_hover{this, {.x = 1700, .y = 68, .width = 600, .text = "鼠标经过时变色"}};
    u_p_transparent p_yellow{this, {.x = 2400, .y = 36, .width = 150, .height = 128, .picturename = "pic\\32\\ok.bmp"}};
    u_p_transparent p_face{this, {.x = 2600, .y = 36, .width = 150, .height = 128, .picturename = "pic\\32\\ok.bmp"}};
    u_p p_plain{this, {.x = 2800, .y = 36, .width = 150, .height = 128, .picturename = "pic\\32\\ok.bmp"}};

    u_gb gb_1{this, {.x = 60, .y = 220}};
    u_rb rb_1{this, {.x = 120, .y = 330, .width = 300}};
    u_cbx cbx_1{this, {.x = 120, .y = 440, .width = 300}};
    u_cb_link_menu cb_save{this, {.x = 920, .y = 260, .width = 400, .text = "保存"}};
    Action<> cb_menu{this, {.x = 1360, .y = 260, .width = 400, .text = "它的菜单"}, [this] { m_sheet.popmenu(); }};
    // Only the button is addressed here. By the caption the menu item is to change with it,
    // through the link made by of_registercmd.
    Action<> cb_both{this, {.x = 1800, .y = 260, .width = 500, .text = "停用/启用两者"}, [this] {
                         cb_save.of_setenabled(!cb_save.enabled());
                     }};
    u_ddlb ddlb_1{this, {.x = 2360, .y = 256, .text = "普通列表", .items = {"普通列表", "第二项"}}};
    // With this mask the text reads 1,234.50: the comma groups thousands and the two zeros fill up
    // the decimals.
    u_em em_1{this, {.x = 3100, .y = 260, .text = "1234.5", .mask = "###,##0.00"}};
    u_hsb hsb_1{this, {.x = 920, .y = 470}};

    u_mle mle_1{this, {.x = 60, .y = 640, .text = "多行\n文字"}};
    u_rte rte_1{this, {.x = 1360, .y = 640, .height = 872}};
    u_lv lv_small{this, {.x = 2530, .y = 640, .width = 1150, .height = 400}};
    u_lv lv_large{this, {.x = 2530, .y = 1080, .width = 1150, .height = 432}};
    upright vsb_1{this, {.x = 3740, .y = 28}};

    grid dw_1{this, {.name = "dw_1", .x = 60, .y = 1570, .width = 2410, .height = 600}};
    // The buttons from here on reach dw_1 through the window, so their work goes through the same
    // events as typing and cb_write follows it.
    Action<> cb_rows{
        this, {.x = 2530, .y = 1570, .width = 500, .text = "增加两行"}, [this] { dw_1.of_insertrows(0, 2); }};
    // Column 1 is ckcode, the first in the query of pfc_open. The change stays in the grid until
    // write() sends it to the database.
    Action<> cb_same{
        this, {.x = 2530, .y = 1690, .width = 500, .text = "编号都改为 1"}, [this] { dw_1.of_set_col_item(1, 1); }};
    Action<> cb_write{this, {.x = 2530, .y = 1810, .width = 500, .text = "保存"}, [this] { write(); }};
    Action<> cb_grid{this, {.x = 2530, .y = 1930, .width = 500, .text = "停用/启用表格"}, [this] {
                         dw_1.setenabled(!dw_1.enabled());
                     }};
    counter uo_embed{this, {.x = 3080, .y = 1570, .width = 600, .height = 84, .border = 1}};
    // Calls the event directly, as a window may do when it passes on a grid's command.
    Action<> cb_embed{
        this, {.x = 3080, .y = 1690, .width = 600, .text = "叫它增加一行"}, [this] { uo_embed.pfc_append(); }};
};
}

Window *makelibrary() { return new Sheet; }
