// The appearance that a grid adds to its definition: changed cells, banded rows, short decimals. Each is one modify()
// and holds until another definition is loaded.

#include "uibase/grid/u_dw.h"
#include "uibase/grid/u_dw_srv.h"

#include "services/messages.h"

using namespace Qt::StringLiterals;

namespace
{
bool isshown(const GridObject &object)
{
    // Visibility given by an expression may differ from row to row, so such an object is left out.
    return object.is(Prop::Visible) && object[Prop::Visible].expression.isEmpty() && object.band == "detail"_L1;
}
}

void u_dw::of_set_modified_item_color(int colour)
{
    QString changes;
    for (int number = 1; number <= definition().columncount(); number++) {
        const GridObject &column = definition().column(number);
        const QString present = describe(column.name + ".color"_L1);
        // A column with any other colour, or with a colour expression, keeps what its definition
        // gave it. In the new expression the isnull() test catches a cell that was emptied or
        // filled for the first time, where comparing with null is not enough.
        if (isshown(column) && (present == "33554432"_L1 || present == "0"_L1))
            changes +=
                u" %1.color='0\tif(isrownew() or isnull(%1) <> isnull(%1.original) or %1 <> %1.original,%2,0)'"_s.arg(
                    column.name, QString::number(colour));
    }
    modify(changes);
}

void u_dw::of_twocolorrow()
{
    QString changes;
    // mod(getrow(),2) is 1 for rows 1, 3 and 5, which get the first colour; rows 2, 4 and 6 get
    // the second.
    for (const auto &object : definition().objects())
        if (isshown(*object) && (object->type == GridObject::Column || object->type == GridObject::Compute))
            changes += u" %1.background.color='0\tif(mod(getrow(),2) = 1,16777215,rgb(237,237,220))'"
                       " %1.background.mode=0"_s.arg(object->name);
    modify(changes);
}

void u_dw::of_autodecimalformat()
{
    QString changes;
    for (const auto &object : definition().objects()) {
        // Computed fields are tested for Number and table columns for Decimal, so a table column
        // of kind Number is not touched. The format shows 12.5000 as 12.5.
        const ColType::Kind counted = object->type == GridObject::Compute ? ColType::Number : ColType::Decimal;
        if (isshown(*object) && object->coltype.kind == counted && !(*object)[Prop::Format].given)
            changes += u" %1.format='#########0.####'"_s.arg(object->name);
    }
    // modify() answers with an error text, which is empty on success.
    if (!modify(changes).isEmpty())
        f_msgerr(u"of_autodecimalformat err"_s);
}

void u_dw::of_showsetcolvisible() { i_dwsrv->of_showsetcolvisible(); }

void u_dw::of_showagain(const QString &column) { i_dwsrv->of_showagain(column); }

void u_dw::of_settitle()
{
    if (i_u_dw_pm)
        i_u_dw_pm->of_showsettitle();
}
