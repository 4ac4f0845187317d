#include "platform/gridview/scanwatch.h"

#include <QKeyEvent>

void ScanWatch::keypressed(const QKeyEvent &event, const std::optional<QString> &edit)
{
    constexpr ulong pause = 100; // a busy desktop may leave it within a code
    const bool printed = !event.text().isEmpty() && event.text().front().isPrint();
    if (!printed || event.isAutoRepeat() || event.timestamp() - last_ > pause)
        typed_.clear();
    if (!printed)
        return;
    if (typed_.isEmpty()) {
        begun_ = event.timestamp();
        before_ = edit;
    }
    last_ = event.timestamp();
    typed_ += event.text();
}

QString ScanWatch::takecode()
{
    constexpr ulong pace = 50; // a key; a scanner takes 5 to 40, and no hand is as quick
    const QString typed = std::exchange(typed_, {});
    return typed.size() > 3 && last_ - begun_ <= pace * ulong(typed.size() - 1) ? typed : QString();
}
