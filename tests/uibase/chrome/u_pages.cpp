/*
 * Tests u_pages and u_tab by adding, selecting and dropping pages on an open window. Page and Book
 * override the event methods and write to the shared list events, which state() turns into one
 * text together with the visibility of the controls. Each row of the step table starts from the
 * state the previous one left.
 */
#include "uibase/chrome/u_pages.h"

#include "platform/controls/label.h"
#include "tests/uibase/chrome/place.h"

namespace
{
QStringList events;

struct Page : u_page {
    using u_page::u_page;
    int pfc_active() override { return events.append('+' + text()), 0; }
    int pfc_deactive() override { return events.append('-' + text()), 0; }
};

struct Book : u_pages {
    using u_pages::u_pages;
    // True becomes 1, which stops the change: of_selnextpg() then answers 2 and the page stays.
    int pfc_pagechanging(int, int) override { return refuses; }
    int pfc_pagechanged(int from, int to) override { return events.append(QString("%1>%2").arg(from).arg(to)), 0; }
    bool refuses = false;
};

class Pages : public OnWindow
{
protected:
    Pages()
    {
        for (const QString name : {"a", "b", "c", "d"})
            registercontrol(name,
                            [name](ControlOwner *owner, const Design &) { return new Page(owner, {.text = name}); });
        registerclass<u_base>("plain");
        registerclass<StaticText>("label");
    }

    // The pages on the window, visible ones in capitals, and the events since the last call.
    QString state()
    {
        QString text;
        for (const Control *control : window.controls())
            if (control != &book)
                text += control->visible() ? control->text().toUpper() : control->text();
        // Emptying the list here makes each call show only the events since the last one.
        return (text + ' ' + std::exchange(events, {}).join(' ')).trimmed();
    }

    Book &book = place<Book>();
};
}

TEST_F(Pages, ShowOneAtATimeWhateverIsDropped)
{
    // Empty names and outer blanks are skipped, so " a#b##c#d " gives four pages. Dropping a page
    // before the current one only lowers its number, from 3 to 2. Dropping the current one shows
    // the next, or the one before if it was the last, with 0 as the page left, and this happens
    // even while refuses is set.
    const struct {
        std::function<int()> step;
        int answer, current;
        QString state;
    } steps[] = {
        {[&] { return book.of_addpages(" a#b##c#d "); }, 1, 0, "abcd"},
        {[&] { return book.of_sellastpg(); }, -1, 0, "abcd"},
        {[&] { return book.of_selnextpg(); }, 1, 1, "Abcd 0>1 +a"},
        {[&] { return book.of_selectpage(1); }, 1, 1, "Abcd"},
        {[&] { return book.of_selectpage(3); }, 1, 3, "abCd -a 1>3 +c"},
        {[&] { return book.refuses = true, book.of_selnextpg(); }, 2, 3, "abCd"},
        {[&] { return book.of_droppage(1); }, 1, 2, "bCd"},
        {[&] { return book.of_droppage(2); }, 1, 2, "bD 0>2 +d"},
        {[&] { return book.of_droppage(2); }, 1, 1, "B 0>1 +b"},
        {[&] { return book.of_setpage(1, &place<Page>({.text = "e"})); }, 1, 1, "bE"},
        {[&] { return book.of_droppage(2); }, -1, 1, "bE"},
        {[&] { return book.of_droppage(1); }, 1, 0, "b"},
    };
    for (const auto &s : steps) {
        EXPECT_EQ(s.step(), s.answer) << &s - steps;
        EXPECT_EQ(book.of_getcurrentpage(), s.current) << &s - steps;
        EXPECT_EQ(state(), s.state) << &s - steps;
    }
}

TEST_F(Pages, RejectObjectsThatAreNotPages)
{
    for (const QString names : {"a,plain,b", "nothing", "b#c,d"})
        EXPECT_EQ(book.of_addpages(names), -1);
    // The book and page "a", which was made before "plain" was refused and stays on the window.
    EXPECT_EQ(window.controls().size(), 2);
    EXPECT_EQ(book.of_setpage(1, &place<u_base>()), -1);

    // Unlike u_pages, u_tab accepts a plain u_base, but still no label.
    auto &tab = place<u_tab>();
    EXPECT_EQ(tab.of_addpages("plain,b"), 1);
    EXPECT_EQ(tab.of_addpage("label"), -1);
    EXPECT_EQ(tab.of_selectpage(2), 1);
    EXPECT_EQ(state(), "aB");
    window.closeuserobject(&tab);
    EXPECT_EQ(state(), "a");
}
