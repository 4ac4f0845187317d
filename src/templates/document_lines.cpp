#include "templates/document_lines.h"

#include "platform/ui/keyboard.h"
#include "platform/value/convert.h"
#include "platform/value/plaintext.h"
#include "services/messages.h"
#include "templates/of_calc_line.h"
#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"

#include <QRegularExpression>

using document = w_frame_twodw_md_3_inf_dj_with_check;

static const QString productcode = "p_spxxb_spdm";

document_lines::document_lines(ControlOwner *owner, const Design &design) : u_dw_detail(owner, design)
{
    i_b_auto_set_dict = false;
    i_b_autodecimalformat = true;
    i_b_if_zerorow_then_addrow = true;
    i_s_autouniquefiltercol = productcode;
    i_b_drag_move_row = true;
    i_s_drag_move_row_col = "p_spxxb_spmc";
    setnumbered(true); // refusals name a line by its number
}

bool document_lines::hasproduct(int row) const { return owner<document>().hasproduct(row); }

int document_lines::enterline(int row)
{
    if (row > rowcount())
        row = insertrow(0);
    return moveto(row, of_firstcell(row).column) == -1 ? -1 : setfocus();
}

bool document_lines::isempty(int row) const { return row && !hasproduct(row) && !owner<document>().hasquantity(row); }

int document_lines::of_beginline()
{
    if (accepttext() == -1) // the next line takes over a warehouse just chosen
        return -1;
    const int last = rowcount();
    return enterline(isempty(last) ? last : last + 1);
}

int document_lines::clicked(int x, int y, int row, const Item &dwo)
{
    const int answer = u_dw_detail::clicked(x, y, row, dwo);
    const bool below = !row && y >= describe("grid.header.height").toInt(); // on the totals, too
    const bool beside = isempty(row) && !iseditable(row, dwo.id);
    if (!(below || beside) || !canbegin())
        return answer;
    beside ? enterline(row) : of_beginline();
    return 1;
}

Value document_lines::of_listed(const QString &code)
{
    of_restorefilterdddw(0);
    const GridCore *products = getchild(productcode);
    for (const bool exactly : {true, false}) // older codes were stored as they were pasted
        for (const char *name : {"spdm", "txm"}) {
            const int column = products->columnnumber(name);
            for (int row = 1; row <= products->rowcount(); row++) {
                const QString stored = products->getitem(row, column).text();
                // A label may be in a different letter case.
                if (!code.compare(exactly ? stored : withoutunseen(stored), Qt::CaseInsensitive))
                    return products->getitem(row, "spdm");
            }
        }
    return {};
}

std::optional<Value> document_lines::of_findproduct(const QString &code)
{
    if (const Value product = of_listed(code); !product.isnull())
        return product;
    return of_refreshdddw() ? std::optional(of_listed(code))
                            : std::nullopt; // another desk may have entered it just now
}

int document_lines::of_lineof(const Value &product) const
{
    const int row = getrow();
    const bool readtwice = identical(product, getitem(row, productcode)) && !owner<document>().hasquantity(row);
    return readtwice || !hasproduct(row) ? row : 0;
}

int document_lines::of_enterscan(const QString &code)
{
    return of_enterproduct(code, owner<document>().i_s_scan_quantity);
}

int document_lines::of_enterproduct(const QString &code, const QString &quantity)
{
    if (isreadonly()) {
        const auto buttons = static_cast<document_header &>(owner<document>().dw_main).of_getbuttons();
        // Otherwise a correction might be entered as one more document.
        const bool reopens = std::ranges::count(buttons, "b_unlock", &GridObject::name);
        return f_msginfo("当前单据已经完成，请先按“新单”！" +
                         (reopens ? "\r\n\r\n要修改这张单据，请按“取消完成”。" : of_howtocorrect()));
    }
    const std::optional<Value> product = of_findproduct(code);
    if (!product)
        return 1;
    if (product->isnull())
        return UnknownCode;
    const bool replaces = isclicked() && getcolumnname() == productcode && !ispending() && !islistopen();
    if (!owner<document>().of_accept()) // what was being typed, or chosen with the arrow keys
        return 1;
    of_showagain(productcode);
    const int row = replaces ? getrow() : of_lineof(*product);
    if ((row ? moveto(row, columnnumber(productcode)) : of_beginline()) == -1)
        return 1;
    setfocus();
    if (pickvalue(product->text()) == 1)
        of_toquantity(quantity);
    return 1;
}

int document_lines::of_toquantity(const QString &quantity)
{
    const auto &window = owner<document>();
    for (const QString &each : {quantity, QString("zjsl"), QString("sjsl")})
        if (setcolumn(window.of_linecol(each)) == 1)
            return 1;
    of_showagain(window.of_linecol(quantity));
    return setcolumn(window.of_linecol(quantity));
}

// Tab skips a cell in which the user would type what belongs into the next one: a warehouse that is filled in, where 2
// would choose 2号库, and what was delivered, which 自动核对 fills in, and behind which the price follows.
GridCore::Cell document_lines::nextcell(Cell from, bool forward) const
{
    const auto &window = owner<document>();
    const int warehouse = columnnumber(window.of_linecol("ckcode")),
              delivered = columnnumber(window.of_linecol("shtotal"));
    const bool haspricebehind = columnnumber(window.of_numbercol("price")) > 0;
    Cell next = u_dw_detail::nextcell(from, forward);
    while (next.row == from.row && hasproduct(next.row)) {
        const bool isblank = getitem(next.row, next.column).isnull();
        if (!(next.column == delivered && (isblank || (forward && haspricebehind))) &&
            !(next.column == warehouse && forward && !isblank))
            break;
        next = u_dw_detail::nextcell(next, forward);
    }
    return next;
}

// Enter arrives here as Tab, too. From an empty line at the end Tab goes on to the header.
int document_lines::keydown(int key, int flags)
{
    const int row = getrow(), column = getcolumn();
    const bool leaves = key == TabKey && !flags && row && canbegin() && nextcell({row, column}, true).row != row;
    if (!leaves || (row == rowcount() && !hasproduct(row)))
        return u_dw_detail::keydown(key, flags);
    if (accepttext() == 1 && getrow() == row && getcolumn() == column)
        enterline(row + 1);
    return 1;
}

// An untouched line gets its defaults again, since the line above may have a different warehouse by now. If the cursor
// kept its column, a code could land in the quantity.
int document_lines::rowfocuschanged(int row)
{
    const int answer = u_dw_detail::rowfocuschanged(row);
    if (!canbegin() || !isempty(row))
        return answer;
    if (row > 1 && getitemstatus(row, 0, Primary) == New)
        of_beginanew(row);
    if (!iskeydown(LeftButtonKey))
        setcolumn(of_firstcell(row).column);
    return answer;
}

// Many type the next product's code right after a quantity or the customer, wherever the cursor is by then.
bool document_lines::of_takecode(const QString &typed, bool makessense)
{
    if (typed.size() < (makessense ? 4 : 2) || !canbegin() || !owner<document>().takesscans())
        return false;
    const Value product = of_listed(typed);
    if (product.isnull() || (makessense && identical(product, getitem(getrow(), productcode))))
        return false; // 1000 pieces of product 1000
    if (makessense &&
        f_msgokcancel("“" + typed + "”是商品编码，要在下一行录入这种商品吗？\r\n\r\n按“取消”，就留在原来的格子里。") !=
            1)
        return false;
    i_s_typed = typed;
    post(this, [this] { of_entertyped(); });
    return true;
}

void document_lines::of_entertyped()
{
    if (!i_s_typed.isEmpty())
        of_enterproduct(std::exchange(i_s_typed, {}), "zjsl");
}

bool document_lines::ismistake(int row, const QString &column, Decimal number) const
{
    const auto &window = owner<document>();
    const auto cell =
        std::ranges::find_if(line_members, [&](const auto &each) { return window.of_numbercol(each.name) == column; });
    if (cell == std::end(line_members))
        return false;
    line_numbers line = window.of_numbers(row);
    line.*cell->number = number;
    usual_numbers usual;
    if (cell->name == "price")
        if (const Reading<QList<Value>> prices = window.of_usualprices(); !prices.failed())
            usual.price = prices->value(row - 1);
    return std::ranges::count(findmistakes(of_calc_line(line, column), usual), cell->name, &mistake::column) > 0;
}

// The code of the first product whose initials or name begin like this, or "".
QString document_lines::of_codeof(const QString &letters)
{
    static const QRegularExpression word("^[A-Za-z\\p{Han}]{2,}$");
    if (!owner<document>().takesscans() || !letters.contains(word))
        return {};
    of_restorefilterdddw(0);
    const GridCore *products = getchild(productcode);
    for (const char *name : {"pycode", "spmc"})
        for (int row = 1, column = products->columnnumber(name); row <= products->rowcount(); row++)
            if (products->getitem(row, column).text().startsWith(letters, Qt::CaseInsensitive))
                return products->getitem(row, "spdm").text();
    return {};
}

bool document_lines::of_takerefused(const QString &typed, bool fromlist)
{
    return of_takecode(typed, false) || (!fromlist && of_takecode(of_codeof(typed), false));
}

int document_lines::itemerror(int row, const Item &dwo, const QString &data)
{
    const bool iscode = dwo.name != productcode && data == gettext() && of_takerefused(data, getchild(dwo.id));
    return iscode ? 3 : u_dw_detail::itemerror(row, dwo, data); // 3 = leave the cell as it was
}

int document_lines::itemchanged(int row, const Item &dwo, const QString &data)
{
    // Only 010 and numbers of four digits may be codes; all others stay where they were typed.
    const bool iscode = data.size() > 1 && data.startsWith('0');
    if ((iscode || data.size() >= 4) && !getchild(dwo.id) && definition().column(dwo.id).coltype.isnumeric()) {
        const bool makessense = !iscode && !ismistake(row, dwo.name, number(data)),
                   iscount = dwo.name.endsWith("zjsl") || dwo.name.endsWith("sjsl");
        if ((iscount || !makessense) && of_takecode(data, makessense))
            return 2; // store nothing
    }
    const QString refusal = of_checkpackages(dwo.name, data, owner<document>().of_numbers(row).spbzs);
    return refusal.isEmpty() ? u_dw_detail::itemchanged(row, dwo, data) : f_msginfo(refusal);
}

int document_lines::pfc_after_itemchanged(const QString &column, int row)
{
    u_dw_detail::pfc_after_itemchanged(column, row);
    auto &window = owner<document>();
    if (column != productcode)
        return 0;
    window.renew();
    // Not with of_linktodddw, which fills in the columns only after this event: the calculation needs the package size.
    for (const auto &[from, to] : std::as_const(window.i_product_cols))
        setitem(row, to, lookup(column, getitem(row, column), from));
    window.of_productschanged(row, row);
    return 0;
}
