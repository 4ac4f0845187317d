/*
 * Checks the periods offered by two drop-down lists, one with short and one with long periods, all
 * ending at the work date. Told records each change event, and begins() walks through the entries
 * and collects the first days. The lists choose their first period when the window opens, so a
 * test sets the work date before it calls form().
 */
#include "uiextend/u_custom_ddlb_date_range.h"

#include "platform/ui/lifecycle.h"
#include "platform/ui/theme.h"
#include "tests/user.h"
#include "uibase/data/n_custom_message.h"

#include <QAbstractItemView>
#include <QComboBox>

namespace
{
// Compares the event's dates with the fields, which must be set before the event is raised, and
// counts the events. The base depends on T, so its fields need this-> to be found.
template <class T> struct Told : T {
    using T::T;
    int times = 0;
    int pfc_date_range_changed(QDate begin, QDate end) override
    {
        EXPECT_EQ(begin, this->i_d_begin_date);
        EXPECT_EQ(end, this->i_d_end_date);
        return ++times;
    }
};

struct Form : Window {
    Form() : Window({.windowtype = WindowType::Popup}) { }
    Told<u_custom_ddlb_date_range> days{this};
    Told<u_custom_ddlb_date_range_large> months{this};
};

// The first day of each period except the typed one; all end at the work date.
std::string begins(u_custom_ddlb_date_range &list)
{
    QStringList result;
    for (int entry = 1; entry < list.totalitems(); ++entry) {
        list.selectionchanged(entry);
        EXPECT_EQ(list.i_d_end_date, gnv_logininf.of_getworkdate());
        result.append(list.i_d_begin_date.toString("MM-dd"));
    }
    return result.join(' ').toStdString();
}

class Periods : public testing::Test
{
protected:
    void TearDown() override { Lifecycle::deleteall(); }
    // A function rather than a member, so that a test decides when the window opens.
    static Form &form()
    {
        auto *form = new Form;
        openwindow(*form);
        return *form;
    }
};
}

TEST_F(Periods, CountBackFromTheWorkDate)
{
    // The dates run through a whole week up to the leap day and then cross the ends of a month, a
    // quarter and a year.
    const struct {
        const char *workdate, *days, *months;
    } cases[] = {
        {"2004-02-23", "02-23 02-21 02-23 02-17 02-14 02-01 01-25", "02-01 01-25 12-26 01-01 11-26 08-28"}, // Monday
        {"2004-02-24", "02-24 02-22 02-23 02-18 02-15 02-01 01-26", "02-01 01-26 12-27 01-01 11-27 08-29"}, // Tuesday
        {"2004-02-25", "02-25 02-23 02-23 02-19 02-16 02-01 01-27", "02-01 01-27 12-28 01-01 11-28 08-30"}, // Wednesday
        {"2004-02-26", "02-26 02-24 02-23 02-20 02-17 02-01 01-28", "02-01 01-28 12-29 01-01 11-29 08-31"}, // Thursday
        {"2004-02-27", "02-27 02-25 02-23 02-21 02-18 02-01 01-29", "02-01 01-29 12-30 01-01 11-30 09-01"}, // Friday
        {"2004-02-28", "02-28 02-26 02-23 02-22 02-19 02-01 01-30", "02-01 01-30 12-31 01-01 12-01 09-02"}, // Saturday
        {"2004-02-29", "02-29 02-27 02-23 02-23 02-20 02-01 01-31", "02-01 01-31 01-01 01-01 12-02 09-03"}, // Sunday
        {"2004-03-01", "03-01 02-28 03-01 02-24 02-21 03-01 02-01", "03-01 02-01 01-02 01-01 12-03 09-04"}, // Monday
        {"2004-03-31", "03-31 03-29 03-29 03-25 03-22 03-01 03-02", "03-01 03-02 02-01 01-01 01-02 10-04"}, // Wednesday
        {"2004-04-01", "04-01 03-30 03-29 03-26 03-23 04-01 03-03", "04-01 03-03 02-02 04-01 01-03 10-05"}, // Thursday
        {"2004-12-31", "12-31 12-29 12-27 12-25 12-22 12-01 12-02", "12-01 12-02 11-02 10-01 10-03 07-05"}, // Friday
        {"2005-01-01", "01-01 12-30 12-27 12-26 12-23 01-01 12-03", "01-01 12-03 11-03 01-01 10-04 07-06"}, // Saturday
    };
    // One window serves all cases: selecting an entry reads the work date anew.
    Form &window = form();
    for (const auto &c : cases) {
        gnv_logininf.of_setworkdate(QDate::fromString(c.workdate, Qt::ISODate));
        // In order: the day itself, 3 days, the week from Monday, 7 days, 10 days, the month, 30
        // days. The work date counts as one of the days, so 3 days up to 02-23 begin on 02-21, and
        // 30 days on 01-25. Sunday 02-29 still belongs to the week of Monday 02-23.
        EXPECT_EQ(begins(window.days), c.days) << c.workdate;
        // In order: the month, 30 days, 60 days, the quarter, 90 days, 180 days. For 2004-12-31
        // the quarter begins on 10-01, and 180 days reach back 179 days to 07-05.
        EXPECT_EQ(begins(window.months), c.months) << c.workdate;
    }
}

TEST_F(Periods, StartWithTheFirstOne)
{
    gnv_logininf.of_setworkdate(QDate(2004, 2, 10));
    Form &window = form();
    EXPECT_EQ(window.days.times, 1);
    EXPECT_EQ(window.days.text(), "今天");
    EXPECT_EQ(window.months.i_d_begin_date, QDate(2004, 2, 1));
}

// The last entry offers all other periods, and users do not scroll to find it.
TEST_F(Periods, AllShowWithoutScrolling)
{
    theme::apply();
    Form &window = form();
    for (Control *list : {static_cast<Control *>(&window.days), static_cast<Control *>(&window.months)}) {
        press(*list, F4Key);
        const QAbstractItemView &shown = *static_cast<QComboBox *>(list->widget())->view();
        EXPECT_TRUE(shown.isVisible());
        // A maximum of 0 means that there is nothing to scroll: the entries fit into the open
        // list.
        EXPECT_EQ(shown.verticalScrollBar()->maximum(), 0);
        press(*list, EscapeKey);
    }
}

TEST_F(Periods, IgnoreTheAnswerOfAnEarlierDialog)
{
    gnv_logininf.of_setworkdate(QDate(2004, 2, 10));
    Form &window = form();
    usemessage.stringaction = "OK"; // from earlier; the dialog is not even registered here
    // The last entry asks for its dates in a dialog. Without a new answer the event must not come,
    // so the count stays at the 1 from opening.
    window.days.selectionchanged(window.days.totalitems());
    EXPECT_EQ(window.days.times, 1);
}

TEST_F(Periods, StayTheSameForMissingEntries)
{
    gnv_logininf.of_setworkdate(QDate(2005, 1, 10));
    auto &list = form().months;
    for (int entry : {0, -1, list.totalitems() + 1})
        list.selectionchanged(entry);
    EXPECT_EQ(list.i_d_begin_date, QDate(2005, 1, 1));
    // One event from opening and one for each of the three missing entries, which leave the dates
    // as they were.
    EXPECT_EQ(list.times, 4);
}
