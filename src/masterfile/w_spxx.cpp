/*
 * Maintains product categories in a tree and the products of the current category in a grid, with
 * further fields in a second one. Tree edits check under a write lock that the category is still
 * stored as shown, then run their statements, undoing them together on an error. Product edits
 * stay in the grid until saving, when belongings of deleted products are removed, the base class
 * prepares its update and costs follow changed purchase prices. The setting read by showsall()
 * decides for several queries whether products not in use count too.
 */
#include "masterfile/w_spxx.h"

#include "masterfile/records.h"
#include "platform/ui/application.h"
#include "platform/value/convert.h"
#include "services/messages.h"
#include "templates/references.h"
#include "uibase/grid/pasteplan.h"
#include "vantor/n_cst_spec.h"

#include <QRegularExpression>

// Those in force. Others are a price in the wrong cell, or 0.13 for 13.
static const Decimal taxrates[] = {0, 1, 3, 5, 6, 9, 13};

// Each rule names the columns that fill %1 and %2, a test that is true for odd figures, and the
// message. With dj 8 and pfj 5 the first reads "单价 8 高于批发价 5". The test with factor 5 questions
// pfj 11 against dj 2, but lets 10 pass.
static const QList<mistake_rule> oddfigures{
    f_toohigh("dj", "pfj", "单价 %1 高于批发价 %2，单价是进价"),
    {"pfj", "dj", [](const record_cells &value) { return value("pfj") > 0 && value("pfj") == value("dj"); },
     "批发价 %1 和单价 %2 一样，单价是进价"}, // the cost, typed after the purchase price
    f_toohigh("pfj", "lsj", "批发价 %1 高于零售价 %2，价格按单位填，不按包装填"),
    {"pfj", "",
     [](const record_cells &value) { return value("pfj").isnull() && (value("lsj") > 0 || value("dj") > 0); },
     "批发价%1空着，开销售单时就没有单价；“单价”是进价"},
    {"lsj", "dj",
     [](const record_cells &value) { return value("lsj") > 0 && value("lsj") <= value("dj") && !(value("pfj") > 0); },
     "零售价 %1 不高于单价 %2，单价是进价"},
    {"pfj", "lsj", // prices of several products, typed after one another: Enter leads to the right
     [](const record_cells &value) { return value("pfj") > value.before("pfj") && value("lsj") < value.before("lsj"); },
     "批发价涨到 %1，零售价却降到 %2"},
    {"pfj", "dj", [](const record_cells &value) { return value("dj") > 0 && value("pfj") > value("dj") * 5; },
     "批发价 %1 比单价 %2 高得多"},
    {"slv", "",
     [](const record_cells &value) {
         // An empty rate passes. 13 is in the list, while 0.13 is not and is reported as "税率
         // 0.13%".
         const Value rate = value("slv");
         return !rate.isnull() && !std::ranges::count(taxrates, rate.number());
     },
     "税率 %1%"},
    {"spbzs", "", [](const record_cells &value) { return value("spbzs") <= 0; }, "包装数 %1"},
    {"spbzs", "spdw", [](const record_cells &value) { return value("spbzs") > 1 && value("spbz") == value("spdw"); },
     "包装数 %1，但是单位和包装都是%2"},
};

w_spxx::w_spxx() :
    w_frame_main_tree_and_detail_dw_1_inf({.tree = make<categories>, .detail = make<products>, .inf = make<u_dw>}),
    i_mistakes("spdm", "spmc", f_wrongcells("spdm", "spmc") + oddfigures)
{
    settitle("商品基本信息");
    settakesscans(true); // scanned codes are typed, but bypass the input method
    uo_add.is_text = "新增商品";
    uo_query.setvisible(false);
    i_b_dont_open_when_null = false;
    // Goes with categories::pfc_need_all_data, which reads the whole tree in one query instead of
    // level by level.
    tv_main.i_b_init_fill_all = true;
    tv_main.i_b_canedit = true;

    dw_detail.setdataobject("d_spxx_main");
    // A category's val is stored in its products as spdl, so a changed category code has to be
    // carried over to them, as pfc_modifyitem does.
    dw_detail.i_s_main_link_col_name = "val";
    dw_detail.i_s_detail_link_col_name = "spdl";
    dw_detail.i_s_fillsequencecol = "spcode";
    dw_detail.i_s_sequence = "pubsequence";
    dw_detail.i_i_sequencefilltype = 3;
    dw_detail.i_s_autoinccol = "spdm";
    dw_detail.i_b_auto_set_dict = false;
    dw_detail.i_b_autodecimalformat = true;
    dw_detail.i_b_can_copyfromexcel = true;
    dw_detail.i_s_sizecol = "spgg";
    dw_detail.i_s_barcodecol = "txm";
    dw_detail.i_b_excel_flag = true;
    dw_detail.sethsplitscroll(true, {"spdm", "spmc"});
    dw_inf->setdataobject("d_spxx_other");

    uo_print_manager.maintitle = quoted("商品信息列表");
    uo_print_manager.titlebandheight = 200;
}

// Text other than "0" counts as yes.
static bool showsall() { return gnv_spec.of_getini("Local", "SP_Show_All") != "0"; }

int w_spxx::pfc_open()
{
    // Posted, so that the rows are counted once the base class has opened the window. A category
    // is chosen here if none of its rows are there yet.
    post(this, [this] {
        if (!dw_detail.rowcount())
            choosefirst();
    });
    return w_frame_main_tree_and_detail_dw_1_inf::pfc_open();
}

void w_spxx::choosefirst()
{
    // Prefers a category with products that the grid would show, then an end category, then the
    // rest, and the lowest code within a rank. Given 01 with 0101 below it and 02, it takes 02 if
    // that alone has products, and 0101 if there are none at all.
    const Reading<QString> category = sqlca.readone<QString>(
        "select val from t_dict where dictid = 'SPDL'"
        " order by case when val in (select spdl from p_spxxb where spcode > 0 and (:all <> 0 or useit = 1)) then 0"
        " when theend = 1 then 1 else 2 end, val limit 1",
        {showsall()});
    if (category.failed())
        f_msgerr(category.error().text);
    else if (const int item = tv_main.of_getitem_by_data(*category); item > 0)
        tv_main.selectitem(item);
}

// --- categories -----------------------------------------------------------------------

// Runs the statements in order. Returns "" or, after a rollback, the first error. If that is a duplicate key, it says
// that `code` exists already.
static QString runall(const QString &code, const QList<std::pair<QString, Arguments>> &statements)
{
    // The first failure ends the loop and undoes the statements before it as well. Success does
    // not commit here.
    for (const auto &[sql, args] : statements)
        if (const SqlError failed = sqlca.exec(sql, args))
            return sqlca.of_undo(failed.code == Transaction::DuplicateKey ? f_codetaken(code) : failed.text);
    return {};
}

// Takes the write lock. Returns "" if the category is still stored as the tree shows it and, with `end`, has none below
// it. Otherwise releases the lock and returns the refusal.
static QString claim(const code_entry &shown, bool end = false)
{
    // Starting the transaction before the check keeps other desks from changing the category
    // between the check and the statements that follow it.
    if (const SqlError failed = sqlca.exec("begin"))
        return sqlca.of_undo(failed);
    // Codes of lower categories begin with the code of the one above. For 01, with 01, 0101 and
    // 0102 stored, same is 1 and below is 2, which is refused if `end` is set. An empty stored
    // name matches an empty shown one.
    int same = 0, below = 0;
    if (const SqlError failed =
            sqlca.read("select count(case when val = :code and coalesce(display, '') = :name then 1 end),"
                       " count(case when val <> :code then 1 end)"
                       " from t_dict where dictid = 'SPDL' and substr(val, 1, length(:code)) = :code",
                       {shown.code, shown.name}, {&same, &below}))
        return sqlca.of_undo(failed);
    return same && !(end && below) ? "" : sqlca.of_undo("该类别已经在别处被修改或删除，请按“恢复”后再试。");
}

// A new category has nothing below it, hence theend 1.
static const QString newcategory = "insert into t_dict (dictid, val, display, theend) values ('SPDL', ?, ?, 1)";
static const QString endscategory = "update t_dict set theend = ? where dictid = 'SPDL' and val = ?";

tree_query w_spxx::categories::pfc_need_all_data()
{
    // As a lower code extends its parent's, this order puts parents before their children.
    return {"select val, display from t_dict where dictid = 'SPDL' order by val"};
}

QString w_spxx::categories::pfc_addbrother(const QString &code, const QString &name)
{
    const int brother = of_currentitemhandle();
    // Below the top level, a brother is a child of the same parent, so pfc_addchild also checks
    // that this parent is still there. A top category has no parent to check.
    if (of_getlevel(brother) > 1)
        return pfc_addchild(of_getparentdata(brother).text(), of_getparentlabel(brother), code, name);
    return runall(code, {{newcategory, {code, name}}});
}

QString w_spxx::categories::pfc_addchild(const QString &parentcode, const QString &parentname, const QString &code,
                                         const QString &name)
{
    if (const QString refusal = claim({parentcode, parentname}); !refusal.isEmpty())
        return refusal;
    // The parent now has a category below it and so is no longer an end.
    return runall(code, {{newcategory, {code, name}}, {endscategory, {0, parentcode}}});
}

QString w_spxx::categories::pfc_modifyitem(const QString &oldcode, const QString &oldname, const QString &newcode,
                                           const QString &newname)
{
    // A new name alone is allowed for a category with others below it. A new code is not, because
    // their codes would still begin with the old one.
    if (const QString refusal = claim({oldcode, oldname}, newcode != oldcode); !refusal.isEmpty())
        return refusal;
    // The products move to the new code together with the category; if either statement fails,
    // both are undone.
    return runall(
        newcode,
        {{"update t_dict set val = ?, display = ? where dictid = 'SPDL' and val = ?", {newcode, newname, oldcode}},
         {"update p_spxxb set spdl = ? where spdl = ?", {newcode, oldcode}}});
}

QString w_spxx::categories::pfc_deleteitem(const QString &parentcode, const QString &, const QString &code,
                                           const QString &name, bool parentisend)
{
    if (const QString refusal = claim({code, name}, true); !refusal.isEmpty())
        return refusal;
    int products = 0;
    if (const SqlError failed = sqlca.read("select count(*) from p_spxxb where spdl = ?", {code}, {&products});
        failed || products > 0) {
        // claim() has begun the transaction, so its lock must be released before refusing.
        sqlca.rollback();
        return failed ? failed.text : "已经有属于本类别的商品，不能删除！";
    }
    QList<std::pair<QString, Arguments>> statements{{"delete from t_dict where dictid = 'SPDL' and val = ?", {code}}};
    // The parent becomes an end again, reversing what pfc_addchild did to it.
    if (parentisend)
        statements.append({endscategory, {1, parentcode}});
    return runall(code, statements);
}

// --- products -------------------------------------------------------------------------

int w_spxx::products::pfc_retrieve1(const Value &category) { return retrieve({category, showsall()}); }

bool w_spxx::products::lackscategory()
{
    // Relies on f_msginfo() returning nonzero, so that the notice also makes the answer true.
    return owner<w_spxx>().tv_main.of_currentitemhandle() <= 0 && f_msginfo("请先在左边树中右击鼠标增加商品类别!");
}

int w_spxx::products::insertrow(int before) { return lackscategory() ? -1 : code_rows::insertrow(before); }

int w_spxx::products::pfc_pastefromexcel() { return lackscategory() ? 1 : code_rows::pfc_pastefromexcel(); }

int w_spxx::products::pfc_afterinsertrow(int row)
{
    code_rows::pfc_afterinsertrow(row);
    static const QRegularExpression barcode("^\\d{12,13}$"); // the next number belongs to other goods
    // Looks upwards past rows whose code is a barcode of 12 or 13 digits. If row 1 has 000012 and
    // row 2 a barcode, new row 3 starts from 000012. If nothing but barcodes stand above, or no
    // row at all, it starts from 000001. With an ordinary code directly above, the code given by
    // the base class stays. f_freecode() then has the last word, as the starting code may be
    // taken.
    int above = row - 1;
    while (above > 0 && getitem(above, "spdm").text().contains(barcode))
        above--;
    if (!above || above < row - 1)
        setitem(row, "spdm", above ? getitem(above, "spdm") : "000001");
    f_freecode(*this, row, "spdm"); // other categories have products too
    return 0;
}

int w_spxx::products::pfc_itemchanged(int row, const QString &column, const QString &data)
{
    f_trimcode(*this, row, {"spdm", "txm"}, column, data);
    return f_setinitials(*this, row, "spmc", column, data);
}

int w_spxx::products::itemchanged(int row, const Item &dwo, const QString &data)
{
    const int answer = code_rows::itemchanged(row, dwo, data);
    const Value limit = data;
    // Equal limits are refused, from either side: with kcxx 10, a kcsx of 10 fails and 11 passes.
    if (dwo.name == "kcsx" && limit <= getitem(row, "kcxx"))
        return f_msgerr("所设置的库存上限必须大于库存下限");
    if (dwo.name == "kcxx" && limit >= getitem(row, "kcsx"))
        return f_msgerr("所设置的库存下限必须小于库存上限");
    return answer;
}

int w_spxx::products::pfc_beforedeleterow(int row) { return f_askdelete("SP", getitem(row, "spcode")); }

// The category may have been deleted or given another code at another desk since the products were
// read.
QString w_spxx::pfc_recheck() { return f_findgone(dw_detail, {reference::entry("spdl", "类别", "SPDL")}); }

// Sets the cost of the products whose purchase price has changed.
static SqlError takecosts(u_dw &products)
{
    QHash<qint64, Value> prices;
    for (int row = 1; row <= products.rowcount(); row++) {
        // Rows whose purchase price was not touched keep their cost.
        if (products.getitemstatus(row, "dj", Primary) == NotModified)
            continue;
        const Value price = products.getitem(row, "dj");
        if (products.getitemstatus(row, 0, Primary) >= New) // nobody has bought or sold it yet
            products.setitem(row, "cbj", price);
        else
            prices.insert(products.getitem(row, "spcode").whole64(), price);
    }
    if (prices.isEmpty())
        return {};
    // Existing products are asked about in one call, keyed by spcode. Their cost need not equal
    // the new price, so it comes from the answer.
    const Reading<QHash<qint64, Value>> costs = gnv_spec.of_followprices(prices);
    if (costs.failed())
        return costs.error();
    // A product that the answer does not mention keeps the cost it has.
    for (int row = 1; row <= products.rowcount(); row++)
        if (const auto cost = costs->constFind(products.getitem(row, "spcode").whole64()); cost != costs->cend())
            products.setitem(row, "cbj", *cost);
    return {};
}

int w_spxx::products::pfc_beforeupdate(bool accept, bool resetflag)
{
    // The order matters: the costs are set after the base class has accepted the rows, yet before
    // the update writes them, so that cbj is saved along with dj.
    if (f_deletebelongings("SP", f_deletedkeys(*this, "spcode")) < 0 ||
        code_rows::pfc_beforeupdate(accept, resetflag) < 0)
        return -1;
    // Undoing here also takes back the deletion of belongings above.
    if (const SqlError failed = takecosts(*this)) {
        f_msgerr(sqlca.of_undo(failed));
        return -1;
    }
    return 0;
}

QString w_spxx::products::of_explaintaken(const QString &) const { return "您输入了重复的商品编码！不能保存！"; }

QString w_spxx::products::of_readothers(QList<paste_identity> &others)
{
    const u_tv_db &tree = owner<w_spxx>().tv_main;
    // Reads the products that the grid does not show: those of other categories and, unless all
    // are shown, those not in use. Pasted rows can then be compared with them too. Without
    // coalesce, a product with a null category would drop out, as a comparison with null is not
    // true.
    return sqlca
        .readrows("select spdm, spmc, spgg, txm from p_spxxb"
                  " where spcode > 0 and (coalesce(spdl, '') <> :category or (useit = 0 and :all = 0))",
                  {tree.of_getdata(tree.of_currentitemhandle()), showsall()},
                  [&others](const Value *product) {
                      // The order of the selected columns must stay that of the fields here: code,
                      // name, size, barcode.
                      others.append({product[0].text(), product[1].text(), product[2].text(), product[3].text()});
                  })
        .text;
}
