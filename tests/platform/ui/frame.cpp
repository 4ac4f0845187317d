/*
 * Checks a frame window that holds sheets: which sheet is in front, where the focus returns to,
 * and what is asked and closed when the program ends. The fixture registers the frame and three
 * sheets under their names and opens the frame, so the tests open sheets by title. The tests about
 * ending the program run an application of their own inside run(), and the first of them compares
 * the shared event list with one expected line for each way out.
 */
#include "platform/ui/frame.h"
#include "tests/platform/ui/form.h"

#include <QMenuBar>
#include <QScopedValueRollback>
#include <QTimer>

#include <private/qguiapplication_p.h>
#include <private/qsessionmanager_p.h>
#include <qpa/qplatformsessionmanager.h>

namespace
{
struct Desk : Frame {
    Desk() : Frame({.title = "帐", .width = 3000, .height = 2000})
    {
        menubar()->addMenu("系统");
        setstatusbar(&status);
    }

    // There is no sheet to name once the last one has closed, hence the test for null.
    int sheetchanged(Window *sheet) override { return told("front=" + (sheet ? sheet->title() : "none")); }

    Field status{this, {.name = "status", .height = 80}};
};

class Frames : public Windows
{
protected:
    void SetUp() override
    {
        registerclass<Desk>("desk");
        // The lambda keeps its own copy of the title, since it runs long after the loop variable
        // is gone.
        for (const QString title : {"一", "二", "三"})
            registerclass(title, [title] { return new Form({.title = title}); });
        ASSERT_EQ(openwindow("desk"), 1);
        idle();
        // Drops what the frame recorded while it opened, such as "+status", so that a test starts
        // with an empty list.
        events.clear();
    }
};

TEST_F(Frames, HoldTheSheets)
{
    Window *first = opensheet("一");
    Desk &desk = static_cast<Desk &>(*Frame::current());
    // The sheet has finished opening before the frame names it as the one in front; its resizing
    // comes last.
    EXPECT_EQ(happened(), "+a +b +c open opened front=一 resize2 a:2001 b:2001 c:2001");
    EXPECT_EQ(first->surface()->size(), desk.surface()->size() - QSize(0, 20));
    EXPECT_EQ(focused(), "b");

    // Moves the focus off b, where a new sheet puts it, so that the check further down can tell a
    // remembered focus from a fresh one.
    press(*first->controls()[0], TabKey); // from a to 确定
    opensheet("二");
    opensheet("三");
    EXPECT_EQ(desk.activesheet()->title(), "三");
    happened();
    opensheet("一");
    // No "+a +b +c" here: the open sheet comes forward instead of a second one being made.
    EXPECT_EQ(happened(), "front=一");
    opensheet("一");
    EXPECT_EQ(happened(), "front=一") << "chosen once more";
    EXPECT_EQ(Lifecycle::controlof(QApplication::focusWidget())->text(), "确定") << "where it was left";

    // The last used of the other sheets comes forward.
    closewindow(first);
    // The sheets were used in the order 一, 二, 三, 一, so 三 is next when 一 goes, not its neighbour 二.
    EXPECT_EQ(happened(), "question close -a -b -c front=三");
    idle();
    EXPECT_EQ(focused(), "b");
    EXPECT_EQ(desk.widget()->windowTitle(), "帐 - [三]");

    desk.tile();
    EXPECT_LT(desk.activesheet()->width(), desk.width());
    // The first call changes which sheet is active, so the same line twice closes both that are
    // left.
    closewindow(desk.activesheet());
    closewindow(desk.activesheet());
    EXPECT_EQ(desk.activesheet(), nullptr);
    EXPECT_TRUE(desk.sheets().isEmpty());
}

TEST_F(Frames, KeepAllSheetsWhenOneStays)
{
    auto *first = static_cast<Form *>(opensheet("一"));
    opensheet("二");
    happened();
    // Only this sheet refuses, yet both are asked and neither records "close": no sheet goes until
    // all have agreed.
    first->question = 1;
    EXPECT_EQ(closewindow(Frame::current()), -1);
    EXPECT_EQ(happened(), "question question");
}

// An application that only records its beginning and its end.
struct Trade : Application {
    int open(const QString &commandline) override { return told("open " + commandline); }
    int close() override { return told("end"); }
};

// A desktop whose user logs out.
class Session : public QPlatformSessionManager
{
public:
    Session() : QPlatformSessionManager({}, {}) { }
    int questions = INT_MAX; // until the user cancels the logout
    // Counts down after the comparison: with questions at 1 the first call returns true and the
    // second false.
    bool allowsInteraction() override { return questions-- > 0; }
    void cancel() override { told("cancel"); }

private:
    // Has to stand before place_, whose initializer uses it.
    QSessionManager *manager_ = QGuiApplicationPrivate::instance()->session_manager;
    // Puts this object in the place of the real session manager and restores the old one when the
    // session goes out of scope.
    QScopedValueRollback<QPlatformSessionManager *> place_{
        static_cast<QSessionManagerPrivate *>(QObjectPrivate::get(manager_))->platformSessionManager, this};
};

TEST_F(Frames, QuitTheProgram)
{
    const struct {
        const char *way;
        std::function<void()> end;
        const char *events;
    } cases[] = {
        {"the frame", [] { Frame::current()->widget()->close(); }, "open x question close -a -b -c -status end"},
        {"with close", [] { quit(true); }, "open x end"},
        {"without", [] { quit(false); }, "open x"},
        {"in a dialog",
         [] {
             // The hook runs while the dialog is open, so this quits from inside openwindow(),
             // which still returns to the next line.
             setdialoghook([](Window &) { quit(false); });
             openwindow(*new Form({.windowtype = WindowType::Response}));
             EXPECT_EQ(opensheet("二"), nullptr) << "nothing opens any more";
         },
         "open x +a +b +c open opened resize0 a:2001 b:2001 c:2001"},
        {"logging out, which a sheet stops at first",
         [] {
             Session session;
             // Refers into the sheet, which the second appCommitData() closes; it must not be used
             // after that.
             int &question = static_cast<Form *>(Frame::current()->activesheet())->question;
             question = 1;
             session.appCommitData();
             question = 0;
             session.appCommitData();
             quit(false);
         },
         "open x question cancel question close -a -b -c -status end"},
        {"logging out before a dialog is closed, which the user must learn before the desktop does",
         [] {
             Session session;
             setmessageboxhook([](const MessageBoxCall &) { return told("box"), 1; });
             // The dialog is never asked its question: the user sees the box, and then the logout
             // is cancelled.
             setdialoghook([&](Window &) { session.appCommitData(), quit(false); });
             openwindow(*new Form({.windowtype = WindowType::Response}));
             setmessageboxhook(unexpectedbox);
         },
         "open x +a +b +c open opened resize0 a:2001 b:2001 c:2001 box cancel"},
        {"logging out, which the user calls off before the answer",
         [] {
             Session session;
             // Allows a single interaction, which is used up by the time the sheet has answered.
             // The sheet agrees but stays open, and no "cancel" is recorded.
             session.questions = 1;
             session.appCommitData();
             quit(false);
         },
         "open x question"},
    };
    for (const auto &c : cases) {
        Trade trade;
        run(trade, "x", [&] {
            // The first case finds the frame from SetUp() and closes it, so a later one may have
            // to open its own.
            if (!Frame::current())
                openwindow("desk");
            opensheet("一");
            Lifecycle::showframe(); // the login is over
            // Keeps the application's "open x" and drops what the opening of the frame and the
            // sheet added.
            events = events.mid(0, 1);
            c.end();
        });
        // Which sheet is in front does not matter here, and the expected lines leave it out.
        events.removeIf([](const QString &event) { return event.startsWith("front"); });
        EXPECT_EQ(happened(), c.events) << c.way;
    }
    setdialoghook(unexpecteddialog);
}

TEST_F(Frames, AppearOnceTheUserHasLoggedIn)
{
    struct Start : Application {
        int open(const QString &) override { return openwindow("desk"); }
    } start;
    Lifecycle::deleteall(); // this program opens its frame itself
    setdialoghook([](Window &login) {
        // During the first dialog, which plays the login, the frame exists already but must not
        // show.
        EXPECT_FALSE(Frame::current()->widget()->isVisible());
        closewindow(&login);
    });
    run(start, "", [] {
        openwindow(*new Form({.windowtype = WindowType::Response}));
        // Runs from the event loop, after the dialog has closed and openwindow() has returned.
        QTimer::singleShot(0, [] {
            EXPECT_TRUE(Frame::current()->widget()->isVisible());
            quit(false);
        });
    });
    setdialoghook(unexpecteddialog);
}
}
