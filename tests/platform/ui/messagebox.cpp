/*
 * Opens real message boxes, file dialogs and wait texts, and plays the user who answers them. A
 * hook set with setmessageboxhook runs while the box is open and is the active modal widget. If
 * the hook returns a button's number, that is the answer; if it returns 0, the answer is left to
 * the keys or clicks it has sent. A file dialog hook returns the chosen path instead of showing a
 * dialog, while an empty hook lets the real dialog open. That call blocks, so a zero timer queued
 * before it does the user's work from the dialog's own event loop.
 */
#include "platform/ui/messagebox.h"
#include "platform/grid/messageboxes.h"
#include "platform/ui/waittext.h"
#include "tests/platform/ui/form.h"

#include <QDeadlineTimer>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QLabel>
#include <QListView>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QScreen>
#include <QScrollBar>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QThread>
#include <QTimer>

namespace
{
class Boxes : public Windows
{
protected:
    // Hooks capture locals of the test body by reference, and those are gone by now. The hook is
    // therefore replaced before the base class cleans up, so that a box opened from there cannot
    // run a dead lambda.
    void TearDown() override
    {
        setmessageboxhook(unexpectedbox);
        Windows::TearDown();
    }

    // The number of the button that these keys press.
    static int answer(Buttons buttons, int defaultbutton, const QString &keys, Reader reader = Looks)
    {
        // Capturing keys by reference works because messagebox() does not return before the box is
        // answered. The hook returns 0, so the number that comes back is the one the keys chose.
        setmessageboxhook([&](const MessageBoxCall &) {
            idle();
            type(keys);
            return 0;
        });
        return messagebox("标题", "<b>1 < 2</b>", Question, buttons, defaultbutton, reader);
    }
};

TEST_F(Boxes, AreAnsweredFromTheKeyboard)
{
    const QString enter = "\r", esc = "\x1b", tab = "\t";
    // Answers count the buttons from 1 in the order of the set's name, so Cancel is 3 in
    // YesNoCancel. Enter takes the default button, Esc the last one, and a letter its own button
    // whatever the default is. Tab moves on from the default: with YesNo and default 1, Tab and
    // Enter give 2.
    const struct {
        Buttons buttons;
        int defaultbutton;
        QString keys;
        int answer;
    } cases[] = {
        {OK, 1, enter, 1},        {OK, 1, esc, 1},
        {OKCancel, 1, enter, 1},  {OKCancel, 2, enter, 2},
        {OKCancel, 1, esc, 2},    {YesNo, 1, enter, 1},
        {YesNo, 2, enter, 2},     {YesNo, 1, esc, 2},
        {YesNo, 1, "n", 2},       {YesNoCancel, 2, enter, 2},
        {YesNoCancel, 1, esc, 3}, {YesNoCancel, 3, "y", 1},
        {YesNoCancel, 2, "c", 3}, {YesNo, 1, tab + enter, 2},
    };
    // Taken as answers, these keys would give 2 for the letter n, or 1 for the space or Enter that
    // presses the default button. Only 3, from the closing Esc, shows that all of them were passed
    // over.
    for (const char *typedon : {"n", "na", "jinqiao ", "02\r"}) // by a user who sees the box only after typing
        EXPECT_EQ(answer(YesNoCancel, 1, typedon + esc), 3) << typedon;
    // For a reader who TypesOn, even a lone Enter is no answer at first: it would give 1, but the
    // Esc after it decides.
    EXPECT_EQ(answer(YesNoCancel, 1, enter + esc, TypesOn), 3);
    // The counter has already moved with the calls above, so only the difference counts: one for
    // each case.
    const int before = messageboxes;
    for (const auto &c : cases)
        EXPECT_EQ(answer(c.buttons, c.defaultbutton, c.keys), c.answer)
            << c.buttons << ' ' << c.defaultbutton << ' ' << int(c.keys[0].unicode());
    EXPECT_EQ(messageboxes - before, int(std::size(cases)));

    Form &window = form();
    // These keys go to a field of the window behind, with no idle() first, so they come just as
    // the box opens. Esc then answers with Cancel, which is 2.
    setmessageboxhook([&](const MessageBoxCall &) { // while the next document is being typed
        press(window.a, DownKey);
        press(window.a, EnterKey, WithCtrl);
        type(esc);
        return 0;
    });
    EXPECT_EQ(messagebox("", "确定要完成吗？", Question, OKCancel, 2), 2);

    // The default is OK here, so a single Enter that counted would return 1. The result 2 proves
    // that the Enters after the digit were all passed over, although they are spread over more
    // than two seconds.
    setmessageboxhook([&](const MessageBoxCall &) { // a quantity, a look at the paper, the next cell
        idle();
        type("4");
        for (int cell = 0; cell < 4; cell++) {
            QThread::msleep(600);
            type(enter);
        }
        // The box is still open after four Enters and has gained a line telling the user that what
        // was just typed was not entered.
        EXPECT_EQ(QApplication::activeModalWidget()->property("text"), "确定要完成吗？\r\n\r\n刚才输入的没有录进去。");
        type(esc);
        return 0;
    });
    EXPECT_EQ(messagebox("", "确定要完成吗？", Question, OKCancel, 1), 2);

    setmessageboxhook([](const MessageBoxCall &) {
        idle();
        type("02\t"); // a scanner that ends with Tab
        // In the cases above, a lone Tab moves to the second button. After digits it belongs to
        // the scanned text, so the focus must still be on the first button.
        EXPECT_EQ(QApplication::focusWidget()->property("text").toString(), "是");
        return 1;
    });
    messagebox("", "要保存吗？", Question, YesNo);
}

// Many people double-click everything, and some click three times.
TEST_F(Boxes, IgnoreQuickClicksMeantForWhatOpenedThem)
{
    Form &window = form();
    int stood = 0;
    setmessageboxhook([&](const MessageBoxCall &) {
        QWidget *box = QApplication::activeModalWidget();
        const QWidget *yes = box->findChildren<QPushButton *>().first(), *mouse = window.ok.widget();
        // Moves the box so that its first button lies exactly under the mouse. If the mouse is at
        // (300, 200) and the button's centre at (340, 260), the box shifts by (-40, -60). Without
        // this the clicks would miss the button and prove nothing.
        box->move(box->pos() + mouse->mapToGlobal(mouse->rect().center()) - yes->mapToGlobal(yes->rect().center()));
        idle();
        // With the click that opened the box, this makes three in a row. The loop ends early if a
        // click closes the box, and then stood falls short of 2.
        for (int more = 2; more && box->isVisible(); more--)
            clickagain();
        stood += box->isVisible();
        return 2;
    });
    // Both boxes open inside the one click below, the second as soon as the first is answered, so
    // each has to withstand the extra clicks by itself.
    window.ok.onclick = [] {
        for (const char *question : {"删除吗？", "保存吗？"})
            messagebox("", question, Question, YesNo);
    };
    click(window.ok);
    EXPECT_EQ(stood, 2);
}

TEST_F(Boxes, IgnoreAClickAimedBeforeTheyOpened)
{
    Form &window = form();
    window.ok.onclick = [] {};
    click(window.ok); // the mouse stays there
    int clicks = 0;
    setmessageboxhook([&](const MessageBoxCall &) {
        // A click may close and delete the box inside the loop, so a guarded pointer is needed to
        // ask whether it is still there.
        const QPointer<QWidget> box = QApplication::activeModalWidget();
        const QWidget *yes = box->findChildren<QPushButton *>().first(), *mouse = window.ok.widget();
        box->move(box->pos() + mouse->mapToGlobal(mouse->rect().center()) - yes->mapToGlobal(yes->rect().center()));
        idle();
        // The count runs on across both boxes, and its limit of 9 ends the loop if no click is
        // ever accepted.
        for (; box && box->isVisible() && clicks < 9; clicks++)
            clickagain(300);
        return 0;
    });
    window.ok.onclick = [&] {
        // In the first box, click 1 is ignored and click 2 answers. In the second, clicks 3 and 4
        // are ignored and click 5 answers. The hook returns 0, so the answer 1 can only come from
        // a click.
        for (const int answered : {2, 5}) { // a user who goes on clicking has seen the box, even the second in a row
            EXPECT_EQ(messagebox("", "删除吗？", Question, YesNo), 1);
            EXPECT_EQ(clicks, answered);
        }
    };
    // Opened by a key and not by a click, so the mouse has been resting where the button will
    // appear.
    press(window.ok, EnterKey);

    // Dialogs differ from boxes here: the very first click must count. It puts the cursor in the
    // field under the mouse, so that the 5 lands there.
    const InDialogs quick([&](Window &shown) { // a field takes such a click, as a number is typed next
        auto &dialog = static_cast<Form &>(shown);
        const QWidget *field = dialog.a.widget(), *mouse = window.ok.widget();
        dialog.widget()->move(dialog.widget()->pos() + mouse->mapToGlobal(mouse->rect().center()) -
                              field->mapToGlobal(field->rect().center()));
        idle();
        clickagain(300);
        type("5");
        EXPECT_EQ(dialog.a.text(), "5");
        closewindow(&dialog);
    });
    window.ok.onclick = [] { openwindow(*new Form({.windowtype = WindowType::Response})); };
    press(window.ok, EnterKey);
}

TEST_F(Boxes, InARowOpenInFrontOfTheSameWindow)
{
    QWidget *const front = form().widget();
    form(); // a report beside it, opened last
    // The report was opened last and would otherwise be the active window. idle() lets the change
    // of window take effect before the first box looks for its parent.
    front->activateWindow();
    idle();
    QList<const QWidget *> behind;
    setmessageboxhook([&](const MessageBoxCall &) {
        behind.append(QApplication::activeModalWidget()->parentWidget());
        return 1;
    });
    messagebox("", "一");
    messagebox("", "二");
    // The second box opens right after the first has closed, and must still find the same parent
    // rather than the other window.
    EXPECT_EQ(behind, QList<const QWidget *>({front, front}));
}

TEST_F(Boxes, ShowEveryLine)
{
    setmessageboxhook([](const MessageBoxCall &) {
        const auto *label = QApplication::activeModalWidget()->findChild<QLabel *>("qt_msgbox_label");
        // The text has five lines, counting the empty one. If line breaks were lost or the label
        // were cut, it would be lower than five lines of its font.
        EXPECT_GE(label->height(), 5 * label->fontMetrics().height());
        return 1;
    });
    messagebox("标题", "一\r\n\r\n二\r\n三\r\n四");
}

TEST_F(Boxes, KeepTheirButtonsOnTheScreen)
{
    const QString text = QString("一\r\n").repeated(5000);
    setmessageboxhook([&](const MessageBoxCall &) {
        idle();
        const QWidget &box = *QApplication::activeModalWidget();
        const auto *shown = box.findChild<QPlainTextEdit *>();
        // Each of the 5000 lines is three characters long, and the text field keeps \r\n as a
        // single line break: 15000 characters become 10000.
        EXPECT_EQ(shown->toPlainText().size(), text.size() / 3 * 2);
        EXPECT_LT(box.height(), box.screen()->availableGeometry().height() - 60);
        EXPECT_TRUE(box.rect().contains(box.findChild<QDialogButtonBox *>()->geometry()));
        EXPECT_TRUE(shown->verticalScrollBar()->isVisible());
        type("c");
        return 0;
    });
    EXPECT_EQ(messagebox("标题", text, Question, OKCancel), 2);
}

TEST_F(Boxes, ReportAnException)
{
    // Answers the boxes with 1 and collects their texts.
    const Answers answers{1};
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(callevent([]() -> int { throw std::runtime_error("kaputt"); }), 0);
    // The same exception is thrown twice but reported once; a second box would make this
    // "kaputt|kaputt". The failed event returns 0 both times.
    EXPECT_EQ(answers.texts.join('|'), "kaputt");
}

TEST_F(Boxes, ReturnTheFileChosen)
{
    // The extension is added unless the name already ends with it in any case. The .12 of 2026.12
    // is no such ending, so .vtd follows it. An empty choice means that the user cancelled: the
    // answer is 0, and path and name keep what they held.
    const struct {
        const char *chosen, *path, *name;
        int answer;
    } cases[] = {
        {"/data/帐套", "/data/帐套.vtd", "帐套.vtd", 1},
        {"/data/a.VTD", "/data/a.VTD", "a.VTD", 1},
        {"/data/晨光2026.12", "/data/晨光2026.12.vtd", "晨光2026.12.vtd", 1},
        {"", "/begin", "x", 0},
    };
    for (const auto &c : cases) {
        setfiledialoghook([&](const FileDialogCall &call) {
            EXPECT_EQ(call.path + call.name, "/beginx");
            return QString(c.chosen);
        });
        QString path = "/begin", name = "x";
        EXPECT_EQ(getsavefilename("", path, name, "vtd", "帐套,*.vtd"), c.answer);
        EXPECT_EQ(path, c.path);
        EXPECT_EQ(name, c.name);
    }
    setfiledialoghook(unexpectedfiledialog);
}

TEST_F(Boxes, BeginAmongTheUsersFilesAndNameAPatternOnce)
{
    form();
    setfiledialoghook({});
    QTimer::singleShot(0, [] {
        auto *dialog = qobject_cast<QFileDialog *>(QApplication::activeModalWidget());
        const QDir first = dialog->directory();
        EXPECT_TRUE(first == QDir::home() ||
                    first == QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
        // The filter argument lists names and patterns in turn. A name that already shows its
        // pattern is left alone, the other one gets it in brackets, and *.* becomes *, which also
        // matches names without a dot.
        EXPECT_EQ(dialog->nameFilters().join('|'), "VUP Files (*.VUP)|所有文件 (*)");
        dialog->reject();
    });
    QString path, name;
    EXPECT_EQ(getopenfilename("", path, name, "VUP", "VUP Files (*.VUP),*.VUP,所有文件,*.*"), 0);
    setfiledialoghook(unexpectedfiledialog);
}

TEST_F(Boxes, AskAboutTheFileThatWouldBeReplaced)
{
    const QTemporaryDir folder;
    ASSERT_TRUE(QFile(folder.filePath("2026.12.vtd")).open(QIODevice::WriteOnly));
    form();
    setfiledialoghook({});
    QString question;
    QTimer::singleShot(0, [&] {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        dialog->findChild<QLineEdit *>("fileNameEdit")->setText("2026.12");
        // Has to be queued before accept(), which does not return while the question about
        // replacing the file is open. The timer fires inside that question's event loop.
        QTimer::singleShot(0, dialog, [&] {
            if (auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget())) {
                question = box->text();
                box->done(QMessageBox::No);
            }
        });
        dialog->accept();
        // Answering No leaves the file dialog open, and getsavefilename() would wait for ever
        // without this.
        if (dialog->isVisible())
            dialog->reject();
    });
    QString path = folder.path(), name;
    EXPECT_EQ(getsavefilename("", path, name, "vtd"), 0);
    // Only the name without .vtd was typed, so the extension must be added before the dialog looks
    // for an existing file.
    EXPECT_TRUE(question.contains("2026.12.vtd"));
    setfiledialoghook(unexpectedfiledialog);
}

TEST_F(Boxes, TakeKeysWhileTheyOfferFileNames)
{
    const QTemporaryDir folder;
    ASSERT_TRUE(QFile(folder.filePath("abc.vtd")).open(QIODevice::WriteOnly));
    form();
    setfiledialoghook({});
    QTimer::singleShot(0, [] {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        // Qt reads the folder in a thread, and may offer nothing for what is typed before that is done.
        const auto *files = dialog->findChild<QListView *>("listView");
        for (const QDeadlineTimer end(5000); !files->model()->rowCount(files->rootIndex()) && !end.hasExpired();)
            idle();
        type("a");
        for (const QDeadlineTimer end(5000); !QApplication::activePopupWidget() && !end.hasExpired();)
            idle();
        const QWidget *list = QApplication::activePopupWidget();
        EXPECT_TRUE(list);
        // EXPECT_TRUE does not end the function, so without a list the text is empty and the null
        // pointer is never used.
        for (const QChar key : QString(list ? "bc\r" : "")) {
            // The keys go to the window of the list itself, since an open popup is what receives
            // the keyboard.
            pressin(list->windowHandle(), key);
            idle();
        }
        // If the keys did not close the dialog, this does, so that the test fails instead of
        // hanging.
        if (dialog->isVisible())
            dialog->reject();
    });
    QString path = folder.path(), name;
    EXPECT_EQ(getopenfilename("", path, name, "vtd"), 1);
    EXPECT_EQ(name, "abc.vtd");
    setfiledialoghook(unexpectedfiledialog);
}

TEST_F(Boxes, ShowOneTextWhileTheProgramIsBusy)
{
    const auto shown = [](const Form &window) {
        QStringList texts;
        for (const auto *label : window.widget()->findChildren<QLabel *>())
            texts.append(label->text());
        return texts.join(' ').toStdString();
    };
    Form &window = form();
    showwait("first");
    showwait("second");
    EXPECT_EQ(shown(window), "second");
    closewait();
    EXPECT_EQ(shown(window), "");

    // With no text, a short wait changes only the cursor, a long one adds "waiting", and its end
    // removes that again. With "counting" already shown, that text stays through all three steps
    // and is taken away only by closewait().
    for (const std::string work : {"", "counting"}) { // a text that is shown already stays
        if (!work.empty())
            showwait(work.c_str());
        showlongwait(LongWait::Short, "waiting");
        EXPECT_TRUE(QGuiApplication::overrideCursor());
        EXPECT_EQ(shown(window), work);
        showlongwait(LongWait::Long, "waiting");
        EXPECT_EQ(shown(window), work.empty() ? "waiting" : work);
        showlongwait(LongWait::Over, {});
        EXPECT_FALSE(QGuiApplication::overrideCursor());
        EXPECT_EQ(shown(window), work);
    }
    closewait();

    // The text goes away with its window, so closewait() must cope with finding nothing left to
    // remove.
    showwait("gone with its window");
    closewindow(&window);
    idle();
    closewait();

    showwait("without any");
    // With no window to hold it, the text appears as a visible window of its own.
    EXPECT_TRUE(std::ranges::any_of(QApplication::topLevelWidgets(), [](const QWidget *each) {
        return each->isVisible() && each->property("text") == "without any";
    }));
    closewait();
}
}
