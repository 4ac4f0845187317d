/*
 * Builds the list of keywords that print titles may use and puts the values of a grid's current
 * row in their place. Three lists run in step, so a keyword, its bracketed form and its value
 * share one position. Keywords have to be added before they get values, because a value for an
 * unknown name is dropped. Replacing only reads the lists.
 */
#include "uibase/print/u_dw_print_manager.h"

#include "platform/value/convert.h"

using namespace Qt::StringLiterals;

namespace
{
const GridObject *headingof(const GridCore &grid, const GridObject &column)
{
    return grid.definition().find(column.name + "_t"_L1);
}

QList<const GridObject *> visiblecolumns(const GridCore &grid)
{
    QList<const GridObject *> columns;
    for (int number = 1; number <= grid.definition().columncount(); number++)
        if (const GridObject &column = grid.definition().column(number); column.is(Prop::Visible))
            columns.append(&column);
    return columns;
}

// What the list of a column shows besides its key and its text.
QList<const GridObject *> furthercolumns(const GridCore &grid, const GridObject &column)
{
    const GridCore *list = grid.getchild(column.id);
    if (!list)
        return {};
    QList<const GridObject *> columns = visiblecolumns(*list);
    // A column without a heading has no text to form a keyword from. Since such columns go here,
    // the callers can use the heading of what remains without a null check.
    columns.removeIf([&](const GridObject *each) {
        return each->id == list->columnnumber(column.text(Prop::DddwDataColumn)) ||
            each->id == list->columnnumber(column.text(Prop::DddwDisplayColumn)) || !headingof(*list, *each);
    });
    return columns;
}
}

void u_dw_print_manager::of_addkeyword(const QString &name, const QString &display)
{
    i_s_keyword.append(name);
    i_s_keyworddisplay.append(display);
    i_s_keyworddata.append(QString());
}

void u_dw_print_manager::of_setkeyworddata(const QString &name, const QString &value)
{
    // If a name was added twice, only the first of them gets the value.
    if (const qsizetype at = i_s_keyword.indexOf(name); at >= 0)
        i_s_keyworddata[at] = value;
}

void u_dw_print_manager::of_decodekeywordfromdw(const GridCore &grid)
{
    for (const GridObject *column : visiblecolumns(grid)) {
        const GridObject *heading = headingof(grid, *column);
        if (!heading || !heading->is(Prop::Visible))
            continue;
        // Spaces and both kinds of colon go, so the heading "客户 名称：" gives [客户名称].
        const QString label = QString(heading->text(Prop::Text)).remove(u' ').remove(u':').remove(u'：');
        of_addkeyword(column->name, u"[%1]"_s.arg(label));
        for (const GridObject *further : furthercolumns(grid, *column)) {
            QString second = headingof(*grid.getchild(column->id), *further)->text(Prop::Text);
            of_addkeyword(column->name + u'*' + further->name, u"[%1*%2]"_s.arg(label, second.remove(u' ')));
        }
    }
}

void u_dw_print_manager::of_getkeyworddatafromdw(const u_dw &grid)
{
    const int row = grid.getrow();
    for (const GridObject *column : visiblecolumns(grid)) {
        // Without a current row the value becomes empty, so that nothing of an earlier row stays
        // behind.
        of_setkeyworddata(column->name, row ? grid.displaytext(*column, row) : QString());
        // The name must be put together exactly as in of_decodekeywordfromdw, or the value finds
        // no keyword.
        for (const GridObject *further : furthercolumns(grid, *column))
            of_setkeyworddata(column->name + u'*' + further->name,
                              grid.of_getdddwitemany(row, column->name, further->name));
    }
}

// Works in one pass, so that a value is never taken for a keyword. Inside a literal the value becomes part of it;
// elsewhere it becomes a literal of its own.
QString u_dw_print_manager::of_replacekeywordtodata(const QString &expression) const
{
    if (!i_b_use_keyword)
        return expression;
    QString result;
    QChar quote; // of the literal that is open
    for (QStringView rest = expression; !rest.isEmpty();) {
        // An open literal holds its text in escaped form, so the keyword has to be escaped too
        // before the two can match.
        const auto written = [&](const QString &text) { return quote.isNull() ? text : escaped(text); };
        const auto keyword = std::ranges::find_if(i_s_keyworddisplay, [&](const QString &display) {
            return !display.isEmpty() && rest.startsWith(written(display));
        });
        if (keyword != i_s_keyworddisplay.end()) {
            const QString &value = i_s_keyworddata[keyword - i_s_keyworddisplay.begin()];
            // With the value A1, [单号] outside a literal turns into a literal holding A1, while the
            // literal "单号：[单号]" just becomes "单号：A1".
            result += quote.isNull() ? quoted(value) : escaped(value);
            rest = rest.mid(written(*keyword).size());
            continue;
        }
        const QChar next = rest.front();
        if (next == quote)
            quote = {};
        else if (quote.isNull() && (next == u'"' || next == u'\''))
            quote = next;
        // ~ escapes the character after it, so both are copied at once; otherwise the quote in ~"
        // would seem to close the literal.
        const int length = next == u'~' ? 2 : 1;
        result += rest.left(length);
        rest = rest.mid(length);
    }
    return result;
}
