#include "uibase/n_typeahead.h"

#include "platform/value/convert.h"

#include <QSet>

using namespace Qt::StringLiterals;

// The text columns that are searched.
static QList<int> searched(const GridCore &list)
{
    QList<int> columns;
    for (int number = 1; number <= list.definition().columncount(); number++) {
        const GridObject &column = list.definition().column(number);
        if (column.coltype.kind == ColType::Char && column.is(Prop::Width))
            columns.append(number);
    }
    return columns;
}

// True for the rows that hold the text in one of them.
static QString containing(const GridCore &list, const QString &typed)
{
    QStringList conditions;
    if (!typed.isEmpty())
        for (const int column : searched(list))
            conditions << u"pos(lower(#%1),%2) > 0"_s.arg(column).arg(quoted(typed.toLower()));
    return conditions.join(" or "_L1);
}

void n_typeahead::of_narrow(const QString &typed)
{
    GridCore *list = of_list();
    i_b_narrowed = true;
    list->setfilter(containing(*list, typed.trimmed()));
    list->filter();
    list->scrolltorow(std::max(1, of_exact(typed.trimmed())));
}

// The row with just that text, first of all in the column that cells show; 0 for none.
int n_typeahead::of_exact(const QString &typed) const
{
    const GridCore *list = of_list();
    const GridObject &column = i_grid->definition().column(i_i_column);
    QList<int> columns = searched(*list);
    columns.prepend(list->columnnumber(column.text(Prop::DddwDisplayColumn)));
    columns.append(list->columnnumber(column.text(Prop::DddwDataColumn)));
    for (const int each : columns)
        for (int row = 1; each && row <= list->rowcount(); row++)
            if (!list->getcell(row, each).text().compare(typed, Qt::CaseInsensitive))
                return row;
    return 0;
}

void n_typeahead::of_offer()
{
    of_restore();
    GridCore *list = of_list();
    const QString key = i_grid->definition().column(i_i_column).text(Prop::DddwDataColumn);
    QSet<QString> used;
    for (int row = 1; row <= i_grid->rowcount(); row++)
        if (row != i_grid->getrow())
            used.insert(totext(i_grid->getcell(row, i_i_column)));
    used.remove({});

    i_full = list->getfullstate();
    for (int row = list->rowcount(); row > 0; row--)
        if (used.contains(totext(list->getcell(row, key))))
            list->deleterow(row);
    list->setsort(key + " a"_L1);
    list->sort();
    if (!i_grid->ispending())
        return;
    // What is typed already stays the choice.
    const QString typed = i_grid->gettext().trimmed();
    const int exact = of_exact(typed);
    list->scrolltorow(exact ? exact : list->find(containing(*list, typed), 1, list->rowcount()));
}

void n_typeahead::of_restore()
{
    GridCore *list = of_list();
    if (std::exchange(i_b_narrowed, false)) {
        list->setfilter({});
        list->filter();
    }
    if (const GridCore::FullState full = std::exchange(i_full, {}))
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
