/*
 * Sets up the handler for the column dialog before the grid opens it; the handler flips the
 * picture beside the matching heading and then presses the button that is the second control.
 */
#pragma once

#include "platform/controls/button.h"
#include "platform/controls/treeview.h"
#include "tests/user.h"
#include "uibase/grid/u_dw.h"

// 列设置: the user hides the column with that heading, or shows it again.
inline void togglecolumn(u_dw &grid, const QString &heading)
{
    const InDialogs user([&](Window &dialog) {
        auto &list = *qobject_cast<TreeView *>(dialog.controls()[0]);
        TreeViewItem item;
        for (int line = list.finditem(RootItem, 0); list.getitem(line, item) == 1; line = list.finditem(NextItem, line))
            if (item.label == heading) {
                // Subtracting from 3 swaps pictures 1 and 2, so one call hides and the next shows.
                item.statepictureindex = 3 - item.statepictureindex;
                list.setitem(line, item);
            }
        qobject_cast<CommandButton *>(dialog.controls()[1])->clicked();
    });
    grid.of_showsetcolvisible();
}
