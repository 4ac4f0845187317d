/*
 * Drives the controls of a small form with simulated keys, clicks and pastes, and checks their
 * text, their focus and the events they raise. The form's controls override their event methods to
 * append to one shared list, which happened returns and empties, so a check covers what occurred
 * since the list was last emptied. The fixture opens a new form under a fixed clock for its tests
 * and discards the events of opening. The menu test at the end uses the same list without a form.
 */
#include "platform/controls/button.h"
#include "platform/controls/dropdownlistbox.h"
#include "platform/controls/edit.h"
#include "platform/controls/label.h"
#include "platform/controls/richtextedit.h"
#include "platform/controls/shape.h"
#include "platform/controls/tab.h"
#include "platform/ui/application.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/menu.h"
#include "platform/ui/testing.h"
#include "platform/ui/theme.h"
#include "platform/value/clock.h"
#include "platform/value/units.h"
#include "tests/user.h"

#include <QAbstractItemView>
#include <QClipboard>
#include <QComboBox>
#include <QGuiApplication>
#include <QMenuBar>
#include <QMimeData>
#include <QWindow>

#include <gtest/gtest.h>

namespace
{
QStringList events;

// The exchange empties the list while reading it, so a second call in a row gives "". The result
// is a std::string because the test library prints that readably.
std::string happened() { return std::exchange(events, {}).join(' ').toStdString(); }

// A control that records its events with the text that it shows at that moment.
template <class Base> struct Telling : Base {
    using Base::Base;
    int clicked() override { return tell("clicked"); }
    // The base class depends on the template parameter, so text has to be reached through this.
    int tell(const QString &event) { return events.append(event + ":" + this->text()), 0; }
};
// Records the state instead of the text. It is read during the event, so the entry shows whether
// the box is ticked after the click.
struct Tick : Telling<CheckBox> {
    using Telling::Telling;
    int clicked() override { return events.append(checked() ? "on" : "off"), 0; }
};
// Keeps two events apart: editchanged comes while the text is being edited, modified once the
// entry is finished, for example with Tab.
template <class Base> struct Typed : Base {
    using Base::Base;
    int editchanged() override { return events.append("changed:" + this->text()), 0; }
    int modified() override { return events.append("modified:" + this->text()), 0; }
};
struct List : DropDownListBox {
    using DropDownListBox::DropDownListBox;
    // Runs inside the event, after it has been recorded, so a test can do something in the middle
    // of a choice, such as showing a message box.
    std::function<void()> onchoice;
    int selectionchanged(int entry) override
    {
        events.append("chosen:" + QString::number(entry));
        if (onchoice)
            onchoice();
        return 0;
    }
};

// The controls stand 100 units apart in one column, so clicks hit the intended one. The narrow
// sle_1 does not scroll, which limits its text. The list is deliberately out of order: 乙 is entry
// 1, 甲 is 2 and 丙 is 3.
struct Form : Window {
    Telling<CommandButton> cb_1{this, {.taborder = 10, .text = "确定"}};
    Telling<CommandButton> cb_2{this, {.y = 100, .taborder = 20, .text = "停用", .enabled = false}};
    Telling<StaticText> st_1{this, {.y = 200, .text = "用户："}};
    Tick cbx_1{this, {.y = 300, .taborder = 30, .text = "含税："}};
    Typed<SingleLineEdit> sle_1{this, {.y = 400, .width = 200, .taborder = 40, .autohscroll = false}};
    Typed<EditMask> em_1{this, {.y = 500, .taborder = 50}};
    List ddlb_1{this, {.y = 600, .taborder = 60, .items = {"乙", "甲", "丙"}}};
};

class Controls : public testing::Test
{
protected:
    void SetUp() override
    {
        // Dates typed without a year are completed from the current day, so the expected years
        // below depend on 10 February 2026.
        setclock(QDateTime(QDate(2026, 2, 10), QTime(8, 30)));
        registerclass("form", [] { return new Form; });
        form = static_cast<Form *>(opensheet("form"));
        // Drops what the controls reported while the form was opening.
        events.clear();
    }
    void TearDown() override
    {
        // Deletes the form before the clock is reset, so its controls do not outlive the fixed
        // time.
        Lifecycle::deleteall();
        setclock({});
    }

    Form *form = nullptr;
};

TEST_F(Controls, AreClickedOncePerPress)
{
    click(form->cb_1);
    press(form->cb_1, EnterKey);
    press(form->cb_1, SpaceKey);
    EXPECT_EQ(happened(), "clicked:确定 clicked:确定 clicked:确定");
    press(form->cb_1, DownKey); // arrows do not move between buttons
    EXPECT_TRUE(form->cb_1.widget()->hasFocus());
    // A disabled button reports nothing.
    click(form->cb_2);
    EXPECT_EQ(happened(), "");
    // A static text reports its click but leaves the focus on the button.
    click(form->st_1);
    EXPECT_TRUE(form->cb_1.widget()->hasFocus());
    // The box starts unticked, so the first click gives "on" and the double click "off". Counting
    // both halves of the double click would add another "on".
    click(form->cbx_1, 20);
    doubleclick(form->cbx_1, 20, 36); // counts as one click
    clickagain();
    EXPECT_EQ(happened(), "clicked:用户： on off");
}

TEST_F(Controls, RadioButtonsExcludeOneAnotherInTheirBox)
{
    // All three buttons have the form as parent, and the box is created after them. Just their
    // position decides: the box spans y 50 to 350, which takes in 100 and 200 but not 600.
    RadioButton first(form, {.x = 1000, .y = 100, .checked = true}), second(form, {.x = 1000, .y = 200});
    RadioButton outside(form, {.x = 1000, .y = 600, .checked = true});
    const GroupBox box(form, {.x = 900, .y = 50, .width = 900, .height = 300});
    click(second, 20);
    // A second click on the chosen button must not clear it.
    click(second, 20);
    EXPECT_FALSE(first.checked());
    EXPECT_TRUE(second.checked());
    EXPECT_TRUE(outside.checked());
}

TEST_F(Controls, EditsReportWhatTheUserTypes)
{
    // Setting the text from code raises no event, so "a" is missing from the events expected
    // below.
    form->sle_1.settext("a");
    type(form->sle_1, "b");
    press(form->sle_1, TabKey);
    press(form->sle_1, EnterKey); // nothing typed since
    EXPECT_EQ(happened(), "changed:ab modified:ab");

    form->sle_1.settext("");
    type(form->sle_1, "WWWWWWWWWWWWWWWWWWWW"); // wider than the edit
    // Without scrolling the edit refuses letters that no longer fit. The exact number depends on
    // the font, so a range is checked.
    const int kept = int(form->sle_1.text().size());
    EXPECT_GT(kept, 1);
    EXPECT_LT(kept, 6);
    // Once scrolling is allowed, all four further letters are accepted after those already kept.
    form->sle_1.setautohscroll(true);
    type(form->sle_1, "WWWW");
    EXPECT_EQ(form->sle_1.text().size(), kept + 4);

    // Drops the events of the long text, so that the last check sees just those around closing.
    happened();
    form->sle_1.settext("");
    type(form->sle_1, "c");
    closewindow(form);
    EXPECT_EQ(happened(), "changed:c") << "no event after closing";
}

TEST_F(Controls, EditsKeepTheirTextWhenThereIsNoneToPaste)
{
    MultiLineEdit mle_1(form, {.y = 700, .taborder = 70});
    RichTextEdit rte_1(form, {.y = 1600, .taborder = 80});
    for (Control *edit : std::initializer_list<Control *>{&form->sle_1, &mle_1, &rte_1}) {
        edit->settext("0.85");
        // Selects the whole text, so a paste that wrongly took the empty clipboard as "" would
        // erase it. The second paste relies on the selection still being there: it gives "0.9" and
        // not "0.850.9".
        press(*edit, 'A', 2);
        QGuiApplication::clipboard()->setMimeData(new QMimeData); // as when the program that copied has quit
        press(*edit, 'V', 2);
        EXPECT_EQ(edit->text(), "0.85");
        QGuiApplication::clipboard()->setText("0.9");
        press(*edit, 'V', 2);
        EXPECT_EQ(edit->text(), "0.9");
    }
}

TEST_F(Controls, ALineIsPastedWithoutItsEnd)
{
    // Copied cells often bring a line end along. It is removed together with the space in front.
    QGuiApplication::clipboard()->setText(" 1001\r\n");
    press(form->sle_1, 'V', 2);
    EXPECT_EQ(form->sle_1.text(), "1001");

    // A line break inside the text becomes a space, as the edit has a single line.
    QGuiApplication::clipboard()->setText("a\nb");
    press(form->sle_1, 'A', 2);
    press(form->sle_1, 'V', 2);
    type(form->sle_1, " c"); // the space stays, since no line break is left to trim
    EXPECT_EQ(form->sle_1.text(), "a b c");
}

TEST_F(Controls, MasksTakeNumbersAndDates)
{
    // Each case sets start, types typed and presses Enter. The letter in "1a234" is ignored and
    // the mask ##0 has room for three digits, so 123 remains. The two zeros after the point in the
    // longer masks are always shown, so 12.5 becomes "12.50". A year typed as 0005 is taken as
    // 2005.
    const struct {
        QString mask, start, typed, text;
        Value value;
    } cases[] = {
        {"##0", "", "1a234", "123", 123},
        {"##########0.00##", "", "12.5", "12.50", Decimal(25) / 2},
        {"##########0.00##", "", "-7", "-7.00", -7},
        {"##########0.00##", "", "", "", 0}, // blank
        {"yyyy年mm月dd日", "2004-02-10", "20050301", "2005年03月01日", QDate(2005, 3, 1)},
        {"yyyy年mm月dd日", "", "00050301", "2005年03月01日", QDate(2005, 3, 1)},
        {"yyyy年mm月dd日", "", "20050230", "", QDate()}, // no such day
        {"yyyy年mm月dd日", "", "", "", QDate()},
    };
    EditMask &em = form->em_1;
    for (const auto &c : cases) {
        em.setmask(c.mask);
        em.settext(c.start);
        // The focus leaves the edit first, so that it arrives again as if by Tab and typing starts
        // at the beginning instead of where the last case ended.
        form->cb_1.setfocus();
        press(form->cb_1, ShiftKey);
        em.widget()->setFocus(Qt::TabFocusReason);
        type(em, c.typed);
        press(em, EnterKey);
        EXPECT_EQ(em.text(), c.text) << c.typed.toStdString();
        // The type of the expected value decides whether the edit is read as a number or as a
        // date. A blank number reads as 0, and a blank or impossible date as the null date.
        if (c.value.isnumeric())
            EXPECT_EQ(em.number(), c.value.number()) << c.typed.toStdString();
        else
            EXPECT_EQ(em.date(), c.value.date()) << c.typed.toStdString();
    }
}

TEST_F(Controls, AClickSelectsANumberOrAPartOfADate)
{
    EditMask &em = form->em_1;
    em.setmask("yyyy年mm月dd日");
    // The field before is the text to the left of the click, so its width decides which part is
    // hit. After "2026年0" the pointer is on the month: typing 12 replaces only 02, while 1-15 sets
    // month and day. On the year, 12-31 is read as month and day too, and gets the year 2025,
    // since that day is 41 days before the fixed date and 324 days before its next return.
    const struct {
        QString before, typed, text;
    } cases[] = {
        {"2", "2025", "2025年02月28日"},
        {"2026年", "12", "2026年12月28日"},
        {"2026年0", "1", "2026年01月28日"},
        {"2026年02月", "1", "2026年02月01日"},
        {"2026年02月28日  ", "1", "2026年02月01日"},
        {"2026年02月", "2025-1-15", "2025年01月15日"},
        {"2026年0", "20250115", "2025年01月15日"},
        {"2026年0", "1-15", "2026年01月15日"},
        {"2026年02月", "1-15", "2026年01月15日"},
        {"2", "12-31", "2025年12月31日"},
        {"2026年02月28", "\b\b15", "2026年02月15日"}, // one Backspace for each digit
        {"2026年02", "\b\b11", "2026年11月28日"},
        {"2026年02", "\b1\b12", "2026年12月28日"},
        {"2026年02月28", "\b\b\b\b1115", "2026年11月15日"},
    };
    // A click, a double click and a click during which the mouse moves by four pixels must select
    // the same part.
    const std::function<void(int)> acts[] = {
        [&](int x) { click(em, x, 40); }, [&](int x) { doubleclick(em, x, 40); },
        [&](int x) {
            drag(em, {x, 40}, {x + xpixtounit(4), 40});
        }, // a click that slips
    };
    for (const auto &c : cases)
        for (const auto &act : acts) {
            // Restores the date for each act, since the one before has changed it.
            em.settext("2026-02-28");
            // Measures the text with the edit's own font and adds six pixels, to land on the next
            // character rather than on the border before it.
            act(xpixtounit(em.widget()->fontMetrics().horizontalAdvance(c.before) + 6));
            type(c.typed + '\r');
            // The difference of the addresses is the index of the act, which tells the three apart
            // in a failure message.
            EXPECT_EQ(em.text(), c.text) << c.before.toStdString() << ' ' << &act - acts;
        }
    em.setmask("##0.00");
    for (const auto &act : acts) {
        em.settext("12.50");
        // The click selects the whole number, so 13 replaces the 7 typed just before. If it merely
        // placed the caret, the digits would be joined to the 7.
        for (const QString typed : {"7", "13"}) { // also where the caret already is
            act(40);
            type(typed);
        }
        EXPECT_EQ(em.number(), 13) << &act - acts;
    }
}

// The result is the date that the user means, or none.
TEST_F(Controls, DatesCanBeTypedInEveryUsualWay)
{
    const QString former = "2025年12月28日", january = "2026年01月15日";
    // An empty text means that the entry is refused. A part that is not typed keeps its old value:
    // "20261" is the year 2026 and month 1, with day 28 left from the former date. For 12/5 the
    // nearest is 67 days back, against 298 ahead. 8/5 is refused: it lies 176 days ahead or 189
    // days back, almost equally far.
    const struct {
        QString written, text;
    } cases[] = {
        {"2026-1-15", january},
        {"2026/01/15", january},
        {"2026.1.15", january},
        {"2026 1 15", january},
        {"20260115", january},
        {"2026年1月15日", january},
        {"２０２６－１－１５", january},
        {"2026。1。15", january},
        {"-2026--1-15", january},
        {"2026-1-5", "2026年01月05日"},
        {"2026-1-155", january},
        {"20261", "2026年01月28日"},
        {"-", former},
        {"26-1-15", ""},
        {"1203", ""}, // 3 December
        {"261203", ""},
        {"1203\r2026", "2026年12月28日"}, // after a refusal typing starts with the year again
        {"1/15/2026", ""},
        {"12/5", "2025年12月05日"}, // the nearest
        {"8/5", ""},
        {"15", ""},
        {"2026-2-30", ""},
        {"2026-12\b\b1-15", january}, // corrected while typing
        {"2025\b6-1-15", january},
    };
    EditMask &em = form->em_1;
    em.setmask("yyyy年mm月dd日");
    // Restores the former date and enters the edit as if by Tab, so each entry starts at the year.
    const auto begin = [&] {
        em.settext("2025-12-28");
        press(form->cb_1, ShiftKey);
        em.widget()->setFocus(Qt::TabFocusReason);
    };
    for (const auto &c : cases) {
        begin();
        type(c.written + '\r');
        EXPECT_EQ(em.text(), c.text) << c.written.toStdString();
        // Backspace and Enter are keys and not text, so these entries cannot come from an input
        // method.
        if (c.written.contains('\b') || c.written.contains('\r'))
            continue;
        begin();
        // An input method delivers the whole text in one event instead of key by key. No Enter
        // follows, so the result must be there at once.
        QInputMethodEvent event;
        event.setCommitString(c.written);
        QApplication::sendEvent(em.widget(), &event);
        EXPECT_EQ(em.text(), c.text) << c.written.toStdString() << " by an input method";
    }
}

TEST_F(Controls, ADateIsPastedWholeOrNotAtAll)
{
    EditMask &em = form->em_1;
    em.setmask("yyyy年mm月dd日");
    // The shortcut and the context menu are separate paths into the edit, and both have to apply
    // the same rules.
    const std::function<void()> ways[] = {
        [&] { press(em, 'V', 2); },
        [&] {
            QContextMenuEvent event(QContextMenuEvent::Mouse, {}, {});
            QApplication::sendEvent(em.widget(), &event);
            QWidget *menu = QApplication::activePopupWidget();
            // Compares just the start of the label, since the shortcut may follow it.
            for (QAction *action : menu->actions())
                if (action->text().startsWith("&Paste"))
                    action->trigger();
            // Triggering an action from code does not close its menu, which would otherwise stay
            // open over the next case.
            menu->close();
        },
    };
    const QString former = "2025年12月28日", january = "2026年01月15日";
    // A paste is accepted if it names a day: a time after the date is dropped and a missing year
    // is completed, as in 1.15. A lone 15, an impossible day or a number within other text leaves
    // the former date.
    const struct {
        QString copied, text;
    } cases[] = {
        {"2026-1-15", january},
        {"2026年1月15日\n", january},
        {"２０２６。１。１５", january},
        {"2026/1/15 08:30", january},
        {"15", former},
        {"1.15", january},
        {"2026-2-30", former},
        {"共 20260 元", former},
    };
    for (const auto &way : ways)
        for (const auto &c : cases) {
            em.settext("2025-12-28");
            QGuiApplication::clipboard()->setText(c.copied);
            events.clear();
            way();
            EXPECT_EQ(em.text(), c.text) << c.copied.toStdString() << ' ' << &way - ways;
            // The change is reported if the date was accepted, and not if it was refused.
            EXPECT_EQ(events.contains("changed:" + january), c.text == january);
        }
}

TEST_F(Controls, AnAmountCopiedFromAListCanBePasted)
{
    // Separators are dropped if they stand before groups of three digits, as are a currency sign
    // and surrounding blanks. "1,28" has a wrong group and "12\r\n13" holds two numbers, so both
    // leave the 7.00 that was there.
    const struct {
        const char *copied, *text;
    } cases[] = {
        {"1,280.00", "1280.00"}, {"1280.5\r\n", "1280.5"}, {" ¥1,234,567.8 ", "1234567.8"}, {"-1,280", "-1280"},
        {"1,28", "7.00"},        {"12\r\n13", "7.00"},     {"共 1280 元", "7.00"},
    };
    EditMask &em = form->em_1;
    em.setmask("########0.00##");
    for (const auto &c : cases) {
        em.settext("7");
        press(em, 'A', 2);
        QGuiApplication::clipboard()->setText(c.copied);
        press(em, 'V', 2);
        // Reads the line edit itself, to check what the user sees before the entry is finished.
        // That is why 1280.5 has not yet been filled up to 1280.50.
        EXPECT_EQ(static_cast<QLineEdit *>(em.widget())->text(), c.text) << c.copied;
    }
}

TEST_F(Controls, MasksStepUpAndDown)
{
    form->em_1.setspin(true);
    form->em_1.setmask("yyyy-mm-dd");
    form->em_1.settext("2004-01-31");
    press(form->em_1, HomeKey);
    // Five steps from the start pass "2004-" and put the caret in front of the month, which is the
    // part that Up then raises.
    for (int right = 0; right < 5; ++right)
        press(form->em_1, RightKey);
    press(form->em_1, UpKey);
    // February has no 31st, so the day is lowered to its last one, the 29th in the leap year 2004.
    EXPECT_EQ(form->em_1.text(), "2004-02-29");
    EXPECT_EQ(happened(), "changed:2004-02-29");
}

TEST_F(Controls, ListsReportEveryChoiceOfTheUser)
{
    auto *box = static_cast<QComboBox *>(form->ddlb_1.widget());
    // Choosing from code returns the position, or -1 past the last entry, and reports no event.
    EXPECT_EQ(form->ddlb_1.selectitem(2), 2);
    EXPECT_EQ(form->ddlb_1.selectitem(4), -1);
    EXPECT_EQ(happened(), "");
    // Moves from entry 2 to entry 3, which stays chosen in the cases that follow.
    press(form->ddlb_1, DownKey);
    EXPECT_EQ(happened(), "chosen:3");

    // The keys that close the list do nothing else, such as pressing the buttons of a dialog.
    form->setdefaultbutton(&form->cb_1);
    // The same button answers both Enter and Escape, so a key that got through the list would show
    // up as "clicked:确定".
    form->setcancelbutton(&form->cb_1);
    const auto ask = [] { messagebox("", "从哪天起？"); };
    // Types while the message box is up and answers it with 1. The typed character must not reach
    // the list.
    setmessageboxhook([](const MessageBoxCall &) { return type("1"), 1; });
    // Enter and Tab report entry 3 although it was chosen before, and Escape reports nothing. Tab
    // alone moves the focus on. The last case opens a message box during the event, after which
    // the focus must still return to the list.
    const struct {
        char key;
        const char *events;
        bool stays;
        std::function<void()> onchoice = {};
    } cases[] = {
        {'\r', "chosen:3", true}, {'\x1b', "", true}, {'\t', "chosen:3", false}, {'\r', "chosen:3", true, ask}};
    for (const auto &c : cases) {
        form->ddlb_1.onchoice = c.onchoice;
        press(form->ddlb_1, F4Key);
        pressin(box->window()->windowHandle(), c.key); // some desktops give an open list no focus
        idle();
        EXPECT_EQ(happened(), c.events);
        EXPECT_FALSE(box->view()->isVisible());
        EXPECT_EQ(box->hasFocus(), c.stays);
    }
    setmessageboxhook(unexpectedbox);
    // Still entry 3, so neither Escape nor the 1 typed into the message box has changed the
    // choice.
    EXPECT_EQ(form->ddlb_1.text(), "丙");

    form->ddlb_1.onchoice = {};
    // Covers a click on a button behind the open list. From entry 3, no key reports nothing, Up
    // reports 2, the letter 乙 jumps to 1, and x matches no entry. The blank at the end of a choice
    // separates it from the button's event, which must follow in each case.
    const struct {
        int arrow;
        const char *letter, *choice;
    } behind[] = {{0, "", ""}, {UpKey, "", "chosen:2 "}, {0, "乙", "chosen:1 "}, {0, "x", ""}};
    for (const auto &c : behind) {
        press(form->ddlb_1, F4Key);
        if (c.arrow)
            press(form->ddlb_1, c.arrow);
        type(c.letter);
        QInputMethodQueryEvent query(Qt::ImEnabled);
        QCoreApplication::sendEvent(box->view(), &query);
        EXPECT_FALSE(query.value(Qt::ImEnabled).toBool()); // or pinyin takes the letters
        QWidget *list = box->view()->window();
        QWindow *window = box->window()->windowHandle();
        const QPointF button = form->cb_1.widget()->mapToGlobal(QPointF(5, 5));
        // The open list receives the press although the pointer is outside it, so the position is
        // converted to the list's coordinates. The release goes to the form's window with
        // coordinates of its own, because the list should have closed in between.
        QMouseEvent down(QEvent::MouseButtonPress, list->mapFromGlobal(button), button, Qt::LeftButton, Qt::LeftButton,
                         {});
        QMouseEvent up(QEvent::MouseButtonRelease, window->mapFromGlobal(button), button, Qt::LeftButton, {}, {});
        QApplication::sendEvent(list, &down);
        // Lets pending events run between press and release, as they would with a real mouse.
        idle();
        QApplication::sendEvent(window, &up);
        EXPECT_EQ(happened(), c.choice + std::string("clicked:确定"));
        EXPECT_FALSE(list->isVisible());
    }

    theme::apply();
    // If both halves counted, the second would close the list that the first had opened.
    doubleclick(form->ddlb_1, 20, 36); // counts as one click
    EXPECT_TRUE(box->view()->isVisible());
    clickagain(2000);
    EXPECT_FALSE(box->view()->isVisible());
}

// For example the password in the login, below the list of users.
TEST_F(Controls, BelowAListCanBeClickedRightAfterAChoice)
{
    // Puts the list right above sle_1, so that its entries cover the edit when it opens.
    form->ddlb_1.setpos(0, 310);
    QWidget *window = form->widget()->window();
    for (const int moved : {0, 60}) { // pixels by which the desktop moves the window
        form->sle_1.settext("");
        press(form->ddlb_1, F4Key);
        click(form->sle_1); // hits the entry that covers it
        clickagain(300);
        window->move(window->pos() + QPoint(0, moved));
        // Goes to whatever has the focus, so the 7 appears in sle_1 only if the edit was given it
        // after the choice.
        type("7");
        EXPECT_EQ(form->sle_1.text(), "7") << moved;
    }
}

TEST_F(Controls, OnPagesHaveThePageAndTheTabAsParents)
{
    // Declared from the outside in, so the box is destroyed before its page and the pages before
    // the tab, all of them before TearDown deletes the form.
    Tab tab(form, {.width = 1000, .height = 800});
    TabPage first(&tab, {.text = "系统"}), second(&tab, {.text = "参数"});
    const CheckBox box(&second, {.text = "含税"});
    EXPECT_EQ(box.getparent(), &second);
    EXPECT_EQ(second.getparent(), &tab);
    EXPECT_EQ(tab.getparent(), form);
    EXPECT_EQ(box.parentwindow(), form);
    // The second page is not selected yet, and a widget counts as visible only if its parents are
    // too.
    EXPECT_FALSE(box.widget()->isVisible());
    EXPECT_EQ(tab.selecttab(2), 1);
    EXPECT_TRUE(box.widget()->isVisible());
    EXPECT_FALSE(first.widget()->isVisible());
}

// Records the full name, which shows both that the item ran and which menu it belongs to.
struct Command : MenuItem {
    using MenuItem::MenuItem;
    int clicked() override { return events.append(classname()), 0; }
};

TEST(Menus, ShowWhatIsVisibleAndRunIt)
{
    // There is no fixture here, so events left by an earlier test have to be dropped first.
    events.clear();
    Menu menu({.name = "m_main"}), other({.name = "m_other"});
    auto *group = new MenuItem({.name = "m_sales", .text = "销售"});
    auto *command = new Command({.name = "m_bill", .text = "开单"});
    menu.additem(group);
    group->additem(command);
    other.additem(command); // listed there, but still owned by the first menu
    // The name follows the owners, so listing the item in m_other does not change it.
    EXPECT_EQ(command->classname(), "m_main.m_sales.m_bill");

    QMenuBar bar;
    showmenu(other, bar);
    ASSERT_EQ(bar.actions().size(), 1);
    bar.actions().first()->trigger();
    EXPECT_EQ(happened(), "m_main.m_sales.m_bill");
    command->setvisible(false);
    // The bar follows the item without another call of showmenu.
    EXPECT_TRUE(bar.actions().isEmpty());
}
}
