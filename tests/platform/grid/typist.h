#pragma once

#include "platform/grid/gridtrace.h"
#include "platform/grid/messageboxes.h"
#include "tests/platform/print.h"

// A grid that takes typing without a screen, made from a definition text.
class TypedGrid : public GridCore
{
public:
    TypedGrid() = default;
    explicit TypedGrid(const QString &definition)
    {
        QString error;
        EXPECT_EQ(create(definition, error), 1) << error.toStdString();
    }

    // Adds a row with values for the first columns, as if it came from the database.
    void addrow(const QList<Value> &values)
    {
        const int row = GridCore::insertrow(0);
        for (int column = 1; column <= values.size(); column++)
            setcell(row, column, values[column - 1]);
        setitemstatus(row, 0, Primary, NotModified);
    }

    // Stands in for the cell editor and its keys.
    void type(const QString &text) { edittext(text); }
    Key press(int code, int flags = 0)
    {
        const Key key = islistopen() ? listkey(code) : Key::ForGrid;
        if (key != Key::ForGrid)
            return key;
        TraceLine(*this, "keydown", code).answer(0);
        return gridkey(code, flags);
    }

    void click(int row, int column)
    {
        TraceLine(*this, "clicked", 0, 0, row, itemof(&definition().column(column))).answer(0);
        moveto(row, column);
    }

    // A message box takes the focus from the cell.
    void showbox(const QString &text)
    {
        TraceLine line(*this, "messagebox", text);
        messageboxes++;
        leaveeditor();
    }

protected:
    void showtext(const QString &text) override { showbox(text); }
};

enum { Tab = 9, Enter = 13, Escape = 27, Space = 32, Up = 38, Down = 40 };
