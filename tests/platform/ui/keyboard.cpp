/*
 * Checks where keys go when the program, the user and the desktop are not in step: keys typed
 * ahead, held down, sent by a scanner, or pressed while a box or a dialog opens. Most tests open
 * the form, put a handler into onkey or onclick, deliver keys with or without times, and look at
 * the texts, the focus and the recorded events. Hooks play the user of message boxes and dialogs
 * and run while these are open. They outlast the call, so a test that sets one puts the default
 * back.
 */
#include "platform/ui/keyboard.h"
#include "platform/ui/input.h"
#include "platform/ui/keyqueue.h"
#include "tests/platform/ui/form.h"

#include <QInputMethod>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QMenu>
#include <QThread>
#include <QTimer>
#include <QWindow>

#include <qpa/qwindowsysteminterface.h>

namespace
{
class Keyboard : public Windows
{
};

TEST_F(Keyboard, MovesTheFocusFromStopToStop)
{
    Form &window = form();
    EXPECT_EQ(focused(), "b");
    QStringList way;
    const auto tab = [&](int flags) {
        press(*Lifecycle::controlof(QApplication::focusWidget()), 9, flags);
        // Fields are empty here and give just their name, while a button gives its label and
        // "Control".
        way.append(Lifecycle::controlof(QApplication::focusWidget())->text() + QString::fromStdString(focused()));
    };
    // From b the stops are a, 确定, 取消 and b again; the step back with Shift then wraps to 取消. c has
    // no number and does not appear.
    for (int i = 0; i < 4; ++i)
        tab(0);
    tab(1);
    EXPECT_EQ(way.join(' ').toStdString(), "a 确定Control 取消Control b 取消Control");

    // Stops with equal numbers follow line by line; hidden and disabled ones are left out.
    window.c.settaborder(10);
    // c now stands 8 higher than b but far to the right. The two still count as one line, so b
    // comes first.
    window.c.setpos(500, 102);
    window.a.setenabled(false);
    window.ok.setvisible(false);
    way.clear();
    for (int i = 0; i < 3; ++i)
        tab(0);
    EXPECT_EQ(way.join(' ').toStdString(), "b c 取消Control");

    window.b.setfocus();
    window.b.setenabled(false);
    EXPECT_EQ(focused(), "c") << "on from the one that cannot have it any more";
}

TEST_F(Keyboard, ReportsKeysBeforeTheyAreUsed)
{
    Form &window = form();
    window.a.onkey = [](int key, int flags) {
        told(QString("%1/%2").arg(key).arg(flags));
        return key == SpaceKey ? 1 : 0;
    };
    // The codes of the marks are 37 to 40, the same numbers as the arrow keys have. They must be
    // typed as text and not be reported as arrows, and the space is missing because its handler
    // returned 1.
    type(window.a, "a %&'(");
    EXPECT_EQ(happened(), "+a +b +c open opened resize0 a:2001 b:2001 c:2001 32/0");
    EXPECT_EQ(window.a.text(), "a%&'(");
    press(window.a, DownKey, WithCtrl);
    press(window.a, LeftKey, WithShift);
    // Delete is not reported to the handler, so two entries are expected for three keys.
    press(window.a, DeleteKey);
    EXPECT_EQ(happened(), "40/2 37/1");

    // While an input method is composing, keys belong to it.
    QInputMethodEvent composing("ni", {});
    QApplication::sendEvent(window.a.widget(), &composing);
    press(window.a, SpaceKey);
    EXPECT_EQ(happened(), "");
}

TEST_F(Keyboard, TellsAnInputMethodWhenTheCursorMovesWithItsParent)
{
    watchinput(); // as the program's first window does
    QWidget window, panel(&window);
    QLineEdit edit(&panel);
    window.show();
    window.activateWindow();
    edit.setFocus();
    idle();
    const QRectF before = QGuiApplication::inputMethod()->cursorRectangle();
    // The line edit keeps its place within the panel, so nothing happens to it directly; the
    // cursor rectangle has to follow all the same.
    panel.move(0, 40);
    EXPECT_EQ(QGuiApplication::inputMethod()->cursorRectangle().top(), before.top() + 40);
}

TEST_F(Keyboard, SendsKeysAfterTheEvent)
{
    const Answers answers{1};
    Form &window = form();
    window.a.onkey = [&](int key, int) {
        if (key == EnterKey) {
            // The Tab must wait until the handler has returned, and then moves on from a to 确定.
            sendkey(TabKey);
            told("sent");
            return 1;
        }
        return 0;
    };
    press(window.a, EnterKey);
    EXPECT_EQ(focused(), "Control"); // the next stop after a
    EXPECT_EQ(happened(true).substr(0, 3), "+a ");

    window.a.onkey = [](int key, int) {
        if (key != EnterKey)
            return 0;
        // The Tab is still waiting when the box opens. It may neither answer the box nor move the
        // focus afterwards.
        sendkey(TabKey);
        messagebox("", "stop");
        return 1;
    };
    press(window.a, EnterKey);
    EXPECT_EQ(focused(), "a") << "dropped by the message box";

    window.a.setfocus();
    // 0 presses the key and leaves it down, 2 lets it go again. Both take effect in runposted().
    sendkey(ShiftKey, 0);
    runposted();
    EXPECT_TRUE(iskeydown(ShiftKey));
    // Shift is still down from before, so this goes from a with 20 back to b with 10.
    sendkey(TabKey);
    runposted();
    EXPECT_EQ(focused(), "b") << "backwards with Shift held";
    sendkey(ShiftKey, 2);
    runposted();
    EXPECT_FALSE(iskeydown(ShiftKey));
}

// Typed ahead: the next key is on its way before Qt looks at posted calls.
TEST_F(Keyboard, WaitsForPostedCalls)
{
    Form &window = form();
    window.a.onkey = [&](int key, int) {
        // The digits are already waiting when this call is posted, and they must not overtake it:
        // a stays empty and c gets "12".
        if (key == EnterKey)
            post(&window, [&] { window.c.setfocus(); });
        return key == EnterKey ? 1 : 0;
    };
    typeahead(window.a, "\r12");
    EXPECT_EQ(window.a.text(), "");
    EXPECT_EQ(window.c.text(), "12");
}

// Keys typed ahead, or on their way to the window behind while the dialog opens.
TEST_F(Keyboard, LosesNothingAroundABoxOrADialog)
{
    Form &window = form();
    QWindow *behind = window.widget()->windowHandle();
    QString answer;
    // Types at the moment when the dialog shows, before the desktop gives it the keyboard.
    struct Early : QObject {
        QWindow *behind;
        bool eventFilter(QObject *object, QEvent *event) override
        {
            // Qt sends this to a window at the moment when a modal one blocks it, so both keys are
            // still addressed to the window behind.
            if (event->type() == QEvent::WindowBlocked && object == behind)
                for (int held : {0, 1}) // equal keys in one go look like one held down
                    pressin(behind, '2', held);
            return false;
        }
    } early;
    early.behind = behind;
    behind->installEventFilter(&early);
    const auto later = [](const QString &keys) {
        idle();
        // Looked up once before the first key, so the final 3 is sent to the box or dialog even
        // though that has closed.
        QWindow *front = QGuiApplication::focusWindow();
        for (const QChar key : keys + '3') // the last one comes after it has closed
            pressin(front, key);
        return 0;
    };
    // The hook returns 0, and the box is answered by the Enter, which picks the preset button 2.
    setmessageboxhook([&](const MessageBoxCall &) { return later("\r"); });
    setdialoghook([&](Window &) { later("7\r"); });

    const std::function<void()> openers[] = {
        [&] { answer += QString::number(messagebox("", "删除吗？", Question, YesNo, 2)); },
        [&] {
            auto *dialog = new Form({.windowtype = WindowType::Response});
            // The text is read before the window is closed, since closing ends the life of its
            // fields.
            dialog->ok.onclick = [&answer, dialog] { answer += dialog->b.text(), closewindow(dialog); };
            openwindow(*dialog);
        },
    };
    for (const auto &opener : openers) {
        // 1 was typed ahead, 22 came while the window was being blocked, and 3 after the end. The
        // second round adds the same four to the first.
        const QString expected = window.a.text() + "1223";
        window.a.onkey = [&](int key, int) { return key == EnterKey ? post(&window, opener), 1 : 0; };
        typeahead(window.a, "\r1");
        // The limit turns a lost key into a failed check instead of an endless loop.
        for (int round = 0; window.a.text() != expected && round < 50; ++round)
            idle();
        EXPECT_EQ(window.a.text(), expected);
    }
    EXPECT_EQ(answer, "27");
    setmessageboxhook(unexpectedbox);
    setdialoghook(unexpecteddialog);
}

// These keys were typed before the question could be read.
TEST_F(Keyboard, AnswersNoMessageBoxInAdvance)
{
    Form &behind = form(), &window = form();
    QList<int> answers;
    setmessageboxhook([](const MessageBoxCall &) { return idle(), 2; });
    const auto ask = [&] { answers.append(messagebox("", "删除吗？", Question, YesNo)); };
    window.a.onkey = [&](int key, int) { return key == EnterKey ? post(&window, ask), 1 : 0; };
    // Each Enter asks a question while the rest is waiting. Neither the digits nor the second
    // Enter may answer it, so both answers are the 2 of the hook and the field gets "12".
    typeahead(window.a, "\r1\r2");
    for (int round = 0; window.a.text().size() < 2 && round < 50; ++round)
        idle();
    EXPECT_EQ(answers, (QList{2, 2}));
    EXPECT_EQ(window.a.text(), "12");

    setmessageboxhook([](const MessageBoxCall &) {
        idle();
        type("y");
        // Gives a delayed answer time to show itself before the check.
        QThread::msleep(500);
        idle();
        EXPECT_TRUE(QApplication::activeModalWidget()) << "answered by the end of a word that waits behind";
        return 2;
    });
    typeahead(window.a, "\rda");
    idle();

    setmessageboxhook([](const MessageBoxCall &) { return idle(), 2; });
    window.a.onkey = [&](int, int) { return post(&window, [&] { ask(), closewindow(&window); }), 1; };
    // The first key asks and then closes its window while "4" is waiting. That key must not fall
    // through to the other form.
    typeahead(window.a, "\r4");
    idle();
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(behind.b.text(), "") << "they end with their window";
}

TEST_F(Keyboard, ForgetsWhatWasTypedIntoABusyWindow)
{
    Form &window = form();
    for (const auto &[key, text] : {std::pair(Qt::Key_1, "1"), {Qt::Key_Return, "\r"}}) // Enter would close it
        QWindowSystemInterface::handleKeyEvent(QGuiApplication::focusWindow(), QEvent::KeyPress, key, {}, text);
    // Both keys are still on their way to the window. If they were kept, b would read "12" or the
    // Enter would press the default button.
    dropinput();
    type("2");
    EXPECT_EQ(window.b.text(), "2");
}

TEST_F(Keyboard, HasTwoEntersForEachShortcut)
{
    int presses = 0;
    bindkeys(form().ok, "Ctrl+Return", [&] { presses++; });
    // The Enter of the keypad is a different key to Qt and carries its own modifier, yet one
    // binding has to serve both. Four events make two presses, as releases do not count.
    for (const auto &[enter, side] : {std::pair(Qt::Key_Return, Qt::NoModifier), {Qt::Key_Enter, Qt::KeypadModifier}})
        for (QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
            QWindowSystemInterface::handleKeyEvent(QGuiApplication::focusWindow(), type, enter,
                                                   Qt::ControlModifier | side);
    idle();
    EXPECT_EQ(presses, 2);
}

// A user who leans on Enter confirms once, but not the question that follows.
TEST_F(Keyboard, PressesOnceWhileAKeyIsHeld)
{
    Form &window = form();
    int presses = 0;
    window.ok.onclick = [&] { presses++; };
    const auto hold = [](int times, char key = '\r') {
        for (int time = 0; time < times; ++time) {
            // The last argument tells how long the key has been down: 0 is a fresh press, 500 and
            // 1000 are repeats of it.
            pressin(QGuiApplication::focusWindow(), key, time * 500);
            idle();
        }
    };
    hold(3);
    EXPECT_EQ(presses, 1);
    // A release has the same time as the press that follows it, which shows that the key was never
    // really let go. The events stay queued until the flush.
    for (int time : {1500, 1540}) // which Qt does not recognise as repeats
        for (QEvent::Type type : {QEvent::KeyRelease, QEvent::KeyPress})
            QWindowSystemInterface::handleKeyEvent<QWindowSystemInterface::AsynchronousDelivery>(
                QGuiApplication::focusWindow(), lasttyped() + time, type, Qt::Key_Return, {}, "\r");
    QWindowSystemInterface::flushWindowSystemEvents();
    EXPECT_EQ(presses, 1);
    // Two presses without a pause are two real ones, so the count goes from 1 to 3.
    typeahead("\r\r"); // in one go
    EXPECT_EQ(presses, 3);
    bindkeys(window.ok, "Esc", [&] { presses++; });
    // The same holds for a key bound as a shortcut: three events add one.
    hold(3, '\x1b');
    EXPECT_EQ(presses, 4);

    window.ok.onclick = [&] {
        setmessageboxhook([&](const MessageBoxCall &) {
            // Both repeats belong to the Enter that opened the question, so the box has to be open
            // still after the second.
            pressin(QGuiApplication::focusWindow(), '\r', 500);
            idle();
            pressin(QGuiApplication::focusWindow(), '\r', 500);
            idle();
            EXPECT_TRUE(QApplication::activeModalWidget()) << "the held key has answered";
            return 2;
        });
        EXPECT_EQ(messagebox("", "删除吗？", Question, YesNo), 2);
        setmessageboxhook(unexpectedbox);
    };
    hold(1);

    // Enter moves to the next field, and would confirm there.
    const InDialogs dialogs([&](Window &shown) {
        auto &dialog = static_cast<Form &>(shown);
        // The first Enter moves on to a, where another one would close the dialog. The repeats
        // from hold(3) must not do that, but the fresh press from hold(1) must.
        dialog.b.onkey = [&](int, int) { return dialog.a.setfocus(), 1; };
        dialog.a.onkey = [&](int, int) { return closewithreturn(&dialog, "OK"), 1; };
        idle();
        hold(3);
        EXPECT_FALSE(isinvalid(&dialog)) << "the held key has answered";
        hold(1);
    });
    openwindow(*new Form({.windowtype = WindowType::Response}));
    EXPECT_EQ(message.stringparm, "OK");

    // All at once, after the program was busy.
    const Answers answers{1};
    window.a.setfocus();
    window.a.onkey = [&](int key, int) {
        return key == EnterKey ? post(&window, [] { messagebox("", "无效！"); }), 1 : 0;
    };
    // A held digit does repeat, unlike a held Enter on a button: the second 0 is typed as well,
    // and the field ends with "00".
    const std::pair<char, int> keys[] = {{'\r', 0}, {'\r', 500}, {'\r', 530}, {'0', 0}, {'0', 500}};
    for (const auto &[key, held] : keys)
        pressin(window.widget()->windowHandle(), key, held);
    idle();
    EXPECT_EQ(window.a.text(), "00");
}

// Qt's filter for screen readers holds back each key until the desktop has answered.
TEST_F(Keyboard, DoesNotWaitForAScreenReader)
{
    struct Reader : QObject {
        QString heard;
        bool eventFilter(QObject *, QEvent *event) override
        {
            const bool hears = event->spontaneous() && event->type() == QEvent::KeyPress;
            if (hears)
                heard += static_cast<QKeyEvent *>(event)->text();
            // Swallows the key as it comes from the desktop. The field must get the text all the
            // same, and the filter must hear each key once.
            return hears;
        }
    } reader;
    Form &window = form();
    // Qt forgets the filter when the reader is destroyed at the end of the test.
    qApp->installEventFilter(&reader);
    type(window.a, "12");
    EXPECT_EQ(window.a.text(), "12");
    EXPECT_EQ(reader.heard, "12");
}

// No control sees a character of a code that is taken.
TEST_F(Keyboard, ReportsScannedCodes)
{
    // The time from one key to the next. Together with length and form it decides whether keys are
    // a code: "1234" counts at 40 but not at 60, and "123" does not even at 10.
    constexpr int scanner = 10, slowscanner = 40, hand = 60, atonce = 0;
    constexpr Qt::InputMethodHint number = Qt::ImhFormattedNumbersOnly;
    // codes is what the window records, typed what is left in the field. "6901234" is used up by
    // the window; "0012" is reported and typed, because scanned() returns 0 for it. "9200" is
    // unknown: at a scanner's pace it is reported twice and not typed, but all at once in a field
    // for numbers it is taken as an amount and typed.
    const struct {
        QString keys;
        int pace;
        std::string codes;
        QString typed;
        Qt::InputMethodHints hints = Qt::ImhNone;
    } cases[] = {
        {"6901234\rA-01\t", scanner, "[6901234] [A-01]", ""},
        {"1234\r5 ", slowscanner, "[1234]", "5 "},
        {"1234\t\t5 ", slowscanner, "[1234]", "5 "}, // this scanner ends a code with two Tabs
        {"1234\r", hand, "", "1234"},
        {"123\r", scanner, "", "123"},
        {"1234\b\r", scanner, "", "123"},
        {"xuebi\r", scanner, "", "xuebi"}, // typed through a remote desktop, like the price
        {"5.25\r", scanner, "", "5.25"},
        {"0012\r", scanner, "[0012]", "0012"},
        {"4.2x16\r", scanner, "[4.2x16]", ""},
        {"-5.25\r", atonce, "", "-5.25", number},
        {"0000\r", scanner, "", "0000"},          // by the key 00 of a keypad
        {"010002\r4 ", atonce, "", "0100024 "},   // while the desktop hung
        {"69012345\r", atonce, "[69012345]", ""}, // which nobody types
        {"4103\r4104\r", atonce, "[4103] [4104]", "", number},
        {"4103\r4104\r", 2, "[4103] [4104]", ""},     // by a quick scanner
        {"9200\r", atonce, "[9200]", "9200", number}, // no code, but an amount
        {"9200\r", scanner, "[9200] 9200?", "", number},
        {"920001\r", atonce, "[920001] 920001?", "", number},
    };
    Form &window = form();
    window.settakesscans(true);
    for (const auto &c : cases) {
        static_cast<QLineEdit *>(window.a.widget())->clear();
        // The same keys can mean different things in a field for numbers, so the hint is set anew
        // for each case.
        window.a.widget()->setInputMethodHints(c.hints);
        happened();
        // Keeps an Enter that ends no code from pressing the default button, which would close the
        // form.
        window.a.onkey = [](int key, int) { return key == EnterKey ? 1 : 0; };
        typeahead(window.a, c.keys, c.pace);
        EXPECT_EQ(happened(), c.codes) << c.keys.toStdString();
        EXPECT_EQ(window.a.text(), c.typed);
    }
    window.a.widget()->setInputMethodHints({});
    // The characters are sent without their Enter, and when it follows separately they have
    // already been typed.
    typeahead("1234", scanner);
    typeahead("\r", scanner); // too late for a code
    idle();
    EXPECT_EQ(happened() + window.a.text().toStdString(), "1234");
    typeahead("1234", scanner); // a click ends it
    // The waiting characters belong to a and must be typed there before the click moves the focus
    // to c.
    click(window.c);
    type("5");
    EXPECT_EQ(window.a.text() + ' ' + window.c.text(), "12341234 5");

    happened();
    QMenu menu;
    // This entry is marked, so if the Enter of the code reached the menu it would record "chosen".
    menu.setActiveAction(menu.addAction("删除", [] { told("chosen"); }));
    menu.popup({});
    typeahead("1234\r", scanner);
    idle();
    EXPECT_EQ(happened(), "[1234]") << "behind a menu";
    EXPECT_FALSE(menu.isVisible());
    // Unlike a menu, a box keeps the code from being reported, and the Enter at its end does not
    // answer the question either.
    setmessageboxhook([](const MessageBoxCall &) { return typeahead("1234\r", scanner), idle(), 2; });
    EXPECT_EQ(messagebox("", "删除吗？", Question, YesNo), 2);
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(happened(), "") << "behind a box";
}

// Under Wayland the desktop reports where the mouse is only when a menu has opened.
TEST_F(Keyboard, ChoosesInAMenuUntilTheMouseIsMoved)
{
    Form &window = form();
    QMenu menu;
    QAction *first = menu.addAction("销售开单"), *second = menu.addAction("提货开单");
    window.ok.onclick = [&] {
        menu.popup({});
        menu.setActiveAction(first);
    };
    const auto point = [&menu](QPoint at) {
        QWindowSystemInterface::handleLeaveEvent(menu.windowHandle());
        QWindowSystemInterface::handleMouseEvent(menu.windowHandle(), at, menu.mapToGlobal(at), {}, Qt::NoButton,
                                                 QEvent::MouseMove);
        idle();
    };
    // Opened by a key, so the first report of the mouse just tells where it already was and must
    // not change the choice. The second one, 20 to the right, shows that it was moved.
    press(window.ok, SpaceKey);
    const QPoint place = menu.actionGeometry(second).center();
    point(place);
    EXPECT_EQ(menu.activeAction(), first);
    point(place + QPoint(20, 0));
    EXPECT_EQ(menu.activeAction(), second);
    menu.close();

    // A click opened the menu, so the user has a hand on the mouse and the first report counts at
    // once.
    click(window.ok);
    point(place);
    EXPECT_EQ(menu.activeAction(), second) << "opened by the mouse";
}

TEST_F(Keyboard, ReportsTheFocus)
{
    Form &window = form();
    happened(true);
    click(window.c);
    click(window.ok);
    // The old field loses the focus before the new one gets it. What the click on the button adds
    // is not compared.
    EXPECT_EQ(happened(true).substr(0, 5), "<b >c");
}

TEST_F(Keyboard, ReadsTheClipboardWithWindowsLineEnds)
{
    setclipboardtext("a\nb\r\nc\rd");
    // A lone \n or \r becomes \r\n, and a pair that is already complete is not doubled.
    EXPECT_EQ(clipboardtext(), "a\r\nb\r\nc\r\nd");
}
}
