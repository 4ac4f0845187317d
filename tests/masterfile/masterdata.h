#pragma once

#include "masterfile/masterfile.h"
#include "platform/ui/lifecycle.h"
#include "syskit/syskit.h"
#include "templates/templates.h"
#include "tests/company.h"
#include "uibase/tree/u_tv_db.h"
#include "uibase/uibase.h"

// A company that has a few records of each kind, with its main window open.
class MasterData : public CompanyTest
{
protected:
    MasterData()
    {
        registeruibase();
        registertemplates();
        registersyskit();
        registermasterfile();
        run("insert into t_dict (dictid, val, display, theend) values ('SPDL', '01', '饮料', 0),"
            " ('SPDL', '01001', '茶', 1), ('SPDL', '02', '纸品', 1)");
        run("insert into p_spxxb (spcode, spdm, spmc, pycode, spdl, pfj, useit) values"
            " (11, '101', '绿茶', 'lc', '01001', 2, 1), (12, '102', '红茶', 'hc', '01001', 3, 1),"
            " (13, '103', '卷纸', 'jz', '02', 5, 1)");
        run("insert into p_khxxb (khcode, khdm, khmc, khlx) values (21, 'K1', '甲店', '02'), (22, 'K2', '乙店', '02'),"
            " (23, 'G1', '茶厂', '01')");
        run("insert into p_stock (ckcode, ckmc) values (31, '一号'), (32, '二号')");
        run("insert into p_yhxxb (yhcode, yhdm, yhmc, yhbm) values (41, '11', '王', '01'), (42, '12', '李', '02')");
        run("insert into p_khspxx (khcode, spcode, dj) values (21, 11, 1.8)");
        run("insert into p_cx_kh (fplsh, khcode, beginrq, endrq) values (51, 21, '2004-02-01', '2004-02-29')");
        run("insert into p_cx_kh_detail (fplsh, detailid, spcode, cxj) values (51, 1, 11, 1.5)");
        run("insert into pubsequence (sequence, val) values (60, 1)");
        must(sqlca.commit());
        openwindow("w_mismdimain");
    }
    ~MasterData() override { Lifecycle::deleteall(); }

    // Opens the window or brings it forward, and lets it show what belongs to its first tree item.
    template <class T> static T &open(const QString &name)
    {
        auto *window = static_cast<T *>(opensheet(name));
        idle();
        return *window;
    }

    static u_dw &grid(const Window &window, const QString &name)
    {
        for (Control *control : window.controls())
            if (control->classname() == name)
                return static_cast<u_dw &>(*control);
        Q_UNREACHABLE();
    }

    // Chooses this item of the window's first tree, if it has one.
    static void choose(Window &window, const QString &data)
    {
        for (Control *control : window.controls())
            if (auto *tree = qobject_cast<u_tv_db *>(control)) {
                for (int root = tree->finditem(RootItem, 0); root > 0; root = tree->finditem(NextItem, root))
                    tree->expandall(root);
                tree->selectitem(tree->of_getitem_by_data(data));
                return idle();
            }
    }

    // The labels of a tree: "a(b c) d".
    static QString outline(const u_tv &tree, int parent = 0)
    {
        QStringList labels;
        for (int item = tree.finditem(ChildItem, parent); item > 0; item = tree.finditem(NextItem, item)) {
            const QString below = outline(tree, item);
            labels.append(tree.u_tv::of_getlabel(item) + (below.isEmpty() ? "" : "(" + below + ")"));
        }
        return labels.join(' ');
    }

    // Types into a cell; \r goes on to the next ones.
    static void enter(u_dw &grid, int row, const QString &column, const QString &text)
    {
        grid.moveto(row, grid.columnnumber(column));
        type(grid, text);
    }
};
