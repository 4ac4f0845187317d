// What a document tells and asks the user: before it is completed, and before the window leaves it uncompleted.

#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"

#include "platform/ui/messagebox.h"
#include "services/messages.h"
#include "services/texts.h"
#include "vantor/n_cst_spec.h"

using document = w_frame_twodw_md_3_inf_dj_with_check;

// --- before a completion ----------------------------------------------------------------

QString document::textof(const question &question) const
{
    QStringList lines;
    for (const auto &[column, text, row] : question.lines)
        lines.append(of_nameline(row) + (text.isEmpty() ? "" : "：" + text));
    return QString(question.heading).replace("%1", QString::number(lines.size())) + "\r\n\r\n" + f_firstlines(lines) +
        (question.advice.isEmpty() ? "" : "\r\n\r\n" + question.advice);
}

// By the product, since the line may get another number.
QString document::keyof(const question &question, const mistake &line) const
{
    return question.heading + dw_detail.getitem(line.row, i_s_line_key).text() + ' ' + line.text;
}

void document::setanswered(const QList<question> &questions)
{
    for (const question &each : questions)
        for (const mistake &line : each.lines)
            i_answered.insert(keyof(each, line));
}

bool document::wf_agreed()
{
    QList<question> questions;
    if (const SqlError failed = wf_questions(questions))
        return !f_msgerr(failed.text);
    for (question &each : questions)
        each.lines.removeIf([&](const mistake &line) { return i_answered.contains(keyof(each, line)); });
    questions.removeIf([](const question &each) { return each.lines.isEmpty(); });
    QString text;
    for (const question &each : std::as_const(questions))
        text += textof(each) + "\r\n\r\n";
    const int proposed = std::ranges::all_of(questions, &question::isusual) ? 1 : 2;
    if (text.isEmpty() || messagebox("提示", text + "确定要完成吗？", Question, OKCancel, proposed) == 1) {
        setanswered(questions);
        return true;
    }
    const question &first = questions.first();
    const mistake &cell = first.lines.first();
    first.header.isEmpty() ? of_refuse(dw_detail, cell.row, cell.column, {})
                           : of_refuse(dw_main, dw_main.getrow(), first.header, {});
    return false;
}

SqlError document::wf_questions(QList<question> &questions) const
{
    question mistakes{maybewrong};
    if (const SqlError failed = of_findmistakes(mistakes.lines))
        return failed;
    questions.append(mistakes);
    return of_findheldback(questions);
}

QString document::of_maybewrong() const
{
    question mistakes{maybewrong};
    if (const SqlError failed = of_findmistakes(mistakes.lines))
        return "\r\n\r\n" + failed.text;
    return mistakes.lines.isEmpty() ? QString() : "\r\n\r\n" + textof(mistakes);
}

QString document::of_nameline(int row) const
{
    return QString("第 %1 行  ").arg(row) + dw_detail.getitem(row, i_s_line_name).text();
}

// Finds lines dated before an opening stock-taking, which do not change the stock counted there. The user is warned if
// the document was entered before the stock-taking, as its goods may move only now. There is no warning for a document
// entered after the stock-taking and backdated, nor for one posted before it and now corrected.
SqlError document::of_findheldback(QList<question> &questions) const
{
    if (of_warehouses(1).isEmpty())
        return {}; // it moves no goods
    const QDate day = dateof(i_s_main_date_fieldname), written = dateof(dw_main.of_getcolnamebyfieldname("optime"));
    const auto counted = gnv_spec.of_countedlater(std::max(day, written));
    if (counted.failed())
        return counted.error();
    question heldback{.heading = "开单以后又做了期初盘点，盘点过的仓库里，这 %1 行商品的库存不会变：",
                      .advice = "货是盘点以后才到或者才送走的，请按“取消”，先把日期改成货到或送走的那天。",
                      .header = i_s_main_date_fieldname};
    QList<Value> warehouses, products;
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        for (const Value &warehouse : of_warehouses(row)) {
            const Value product = dw_detail.getitem(row, i_s_line_key);
            if (!counted->contains({warehouse.whole64(), product.whole64()}))
                continue;
            warehouses.append(warehouse);
            products.append(product);
            if (heldback.lines.isEmpty() || heldback.lines.last().row != row)
                heldback.lines.append(mistake{.row = row});
        }
    if (heldback.lines.isEmpty())
        return {};
    const Reading<int> posted = sqlca.readone<int>(
        "select count(*) from p_kclog where ckcode in (:warehouses) and spcode in (:products) and remark = :no",
        {warehouses, products, number()});
    if (posted.failed())
        return posted.error();
    if (!*posted)
        questions.append(heldback);
    return {};
}

// --- mistakes in the lines --------------------------------------------------------------

QString document::of_numbercol(const QString &name) const
{
    return name == "spbzs" ? "p_spxxb_spbzs" : of_linecol(name);
}

line_numbers document::of_numbers(int row) const
{
    line_numbers line;
    for (const auto &[name, number] : line_members)
        if (const int column = dw_detail.columnnumber(of_numbercol(name)); column > 0)
            line.*number = dw_detail.getitem(row, column);
    return line;
}

QList<Value> document::of_products() const
{
    QList<Value> products;
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        products.append(dw_detail.getitem(row, i_s_line_key));
    return products;
}

Reading<document::stock> document::of_readstock() const
{
    stock found;
    if (const SqlError failed =
            sqlca.readrows("select ckcode, spcode, sltotal from p_spkcb where spcode in (:products)", {of_products()},
                           [&](const Value *v) {
                               found.insert({v[0].whole64(), v[1].whole64()}, v[2].number());
                           }))
        return failed;
    return found;
}

// Whether the books of the stock can be relied on. If more than a few goods are below 0, the firm enters sales before
// purchases.
Reading<bool> document::of_isexact()
{
    int goods = 0, below = 0;
    if (const SqlError failed =
            sqlca.read("select count(*), coalesce(sum(case when sltotal < 0 then 1 else 0 end), 0) from p_spkcb", {},
                       {&goods, &below}))
        return failed;
    return below < 3 || below * 10 < goods;
}

SqlError document::of_findmistakes(QList<mistake> &mistakes) const
{
    if (!takesscans()) // its lines are not goods
        return {};
    const Reading<QList<Value>> prices = of_usualprices();
    if (prices.failed())
        return prices.error();
    const Reading<stock> held = i_b_takes_stock ? of_readstock() : stock();
    if (held.failed())
        return held.error();
    const Reading<bool> exact = i_b_takes_stock ? of_isexact() : false;
    if (exact.failed())
        return exact.error();

    Decimal total;
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        total += of_numbers(row).zhje.number();
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        usual_numbers usual{.price = prices->value(row - 1),
                            .unit = dw_detail.getitem(row, "p_spxxb_spdw").text(),
                            .package = dw_detail.getitem(row, "p_spxxb_spbz").text(),
                            .isrounded = total == total.truncated(0)};
        if (*exact) {
            const auto place =
                held->constFind({of_warehouses(row).first().whole64(), dw_detail.getitem(row, i_s_line_key).whole64()});
            usual.stock = place == held->cend() ? Value() : *place;
        }
        for (const mistake &each : findmistakes(of_numbers(row), usual)) {
            const QString column = of_numbercol(each.column);
            mistakes.append({column, dw_detail.describe(column + "_t.text") + ' ' + each.text, row});
        }
    }
    return {};
}

// --- what the header says ---------------------------------------------------------------

// A document needs as many warehouses as it has cells for them: a transfer needs two.
QString document::of_nowarehouse() const
{
    const QString list = "ddw_ck";
    int needed = 0;
    bool chosen = true;
    for (const u_dw *grid : {static_cast<u_dw *>(&dw_main), static_cast<u_dw *>(&dw_detail)})
        for (int column = 1; column <= grid->definition().columncount(); column++)
            if (grid->definition().column(column).text(Prop::DddwName) == list) {
                needed++;
                chosen &= !grid->getitem(1, column).isnull();
            }
    if (needed == 0 || (needed == 1 && chosen)) // usually nothing has to be read
        return {};
    const Reading<int> entered = sqlca.readone<int>("select count(*) from p_stock");
    if (entered.failed())
        return entered.error().text.simplified();
    if (*entered >= needed)
        return {};
    return QString(*entered ? "只有一个仓库" : "还没有仓库") + "\n请先在“" + f_wherenew(list) + "”里新增";
}

void document::of_advise()
{
    const QString former = std::exchange(i_s_advice, dw_main.getrow() && !of_islocked() ? of_advice() : QString());
    if (i_s_advice != former)
        dw_main.setredraw(true);
}

QString document::of_undone() const
{
    if (!i_s_advice.isEmpty())
        return i_s_advice;
    if (!isstored() || of_islocked())
        return {};
    // Reports and stock-takings go by the date. An order that is delivered later still has the day on which it was
    // begun.
    const QString column = i_s_main_date_fieldname;
    const QDate day = column.isEmpty() || dw_main.describe(column + ".visible") != "1" ? QDate() : dateof(column);
    const bool isearlier = day.isValid() && day < gnv_logininf.of_getworkdate();
    const QString what = i_s_undone.section('\n', 0, 0), how = i_s_undone.section('\n', 1),
                  date = isearlier
        ? "，" + dw_main.describe(column + "_t.text").remove("：") + "是" + day.toString("M月d日")
        : QString();
    return what + date + '\n' + how + (uo_autocheck.visible() ? "请按“自动核对”，再按“完成”" : "请按“完成”");
}

// --- before the window leaves a document ------------------------------------------------

// In many shops one desk prints a document and another one completes it.
bool document::isexpected() const { return !i_s_expected.isEmpty() && !of_islocked() && !isprinted() && haslines(); }

bool document::of_mustask() { return isexpected() || w_frame_twodw_md_3::of_mustask(); }

QString document::of_leavequestion(const QString &text)
{
    const QString undone = i_s_undone.section('\n', 0, 0);
    if (isexpected())
        return i_s_expected.arg(number()) + "：" + undone + "！\r\n\r\n" +
            (of_need_save() ? "要保存并完成吗？" : "要完成吗？");
    return text + "\r\n\r\n保存以后，" + undone + "。要现在完成，请先按“取消”，再按“完成”。";
}

bool document::of_confirmed() { return isexpected() ? complete() : w_frame_twodw_md_3::of_confirmed(); }

void document::of_declined()
{
    i_since.isunwanted = true;
    if (!isstored() && !isedited()) // the user has only looked at it, and is asked no more
        i_s_expected.clear();
}

bool document::of_prefersyes() { return !i_since.isoutdated && (isstored() || isedited()); }
