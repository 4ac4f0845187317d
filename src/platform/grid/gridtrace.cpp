/*
 * Collects the lines of a trace: a TraceLine adds one when an event begins and its answer when it
 * ends, while depth_ gives the indentation. Grids point back to their trace, so the destructor
 * clears those pointers.
 */
#include "platform/grid/gridtrace.h"

GridTrace::GridTrace(GridCore &grid) { follow(grid, {}); }

GridTrace::~GridTrace()
{
    for (GridCore *grid : grids_.keys())
        grid->trace_ = nullptr;
}

void GridTrace::follow(GridCore &other, const QString &name)
{
    grids_[&other] = name.isEmpty() ? name : name + u'.';
    other.trace_ = this;
}

QString GridTrace::take()
{
    const QString lines = lines_.join(u'\n');
    lines_.clear();
    return lines;
}

void TraceLine::begin(const GridCore &grid, const char *name, const QStringList &args)
{
    line_ = trace_->lines_.size();
    trace_->lines_ << QString(2 * trace_->depth_++, u' ') + trace_->grids_[const_cast<GridCore *>(&grid)] +
            QString::fromUtf8(name) + u'(' + args.join(", ") + u')';
}

void TraceLine::end(int answer)
{
    const QString text = "= " + QString::number(answer);
    // No line was added since begin(), so nothing happened inside.
    if (trace_->lines_.size() == line_ + 1)
        trace_->lines_.last() += u' ' + text;
    else
        trace_->lines_ << QString(2 * trace_->depth_, u' ') + text;
}
