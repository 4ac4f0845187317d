/*
 * Adds two aids to a grid: a small button at the current cell that opens a larger editor, and a
 * frame around a block of cells. The grid must be set in i_dw_parent before anything but the
 * constructor is used. of_clicked records the block and of_drawexcelflag paints it, while
 * of_resetpoppos shows, hides and moves the button. Both frame and button get their position from
 * of_place.
 */
#include "uibase/grid/u_dwinput_excelflag_pop.h"

#include "uibase/grid/u_dw.h"

#include "platform/controls/edit.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/window.h"
#include "platform/value/convert.h"
#include "platform/value/units.h"

#include <QApplication>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace
{
// The text of the current cell with room to write.
class large_edit : public Window
{
    struct ok : CommandButton {
        using CommandButton::CommandButton;
        int clicked() override
        {
            auto &edit = owner<large_edit>();
            closewindow(&edit);
            // Line breaks become spaces on the way back, so two lines "a" and "b" reach the grid
            // as "a b".
            return edit.grid_.pickvalue(edit.mle_text.text().replace(u'\n', u' '));
        }
    };
    struct cancel : CommandButton {
        using CommandButton::CommandButton;
        int clicked() override { return closewindow(parentwindow()); }
    };

public:
    // The title is the text of the object named after the column plus "_t": for a column named
    // price, that of price_t.
    explicit large_edit(u_dw &grid) :
        Window({.title = grid.describe(grid.getcolumnname() + "_t.text"_L1),
                .width = 1900,
                .height = 700,
                .windowtype = WindowType::Response}),
        grid_(grid)
    {
        setcancelbutton(&cb_cancel);
        mle_text.settext(grid.gettext());
    }

private:
    u_dw &grid_;
    MultiLineEdit mle_text{this, {.x = 30, .y = 30, .width = 1840, .height = 500, .taborder = 10}};
    ok cb_ok{this, {.x = 1300, .y = 570, .width = 270, .taborder = 20, .text = "确定"}};
    cancel cb_cancel{this, {.x = 1600, .y = 570, .width = 270, .taborder = 30, .text = "取消"}};
};

// Size and text are fixed here whatever the caller's design says; its other settings stay.
Design ofclass(Design design)
{
    design.width = 73;
    design.height = 56;
    design.text = u"…"_s;
    return design;
}
}

u_dwinput_excelflag_pop::u_dwinput_excelflag_pop(ControlOwner *owner, const Design &design) :
    CommandButton(owner, ofclass(design))
{
}

int u_dwinput_excelflag_pop::clicked() { return openwindow(*new large_edit(*i_dw_parent)); }

// Converts column and row numbers to units, taking every row to be as high as the detail band.
// With header 80, height 70 and first visible row 5, rows 6 to 7 reach from 80 + 1 * 70 = 150 to
// 80 + 3 * 70 = 290. Rows above the page are clamped to the lower edge of the header.
s_rect u_dwinput_excelflag_pop::of_place(const s_rect &block) const
{
    const auto setting = [this](const char *path) { return whole(i_dw_parent->describe(path)); };
    const int scrolled = setting("grid.horizontalscrollposition"), first = setting("grid.firstrowonpage");
    const int header = setting("grid.header.height"), height = setting("grid.detail.height");
    const int x = i_dw_parent->columnedges(block.left).first, end = i_dw_parent->columnedges(block.right).second;
    return {x - scrolled, header + std::max(0, block.top - first) * height, end - scrolled,
            header + std::max(0, block.bottom - first + 1) * height};
}

void u_dwinput_excelflag_pop::of_resetpoppos()
{
    const int row = i_dw_parent->getrow(), column = i_dw_parent->getcolumn();
    const bool onpage = row >= whole(i_dw_parent->describe(u"grid.firstrowonpage"_s)) &&
        row <= whole(i_dw_parent->describe(u"grid.lastrowonpage"_s));
    const bool inuse = i_dw_parent->widget()->isAncestorOf(QApplication::focusWidget()); // else it hides the next row
    // Column 0 means no current cell, and the test keeps it from being looked up in the
    // definition.
    const bool islong = column && i_dw_parent->definition().column(column).coltype.kind == ColType::Char;
    // Shown only for a typable character cell without a drop-down list, on the visible page, while
    // the focus is inside the grid.
    setvisible(inuse && onpage && islong && i_dw_parent->istypable(row, column) && !i_dw_parent->getchild(column));
    if (!visible())
        return;
    const s_rect cell = of_place({column, row, column, row});
    setsize(width(), cell.bottom - cell.top); // covers the end of the cell below
    // The right edges of button and cell meet, and the button's top lies on the cell's bottom.
    setpos(cell.right - width(), cell.bottom);
}

// Has to run while the old cell is still current, since that cell is one corner of the block.
void u_dwinput_excelflag_pop::of_clicked(int row, int column)
{
    constexpr int shift = 16;
    const int fromrow = i_dw_parent->getrow(), from = i_dw_parent->getcolumn();
    // A click without Shift thus clears the earlier block.
    i_r_selection = {};
    if (iskeydown(shift) && row && column && from) {
        // Columns are ordered by their place on screen, not by number. If column 5 stands left of
        // column 2, a block between them gets left 5 and right 2.
        const auto x = [this](int each) { return i_dw_parent->columnedges(each).first; };
        i_r_selection = {x(from) < x(column) ? from : column, std::min(fromrow, row),
                         x(from) < x(column) ? column : from, std::max(fromrow, row)};
    }
    i_dw_parent->setredraw(true);
}

void u_dwinput_excelflag_pop::of_drawexcelflag(QPainter &painter) const
{
    if (i_r_selection.left < 1)
        return;
    const s_rect frame = of_place(i_r_selection);
    // of_place answers in units, while the painter needs pixels.
    painter.setPen(QPen(Qt::black, 2));
    painter.drawRect(QRect(QPoint(unittoxpix(frame.left), unittoypix(frame.top)),
                           QPoint(unittoxpix(frame.right), unittoypix(frame.bottom))));
}
