/*
 * Recalculates a line after an edit and collects what the user should be told about it.
 * pfc_after_itemchanged() updates the dependent cells and records dropped discounts in i_dropped,
 * while itemchanged() tests the stock limits and records violations in i_warnings. Both use row
 * ids, because row numbers shift when lines are inserted or deleted. of_shownotice() joins the two
 * into the window's notice. Column names and the direction of the goods come from the owner, which
 * therefore has to be a w_wl.
 */
#include "business/wl_lines.h"

#include "business/w_wl.h"
#include "platform/value/convert.h"
#include "vantor/n_cst_spec.h"

int wl_lines::pfc_version_control()
{
    const wl_kind &kind = owner<w_wl>().i_kind;
    u_dw &header = owner<w_wl>().dw_main;
    header.modify(kind.header);
    header.of_set_modified_item_color(header.i_l_modified_data_color); // also for cells that have just become visible
    modify(kind.captions);
    return document_lines::pfc_version_control();
}

int wl_lines::pfc_afterinsertrow(int row)
{
    document_lines::pfc_afterinsertrow(row);
    const auto &window = owner<w_wl>();
    for (const char *column : {"zjsl", "sjsl", "zk"})
        setitem(row, window.of_linecol(column), 0);
    // Without goods the line counts as one unit and gets no warehouse.
    if (!window.of_hasgoods())
        return setitem(row, window.of_linecol("shtotal"), 1);
    // Later lines take the warehouse of the line above.
    return row == 1 ? of_setitemmustindddw(row, window.of_linecol("ckcode"), gnv_spec.of_getdepot()) : 0;
}

int wl_lines::pfc_after_itemchanged(const QString &column, int row)
{
    document_lines::pfc_after_itemchanged(column, row);
    auto &window = owner<w_wl>();
    if (!window.of_hasgoods())
        return 0;

    // Read before the setitem() calls below, which may change the status of this very cell.
    const bool wasstored = getitemstatus(row, window.of_linecol("shtotal"), Primary) == NotModified;
    const line_numbers before = window.of_numbers(row), line = of_calc_line(before, column, wasstored);
    const Decimal change = (line.zhje.number() - before.zhje.number()).abs();
    // Example: a discount of 50 becomes 0. If the amount moves by only 2, then 20 < 50 and nothing
    // is reported; if it moves by 50, then 500 >= 50 and the discount counts as dropped.
    const bool isinprice = change * 10 < before.zk.number().abs(); // the new price includes the discount
    if (before.zk.number() != 0 && line.zk == 0 && !isinprice)
        i_dropped.insert(getrowidfromrow(row), before.zk);
    else if (line.zk.number() != 0)
        i_dropped.remove(getrowidfromrow(row));
    // Only members that differ are written, so that the other cells keep their modification
    // status.
    for (const auto &[name, number] : line_members) {
        const Value &value = line.*number;
        if (!identical(before.*number, value))
            setitem(row, window.of_numbercol(name), value);
    }
    return 0;
}

Value wl_lines::of_stockchange(int row, const QString &column) const
{
    if (column == "shtotal")
        return getitem(row, owner<w_wl>().of_linecol(column));
    if (column == "spdm" || column == "zjsl" || column == "sjsl")
        return getitem(row, owner<w_wl>().of_linecol("sltotal"));
    // No new quantity to test; of_testlimits() then looks at the line's own quantity only if it
    // already had a warning.
    return 0;
}

int wl_lines::itemchanged(int row, const Item &dwo, const QString &data)
{
    const int answer = document_lines::itemchanged(row, dwo, data);
    // A refused edit (1) leaves the warnings as they were.
    if (answer != 1 && owner<w_wl>().of_hasgoods())
        of_testlimits(row, dwo.name.section('_', -1));
    return answer;
}

QString wl_lines::of_explaininvalid(int column, const QString &data) const
{
    const auto &window = owner<w_wl>();
    const bool isdiscount = column == columnnumber(window.of_linecol("zk"));
    const QString amount = isdiscount ? f_forrate(data, window.of_numbers(getrow())) : QString();
    return document_lines::of_explaininvalid(column, data) + (amount.isEmpty() ? "" : "\r\n\r\n" + amount);
}

// A warning about a line stays as long as its quantity violates the limit, whichever of its cells is edited.
void wl_lines::of_testlimits(int row, const QString &column)
{
    auto &window = owner<w_wl>();
    const Value product = getitem(row, window.i_s_line_key), delivered = getitem(row, window.of_linecol("shtotal"));
    // If the limits cannot be read, earlier warnings stay and the notice adds the error from
    // i_s_unread.
    if (window.of_readlimits(product))
        return of_shownotice(false);
    const qint64 line = getrowidfromrow(row);
    const bool warned = i_warnings.removeIf([line](const warning &each) { return each.line == line; });
    const auto test = [&](const Value &quantity) {
        // The sign gives the effect on the stock: 5 pieces are tested as -5 in a sale and as 5 in
        // a purchase.
        return window.wf_kcsxx(product, quantity * window.i_kind.direction);
    };
    QString text = test(of_stockchange(row, column));
    // Example: a line was warned about 20 delivered pieces and now its price is edited. The first
    // test gets 0 and may find nothing, so the 20 are tested again, or the ordered quantity while
    // none is delivered.
    if (text.isEmpty() && warned)
        text = test(delivered.isnull() ? getitem(row, window.of_linecol("sltotal")) : delivered);
    if (!text.isEmpty())
        i_warnings.prepend({line, product, text});
    of_shownotice(false);
}

void wl_lines::of_retestlimits(int row)
{
    // Lines without a warning are skipped, so this can renew or clear a warning but not add the
    // first one.
    if (std::ranges::count(i_warnings, getrowidfromrow(row), &warning::line))
        of_testlimits(row, "shtotal");
}

void wl_lines::rowschanged()
{
    document_lines::rowschanged();
    // Posted, so that the notice is built after the current change of rows has finished.
    post(this, [this] { of_shownotice(); });
}

void wl_lines::of_shownotice(bool rowschanged)
{
    auto &window = owner<w_wl>();
    i_warnings.removeIf([&](const warning &each) {
        const int row = getrowfromrowid(each.line);
        // A warning is obsolete once its row is gone or holds another product.
        return !row || !(getitem(row, window.i_s_line_key) == each.product);
    });
    QSet<qint64> named;
    QStringList texts;
    // Two lines with the same product give one text, the latest. The older warning stays in
    // i_warnings and appears when the later one is removed.
    for (const warning &each : std::as_const(i_warnings))
        if (!named.contains(each.product.whole64())) {
            named.insert(each.product.whole64());
            texts.append(each.text.simplified());
        }
    texts += window.of_remarks() + QStringList{of_dropped(), window.i_s_unread};
    // Empty parts would leave stray separators; if nothing remains, the joined text is "" and
    // hides the notice.
    texts.removeAll("");
    window.of_notice(texts.join("；  "), rowschanged);
}

// The discounts that a new quantity or price has dropped; without this text the user may not notice.
QString wl_lines::of_dropped() const
{
    QStringList dropped;
    // Going through the rows instead of the hash gives the current row numbers in ascending order
    // and passes over deleted rows.
    for (int row = 1; row <= rowcount() && !i_dropped.isEmpty(); row++)
        if (const Value discount = i_dropped.value(getrowidfromrow(row)); !discount.isnull())
            dropped.append(QString("第 %1 行 %2").arg(row).arg(discount.text()));
    return dropped.isEmpty() ? QString() : "折扣已取消，要的话请重新填，原来是：" + dropped.join("，");
}

// Calculates the amounts, which are not stored. Stored quantities stay, even if the package size has changed since.
int wl_lines::retrieveend(int rowcount)
{
    const int answer = document_lines::retrieveend(rowcount);
    const auto &window = owner<w_wl>();
    const int delivered = columnnumber(window.of_linecol("shtotal")),
              ordered = columnnumber(window.of_linecol("sltotal")), price = columnnumber(window.i_s_price),
              discount = columnnumber(window.of_linecol("zk")), amount = columnnumber("zhje");
    for (int row = 1; row <= rowcount && window.of_hasgoods(); row++) {
        // With no delivered quantity, 12 ordered pieces at a price of 5 give 60 before the
        // discount.
        const Value quantity = getitem(row, getitem(row, delivered).isnull() ? ordered : delivered);
        setcell(row, amount, of_calc_amount(quantity.number() * getitem(row, price).number(), getitem(row, discount)));
        // A calculated amount must not make a document that was just loaded look edited.
        setitemstatus(row, amount, Primary, NotModified);
    }
    return answer;
}
