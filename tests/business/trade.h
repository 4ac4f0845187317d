#pragma once

#include "business/business.h"
#include "platform/ui/lifecycle.h"
#include "templates/templates.h"
#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"
#include "term/term.h"
#include "tests/company.h"
#include "uibase/uibase.h"
#include "vantor/n_cst_spec.h"

using Document = w_frame_twodw_md_3_inf_dj_with_check;

// A firm that trades in the products A, B and C: 12 to a package, at the prices 1, 2 and 3, with the suppliers 11 and
// 12, the customer 21 and the warehouses 1 and 2.
class TradeTest : public CompanyTest
{
protected:
    TradeTest()
    {
        registeruibase();
        registertemplates();
        registerterm();
        registerbusiness();
        f_validate_privilege = [](const QString &, const QString &, const QString &, bool) { return true; };
        run("insert into p_stock (ckcode, ckmc) values (1, '一库'), (2, '二库')");
        run("insert into p_spxxb (spcode, spdm, spmc, spbzs, dj, pfj, useit) values"
            " (1, 'A', '可乐', 12, 1, 1, 1), (2, 'B', '雪碧', 12, 2, 2, 1), (3, 'C', '果汁', 12, 3, 3, 1)");
        run("insert into p_khxxb (khcode, khdm, khmc, khlx, khdz, sktj) values"
            " (11, 'G1', '清源', '01', '河边1号', 30), (12, 'G2', '茗山', '01', null, 0), (21, 'K1', '李四', '02', "
            "null, 0)");
        must(sqlca.commit());
    }
    ~TradeTest() override
    {
        Lifecycle::deleteall();
        f_validate_privilege = {};
    }

    static Document &open(const QString &window)
    {
        auto &opened = *static_cast<Document *>(opensheet(window, Another));
        idle(); // until the window has the focus
        return opened;
    }

    // Types into cells of the last line one after another: "spdm=A sjsl=10". Columns are named without their tables; an
    // empty text clears the cell.
    static void enter(Document &window, const QString &cells)
    {
        u_dw &lines = window.dw_detail;
        for (const QString &cell : cells.split(' ', Qt::SkipEmptyParts)) {
            const QString name = cell.section('=', 0, 0), text = cell.section('=', 1);
            int column = 1;
            while (lines.definition().column(column).name.section('_', -1) != name)
                column++;
            if (text.isEmpty()) {
                lines.setitem(lines.rowcount(), column, Value());
                continue;
            }
            lines.scrolltorow(lines.rowcount());
            lines.setcolumn(column);
            lines.edittext(text);
            EXPECT_EQ(lines.accepttext(), 1);
        }
    }
    // Stores completed documents of an existing partner, one for each amount in "100 50 -20". Their numbers end in
    // 001, 002 …
    static void owe(const QString &kind, int partner, const QString &amounts)
    {
        const bool sale = kind.startsWith('X');
        int number = 0;
        for (const QString &amount : amounts.split(' ')) {
            const QString no = kind + QString::number(++number).rightJustified(3, '0');
            run(sale ? "insert into p_spxs (fplsh, saletype, khcode, stat) values (?, ?, ?, 100)"
                     : "insert into p_sprkd (fplsh, rkfplx, khcode, stat) values (?, ?, ?, 100)",
                {no, kind, partner});
            run(sale ? "insert into p_spxsdetail (fplsh, detailid, spcode, shtotal, price) values (?, 1, 1, 1, ?)"
                     : "insert into p_sprkddetail (fplsh, detailid, spcode, shtotal, spjj) values (?, 1, 1, 1, ?)",
                {no, amount});
        }
        must(sqlca.commit());
    }
    static QString stock()
    {
        return rows("select ckcode, spcode, sltotal from p_spkcb order by 1, 2").replace('\n', ", ");
    }
    static QString costs()
    {
        return rows("select cbj from p_spxxb where spcode > 0 order by spcode").replace('\n', ' ');
    }

    static constexpr int down = DownKey;
};
