#pragma once

#include "platform/grid/gridcore.h"

#include <QStringList>

// Records the events of a grid as lines, for as long as the object lives.
//
//     itemchanged(2, zjsl, "2")
//       pfc_itemchanged(2, "zjsl", "2")
//       = 0
//
// What happens inside an event is indented below it, and its result follows. If nothing happened inside, the result is
// on the same line.
class GridTrace
{
public:
    explicit GridTrace(GridCore &grid);
    GridTrace(const GridTrace &) = delete;
    GridTrace &operator=(const GridTrace &) = delete;
    ~GridTrace();

    // Records another grid too, with a name before its events: "detail.retrievestart()".
    void follow(GridCore &other, const QString &name);
    QString take(); // returns the lines so far, without a final line feed, and clears them

private:
    friend class TraceLine;
    static GridTrace *of(const GridCore &grid) { return grid.trace_; }

    QHash<GridCore *, QString> grids_; // the prefixes of their events
    QStringList lines_;
    int depth_ = 0;
};

inline GridTrace tracegrid(GridCore &grid) { return GridTrace(grid); }

// One line of a trace; what happens during its lifetime is indented below it. Classes that add events to a grid record
// them with it. Without a trace it does nothing.
//
//     TraceLine line(*this, "pfc_itemchanged", row, column, data);
//     return line.answer(pfc_itemchanged(row, column, data));
class TraceLine
{
public:
    template <typename... A>
    explicit TraceLine(const GridCore &grid, const char *name, const A &...args) : trace_(GridTrace::of(grid))
    {
        if (trace_)
            begin(grid, name, {text(args)...});
    }
    TraceLine(const TraceLine &) = delete;
    TraceLine &operator=(const TraceLine &) = delete;
    ~TraceLine()
    {
        if (trace_)
            trace_->depth_--;
    }

    int answer(int answer)
    {
        if (trace_)
            end(answer);
        return answer;
    }

private:
    static QString text(int number) { return QString::number(number); }
    static QString text(const QString &text) { return u'"' + text + u'"'; }
    static QString text(const Item &dwo) { return dwo.name; }

    void begin(const GridCore &grid, const char *name, const QStringList &args);
    void end(int answer);

    GridTrace *trace_;
    qsizetype line_ = 0;
};

template <typename... P, typename... A>
int GridCore::ask(const char *name, int (GridCore::*event)(P...), const A &...args)
{
    TraceLine line(*this, name, args...);
    return line.answer(callevent([&] { return (this->*event)(args...); }));
}

template <typename... P, typename... A>
void GridCore::tell(const char *name, int (GridCore::*event)(P...), const A &...args)
{
    TraceLine line(*this, name, args...);
    callevent([&] { return (this->*event)(args...); });
}
