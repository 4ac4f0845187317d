// What keys do in a grid, except for editing a text.

#include "platform/grid/gridchild.h"
#include "platform/grid/gridcore.h"
#include "platform/system/keycodes.h"

GridCore::Key GridCore::listkey(int key)
{
    // The typed text is put back after holdrow(), so that returntotyped() can still find it on
    // Escape, however many arrows follow. With 5 entries, a page of 7 from row 2 ends at row 5,
    // and Down from 0, no entry, ends at row 1. The list must have entries, since std::clamp needs
    // 1 <= listcount().
    const auto move = [this](int rows) {
        const QString typed = istyped() ? edit_.text : edit_.typed;
        holdrow(std::clamp(listrow() + rows, 1, listcount()));
        edit_.typed = typed;
        return Key::Used;
    };
    const int page = definition_->column(getcolumn()).number(Prop::DddwLines).whole();
    switch (key) {
    case UpKey:
        return move(-1);
    case DownKey:
        return move(1);
    case PageUpKey:
        return move(-page);
    case PageDownKey:
        return move(page);
    case EscapeKey:
        // This clears edit_.data when it finds a typed text, and the next line then just closes
        // the list instead of cancelling the edit.
        returntotyped();
        edit_.data ? canceledit() : closelist(); // a text that was typed stays
        return Key::Used;
    case TabKey:
    case EnterKey:
        closelist();
        return edit_.data && GridCore::accepttext() == -1 ? Key::Used : Key::ForGrid; // a choice is stored first
    default:
        return Key::ForText;
    }
}

GridCore::Key GridCore::gridkey(int key, int flags)
{
    const int row = current_, column = getcolumn();
    switch (key) {
    case TabKey: {
        if (GridCore::accepttext() == -1 || row != current_ || column != getcolumn())
            return Key::Used; // refused, or a handler has moved the cursor
        const Cell next = nextcell({row, column}, !(flags & WithShift));
        if (!next.row)
            return Key::ForWindow;
        moveto(next.row, next.column);
        return Key::Used;
    }
    case UpKey:
        gotorow(row - 1);
        return Key::Used;
    case DownKey:
        gotorow(row + 1);
        return Key::Used;
    case EnterKey:
        if (GridCore::accepttext() == -1)
            return Key::Used;
        // The text is stored by now. A grid without rows also ends here, as both numbers are 0.
        if (current_ == rowcount())
            return Key::ForWindow; // its default button
        moveto(current_ + 1, column);
        return Key::Used;
    case EscapeKey:
        if (!ispending())
            return Key::ForWindow;
        canceledit();
        return Key::Used;
    case SpaceKey:
        return tick() == -1 ? Key::ForText : Key::Used;
    default:
        return Key::ForText;
    }
}
