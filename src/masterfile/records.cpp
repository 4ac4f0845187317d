/*
 * Serves the master lists when records are deleted, codes and names typed, and products scanned. A
 * deletion is checked twice: f_askdelete answers when the user removes the row, and at the save
 * f_deletebelongings takes the keys from f_deletedkeys and checks again within a transaction. If
 * that succeeds the transaction stays open, so the caller's own changes can join it.
 */
#include "masterfile/records.h"

#include "platform/value/plaintext.h"
#include "services/globals.h"
#include "services/messages.h"
#include "services/texts.h"
#include "vantor/n_cst_spec.h"

int f_askdelete(const QString &kind, const Value &key)
{
    // An empty text means that nothing stands in the way. Nothing is locked here, so the answer
    // may be outdated by the time of the save.
    const QString refusal = gnv_spec.of_candelete(kind, key);
    return refusal.isEmpty() ? 0 : f_msginfo(refusal);
}

int f_deletebelongings(const QString &kind, const QList<Value> &keys)
{
    // Run from top to bottom for each key. The lines of p_cx_kh_detail must go before p_cx_kh,
    // through which they are found. Likewise the privileges are found through the staff record, so
    // all this has to happen while that record still exists.
    static const struct {
        QString kind, sql;
    } belongings[] = {
        {"KH", "delete from p_khspxx where khcode = :key"},
        {"KH", "delete from p_cx_kh_detail where fplsh in (select fplsh from p_cx_kh where khcode = :key)"},
        {"KH", "delete from p_cx_kh where khcode = :key"},
        {"SP", "delete from p_khspxx where spcode = :key"},
        {"SP", "delete from p_cx_kh_detail where spcode = :key"},
        {"SP", "delete from p_spqcb where spcode = :key"},
        {"SP", "delete from p_spkcb where spcode = :key"},
        {"CK", "delete from p_spqcb where ckcode = :key"},
        {"CK", "delete from p_spkcb where ckcode = :key"},
        {"ZY", "delete from p_user_privilege where yhdm = (select yhdm from p_yhxxb where yhcode = :key)"},
        {"ZY", "update p_khxxb set handler = null where handler = :key"},
    };
    QString refusal;
    if (!keys.isEmpty()) // from here on no other desk can store a document that names them
        refusal = sqlca.exec("begin").text;
    // refusal holds the first failure, and every later step is skipped once it is set.
    for (const Value &key : keys) {
        if (refusal.isEmpty())
            refusal = gnv_spec.of_candelete(kind, key);
        for (const auto &each : belongings)
            if (refusal.isEmpty() && each.kind == kind)
                refusal = sqlca.exec(each.sql, {key}).text;
    }
    if (refusal.isEmpty())
        return 0;
    // of_undo runs before the box opens, so the transaction does not stay open while the user
    // reads the message.
    f_msginfo(sqlca.of_undo(refusal));
    return -1;
}

QList<Value> f_deletedkeys(const GridCore &grid, const QString &column)
{
    QList<Value> keys;
    for (int row = 1; row <= grid.deletedcount(); row++)
        keys.append(grid.getitem(row, column, Delete));
    return keys;
}

int f_setinitials(u_dw &grid, int row, const QString &name, const QString &column, const QString &data)
{
    const bool emptied = column == "pycode" && data.isEmpty();
    if (column != name && !emptied)
        return 0;
    // For a changed name the initials come from the typed text, for emptied initials from the name
    // in the row. If that name yields none, the field simply stays empty.
    const QString initials = f_getfirstletter(emptied ? grid.getitem(row, name).text() : data);
    return emptied && initials.isEmpty() ? 0 : grid.setitem(row, "pycode", initials);
}

int f_trimcode(u_dw &grid, int row, const QStringList &codes, const QString &column, const QString &data)
{
    const QString code = plaincode(data).trimmed();
    if (code == data || !codes.contains(column))
        return 0;
    // A code of nothing but blanks becomes null, not an empty text.
    return grid.setitem(row, column, code.isEmpty() ? Value() : Value(code));
}

int f_gotoproduct(u_dw &products, const QString &scan, const QString &column)
{
    const Reading<QString> code = gnv_spec.of_findproduct(scan);
    if (code.failed())
        return f_msgerr(code.error().text);
    if (code->isEmpty())
        return UnknownCode;
    // Text still being edited has to be in its row before the search; if it is invalid, the cursor
    // stays with it.
    if (products.accepttext() == -1)
        return 1;
    const int codes = products.columnnumber("p_spxxb_spdm"), last = products.rowcount();
    int row = products.findvalue(codes, *code, 1, last);
    if (row < 1 && !products.getchild(codes))
        return f_msginfo("本表没有商品 " + *code + "！");
    if (row < 1) {
        // A last line without a product is used up first, so scanning does not leave it blank
        // above the new one.
        row = last && products.getitem(last, codes).isnull() ? last : products.insertrow(0);
        if (products.moveto(row, codes) == -1)
            return 1;
        products.edittext(*code);
    }
    if (products.moveto(row, products.columnnumber(column)) == 1)
        products.setfocus();
    return 1;
}

void f_freecode(u_dw &grid, int row, const QString &column)
{
    // Thousands of consecutive codes may be taken. As texts they mostly keep that order, so they are read in blocks.
    const QString sql = "select " + column + " from " + grid.describe("grid.updatetable") + " where " + column +
        " >= :code order by " + column + " limit :count";
    // Ends when a whole pass leaves the code unchanged. With A07 and A08 taken, the first pass
    // reads one row and goes to A08, the second reads up to 8 and goes to A09, and the third finds
    // no match. Blocks grow from 1 to 8, 64 and 512 rows. A row without a code skips the loop and
    // is left alone.
    QString code = grid.getitem(row, column).text(), before;
    for (int count = 1; code != before; count = std::min(8 * count, 512)) {
        before = code;
        const SqlError failed = sqlca.readrows(sql, {code, count}, [&code](const Value *stored) {
            // The rows arrive in ascending order, so one block can raise the code many times. Case
            // is ignored: a07 also blocks A07.
            if (!code.compare(stored->text(), Qt::CaseInsensitive))
                code = f_inccode(code);
        });
        if (failed) {
            // Without the read the code may be taken, so the cell is emptied.
            grid.setitem(row, column, Value());
            f_msgerr(failed.text);
            return;
        }
        // Rows above may not be saved yet and so be missing from the table. A code raised here
        // differs from before, so another pass checks it against the table.
        while (row > 1 && grid.findvalue(column, code, 1, row - 1) > 0)
            code = f_inccode(code);
    }
    if (!code.isEmpty())
        grid.setitem(row, column, code);
}
