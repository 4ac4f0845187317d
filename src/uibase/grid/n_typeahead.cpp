// The list is in one of three states. of_restore leads back to the first.
//
//     whole       all rows, for whoever looks up the name behind a key
//     narrowed    i_texts is filled, and the rows without the typed text are filtered out
//     offered     i_full holds the whole list, and the rows that others have chosen may be deleted
#include "uibase/grid/n_typeahead.h"

#include "platform/value/convert.h"
#include "platform/value/plaintext.h"
#include "services/texts.h"

#include <QSet>

using namespace Qt::StringLiterals;

namespace
{
// As toLower(), which takes its time over Chinese characters. Full-width signs are the same as plain ones.
QString small(const QString &given)
{
    QString text = halfwidth(given);
    for (QChar &c : text)
        if (c < QChar(0x2e80) || c > QChar(0xff00))
            c = c.toLower();
    return text;
}

// Looks through the texts of rows one after another for what is typed.
class Search
{
public:
    explicit Search(const QString &typed) : part_(small(typed.trimmed())), whole_(u'\n' + part_ + u'\n') { }

    bool finds(const QString &texts)
    {
        if (!texts.contains(part_))
            return false;
        found_++;
        const qsizetype at = part_.isEmpty() ? -1 : texts.indexOf(whole_);
        const qsizetype column = at < 0 ? none : QStringView(texts).first(at).count(u'\n');
        if (!meant_ || column < column_) {
            meant_ = found_;
            column_ = column;
        }
        return true;
    }
    // Which of those found is meant: the one with just that text, in the column that
    // cells show before all others, else the first. 0 for none.
    int meant() const { return meant_; }

private:
    static constexpr qsizetype none = std::numeric_limits<qsizetype>::max();

    QString part_, whole_;
    int found_ = 0, meant_ = 0;
    qsizetype column_ = none; // in which the row meant has just that text
};
}

// The texts of each row in small letters, those that cells show first, each between
// line feeds. Reading them takes longer than many searches.
void n_typeahead::of_read()
{
    const GridCore *list = of_list();
    const GridObject &column = i_grid->definition().column(i_i_column);
    const int key = list->columnnumber(column.text(Prop::DddwDataColumn));
    const int display = list->columnnumber(column.text(Prop::DddwDisplayColumn));
    QList<int> columns;
    for (int number = 1; number <= list->definition().columncount(); number++) {
        const GridObject &each = list->definition().column(number);
        if (each.is(Prop::Width) && (each.coltype.kind == ColType::Char || (number == key && each.is(Prop::Visible))))
            columns.insert(number == display ? 0 : columns.size(), number);
    }
    const bool initials = list->columnnumber(u"pycode"_s); // people have none stored
    i_texts.clear();
    i_texts.reserve(list->rowcount());
    QString texts;
    for (int row = 1; row <= list->rowcount(); row++) {
        texts.resize(0); // keeps its room
        texts += u'\n';
        for (const int number : std::as_const(columns)) {
            texts += list->getcell(row, number).text();
            texts += u'\n';
        }
        if (!initials)
            texts += f_getfirstletter(list->getcell(row, display).text()) + u'\n';
        i_texts.append(small(texts));
    }
}

void n_typeahead::of_narrow(const QString &typed)
{
    GridCore *list = of_list();
    if (i_texts.size() != list->rowcount() + list->filteredcount()) { // not read yet, or loaded anew
        list->filterby({});
        of_read();
    }
    Search search(typed);
    list->filterby([&](int row) { return search.finds(i_texts[row - 1]); });
    list->scrolltorow(search.meant());
}

void n_typeahead::of_offer(bool again)
{
    of_restore();
    GridCore *list = of_list();
    const QString key = i_grid->definition().column(i_i_column).text(Prop::DddwDataColumn);
    QSet<QString> used;
    for (int row = 1; !again && row <= i_grid->rowcount(); row++)
        if (row != i_grid->getrow())
            used.insert(totext(i_grid->getcell(row, i_i_column)));
    used.remove({});

    i_full = list->getfullstate();
    for (int row = list->rowcount(); row > 0; row--)
        if (used.contains(totext(list->getcell(row, key))))
            list->deleterow(row);
    list->setsort(key + " a"_L1);
    list->sort();
    i_l_offered = list->getrowidfromrow(1);
    if (i_grid->ispending()) { // what is typed already stays the choice
        of_narrow(i_grid->gettext());
        const qint64 meant = list->getrowidfromrow(list->getrow());
        list->filterby({});
        list->scrolltorow(list->getrowfromrowid(meant));
    }
}

void n_typeahead::of_restore()
{
    GridCore *list = of_list();
    if (!std::exchange(i_texts, {}).isEmpty())
        list->filterby({});
    const GridCore::FullState full = std::exchange(i_full, {});
    const bool sameload = !list->rowcount() || list->getrowfromrowid(i_l_offered);
    if (full && sameload)
        list->setfullstate(full);
}

int n_typeahead::of_choose(const QString &data)
{
    const GridCore *list = of_list();
    const GridObject &column = i_grid->definition().column(i_i_column);
    const QString typed = i_grid->ispending() ? i_grid->gettext() : data;
    const int row = list->getrow();
    // A picked row has become current, also when others have the same text.
    if (row && totext(list->getcell(row, column.text(Prop::DddwDataColumn))) == data &&
        list->getcell(row, column.text(Prop::DddwDisplayColumn)).text() == typed)
        return row;
    of_restore(); // the list may have been opened after the last letter
    of_narrow(typed);
    return list->getrow();
}
