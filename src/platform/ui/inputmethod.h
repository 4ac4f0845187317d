#pragma once

#include <QAbstractNativeEventFilter>
#include <QDeadlineTimer>
#include <QPointer>

#include <utility>

class QKeyEvent;
class QPlatformInputContext;

// Lets ibus or fcitx have each key when its turn has come, and answer before the next one.
//
// By itself Qt asks them as soon as a key arrives, while those before may still wait and change
// what it is for, and goes on before the answer is there.
class InputMethod : public QAbstractNativeEventFilter
{
public:
    static void waitforanswers(); // before the QApplication

    static int respite; // in milliseconds, in which one that hangs is not asked

    bool takes(const QKeyEvent &key);
    void forget(); // what was composed and given up, or Qt writes it when the focus goes
    void finish(); // what was written before the user has chosen it

    bool islate() const; // what it writes answers keys that were typed as they are

    // Whether the plug-in now asks the widget with the focus for a key whose turn has not come.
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
