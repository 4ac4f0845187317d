// Pasting from a spreadsheet.

#include "uibase/grid/pasteplan.h"
#include "uibase/grid/spreadsheettext.h"
#include "uibase/grid/u_dw.h"

#include "platform/ui/keyboard.h"
#include "platform/ui/messagebox.h"
#include "platform/value/convert.h"
#include "services/messages.h"

using namespace Qt::StringLiterals;

// Changes nothing before the user has seen and accepted the plan.
void u_dw::of_pastefromexcel()
{
    const QList<QStringList> table = f_spreadsheetcells(clipboardtext(), clipboardhtml());
    if (accepttext() == -1 || table.isEmpty())
        return;
    QList<paste_identity> others;
    if (const QString error = of_readothers(others); !error.isEmpty()) {
        f_msgerr(error);
        return;
    }
    const paste_plan plan = f_planpaste(*this, table, of_pasterow(), getcolumn(), others);
    if (plan.lines.isEmpty())
        f_msginfo(plan.text());
    else if (messagebox(u"粘贴自Excel"_s, plan.text(), Question, OKCancel, plan.isdoubtful ? 2 : 1) == 1)
        of_carryout(plan);
}

int u_dw::pasting()
{
    const QString text = clipboardtext(), html = clipboardhtml();
    const bool copiedcells = text.contains(u'\t') || html.contains("<table"_L1, Qt::CaseInsensitive);
    if (!i_b_can_copyfromexcel || isreadonly() || !copiedcells)
        return 0;
    const QList<QStringList> table = f_spreadsheetcells(text, html);
    return table.size() > 1 || table.value(0).size() > 1 ? pfc_pastefromexcel() : 0;
}

void u_dw::of_carryout(const paste_plan &plan)
{
    int row = 0;
    for (const auto &[record, cells] : plan.lines) {
        row = record ? getrowfromrowid(record) : insertrow(0);
        if (row < 1)
            return;
        for (const auto &[column, value] : cells)
            of_setpasted(row, column, value);
    }
    scrolltorow(row);
}

int u_dw::of_setpasted(int row, int column, const Value &value)
{
    const int answer = setitem(row, column, value);
    if (answer == 1 && getchild(column))
        of_refreshlink(row, definition().column(column).name, value);
    return answer;
}

// The key of the list entry that shows this text, otherwise of the one whose key is this text; null for none.
Value u_dw::listedkey(int column, const QString &text)
{
    const GridObject &object = definition().column(column);
    for (const auto part : {&std::pair<QString, QString>::first, &std::pair<QString, QString>::second})
        for (const auto &entry : object.values)
            if (!text.compare(entry.*part, Qt::CaseInsensitive))
                return entry.second;
    const GridCore *list = getchild(column);
    if (!list)
        return {};
    filllist(object.name);
    const QString key = object.text(Prop::DddwDataColumn);
    for (const QString &searched : {object.text(Prop::DddwDisplayColumn), key})
        for (const Buffer buffer : {Primary, Filter}) // typing may have narrowed it
            for (int row = 1; row <= (buffer == Primary ? list->rowcount() : list->filteredcount()); row++)
                if (!text.compare(totext(list->getitem(row, searched, buffer)), Qt::CaseInsensitive))
                    return list->getitem(row, key, buffer);
    return {};
}

std::optional<Value> u_dw::of_pastedvalue(int column, const QString &text)
{
    const GridObject &object = definition().column(column);
    if (const Value key = listedkey(column, text.trimmed()); !key.isnull())
        return key;
    const bool istext = object.coltype.kind == ColType::Char;
    const QString style = object.text(Prop::EditStyle);
    // A text without a list entry would become a key that does not exist.
    if (f_isunshown(text) || (!istext && text.trimmed().isEmpty()) ||
        (style == "dddw"_L1 && !(istext && object.is(Prop::DddwAllowEdit))) ||
        (style == "ddlb"_L1 && !object.is(Prop::DdlbAllowEdit)) ||
        (style == "checkbox"_L1 && text != object.text(Prop::CheckBoxOn) && text != object.text(Prop::CheckBoxOff)))
        return {};
    return entered(object.coltype.isnumeric() ? f_plainnumber(text) : text, object.coltype);
}

int u_dw::of_setitem(int row, int column, const QString &text)
{
    const std::optional<Value> value = columnnumber(column) ? of_pastedvalue(column, text) : std::nullopt;
    return value ? of_setpasted(row, column, *value) : -1;
}
