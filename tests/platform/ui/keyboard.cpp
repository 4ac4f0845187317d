#include "platform/ui/keyboard.h"
#include "tests/platform/ui/form.h"

#include <QInputMethodEvent>
#include <QTimer>

// The way in for real strokes, exported for tests.
Q_GUI_EXPORT void qt_handleKeyEvent(QWindow *window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers,
                                    const QString &text, bool repeated, ushort count);

namespace
{
class Keyboard : public Windows
{
protected:
    // On its way to that window, whatever has the focus.
    static void stroke(QWindow *window, QChar character, bool repeated = false)
    {
        const int key = character == '\r' ? int(Qt::Key_Return) : character.unicode();
        qt_handleKeyEvent(window, QEvent::KeyPress, key, {}, character, repeated, 1);
    }
};

TEST_F(Keyboard, GoesFromStopToStop)
{
    Form &window = form();
    EXPECT_EQ(focused(), "b");
    QStringList way;
    const auto tab = [&](int flags) {
        press(*Lifecycle::controlof(QApplication::focusWidget()), 9, flags);
        way.append(Lifecycle::controlof(QApplication::focusWidget())->text() + QString::fromStdString(focused()));
    };
    for (int i = 0; i < 4; ++i)
        tab(0);
    tab(1);
    EXPECT_EQ(way.join(' ').toStdString(), "a 确定Control 取消Control b 取消Control");

    // Equal numbers go line by line, hidden and disabled stops are left out.
    window.c.settaborder(10);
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

TEST_F(Keyboard, TellsKeysBeforeTheyAreUsed)
{
    Form &window = form();
    window.a.onkey = [](int key, int flags) {
        told(QString("%1/%2").arg(key).arg(flags));
        return key == 32 ? 1 : 0;
    };
    type(window.a, "a %&'(");
    EXPECT_EQ(happened(), "+a +b +c open opened resize0 a:2001 b:2001 c:2001 32/0");
    EXPECT_EQ(window.a.text(), "a%&'(");
    press(window.a, 40, 2);
    press(window.a, 37, 1);
    press(window.a, 46);
    EXPECT_EQ(happened(), "40/2 37/1");

    // What an input method still composes is its own.
    QInputMethodEvent composing("ni", {});
    QApplication::sendEvent(window.a.widget(), &composing);
    press(window.a, 32);
    EXPECT_EQ(happened(), "");
}

TEST_F(Keyboard, SendsStrokesAfterTheEvent)
{
    const Answers answers{1};
    Form &window = form();
    window.a.onkey = [&](int key, int) {
        if (key == 13) {
            sendkey(9);
            told("sent");
            return 1;
        }
        return 0;
    };
    press(window.a, 13);
    EXPECT_EQ(focused(), "Control"); // on from a
    EXPECT_EQ(happened(true).substr(0, 3), "+a ");

    window.a.onkey = [](int key, int) {
        if (key != 13)
            return 0;
        sendkey(9);
        messagebox("", "stop");
        return 1;
    };
    press(window.a, 13);
    EXPECT_EQ(focused(), "a") << "dropped by the message box";

    window.a.setfocus();
    sendkey(16, 0);
    runposted();
    EXPECT_TRUE(iskeydown(16));
    sendkey(9);
    runposted();
    EXPECT_EQ(focused(), "b") << "backwards with Shift held";
    sendkey(16, 2);
    runposted();
    EXPECT_FALSE(iskeydown(16));
}

// Typed ahead: the next stroke is on its way before Qt looks at posted calls.
TEST_F(Keyboard, WaitsForPostedCalls)
{
    Form &window = form();
    window.a.onkey = [&](int key, int) {
        if (key == 13)
            post(&window, [&] { window.c.setfocus(); });
        return key == 13 ? 1 : 0;
    };
    typeahead(window.a, "\r12");
    EXPECT_EQ(window.a.text(), "");
    EXPECT_EQ(window.c.text(), "12");

    // A dialog that opens meanwhile gets them, in their order.
    QString typed;
    window.a.onkey = [&](int key, int) {
        if (key == 13)
            post(&window, [&] {
                auto *dialog = new Form({.windowtype = WindowType::Response});
                dialog->ok.onclick = [&typed, dialog] {
                    typed = dialog->b.text();
                    closewindow(dialog);
                };
                openwindow(*dialog);
            });
        return key == 13 ? 1 : 0;
    };
    setdialoghook({});
    typeahead(window.a, "\r345\r6");
    setdialoghook(unexpecteddialog);
    EXPECT_EQ(typed, "345");
    EXPECT_EQ(window.a.text(), "6");
}

// Strokes that are still under way to the window behind, and to the dialog that closes.
TEST_F(Keyboard, LosesNothingAroundADialog)
{
    Form &window = form();
    QString typed;
    window.a.onkey = [&](int key, int) {
        if (key != 13)
            return 0;
        post(&window, [] { told("posted"); });
        auto *dialog = new Form({.windowtype = WindowType::Response}, [&](Form &) {
            for (const QChar character : QString("12\r"))
                QTimer::singleShot(0, &window, [&, character] { stroke(window.widget()->windowHandle(), character); });
        });
        dialog->ok.onclick = [&, dialog] {
            typed = dialog->b.text();
            closewindow(dialog);
            stroke(dialog->widget()->windowHandle(), '3');
        };
        return openwindow(*dialog);
    };
    setdialoghook({});
    press(window.a, 13);
    setdialoghook(unexpecteddialog);
    EXPECT_EQ(typed, "12");
    EXPECT_GT(events.indexOf("posted"), events.lastIndexOf("resize0")) << "the dialog stands first";
    EXPECT_EQ(window.a.text(), "3");
}

// Typed before the question could be read.
TEST_F(Keyboard, AnswersNoMessageBoxAhead)
{
    Form &behind = form(), &window = form();
    QStringList ahead{"1\r2", "3", "4"};
    QList<int> answers;
    setmessageboxhook([&](const MessageBoxCall &) {
        typeahead(ahead.takeFirst());
        return 2;
    });
    window.a.onkey = [&](int key, int) {
        if (key == 13)
            answers.append(messagebox("", "删除吗？", Question, YesNo));
        return key == 13 ? 1 : 0;
    };
    typeahead(window.a, "\r");
    for (int round = 0; window.a.text().size() < 3 && round < 50; ++round)
        idle();
    EXPECT_EQ(answers, (QList{2, 2}));
    EXPECT_EQ(window.a.text(), "123");

    window.a.onkey = [&](int, int) {
        messagebox("", "保存吗？", Question, YesNo);
        return closewindow(&window);
    };
    typeahead(window.a, "\r");
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(behind.b.text(), "") << "they end with their window";
}

// Whoever leans on Enter confirms once, and not the question that follows.
TEST_F(Keyboard, PressesOnceWhileAKeyIsHeld)
{
    Form &window = form();
    int presses = 0;
    window.ok.onclick = [&] { presses++; };
    const auto hold = [](int times) {
        for (int time = 0; time < times; ++time) {
            stroke(QGuiApplication::focusWindow(), '\r', time > 0);
            idle();
        }
    };
    hold(3);
    EXPECT_EQ(presses, 1);

    window.ok.onclick = [&] {
        setmessageboxhook([&](const MessageBoxCall &) {
            stroke(QGuiApplication::focusWindow(), '\r', true);
            stroke(QGuiApplication::focusWindow(), '\r');
            idle();
            stroke(QGuiApplication::focusWindow(), '\r', true);
            return 2;
        });
        EXPECT_EQ(messagebox("", "删除吗？", Question, YesNo), 2);
        setmessageboxhook(unexpectedbox);
    };
    hold(1);
}

TEST_F(Keyboard, TellsTheFocus)
{
    Form &window = form();
    happened(true);
    click(window.c);
    click(window.ok);
    EXPECT_EQ(happened(true).substr(0, 5), "<b >c");
}

TEST_F(Keyboard, GivesTheClipboardWindowsLines)
{
    setclipboardtext("a\nb\r\nc\rd");
    EXPECT_EQ(clipboardtext(), "a\r\nb\r\nc\r\nd");
}
}
