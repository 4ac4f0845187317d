/*
 * Checks that text composed by an input method ends up in the right field, with two imitated
 * plug-ins in place of a real one. A key from arrive() is offered to the plug-in first. If the
 * plug-in takes it, the answer comes later through a queued call and the bus, and write() sends it
 * to whatever has the focus by then; if not, the key goes to the window as usual. The fixture
 * installs the plug-in before a test and takes it out before the windows are deleted.
 */
#include "platform/ui/inputmethod.h"
#include "platform/ui/keyboard.h"
#include "tests/platform/ui/form.h"

#include <QAbstractEventDispatcher>
#include <QDBusAbstractInterface>
#include <QDBusArgument>
#include <QDBusMessage>
#include <QDBusServer>
#include <QDBusVirtualObject>
#include <QScopedValueRollback>
#include <QThread>

#include <private/qinputmethod_p.h>
#include <qpa/qwindowsysteminterface.h>
#include <xcb/xcb.h>

class Bus : public QObject
{
    Q_OBJECT
signals:
    // composed is the text still being worked on, written the text that is finished; both are
    // empty when a word is given up.
    void answers(const QString &composed, const QString &written);
};

// Behaves like Qt's plug-in for ibus. Letters are composed until a space, and written as capitals.
class QIBusPlatformInputContext : public QPlatformInputContext
{
    Q_OBJECT
public:
    QIBusPlatformInputContext() { connect(&bus_, &Bus::answers, this, &QIBusPlatformInputContext::write); }

    // Returns true for a key it takes: a letter, or any key while a word is begun. For "ni " the
    // two letters make typed_ "ni", and the space empties it and asks for "NI" to be written.
    bool filterEvent(const QEvent *event) override
    {
        const QString text = static_cast<const QKeyEvent *>(event)->text();
        const bool composes = !text.isEmpty() && text[0].isLetter();
        if (!isforit() || event->type() != QEvent::KeyPress || (!composes && typed_.isEmpty()))
            return false;
        // Blocks the whole thread for three seconds and then takes the key without ever answering.
        if (hangs)
            return QThread::sleep(3), true;
        // With parts at 2 the first Escape returns 1, so the key is taken, but typed_ stays and no
        // answer is sent. The next one gives up the word.
        if (static_cast<const QKeyEvent *>(event)->key() == Qt::Key_Escape && parts > 1)
            return --parts;
        typed_ = composes ? typed_ + text : QString();
        // Uses shown_, which changes when an answer arrives, not when a key does. A space that
        // overtakes the answers to its letters would write too little.
        const QString written = text == " " ? shown_.toUpper() : QString();
        // The texts are copied into the call, because further keys may change typed_ before it
        // runs.
        QMetaObject::invokeMethod(
            receiver_, [this, composed = typed_, written] { emit bus_.answers(composed, written); },
            Qt::QueuedConnection);
        return true;
    }
    void commit() override
    {
        // Empties shown_ first, so a second commit() does nothing. When drops is set, the empty
        // event still removes the composed text from the field.
        if (const QString text = std::exchange(shown_, {}); !text.isEmpty())
            write({}, drops ? QString() : text);
    }

    // hangs makes filterEvent() block, and drops makes commit() throw the text away.
    bool hangs = false, drops = false;
    int parts = 1; // of what is composed; each Escape gives up one

protected:
    // The object whose event queue carries the answers. Taking the address is fine although bus_
    // is built later.
    QObject *receiver_ = &bus_;

private:
    virtual bool isforit() const { return inputMethodAccepted(); }
    void write(const QString &composed, const QString &written)
    {
        // Looked up when the answer arrives, so an answer that comes after a change of focus goes
        // to the new field.
        QObject *focus = QGuiApplication::focusObject();
        if (!focus)
            return;
        QInputMethodEvent event(composed, {});
        event.setCommitString(written);
        QCoreApplication::sendEvent(focus, &event);
        if (!composed.isEmpty() || !written.isEmpty())
            shown_ = composed; // otherwise the word was given up, but the plug-in keeps it
    }

    Bus bus_;
    QString typed_, shown_;
};

namespace fcitx
{
// Asks the widget too, and gets the answers through another object. Gives back the digits that it has taken.
class QFcitxPlatformInputContext : public QIBusPlatformInputContext
{
    Q_OBJECT
public:
    // A child of the plug-in, so it goes away with it and takes along calls that are still queued.
    QFcitxPlatformInputContext() { receiver_ = new QObject(this); }

    bool filterEvent(const QEvent *event) override
    {
        const auto &key = *static_cast<const QKeyEvent *>(event);
        if (QIBusPlatformInputContext::filterEvent(event))
            return true;
        // asked_ is up to date here because the base class calls isforit() before anything else.
        // front() needs a key with text.
        if (!asked_ || event->type() != QEvent::KeyPress || !key.text().front().isDigit())
            return false;
        // The returned key carries no time and no scan code, unlike the keys from arrive().
        const auto giveback = [code = key.key(), text = key.text()] {
            QWindowSystemInterface::handleExtendedKeyEvent(QGuiApplication::focusWindow(), 0, QEvent::KeyPress, code,
                                                           {}, 0, 0, 0, text);
        };
        // True once the call is queued, so the digit counts as taken until it comes back.
        return QMetaObject::invokeMethod(receiver_, giveback, Qt::QueuedConnection);
    }

private:
    bool isforit() const override
    {
        QInputMethodQueryEvent query(Qt::ImEnabled);
        QCoreApplication::sendEvent(QGuiApplication::focusObject(), &query);
        // Kept for filterEvent(), which has to know the answer after the base class has returned.
        return asked_ = inputMethodAccepted() || query.value(Qt::ImEnabled).toBool();
    }

    mutable bool asked_ = false;
};
}

// What a newer plug-in for ibus talks to.
class Context : public QDBusAbstractInterface
{
    Q_OBJECT
    Q_PROPERTY(bool ClientCommitPreedit READ isValid)
public:
    // The service name is empty because a direct connection between two peers has no bus names.
    // The plug-in is the parent and deletes this object.
    Context(const QDBusConnection &bus, QObject *plugin) : QDBusAbstractInterface({}, "/context", "ibus", bus, plugin)
    {
    }
};

namespace
{
// An input method that wants composed text dropped when the focus goes, until the plug-in stops asking for that.
class Ibus : public QDBusVirtualObject
{
public:
    explicit Ibus(QIBusPlatformInputContext &plugin) : plugin_(plugin)
    {
        plugin.drops = true;
        // Connected before the client below dials in, so that its connection finds the object at
        // "/context".
        connect(&server_, &QDBusServer::newConnection, this,
                [this](QDBusConnection peer) { peer.registerVirtualObject("/context", this); });
        // The connection name is shared with the destructor, which has to close it under the same
        // name.
        new Context(QDBusConnection::connectToPeer(server_.address(), "ibus"), &plugin);
    }
    ~Ibus() override { QDBusConnection::disconnectFromPeer("ibus"); }

private:
    QString introspect(const QString &) const override { return {}; }
    bool handleMessage(const QDBusMessage &message, const QDBusConnection &) override
    {
        // The third argument is a variant around a structure, and its first member is the new
        // value of drops. This is how a test sees that the plug-in no longer asks for text to be
        // dropped.
        const auto asks = message.arguments().value(2).value<QDBusVariant>().variant().value<QDBusArgument>();
        asks.beginStructure();
        asks >> plugin_.drops;
        asks.endStructure();
        return true;
    }

    QIBusPlatformInputContext &plugin_;
    QDBusServer server_;
};

template <class Plugin> class WithInputMethod : public Windows
{
protected:
    void SetUp() override
    {
        Windows::SetUp();
        QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = &plugin;
    }
    void TearDown() override
    {
        // Before the windows are deleted, so that their end no longer reaches the plug-in, which
        // itself goes right after.
        QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = nullptr;
        Windows::TearDown();
    }

    // Delivers all keys at once, as X11 does after the program was busy, with the times at which they were typed.
    void arrive(const QString &text)
    {
        // Starts a second after the last key, so a new batch does not look like a continuation of
        // the old one. Keys that reach the window are 10 apart.
        ulong time = ulong(lasttyped()) + 1000;
        QGuiApplication::inputMethod()->update(Qt::ImEnabled); // which Qt does by itself with a real plug-in
        for (const QChar character : text) {
            xcb_generic_event_t event{XCB_KEY_PRESS, 0, 0, {}, 0};
            qintptr result = 0;
            // Shows the native event to the program's filters before the plug-in sees the key, in
            // the order that X11 has.
            QAbstractEventDispatcher::instance()->filterNativeEvent("xcb_generic_event_t", &event, &result);
            const int key = keystroke(character.toUpper().unicode(), 0).key;
            const QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier, character);
            // A key that the plug-in takes does not reach the window at all; its text can come
            // only as an answer.
            if (!plugin.filterEvent(&press))
                QWindowSystemInterface::handleExtendedKeyEvent(QGuiApplication::focusWindow(), time += 10,
                                                               QEvent::KeyPress, key, {}, 10, 0, 0, character);
        }
        QWindowSystemInterface::flushWindowSystemEvents();
        idle();
    }

    Plugin plugin;
};
using Plugins = testing::Types<QIBusPlatformInputContext, fcitx::QFcitxPlatformInputContext>;
TYPED_TEST_SUITE(WithInputMethod, Plugins);

TYPED_TEST(WithInputMethod, EachKeyHasItsTurn)
{
    Form &window = this->form();
    window.a.setfocus();
    // Enter leads from a to c and from c to b. The move is posted, so it happens after the key
    // that caused it.
    for (Field *field : {&window.a, &window.c})
        field->onkey = [&, next = field == &window.a ? &window.c : &window.b](int key, int) {
            return key == EnterKey ? post(&window, [next] { next->setfocus(); }), 1 : 0;
        };
    // "1" goes to a, "ni " is composed in c and written as "NI", and "2" goes to b. A key or an
    // answer that came too early would land one field before.
    this->arrive("1\rni \r2");
    EXPECT_EQ((window.a.text() + '/' + window.c.text() + '/' + window.b.text()).toStdString(), "1/NI/2");
}

TYPED_TEST(WithInputMethod, CancelledTextIsNotWritten)
{
    Form &window = this->form();
    // Escape empties typed_, but shown_ keeps "ni", so a plain commit() when the focus goes would
    // still write it.
    this->arrive("ni\x1b");
    window.a.setfocus();
    EXPECT_EQ(window.b.text(), "");
}

TYPED_TEST(WithInputMethod, AScannedCodeBypassesIt)
{
    Form &window = this->form();
    window.settakesscans(true);
    window.b.onkey = [](int key, int) { return key == EnterKey ? 1 : 0; };
    this->arrive("\r00ab\r"); // the first Enter separates it from what was typed before
    // scanned() returns 0 for a code that begins with "00", so its text is typed as it is. Had the
    // plug-in taken the letters, they would not stand here as "ab".
    EXPECT_EQ(window.b.text(), "00ab");
    this->arrive("ni ");
    EXPECT_EQ(window.b.text(), "00abNI");
}

using WithIbus = WithInputMethod<QIBusPlatformInputContext>;

TEST_F(WithIbus, ComposedTextIsKept)
{
    Ibus ibus(plugin);
    Form &window = form();
    arrive("ni");
    // The request travels over D-Bus and needs the event loop. Without this wait commit() could
    // still drop the text; the limit keeps a failure from hanging the test.
    for (const QDeadlineTimer end(5000); plugin.drops && !end.hasExpired();)
        idle();
    window.a.setfocus();
    EXPECT_EQ(window.b.text(), "ni");
}

TEST_F(WithIbus, TheNextWordBeginsAnew)
{
    Form &window = form();
    // commit() leaves typed_ alone, so "hao " would go on from "ni" and write "NIHAO". One Escape
    // is not enough to clear it when there are two parts.
    plugin.parts = 2;
    arrive("ni");
    window.a.setfocus();
    arrive("hao ");
    EXPECT_EQ((window.b.text() + '/' + window.a.text()).toStdString(), "ni/HAO");
}

TEST_F(WithIbus, LateAnswersAreDropped)
{
    // The old value comes back at the end of the test, whatever its result.
    const QScopedValueRollback respite(InputMethod::respite, 0);
    Form &window = form();
    arrive("ni");
    plugin.hangs = true;
    // The plug-in hangs on this space, and yet b has to end up with "ni" and the space.
    arrive(" ");
    window.ok.setfocus(); // which does not ask the input method
    arrive("x");
    window.a.setfocus();
    QInputMethodEvent late;
    late.setCommitString("NI");
    // The answer to the space, arriving when a has the focus already. It must not be written
    // there.
    QCoreApplication::sendEvent(QGuiApplication::focusObject(), &late);
    const auto giveback = [] { // as the plug-in for fcitx does
        if (QWindow *front = QGuiApplication::focusWindow())
            QWindowSystemInterface::handleExtendedKeyEvent(front, 0, QEvent::KeyPress, Qt::Key_1, {}, 0, 0, 0, "1");
    };
    giveback();
    idle();
    plugin.hangs = false;
    // Queued before "hao " is typed, so this digit is older than the plug-in's next answers and
    // has to be dropped like the one above.
    QMetaObject::invokeMethod(new QObject(&plugin), giveback, Qt::QueuedConnection);
    arrive("hao "); // which it answers after that
    EXPECT_EQ((window.b.text() + '/' + window.a.text()).toStdString(), "ni /HAO");
}
}

#include "inputmethod.moc"
