#include "platform/ui/scan.h"

#include "platform/ui/application.h"
#include "platform/ui/frame.h"
#include "platform/ui/lifecycle.h"

#include <QApplication>
#include <QMenu>
#include <QRegularExpression>

constexpr ulong pace = 50;   // milliseconds a key; a scanner takes 5 to 40, and nobody types that fast
constexpr ulong hiccup = 50; // milliseconds that a busy desktop may add within a code
constexpr int barcode = 8;   // characters at least

bool Scan::isletter(const SystemKey &key)
{
    return !key.repeat && !(key.modifiers & ~(Qt::ShiftModifier | Qt::KeypadModifier)) && key.key != Qt::Key_Space &&
        !key.unicode.isEmpty() && key.unicode.front().isPrint();
}

bool Scan::isend(const SystemKey &key)
{
    return (key.key == Qt::Key_Return || key.key == Qt::Key_Enter || key.key == Qt::Key_Tab) &&
        !(key.modifiers & ~Qt::KeypadModifier);
}

bool Scan::add(const SystemKey &key)
{
    // Anything else is initials, pinyin, a price or the key 000. Sizes are labels, too: 4.2x16, 4.2*16.
    static const QRegularExpression label("^(?!0+$)(?=.*\\d)([^.]*|.*[^-.,\\d].*)$");
    if (!code_.isEmpty() && key.timestamp > until())
        return false;
    now_ = key.timestamp;
    if (key.keyType == QEvent::KeyRelease || key.key == Qt::Key_Shift)
        return true;
    if (isletter(key)) {
        if (code_.isEmpty())
            begun_ = now_;
        last_ = now_;
        code_ += key.unicode;
        return true;
    }
    if (!isend(key) || code_.size() < 4 || !code_.contains(label))
        return false;
    ended_ = last_ - begun_ <= pace * ulong(code_.size() - 1);
    return ended_;
}

bool Scan::maybetyped() const { return code_.size() < barcode && (last_ - begun_ < 2 || now_ - last_ > pace); }

bool Scan::maybeamount() const
{
    static const QRegularExpression amount("^-?[1-9]\\d{2,4}$");
    return maybetyped() && code_.contains(amount);
}

// Counted from the first character: a typist who rolled over two keys soon sees them, however quickly others follow.
ulong Scan::until() const { return begun_ + pace * ulong(code_.size()) + (code_.size() > 1 ? hiccup : 0); }

Window *scanwindow()
{
    const QWidget *front = QApplication::activeWindow(), *focus = QApplication::focusWidget();
    const QWidget *popup = QApplication::activePopupWidget();
    Window *window = Lifecycle::windowof(focus ? focus : front);
    if (isinvalid(window) || window->widget()->window() != front || (popup && !qobject_cast<const QMenu *>(popup)))
        return nullptr; // a message box or a list is in front of it
    if (const auto *frame = qobject_cast<Frame *>(window))
        window = frame->activesheet();
    return !isinvalid(window) && window->takesscans() ? window : nullptr;
}

bool isintext()
{
    const QWidget *focus = QApplication::focusWidget();
    return focus && focus->testAttribute(Qt::WA_InputMethodEnabled) &&
        !(focus->inputMethodHints() & Qt::ImhFormattedNumbersOnly);
}

bool takescan(const Scan &scan)
{
    Window *window = scanwindow();
    if (!window)
        return false;
    while (QWidget *menu = QApplication::activePopupWidget()) // or Enter would choose from it
        menu->close();
    Control *control = Lifecycle::controlof(QApplication::focusWidget());
    const bool asked = control && control->parentwindow() == window;
    const QString &code = scan.code();
    const int answer = callevent([&] { return asked ? control->scanned(code) : window->scanned(code); });
    if (answer != UnknownCode)
        return answer == 1;
    if (scan.maybeamount())
        return false;
    callevent([&] { return window->unknownscanned(code); });
    return true;
}
