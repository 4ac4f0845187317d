/*
 * Follows windows from opening to deletion, mostly through a log: told() adds a word, and
 * happened() returns the words so far and empties the log. Opening a Response window blocks until
 * it closes, so an InDialogs object must exist beforehand to play its user. A closed window is
 * invalid at once, but its object lives on until idle(), so that code still running in its events
 * can finish. Posted calls wait for runposted() or an event loop.
 */
#include "tests/platform/ui/form.h"

#include "platform/ui/theme.h"

#include <QPalette>
#include <QTimer>

namespace
{
TEST_F(Windows, RaiseTheirEventsInOrder)
{
    // The second argument of Form runs as the window's open event. The call posted there does not
    // run during the opening, which is why "posted" appears only after runposted().
    registerclass("sheet", [] { return new Form({}, [](Form &form) { post(&form, [] { told("posted"); }); }); });
    auto *sheet = static_cast<Form *>(opensheet("sheet"));
    ASSERT_TRUE(sheet);
    EXPECT_EQ(happened(), "+a +b +c open opened resize0 a:2001 b:2001 c:2001");
    runposted();
    EXPECT_EQ(happened(), "posted");

    // A sheet that is already open is handed back instead of being opened twice; Another asks for
    // a second one.
    EXPECT_EQ(opensheet("sheet"), sheet);
    EXPECT_NE(opensheet("sheet", Another), sheet);
    // Drops what the second sheet has logged, so that the next check sees only the closing.
    happened();

    // An answer of 1 to the question event refuses the closing: closewindow() gives -1 and the
    // window stays valid. With 0 it closes, and only then do the close event and the end of the
    // controls follow.
    sheet->question = 1;
    EXPECT_EQ(closewindow(sheet), -1);
    EXPECT_FALSE(isinvalid(sheet));
    sheet->question = 0;
    EXPECT_EQ(closewindow(sheet), 1);
    EXPECT_TRUE(isinvalid(sheet));
    EXPECT_EQ(happened(), "question question close -a -b -c");

    EXPECT_EQ(opensheet("nothing"), nullptr);
    EXPECT_EQ(openwindow("nothing"), -1);
}

TEST_F(Windows, ThatCloseWhileOpeningAreNeverShown)
{
    // Fails the test if the dialog is shown after all.
    const InDialogs none(unexpecteddialog);
    openwindow(*new Form({.windowtype = WindowType::Response}, [](Form &form) {
        closewithreturn(&form, "no");
        told("on");
    }));
    // "on" comes before "close": the closing waits until the open event has finished. "opened"
    // never follows, yet the returned text still arrives.
    EXPECT_EQ(happened(), "+a +b +c open on close -a -b -c");
    EXPECT_EQ(message.stringparm, "no");
}

TEST_F(Windows, ReturnTheTextOfADialog)
{
    const struct {
        const char *way;
        std::function<void(Form &)> work;
        const char *answer;
    } cases[] = {
        {"Enter in a field", [](Form &form) { press(form.a, EnterKey); }, "OK"},
        {"Esc", [](Form &form) { press(form.b, EscapeKey); }, ""},
        {"a click", [](Form &form) { click(form.ok); }, "OK"},
        {"the close box", [](Form &form) { form.widget()->close(); }, ""},
        {"code", [](Form &form) { closewithreturn(&form, "code"); }, "code"},
    };
    for (const auto &c : cases) {
        const InDialogs user([&](Window &window) { c.work(static_cast<Form &>(window)); });
        // Even without a control menu, Esc and the close box end the dialog, and both return an
        // empty text.
        openwindow(*new Form({.windowtype = WindowType::Response, .controlmenu = false}));
        EXPECT_EQ(message.stringparm, c.answer) << c.way;
    }
}

TEST_F(Windows, KeepPostedCallsWaitingUntilTheyAreOpen)
{
    const Answers answers{1};
    QObject service;
    form({.windowtype = WindowType::Popup}, [&](Form &form) {
        // Calls posted to the window or to one of its controls wait until it has opened. The
        // service belongs to no window, so its call already runs while the message box waits,
        // ahead of "answered". The call for the dead object is dropped.
        post(&form.a, [] { told("first"); });
        post(&service, [] { told("service"); });
        post(&form, [] { told("second"); });
        {
            QObject dead;
            post(&dead, [] { told("dead"); });
        }
        messagebox("", "?");
        told("answered");
    });
    runposted();
    EXPECT_EQ(happened(), "+a +b +c open service answered opened resize0 a:2001 b:2001 c:2001 first second");
}

// Each of these ways leaves events of the window unfinished when it closes.
TEST_F(Windows, MayCloseInsideAnyEvent)
{
    // Closes the window while a dialog opened from one of its events is still running, then ends
    // the dialog. The event goes on afterwards, so the window's object and its field must still be
    // readable.
    const auto inner = [](Form &form) {
        const InDialogs user([&](Window &dialog) {
            closewindow(&form);
            press(static_cast<Form &>(dialog).a, EscapeKey);
        });
        openwindow(*new Form({.windowtype = WindowType::Response}));
        EXPECT_EQ(form.a.text(), "x"); // still there for the code that follows
    };
    const struct {
        const char *event;
        std::function<void(Form &)> work;
    } cases[] = {
        {"click", [](Form &form) { click(form.cancel); }},
        {"keydown",
         [](Form &form) {
             form.a.onkey = [&](int, int) { return closewindow(&form), 0; };
             press(form.a, EnterKey);
         }},
        {"dialog in keydown",
         [&](Form &form) {
             form.a.onkey = [&](int, int) { return inner(form), 0; };
             press(form.a, EnterKey);
         }},
        {"dialog in a click",
         [&](Form &form) {
             form.cancel.onclick = [&] { inner(form); };
             click(form.cancel);
         }},
        {"message box in a posted call",
         [](Form &form) {
             const Answers answers{1};
             post(&form, [&] {
                 // Fires while the message box waits, so the window closes inside its own posted
                 // call.
                 QTimer::singleShot(0, &form, [&] { closewindow(&form); });
                 messagebox("", "?");
             });
             press(form.a, TabKey);
         }},
        {"key typed ahead",
         [](Form &form) {
             // The first key only posts the closing, so the keys after it are still on their way
             // to a window that is about to go.
             form.a.onkey = [&](int, int) { return post(&form, [&] { closewindow(&form); }), 0; };
             typeahead(form.a, "\r12");
         }},
    };
    for (const auto &c : cases) {
        // Turns null when the window is really deleted, which must have happened after idle() and
        // not merely have been marked.
        const QPointer<Form> closing = &form();
        type(closing->a, "x");
        c.work(*closing);
        idle();
        EXPECT_FALSE(closing) << c.event;
    }
}

TEST_F(Windows, PlaceControlsAtRunTime)
{
    registerclass<Field>("field");
    Form &window = form();
    happened();
    const QPointer<Control> late = window.openuserobject("field", 900, 100);
    ASSERT_TRUE(late);
    EXPECT_TRUE(late->widget()->isVisible());
    // Positions are given in units that differ by axis: 900 across becomes 197 pixels, while 100
    // down becomes 25.
    EXPECT_EQ(late->widget()->pos(), QPoint(197, 25));
    EXPECT_EQ(window.closeuserobject(late), 1);
    EXPECT_TRUE(isinvalid(late));
    // The control is invalid as soon as it is closed, so closing it again fails with -1 although
    // the object itself exists until idle().
    EXPECT_EQ(window.closeuserobject(late), -1);
    EXPECT_EQ(window.openuserobject("nothing", 0, 0), nullptr);
    EXPECT_EQ(happened(), "+Control -Control");
    EXPECT_TRUE(late) << "code of its own may still run";
    idle();
    EXPECT_FALSE(late);
}

TEST_F(Windows, OutliveADialogOrBoxBehindThem)
{
    QPointer<Form> notice;
    // Opens a new window while the box is up, after closing the given one, if any. The new window
    // must not depend on the box or on the window behind it, since both go away.
    const auto box = [&notice](Window *closing) {
        setmessageboxhook([&, closing](const MessageBoxCall &) {
            closewindow(closing);
            notice = &form();
            return 1;
        });
        messagebox("", "?");
        setmessageboxhook(unexpectedbox);
    };
    const struct {
        const char *what;
        std::function<void(Form &behind)> work;
    } cases[] = {
        {"a dialog",
         [&](Form &) {
             const InDialogs user([&](Window &dialog) {
                 notice = &form();
                 closewindow(&dialog);
             });
             openwindow(*new Form({.windowtype = WindowType::Response}));
         }},
        {"a box", [&](Form &) { box(nullptr); }},
        {"a box whose window has closed", [&](Form &behind) { box(&behind); }},
    };
    for (const auto &c : cases) {
        c.work(form());
        idle();
        // The window opened on top must have outlived the dialog or box, and must also get the
        // keyboard, as the typed x shows.
        ASSERT_TRUE(notice && notice->widget()) << c.what;
        type("x");
        EXPECT_EQ(notice->b.text(), "x") << c.what;
    }
}

TEST_F(Windows, GetTheKeyboardBackAfterABoxUnlessTheUserHadLeftThem)
{
    Form &work = form();
    // Shows a box that is answered at once, types an x and returns the text of both windows as
    // "work/notice", which tells where the keyboard went.
    const auto typed = [&work](Form &notice) {
        setmessageboxhook([](const MessageBoxCall &) { return 1; });
        messagebox("", "?");
        setmessageboxhook(unexpectedbox);
        idle();
        type("x");
        return (work.b.text() + '/' + notice.b.text()).toStdString();
    };
    auto *unseen = new Form({.windowtype = WindowType::Popup});
    openwindow(*unseen);
    EXPECT_EQ(typed(*unseen), "/x");
    work.widget()->activateWindow();
    idle();
    // The notice still holds the x from the first round. The new one goes to the work window,
    // which the user had activated before the box.
    EXPECT_EQ(typed(*unseen), "x/x");
}

TEST_F(Windows, AppearInFrontOfADialogThatWasStillOpening)
{
    QPointer<Form> notice;
    const InDialogs user([&](Window &dialog) {
        // Enter reaches the notice and closes it, although the dialog that opened it appeared
        // later. Had the dialog been in front, the notice would still be valid.
        type("\r");
        EXPECT_TRUE(isinvalid(notice));
        closewindow(&dialog);
    });
    openwindow(*new Form({.windowtype = WindowType::Response}, [&](Form &) { notice = &form(); }));
}

// Q_OBJECT and Q_INVOKABLE let the method be found by its name at run time. Because these classes
// stand in a .cpp file, window.moc has to be included at the end.
class Service : public QObject
{
    Q_OBJECT
public:
    Q_INVOKABLE virtual int pfc_count(const QString &text, int times) { return int(text.size()) * times; }
};

TEST_F(Windows, RaiseEventsByName)
{
    struct Other : Service {
        int pfc_count(const QString &text, int times) override { return -Service::pfc_count(text, times); }
    } service;
    // The text "2" is converted to the int that the method takes, and the override is reached
    // through the virtual call: 3 letters times 2, negated, is -6. An unknown name or a null
    // object gives 0.
    EXPECT_EQ(raiseevent(&service, "pfc_count", {"abc", "2"}), -6);
    EXPECT_EQ(raiseevent(&service, "pfc_missing"), 0);
    EXPECT_EQ(raiseevent(nullptr, "pfc_count"), 0);
}

// Named like the class that follows the desktop in KDE's plug-in for Qt.
class KHintsSettings : public QObject
{
    Q_OBJECT
public:
    Q_INVOKABLE void slotNotifyChange() { QApplication::setPalette(Qt::black); }
};

TEST_F(Windows, KeepTheirColoursWhenTheDesktopTurnsDark)
{
    theme::apply();
    KHintsSettings plugin;
    // Queued, so the call arrives as an event during idle() and not directly from here.
    QMetaObject::invokeMethod(&plugin, "slotNotifyChange", Qt::QueuedConnection); // as D-Bus does
    idle();
    EXPECT_EQ(QApplication::palette().color(QPalette::Window), theme::surface);
}
}

#include "window.moc"
