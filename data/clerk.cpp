/*
 * Works the program's windows as a clerk would: presses buttons, fills in grids, answers boxes and
 * dialogs, and looks up the stock. begin() has to come first, as it installs the hooks and loads
 * the items. What goes wrong inside a hook is kept as a complaint, which push() and enter() then
 * throw as refused.
 */
#include "data/clerk.h"

#include <random>

namespace demo
{
namespace
{
std::mt19937 dice;
QList<item> items;
QString complaint;                      // from a box or a dialog; their hooks must not throw, so check() does
std::function<void(Window &)> expected; // the work in the next dialog

// Confirms the boxes that belong to the work, and complains about any other.
int answer(const MessageBoxCall &box)
{
    // A part of the text is enough to know a box, as the rest varies with names and figures.
    for (const char *usual : {"请注意,该客户欠款", "您确定要修改这张已经完成的单据", "成功取消完成状态",
                              "确定要进行建帐吗", "建账操作结束", "没有填盘点数", "库存会这样变", "，就是 "})
        if (box.text.contains(usual))
            return 1;
    // The first complaint stays, since later boxes may only follow from it.
    if (complaint.isEmpty())
        complaint = "unexpected box: " + box.text;
    return box.defaultbutton;
}

void workin(Window &dialog)
{
    try {
        if (!expected)
            fail("unexpected dialog: " + dialog.title());
        // The work is taken out before it runs, so a second dialog without work of its own is
        // refused, and push() can see that the first one came.
        std::exchange(expected, {})(dialog);
    } catch (const refused &refusal) {
        complaint = refusal.text;
    }
    // The work may have closed the dialog itself; if not, it is closed here, even after a refusal.
    if (!isinvalid(&dialog))
        closewindow(&dialog);
}

// The complaint is not cleared here, so every later check fails as well until begin() starts anew.
void check()
{
    if (!complaint.isEmpty())
        fail(complaint);
}
}

// Gives 1 to most, or 0 if most is below 1: a throw of 13 with a most of 6 gives 2. The remainder
// is used because the results of the standard distributions may differ between libraries.
int upto(int most) { return most < 1 ? 0 : int(dice() % unsigned(most)) + 1; }

// An earlier complaint goes before the given text, as it is nearer to the cause.
void fail(const QString &text) { throw refused{complaint.isEmpty() ? text : complaint}; }

void begin()
{
    // A fixed seed gives the same throws in every run.
    dice.seed(2026);
    complaint.clear();
    setmessageboxhook(answer);
    setdialoghook(workin);
    items.clear();
    // The tables are joined without a condition, so there is an item for every product in every
    // warehouse: 10 products and 3 warehouses make 30.
    readrows("select p.spdm, p.spdl, c.ckmc, p.spcode, c.ckcode, p.spbzs, p.dj, p.pfj from p_spxxb p, p_stock c"
             " order by p.spdm, c.ckcode",
             {}, [](const Value *v) {
                 items.append({v[0].text(), v[1].text(), v[2].text(), v[3].whole64(), v[4].whole64(), v[5].whole(),
                               v[6].number(), v[7].number()});
             });
}

// --- at the windows -------------------------------------------------------------------------

void login(const QString &name)
{
    // A name that is not in the table gives no row, and the user stays as before.
    readrows("select yhdm from p_yhxxb where yhmc = ?", {name},
             [&](const Value *v) { gnv_logininf.of_setuser(v[0].text(), name); });
}

Window &sheet(const QString &window)
{
    Window *open = opensheet(window);
    if (!open)
        fail(window + " does not open");
    open->setredraw(false); // nobody looks
    return *open;
}

// Presses a button and passes the work for the dialog it opens; with empty work, a dialog counts
// as a fault.
void push(u_tbbr &button, const std::function<void(Window &)> &work)
{
    if (!button.enabled())
        fail(button.is_text + " is grey");
    // Set before the click, because the dialog's hook runs during it.
    expected = work;
    button.clicked();
    idle();
    check();
    // Work that is left over was never fetched by a dialog. This comes after check(), so that a
    // complaint is reported first.
    if (expected)
        fail(button.is_text + " opens no dialog");
}

void enter(u_dw &grid, int row, const QString &column, const QString &text)
{
    const int number = grid.columnnumber(column);
    grid.moveto(row, number);
    // The grid may refuse to leave its old row, so the position is verified before anything is
    // typed.
    if (grid.getrow() != row || !grid.iseditable(row, number))
        fail(column + " cannot be entered");
    grid.edittext(text);
    if (grid.accepttext() != 1)
        fail(column + " does not take " + text);
    check();
}

int enterproduct(Document &document, const QString &code)
{
    u_dw &lines = document.dw_detail;
    // As long as the first line has no key it is still free and is used; after that, lines are
    // added.
    const int row = lines.getitem(1, document.i_s_line_key).isnull() ? 1 : lines.insertrow(0);
    enter(lines, row, "p_spxxb_spdm", code);
    return row;
}

void complete(Document &document)
{
    push(document.uo_lock);
    // The click may end without completing the document, so its state is asked for.
    if (!document.of_islocked())
        fail(document.i_s_no + " stays open");
}

// --- what they know -------------------------------------------------------------------------

void readrows(const QString &sql, const Arguments &args, const std::function<void(const Value *)> &row)
{
    if (const SqlError failed = sqlca.readrows(sql, args, row))
        fail(failed.text);
}

bool item::isof(const QString &goods) const
{
    // The goods are beginnings of categories, separated by single spaces: "01 0203" takes 0105 and
    // 020301 but not 0204. An empty piece would be the beginning of any category.
    return std::ranges::any_of(qTokenize(goods, u' '), [&](QStringView each) { return category.startsWith(each); });
}

// The main depot keeps a package, but at least 6: of 30 with a package of 12, 18 are spare. The
// result can be negative, which upto() turns into 0.
int item::spare() const { return depot == maindepot ? here - std::max(package, 6) : here; }

QList<item> stock()
{
    QHash<std::pair<qint64, qint64>, int> stocks; // by product and warehouse; 0 = all
    readrows("select spcode, ckcode, sltotal from p_spkcb", {}, [&](const Value *v) {
        // The first line relies on one row per product and warehouse, the second adds the
        // warehouses up.
        stocks[{v[0].whole64(), v[1].whole64()}] = v[2].whole();
        stocks[{v[0].whole64(), 0}] += v[2].whole();
    });
    // The stock goes into a copy and is read anew with each call. Where the table has no row, it
    // is 0.
    QList<item> now = items;
    for (item &each : now) {
        each.here = stocks.value({each.spcode, each.ckcode});
        each.everywhere = stocks.value({each.spcode, 0});
    }
    return now;
}
}
