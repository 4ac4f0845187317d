#pragma once

#include <QString>

#include <optional>

class QKeyEvent;

// Tells the code that a scanner types from what a hand types, by the pace of the keys.
class ScanWatch
{
public:
    // Before the key reaches the cell, with the text that is being typed there, if any.
    void keypressed(const QKeyEvent &event, const std::optional<QString> &edit);
    void drop() { typed_.clear(); }

    QString takecode(); // that has just come; "" when a hand has typed
    const std::optional<QString> &editbefore() const { return before_; } // it began

private:
    QString typed_;
    std::optional<QString> before_;
    ulong begun_ = 0, last_ = 0; // milliseconds, by the desktop's clock: a busy program reads the keys later
};
