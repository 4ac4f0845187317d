// What keys do in a grid, as far as they do not edit a text.

#include "platform/grid/gridchild.h"
#include "platform/grid/gridcore.h"

namespace
{
enum KeyCode { Tab = 9, Enter = 13, Escape = 27, Space = 32, PageUp = 33, PageDown = 34, Up = 38, Down = 40 };
enum KeyFlag { Shift = 1 };
}

GridCore::Key GridCore::listkey(int key)
{
    const auto move = [this](int rows) {
        edit_.listrow = std::clamp(listrow() + rows, std::min(1, listcount()), listcount());
        editorchanged();
        return Key::Used;
    };
    const int page = definition_->column(getcolumn()).number(Prop::DddwLines).whole();
    switch (key) {
    case Up:
        return move(-1);
    case Down:
        return move(1);
    case PageUp:
        return move(-page);
    case PageDown:
        return move(page);
    case Escape:
        closelist();
        return Key::Used;
    case Tab:
    case Enter:
        // Only a row that the user has moved to is a choice; else the text counts.
        if (edit_.listrow && picklistrow(edit_.listrow) == -1)
            return Key::Used;
        closelist();
        return Key::ForGrid;
    default:
        return Key::ForText;
    }
}

GridCore::Key GridCore::gridkey(int key, int flags)
{
    const int row = current_, column = getcolumn();
    switch (key) {
    case Tab: {
        if (GridCore::accepttext() == -1 || row != current_ || column != getcolumn())
            return Key::Used; // refused, or a handler has led the user elsewhere
        const Cell next = nextcell({row, column}, !(flags & Shift));
        if (!next.row)
            return Key::ForWindow;
        moveto(next.row, next.column);
        return Key::Used;
    }
    case Up:
        moveto(row - 1, column);
        return Key::Used;
    case Down:
        moveto(row + 1, column);
        return Key::Used;
    case Enter:
        if (GridCore::accepttext() == -1)
            return Key::Used;
        if (current_ == rowcount())
            return Key::ForWindow; // its default button
        moveto(current_ + 1, column);
        return Key::Used;
    case Escape:
        if (!ispending())
            return Key::ForWindow;
        canceledit();
        return Key::Used;
    case Space:
        return tick() == -1 ? Key::ForText : Key::Used;
    default:
        return Key::ForText;
    }
}
