// The list is in one of three states. of_restore returns it to the first.
//
//     whole       all rows, for looking up the name of a key
//     narrowed    i_texts is filled, and the rows without the typed text are filtered out
//     offered     i_full holds the whole list; entries already chosen in other rows of the grid may have been deleted
#include "uibase/grid/n_typeahead.h"

#include "platform/value/convert.h"
#include "platform/value/plaintext.h"
#include "services/texts.h"

#include <QSet>

using namespace Qt::StringLiterals;

namespace
{
// As toLower(), which is slow for Chinese characters. Full-width characters become plain ones.
QString small(const QString &given)
{
    QString text = halfwidth(given);
    for (QChar &c : text)
        if (c < QChar(0x2e80) || c > QChar(0xff00))
            c = c.toLower();
    return text;
}

// Searches the texts of one row after another for the typed text.
class Search
{
public:
    explicit Search(const QString &typed) : part_(small(typed.trimmed())), start_(u'\n' + part_), whole_(start_ + u'\n')
    {
    }

    bool finds(const QString &texts)
    {
        if (!texts.contains(part_))
            return false;
        found_++;
        const qsizetype at = part_.isEmpty() ? -1 : texts.indexOf(whole_);
        const bool begins = !part_.isEmpty() && texts.contains(start_);
        const qsizetype column = at >= 0 ? QStringView(texts).first(at).count(u'\n') : begins ? beginning : inside;
        if (!meant_ || column < column_) {
            meant_ = found_;
            column_ = column;
            equal_ = 0;
        }
        equal_ += column == column_;
        return true;
    }
    // The best match among the rows found, counted from 1: a row in which a whole column equals the typed text,
    // preferably the column that cells show; otherwise the first in which a column begins with it, or the first row. 0
    // for none.
    int meant() const { return meant_; }
    bool isunclear() const { return equal_ > 1 && !part_.isEmpty(); } // others match as well

private:
    static constexpr qsizetype inside = std::numeric_limits<qsizetype>::max(), beginning = inside - 1;

    QString part_, start_, whole_;
    int found_ = 0, meant_ = 0, equal_ = 0;
    qsizetype column_ = inside; // where row meant_ equals the typed text, or how it contains it
};
}

// Stores the texts of each row in lower case between line feeds, first the one that cells show. Reading them takes
// longer than many searches.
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
    const bool initials = list->columnnumber(u"pycode"_s); // the staff list lacks this column
    i_texts.clear();
    i_texts.reserve(list->rowcount());
    QString texts;
    for (int row = 1; row <= list->rowcount(); row++) {
        texts.resize(0); // keeps its capacity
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
    if (i_texts.size() != list->rowcount() + list->filteredcount()) { // not read yet, or reloaded
        list->filterby({});
        of_read();
    }
    Search search(typed);
    list->filterby([&](int row) { return search.finds(i_texts[row - 1]); });
    list->scrolltorow(search.meant());
    i_b_unclear = search.isunclear();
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
    list->setsort("naturalorder("_L1 + key + ')'_L1);
    list->sort();
    i_l_offered = list->getrowidfromrow(1);
    if (i_grid->ispending()) { // the best match for the typed text stays current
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
    // A picked row is current, even if others have the same text.
    if (row && totext(list->getcell(row, column.text(Prop::DddwDataColumn))) == data &&
        list->getcell(row, column.text(Prop::DddwDisplayColumn)).text() == typed)
        return row;
    of_restore(); // the list may have been opened since the last letter
    of_narrow(typed);
    const bool isnumber = std::ranges::all_of(small(typed), [](QChar c) { return c.isDigit(); });
    return isnumber && i_b_unclear ? 0 : list->getrow(); // 7 is a code that is missing, and not 17 or 27
}
