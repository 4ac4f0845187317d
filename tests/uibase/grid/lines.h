/*
 * Gives the grid tests a common start: a database with five products and three lines of document
 * X, and an open window whose grid has read them and has the focus. Tests act on dw and then
 * compare shown(), the grid's cells, with stored(), the rows of the table. The destructor closes
 * the window.
 */
#pragma once

#include "tests/company.h"
#include "tests/uibase/grid/saleslines.h"

// A user who edits the three lines of a document.
class LinesTest : public CompanyTest
{
protected:
    LinesTest()
    {
        // The codes overlap on purpose: 100 begins 1001, and 1001 is also the bar code of product
        // 4.
        run("insert into p_spxxb (spcode, spdm, spmc, pycode, txm, spbzs) values"
            " (1, '100', '可乐', 'kl', '690100', 24), (2, '1001', '雪碧', 'xb', '690200', 12),"
            " (3, 'A''%_\\', '100%果汁', '100%gz', '690300', 6), (4, '0200', '纸巾', 'zj', '1001', 10),"
            " (5, 'K-5', '可可粉', 'kkf', null, 1)");
        run("insert into p_spxsdetail (fplsh, detailid, spcode, ckcode, zjsl, sltotal) values"
            " ('X', 1, 1, 2, 1, 24), ('X', 2, 2, 2, 2, 24), ('X', 3, 4, 2, 3, 30)");
        // Committed, so that a rollback within a test keeps these rows.
        must(sqlca.commit());
        openwindow(window);
        dw.retrieve({"X"});
        dw.setfocus();
        idle();
    }
    ~LinesTest() override
    {
        closewindow(&window);
        idle();
    }

    // What the screen shows and what the table holds.
    QString shown() const { return rows(dw, "spdm zjsl"); }
    static QString stored()
    {
        // The code is found through the saved spcode, so a line that only shows a new code does
        // not pass. Lines without a product drop out of the join.
        return rows("select p.spdm, d.zjsl from p_spxsdetail d join p_spxxb p on p.spcode = d.spcode"
                    " where fplsh = 'X' order by detailid");
    }

    // Must stay before dw, which is initialised from it.
    LinesWindow &window = *new LinesWindow;
    SalesLines &dw = window.dw_detail;
};
