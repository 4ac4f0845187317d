// Toolbar, trees and splitter in one window over the demo company, to use them by hand.
#include "gallery/pages.h"

#include "uibase/chrome/u_st_splitbar.h"
#include "uibase/chrome/u_tb.h"
#include "uibase/grid/u_dw_detail.h"
#include "uibase/tree/u_tv_db_ex.h"

#include "platform/ui/application.h"
#include "platform/ui/window.h"
#include "services/globals.h"

namespace
{
// The left tree lists the categories, the grid in the middle holds the products of the linked
// category, and the right tree lists privileges. The toolbar acts on the tree and the grid through
// lambdas, and the splitter divides the two. Sizes are not kept anywhere but in the controls:
// arrange() reads the widths and reckons the rest.
class Sheet : public Window
{
    // Categories are the rows of t_dict with dictid 'SPDL'. The overrides that write answer ""
    // when the change went through and otherwise the message for the user.
    struct Categories : u_tv_db_ex {
        Categories(ControlOwner *owner, const Design &design) : u_tv_db_ex(owner, design)
        {
            i_b_init_fill_all = i_b_canedit = true;
            addpicture("pic\\16\\bag.bmp");
            addpicture("pic\\16\\book.bmp");
            addpicture("pic\\16\\book.bmp");
        }
        tree_query pfc_need_all_data() override
        {
            return {"select val, display from t_dict where dictid = 'SPDL' order by val"};
        }
        QString pfc_addbrother(const QString &code, const QString &name) override
        {
            return write("insert into t_dict (dictid, val, display, theend) values ('SPDL', ?, ?, 1)", {code, name});
        }
        // The first two arguments are ignored: the row stores no parent, so a child is written
        // just like a brother and its code alone tells its place.
        QString pfc_addchild(const QString &, const QString &, const QString &code, const QString &name) override
        {
            return pfc_addbrother(code, name);
        }
        // Products hold the code of their category, so a new code must reach p_spxxb as well. That
        // second update runs only when the first succeeded; its error, if any, becomes the answer.
        QString pfc_modifyitem(const QString &old, const QString &, const QString &code, const QString &name) override
        {
            const QString error =
                write("update t_dict set val = ?, display = ? where dictid = 'SPDL' and val = ?", {code, name, old});
            return error.isEmpty() ? write("update p_spxxb set spdl = ? where spdl = ?", {code, old}) : error;
        }
        // Refuses while any product still carries the code, since such products would point to a
        // category that is gone. A failed count also stops the deletion.
        QString pfc_deleteitem(const QString &, const QString &, const QString &code, const QString &, bool) override
        {
            int count = 0;
            if (const SqlError failed = sqlca.read("select count(*) from p_spxxb where spdl = ?", {code}, {&count}))
                return failed.text;
            if (count > 0)
                return "已经有属于本类别的商品，不能删除！";
            return write("delete from t_dict where dictid = 'SPDL' and val = ?", {code});
        }
        // Turns the outcome of a statement into the answer the overrides give. An empty string
        // means success, which pfc_modifyitem relies on before its second statement.
        static QString write(const QString &sql, const Arguments &args)
        {
            const SqlError failed = sqlca.exec(sql, args);
            return failed ? sqlca.of_undo(failed) : QString();
        }
    };

    struct Privileges : u_tv_db {
        Privileges(ControlOwner *owner, const Design &design) : u_tv_db(owner, design) { i_b_init_fill_all = true; }
        tree_query pfc_need_all_data() override { return {"select itemid, itemtext from p_privilege"}; }
    };

    // A toolbar button that runs the function given to it when clicked.
    struct Button : u_tbbr {
        Button(ControlOwner *owner, const QString &text, const QString &picture, std::function<void()> run) :
            u_tbbr(owner, {.text = text, .picturename = "pic\\32\\" + picture}), action(std::move(run))
        {
        }
        int clicked() override { return action(), 0; }
        std::function<void()> action;
    };

    // The base class handles the release first; arrange() then reads the widths that result and
    // fits the grid to them.
    struct Splitter : u_st_splitbar {
        using u_st_splitbar::u_st_splitbar;
        int mouseup(int flags, int x, int y) override
        {
            u_st_splitbar::mouseup(flags, x, y);
            return owner<Sheet>().arrange();
        }
    };

public:
    Sheet() : Window({.title = "商品基本信息", .width = 4480, .height = 1776})
    {
        // The numbers put save with undo and add with remove; lock and exit each have their own.
        uo_toolbar.of_register(uo_save, 1);
        uo_toolbar.of_register(uo_undo, 1);
        uo_toolbar.of_register(uo_add, 2);
        uo_toolbar.of_register(uo_remove, 2);
        uo_toolbar.of_register(uo_lock, 3);
        uo_toolbar.of_register(uo_exit, 4);
        uo_lock.setenabled(false);
        dw_detail.setdataobject("d_spxx_main");
        // Links the two lists: products whose spdl equals the val of the category. Set here
        // because open() then registers the grid with the list of the tree.
        dw_detail.i_s_main_link_col_name = "val";
        dw_detail.i_s_detail_link_col_name = "spdl";
    }
    // The grid gets its transaction before it is linked to the list of the tree, and the result of
    // that link is the answer of open().
    int open() override
    {
        dw_detail.settransobject(sqlca);
        splitbar.of_register(&tv_main, u_st_splitbar::left);
        splitbar.of_register(&dw_detail, u_st_splitbar::right);
        return dw_detail.of_register(tv_main.of_get_dw_main());
    }
    int closequestion() override { return tv_main.of_all_changed_data_no_save(); }
    int resize(int, int, int) override { return arrange(); }

private:
    // Both trees and the splitter keep their widths and the grid takes what is left. With a width
    // of 4480, trees of 1000 and a splitter of 23, right is 3480 and the grid runs from 1023 for
    // 2457. The splitter is placed before the grid, and the grid is moved before it is sized,
    // because each step reads the position set just before.
    int arrange()
    {
        const int top = uo_toolbar.height(), below = height() - top, right = width() - tv_detail.width();
        tv_main.setpos(0, top);
        tv_main.setsize(tv_main.width(), below);
        splitbar.setpos(tv_main.width(), top);
        splitbar.setsize(splitbar.width(), below);
        dw_detail.setpos(splitbar.x() + splitbar.width(), top);
        dw_detail.setsize(right - dw_detail.x(), below);
        tv_detail.setpos(right, top);
        tv_detail.setsize(tv_detail.width(), below);
        return 0;
    }

    u_tb uo_toolbar{this};
    // The lambdas name members declared further down, which works because they run on a click,
    // when the whole Sheet exists.
    Button uo_save{this, "保存", "save.bmp", [this] { tv_main.of_all_update(); }};
    Button uo_undo{this, "恢复", "undo.bmp", [this] { tv_main.of_rollback(); }};
    Button uo_add{this, "新增商品", "add.bmp", [this] {
                      // insertrow answers the number of the new row, which scrolltorow makes
                      // current; the focus then lets the user type at once.
                      dw_detail.scrolltorow(dw_detail.insertrow(0));
                      dw_detail.setfocus();
                  }};
    Button uo_remove{this, "删除", "remove.bmp", [this] { dw_detail.deleterow(0); }};
    Button uo_lock{this, "完成", "lock.bmp", [] {}};
    Button uo_exit{this, "退出", "exit.bmp", [this] { closewindow(this); }};
    Categories tv_main{this, {.width = 1000}};
    Splitter splitbar{this, {.width = 23, .height = 1600}};
    u_dw_detail dw_detail{this, {.name = "dw_detail", .taborder = 20}};
    Privileges tv_detail{this, {.width = 1000, .checkboxes = true}};
};
}

Window *makeworkbench() { return new Sheet; }
