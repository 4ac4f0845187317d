/*
 * Plays mouse and keyboard gestures on a shown grid and compares which rows the selection service
 * has selected and where the focus is. List hands its events to the service, which works on the
 * grid it got through of_setrequestor. act() turns a short text into input, and selected() gives
 * the outcome as text, so a case is one line in a table.
 */
#include "platform/ui/keyboard.h"
#include "tests/platform/grid/shown.h"
#include "vantor/n_cst_dwsrv_rowselection.h"

namespace
{
// Nine rows, whose events go to the service.
class List : public ShownGrid
{
public:
    List() : ShownGrid("grid(processing=1) table() column(name=khmc coltype=char(20) tabsequence=0)")
    {
        // No more than nine rows: act() reads a single digit as the row, and selected() writes the
        // row numbers without separators.
        for (int i = 1; i <= 9; ++i)
            addrow({QString::number(i)});
        selection.of_setrequestor(this);
    }

    // The comma drops the service's result, so the grid gets 0 whatever the service returns.
    int mousedown(int flags, int x, int y) override { return selection.pfc_lbuttondown(flags, x, y), 0; }
    int mouseup(int flags, int x, int y) override { return selection.pfc_lbuttonup(flags, x, y), 0; }
    int clicked(int x, int y, int row, const Item &dwo) override { return selection.pfc_clicked(x, y, row, dwo), 0; }
    int rbuttondown(int x, int y, int row, const Item &dwo) override
    {
        return selection.pfc_rbuttondown(x, y, row, dwo), 0;
    }
    int rbuttonup(int x, int y, int row, const Item &dwo) override
    {
        return selection.pfc_rbuttonup(x, y, row, dwo), 0;
    }
    int rowfocuschanged(int row) override { return selection.pfc_rowfocuschanged(row), 0; }

    // What the user does: "3" clicks row 3, "r3" with the right button, "k3" moves there with
    // the keyboard, "d3" deletes it; + holds down Shift, and * Ctrl.
    void act(QString gesture)
    {
        const int row = gesture.back().digitValue();
        // 0 presses the key and 2 releases it. The modifier has to be down before the click or
        // move and go up only afterwards.
        for (const auto &[sign, key] : {std::pair('+', ShiftKey), std::pair('*', CtrlKey)})
            if (gesture.contains(sign))
                sendkey(key, 0);
        idle();
        if (gesture.contains('k'))
            scrolltorow(row);
        else if (gesture.contains('d'))
            deleterow(row);
        else
            click(row, 1, gesture.contains('r') ? Qt::RightButton : Qt::LeftButton);
        for (const auto &[sign, key] : {std::pair('+', ShiftKey), std::pair('*', CtrlKey)})
            if (gesture.contains(sign))
                sendkey(key, 2);
        idle();
    }

    // "27 at 5" means that rows 2 and 7 are selected while row 5 has the focus.
    QString selected()
    {
        QList<int> rows;
        selection.of_selectedcount(rows);
        QString text;
        for (const int row : rows)
            text += QString::number(row);
        return text + " at " + QString::number(getrow());
    }

    n_cst_dwsrv_rowselection selection;
};
}

TEST(RowSelection, FollowsMouseAndKeyboard)
{
    using Selection = n_cst_dwsrv_rowselection;
    // With `multiple` a click toggles its row, so the second 5 takes row 5 out again. With
    // `extended` Shift selects from the last row chosen without it: "5 +3 +7" ends with 5 to 7,
    // not 3 to 7. Ctrl toggles and keeps the others, and both together add a range.
    const struct {
        int style;
        const char *gestures, *selected;
    } cases[] = {
        {Selection::single, "3 5", "5 at 5"},
        {Selection::single, "3 k5", "5 at 5"},
        {Selection::multiple, "2 5 7 5", "27 at 5"},
        {Selection::multiple, "3 k5", "3 at 5"},
        {Selection::extended, "3 5", "5 at 5"},
        {Selection::extended, "+6", "6 at 6"}, // no row to start from
        {Selection::extended, "5 +3 +7", "567 at 7"},
        {Selection::extended, "2 *5 *+7", "2567 at 7"},
        {Selection::extended, "3 *5 *3", "5 at 3"},
        {Selection::extended, "3 +5 r4", "345 at 5"}, // a menu for all of them
        {Selection::extended, "3 +5 r7", "7 at 7"},
        {Selection::extended, "3 +5 4", "4 at 4"},
        {Selection::extended, "3 k5 +k7", "567 at 7"},
        {Selection::extended, "3 *k5", "3 at 5"},
        {Selection::extended, "k9 d9", " at 8"}, // the next row gets the focus, but is not selected
    };
    for (const auto &c : cases) {
        // A new grid for each case, so that no selection or starting row carries over.
        List list;
        EXPECT_EQ(list.selection.of_setstyle(c.style), 1);
        for (const QString &gesture : QString(c.gestures).split(' '))
            list.act(gesture);
        EXPECT_EQ(list.selected(), c.selected) << c.style << ": " << c.gestures;
    }
    {
        List list; // clicked to the right of the last column
        // Without an object under the mouse a left click is refused with -1 and changes nothing,
        // while the right button still selects the row and moves there.
        EXPECT_EQ(list.selection.pfc_clicked(0, 0, 3, {}), -1);
        EXPECT_EQ(list.selected(), " at 1");
        list.selection.pfc_rbuttondown(0, 0, 3, {});
        EXPECT_EQ(list.selected(), "3 at 3");
    }
    Lifecycle::deleteall();
}
