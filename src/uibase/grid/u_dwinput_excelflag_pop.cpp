#include "uibase/grid/u_dwinput_excelflag_pop.h"

#include "uibase/grid/u_dw_custom.h"

#include "platform/controls/edit.h"
#include "platform/ui/clicks.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/window.h"
#include "platform/value/convert.h"
#include "platform/value/units.h"

#include <QApplication>
#include <QPlainTextEdit>

using namespace Qt::StringLiterals;

namespace
{
// A dialog that edits the text of the current cell in a larger field.
class large_edit : public Window
{
    struct ok : CommandButton {
        using CommandButton::CommandButton;
        int clicked() override
        {
            auto &edit = owner<large_edit>();
            closewindow(&edit);
            return edit.grid_.pickvalue(edit.mle_text.text().replace(u'\n', u' '));
        }
    };
    struct cancel : CommandButton {
        using CommandButton::CommandButton;
        int clicked() override { return closewindow(parentwindow()); }
    };

public:
    explicit large_edit(u_dw &grid) :
        Window({.title = grid.describe(grid.getcolumnname() + "_t.text"_L1),
                .width = 1900,
                .height = 700,
                .windowtype = WindowType::Response}),
        grid_(grid)
    {
        setcancelbutton(&cb_cancel);
        mle_text.settext(grid.gettext());
        static_cast<QPlainTextEdit *>(mle_text.widget())->selectAll(); // as on entering the cell
    }

private:
    u_dw &grid_;
    MultiLineEdit mle_text{this, {.x = 30, .y = 30, .width = 1840, .height = 500, .taborder = 10}};
    ok cb_ok{this, {.x = 1300, .y = 570, .width = 270, .taborder = 20, .text = "确定"}};
    cancel cb_cancel{this, {.x = 1600, .y = 570, .width = 270, .taborder = 30, .text = "取消"}};
};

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
    setleast(0, 0); // lower than other buttons
}

int u_dwinput_excelflag_pop::clicked()
{
    if (isclickedagain()) // the first click was for the cell, and made the button appear
        return 0;
    return openwindow(*new large_edit(*i_dw_parent));
}

s_rect u_dwinput_excelflag_pop::of_place(const s_rect &block) const
{
    const auto setting = [this](const char *path) { return whole(i_dw_parent->describe(path)); };
    const int first = setting("grid.firstrowonpage");
    const int header = setting("grid.header.height"), height = setting("grid.detail.height");
    const int x = i_dw_parent->shownedges(block.left).first, end = i_dw_parent->shownedges(block.right).second;
    return {x, header + std::max(0, block.top - first) * height, end,
            header + std::max(0, block.bottom - first + 1) * height};
}

// The button is inside the cell, at the end that the text leaves free, so that it covers no other cell. It hides rather
// than cover a number or what the user is typing.
void u_dwinput_excelflag_pop::of_follow()
{
    const int row = i_dw_parent->getrow(), column = i_dw_parent->getcolumn();
    const bool onpage = row >= whole(i_dw_parent->describe(u"grid.firstrowonpage"_s)) &&
        row <= whole(i_dw_parent->describe(u"grid.lastrowonpage"_s));
    const bool inuse = i_dw_parent->widget()->isAncestorOf(QApplication::focusWidget());
    if (!inuse || !onpage || !column || !i_dw_parent->istypable(row, column) ||
        i_dw_parent->definition().column(column).text(Prop::EditStyle) != "edit"_L1)
        return setvisible(false);

    const GridObject &object = i_dw_parent->definition().column(column);
    const s_rect cell = of_place({column, row, column, row});
    if (cell.right - cell.left < width()) // it has scrolled behind the fixed columns
        return setvisible(false);
    const int text = xpixtounit(i_dw_parent->widget()->fontMetrics().horizontalAdvance(i_dw_parent->gettext()) + 12);
    const bool covers = text + width() > cell.right - cell.left;
    const int inset = xpixtounit(2), top = ypixtounit(2);
    setsize(width(), cell.bottom - cell.top - 2 * top);
    setpos(object.number(Prop::Alignment) == Decimal(1) ? cell.left + inset : cell.right - width(), cell.top + top);
    setvisible(!covers || (object.coltype.kind == ColType::Char && !i_dw_parent->ispending()));
}

void u_dwinput_excelflag_pop::of_clicked(int row, int column)
{
    const int fromrow = i_dw_parent->getrow(), from = i_dw_parent->getcolumn();
    s_rect block{.left = -1};
    if (iskeydown(ShiftKey) && row && column && from) {
        const auto x = [this](int each) { return i_dw_parent->columnedges(each).first; };
        block = {x(from) < x(column) ? from : column, std::min(fromrow, row), x(from) < x(column) ? column : from,
                 std::max(fromrow, row)};
    }
    i_dw_parent->of_setselection(block);
}
