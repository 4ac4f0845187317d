/*
 * Drives a master grid, main, with the two grids that depend on it and compares the order of their
 * events with written traces. Moving the current row of main makes lines and prices read their
 * rows again, and of_all_update saves main, lines and prices in that order. The steps build on
 * each other: the refused save leaves changes that the next save writes, and the deletion works on
 * the rows left by that.
 */
#include "tests/company.h"
#include "tests/uibase/promotions.h"

#include "platform/ui/lifecycle.h"

namespace
{
class Header : public CompanyTest
{
protected:
    Header()
    {
        run("insert into p_spxxb (spcode, spdm, spmc) values (1, 'A', '可乐'), (2, 'B', '雪碧'), (3, 'C', '果汁'),"
            " (4, 'D', '纸巾')");
        run("insert into p_khxxb (khcode, khdm, khmc, khlx) values (7, '007', '李四超市', '02')");
        run("insert into p_cx_kh (fplsh, khcode, beginrq) values (21, 7, '2004-03-01'), (22, 7, '2004-02-01'),"
            " (23, 7, '2004-01-01')");
        // Header 21 gets three lines, 22 one and 23 none, so the count in lines.retrieveend tells
        // which header was read.
        run("insert into p_cx_kh_detail (fplsh, detailid, spcode, cxj) values (21, 1, 1, 10), (21, 2, 2, 20),"
            " (21, 3, 3, 30), (22, 1, 4, 40)");
        // Both prices belong to customer 7, whom the three headers share, so prices.retrieveend
        // reports 2 for any of them.
        run("insert into p_khspxx (khcode, spcode, dj) values (7, 1, 11), (7, 2, 22)");
        run("insert into pubsequence (sequence, val) values (23, 1)");
        sqlca.commit();
        openwindow(window);
        idle();
    }
    ~Header() override { Lifecycle::deleteall(); }

    // Has to stay before the references below, which are initialised from it in order of
    // declaration.
    PromotionWindow &window = *new PromotionWindow;
    u_dw_main &main = window.dw_main;
    u_dw_detail &lines = window.dw_detail, &prices = window.dw_prices;
};
}

TEST_F(Header, TellsWhatHappens)
{
    GridTrace trace = tracegrid(main);
    trace.follow(lines, "lines");
    trace.follow(prices, "prices");

    main.scrolltorow(2);
    EXPECT_EQ(trace.take(), R"(rowfocuschanging(1, 2) = 0
rowfocuschanged(2)
  lines.retrievestart() = 0
  lines.retrieveend(1)
    lines.rowfocuschanged(1)
  prices.retrievestart() = 0
  prices.retrieveend(2)
    prices.rowfocuschanged(1)
itemfocuschanged(2, beginrq))");

    main.pfc_retrieve();
    EXPECT_EQ(trace.take(), R"(retrievestart() = 0
rowfocuschanged(1)
  lines.retrievestart() = 0
  lines.retrieveend(3)
    lines.rowfocuschanged(1)
  prices.retrievestart() = 0
  prices.retrieveend(2)
    prices.rowfocuschanged(1)
retrieveend(3))");

    main.setitem(2, "beginrq", "2004-02-02");
    lines.setitem(2, "p_cx_kh_detail_cxj", 21);
    prices.setitem(2, "p_khspxx_dj", 23);
    // Drops the events of the three setitem calls, so that the next comparison starts with the
    // save.
    trace.take();
    // Lets the last of the three updates fail, after main and lines have already reported success.
    run("create trigger refuse before update on p_khspxx begin select raise(abort, 'refused'); end");
    sqlca.commit();
    EXPECT_EQ(main.of_all_update(), -1);
    const QString written = R"(pfc_beforeupdate(1, 0) = 1
updateend(0, 1, 0)
pfc_afterupdate()
lines.pfc_beforeupdate(1, 0) = 0
lines.updateend(0, 1, 0)
lines.pfc_afterupdate()
prices.pfc_beforeupdate(1, 0) = 0
)";
    const QString refusal = R"((-1, "refused", "update p_khspxx set dj = ? where khcode is ? and spcode is ?", 0, 2))";
    EXPECT_EQ(trace.take(), written + "prices.dberror" + refusal + "\n  prices.pfc_dberror" + refusal + R"( = 0
  prices.rowfocuschanging(1, 2) = 0
  prices.rowfocuschanged(2)
  prices.itemfocuschanged(2, p_khspxx_khspcode)
  = 1)");

    run("drop trigger refuse");
    EXPECT_EQ(main.of_all_update(), 1);
    // The second save repeats the whole of written: the refusal left the changes in main and lines
    // pending. The pfc_nomodified events come once the three grids are through.
    EXPECT_EQ(trace.take(), written + R"(prices.updateend(0, 1, 0)
prices.pfc_afterupdate()
pfc_nomodified()
lines.pfc_nomodified()
prices.pfc_nomodified())");

    const Answers answers{1};
    EXPECT_EQ(main.deleterow(1), 1);
    // Header 22 moves up to row 1, hence one line in lines.retrieveend.
    EXPECT_EQ(trace.take(), R"(pfc_beforedeleterow(1) = 0
prices.pfc_beforeupdate(1, 0) = 0
prices.updateend(0, 0, 0)
prices.pfc_afterupdate()
rowfocuschanged(1)
  lines.retrievestart() = 0
  lines.retrieveend(1)
    lines.rowfocuschanged(1)
  prices.retrievestart() = 0
  prices.rowfocuschanged(1)
  prices.retrieveend(2))");
}
