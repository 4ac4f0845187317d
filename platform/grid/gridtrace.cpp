/*
 * Collects calls as indented lines of text, with their answers, until take() hands them out and
 * empties the list. The grid points back to its trace while that lives.
 */
#include "platform/grid/gridtrace.h"

GridTrace::GridTrace(GridCore &grid) : grid_(grid) { grid.trace_ = this; }
GridTrace::~GridTrace() { grid_.trace_ = nullptr; }

QString GridTrace::take()
{
    const QString lines = lines_.join(u'\n');
    lines_.clear();
    return lines;
}

void TraceLine::begin(const char *name, const QStringList &args)
{
    line_ = trace_->lines_.size();
    trace_->lines_ << QString(2 * trace_->depth_++, u' ') + QString::fromUtf8(name) + u'(' + args.join(", ") + u')';
}

void TraceLine::end(int answer)
{
    const QString text = "= " + QString::number(answer);
    // Nothing was added since the call's own line, so the answer goes behind it.
    if (trace_->lines_.size() == line_ + 1)
        trace_->lines_.last() += u' ' + text;
    else
        trace_->lines_ << QString(2 * trace_->depth_, u' ') + text;
}
