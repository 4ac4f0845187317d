#pragma once

#include <QAbstractNativeEventFilter>
#include <QDeadlineTimer>
#include <QPointer>

#include <utility>

class QKeyEvent;
class QPlatformInputContext;

// Gives each key to ibus or fcitx when its turn has come, and waits for the answer before the next one.
//
// By default Qt asks them as soon as a key arrives, while earlier keys may still be waiting and change where it
// belongs, and goes on before the answer is there.
class InputMethod : public QAbstractNativeEventFilter
{
public:
    static void waitforanswers(); // call it before the QApplication is made

    static int respite; // how long an input method that hangs is not asked, in milliseconds

    bool takes(const QKeyEvent &key);
    void forget(); // drops what the user has given up composing, or Qt writes it when the focus goes
    void finish(); // ends the word that was written before the user chose it

    bool islate() const; // whether what it writes now answers keys that were already typed without it

    // Whether the plug-in is now asking the widget with the focus about a key whose turn has not come.
    bool askstoosoon() { return std::exchange(willask_, false); }

private:
    bool nativeEventFilter(const QByteArray &, void *message, qintptr *) override;
    QObjectList partners() const;
    bool ask(const QKeyEvent &key);

    QPointer<QPlatformInputContext> plugin_; // null with other input methods
    bool willask_ = false;
    QDeadlineTimer respite_;
    bool islate_ = false;
};
