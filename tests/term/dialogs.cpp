/*
 * Types into the dialogs as a user would and checks what they hand back in usemessage. answer()
 * presets the message, opens a dialog while while_typing() supplies the keys, and reports
 * stringaction plus the fields that changed. The clock stands at 10 February 2004 for each test,
 * because expected results depend on the current date. The last test reaches its dialog through a
 * drop-down list and reads the dates there.
 */
#include "platform/ui/lifecycle.h"
#include "platform/value/clock.h"
#include "term/term.h"
#include "tests/user.h"
#include "uibase/data/n_custom_message.h"
#include "uipublic/controls.h"

namespace
{
class Dialogs : public testing::Test
{
protected:
    static void SetUpTestSuite() { registerterm(); }
    Dialogs() { setclock(QDateTime(QDate(2004, 2, 10), QTime(8, 30))); }
    ~Dialogs() override
    {
        Lifecycle::deleteall();
        setclock({});
    }

    // Runs the function while the user types this text into its dialog, or closes the dialog for "x".
    static void while_typing(const QString &typed, const std::function<void()> &function)
    {
        // This object must live while function() runs, because the dialog opens inside that call
        // and the callback then gets its window to type into.
        const InDialogs user([&](Window &window) {
            idle(); // until the dialog has the focus
            if (typed == "x")
                window.widget()->close();
            else
                type(typed);
        });
        function();
    }

    static QStringList fields()
    {
        const auto day = [](QDate date) { return date.toString(Qt::ISODate); };
        return {usemessage.stringparm,
                usemessage.doubleparm.text(),
                usemessage.doubleparmex.text(),
                QString::number(usemessage.longparm),
                QString::number(usemessage.longparmex),
                day(usemessage.dateparm),
                day(usemessage.dateparmex)};
    }

    // The dialog's stringaction and all other fields that it has changed; "-" is an empty text.
    static std::string answer(const char *dialog, const QString &typed)
    {
        usemessage.stringaction = "OK"; // of an earlier dialog
        usemessage.stringparm = "XSD040210001";
        // Neither amount is 0, so an amount that the dialog sets to 0 shows up as a change, as in
        // "OK 0 12.5".
        usemessage.doubleparm = usemessage.doubleparmex = 7;
        usemessage.longparm = 2004;
        usemessage.longparmex = 2;
        usemessage.dateparm = QDate(2004, 2, 1);
        usemessage.dateparmex = QDate(2004, 2, 10);
        // Fields are compared as text, so a field that is set to its old value counts as unchanged
        // and plain confirming gives just "OK".
        const QStringList before = fields();
        while_typing(typed, [&] { openwindow(dialog); });
        QStringList result = {usemessage.stringaction};
        for (int i = 0; i < before.size(); ++i)
            if (fields()[i] != before[i])
                result.append(fields()[i]);
        std::ranges::replace(result, QString(), QString("-"));
        return result.join(' ').toStdString();
    }
};
}

TEST_F(Dialogs, AnswerOnlyThroughTheirButtons)
{
    // The first amount typed lands in doubleparmex, but fields() lists doubleparm first, so 300
    // and then 476.2 read back as "476.2 300". In the date range, typing 2002 over the end
    // 2004-02-10 replaces the year alone.
    const struct {
        const char *dialog, *typed, *answer;
    } cases[] = {
        {"w_input_money", "12.5\r\r", "OK 0 12.5"},
        {"w_input_money", "300\r476.2\r", "OK 476.2 300"},
        {"w_input_money", "\t12.5\r\r", "OK 12.5 0"}, // the user has chosen the discount
        {"w_input_money", "\r\r", "CANCEL"},
        {"w_input_money", "1\x1b", "CANCEL"},
        {"w_input_money", "x", "CANCEL"},
        {"w_term_no", "XSD040210007\r", "- XSD040210007"},
        {"w_term_no", "XSD\x1b", "- -"},
        {"w_term_no", "x", "- -"},
        {"w_term_date_range", "\r\r\r", "OK"},
        {"w_term_date_range", "20030131\r2002\r\r", "OK 2003-01-31 2002-02-10"}, // in any order
        {"w_term_date_range", "2003\x1b", "CANCEL"},
        {"w_term_date_range", "x", "CANCEL"},
        {"w_term_yyyymm", "\r", "OK"},
        {"w_term_yyyymm", "\t\r", "OK 2003 3"}, // the last March
        {"w_term_yyyymm", "\x1b", "-"},
        {"w_term_yyyymm", "x", "-"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(answer(c.dialog, c.typed), c.answer) << c.dialog << " " << c.typed;
}

TEST_F(Dialogs, RefuseAnInvalidDate)
{
    const Answers answers{1};
    // February 2004 has no 31st, so the first three returns leave the dialog open, and the next
    // date typed is accepted.
    EXPECT_EQ(answer("w_term_date_range", "20040231\r\r\r20040229\r\r\r"), "OK 2004-02-29");
}

TEST_F(Dialogs, PassATypedPeriodToTheDropDownList)
{
    struct Form : Window {
        Form() : Window({.windowtype = WindowType::Popup}) { }
        u_ddlb_date_range ddlb_1{this};
    };
    gnv_logininf.of_setworkdate(QDate(2004, 2, 10));
    auto &window = *new Form;
    openwindow(window);
    u_ddlb_date_range &list = window.ddlb_1;
    // The second pass ends with Escape and expects the same dates: cancelling keeps what the first
    // pass chose.
    for (const char *typed : {"20040131\r\r\r", "2003\x1b"}) {
        // Entries count from 1, so totalitems() is the last one, which opens the dialog.
        while_typing(typed, [&] { list.selectionchanged(list.totalitems()); });
        EXPECT_EQ(list.i_d_begin_date, QDate(2004, 1, 31));
        EXPECT_EQ(list.i_d_end_date, QDate(2004, 2, 10));
    }
}
