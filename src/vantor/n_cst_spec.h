#pragma once

#include "services/globals.h"
#include "services/n_cst_network.h"

#include "platform/sql/reading.h"
#include "platform/value/value.h"

// An upgrade file: the version to which it brings a company, in eight digits, followed by SQL statements.
struct upgrade_file {
    static constexpr QStringView any = u"99999999";
    enum fit { by_file, by_company }; // whose version, if it is `any`, makes every file acceptable

    QString version, statements;
    std::unique_ptr<n_on_file> place = {}; // sqlca can run the statements only while this exists
};

// The business rules that concern more than the grids of one window.
//
// It keeps nothing between calls; everything is read from the company file. Codes and
// quantities may be passed as a grid returns them, null included.
//
// Functions that write or prepare data return "", or why they failed; then everything
// since the last COMMIT has been rolled back. of_addkc, of_recalc_price and of_forget_price
// leave the COMMIT to the caller that completes the document; the others end with their own.
class n_cst_spec
{
public:
    // --- documents -----------------------------------------------------------

    // The number after the greatest one of that kind and work date: XSD040210001. The number of a
    // purged document is not used again while an invoice names it, or the new document would pass
    // for invoiced. Nothing is reserved: another desk may have taken the number before the save.
    // If there is no such kind, or the numbers cannot be read: ROLLBACK, a message box, and "".
    QString of_getnextval(const QString &asname);

    // Shows a sales or purchase document in its own window, if the user may open that.
    void of_showno(const QString &asno);

    // Whether a completed document may be reopened: no payment or invoice names it.
    Reading<bool> of_canmodify_dj(const QString &astype, const QString &asfplsh);

    // Why a partner (KH), product (SP), warehouse (CK) or member of staff (ZY) may not be
    // deleted, or "".
    QString of_candelete(const QString &askey, const Value &alkeyvalue);

    // The code of the product with that code or, failing that, barcode; products in use come first. "" for none.
    Reading<QString> of_findproduct(const QString &asscan);

    // --- stock ---------------------------------------------------------------

    // Posts movements, or with abdirect counted quantities, on the day of adtrq, and adjusts
    // later balances. Products that a later opening stock-taking has counted are skipped.
    // Until the COMMIT no other desk can post.
    struct movement {
        Value warehouse, product, quantity;
        std::optional<Decimal> price = {}; // of a receipt, which first changes the average cost
    };
    QString of_addkc(const QList<movement> &amovements, bool abdirect, const Value &adtrq, const QString &asremark);
    QString of_addkc(const Value &alckcode, const Value &alspcode, const Value &adecsltotal, bool abdirect,
                     const Value &adtrq, const QString &asremark)
    {
        return of_addkc({{alckcode, alspcode, adecsltotal}}, abdirect, adtrq, asremark);
    }
    QString of_addkc(const Value &alckcode, const Value &alspcode, const Value &adecsltotal, const Value &adtrq,
                     const QString &asremark)
    {
        return of_addkc(alckcode, alspcode, adecsltotal, false, adtrq, asremark);
    }
    // The keys of warehouse and product for which movements of that day are not posted, since a later opening
    // stock-taking has counted the product.
    Reading<QSet<std::pair<qint64, qint64>>> of_countedlater(const Value &adtrq);

    // Whether a stock-taking that corrected the books by `gained` had already counted `movement`, which was not yet
    // posted: without this movement, the correction is smaller.
    static bool of_hasseen(Decimal gained, Decimal movement) { return (gained - movement).abs() < gained.abs(); }
    // Code, name and warehouse of the goods that the document asremark, dated adtrq, has moved in the books after a
    // stock-taking had already counted them as moved. Their stock is wrong now.
    Reading<QStringList> of_getseen(const QString &asremark, const Value &adtrq);

    Reading<Decimal> of_getckkc(const Value &alckcode, const Value &alspcode); // the stock now
    // The same at the end of a day.
    Reading<Decimal> of_getckkc_rq(const Value &alckcode, const Value &alspcode, const Value &adtrq);
    // The same for many products at once, each with its average cost, by product key.
    struct booked {
        Decimal quantity;
        Value cost;
    };
    Reading<QHash<qint64, booked>> of_getbooked(const Value &alckcode, const QList<Value> &alspcodes,
                                                const Value &adtrq);
    // What open documents will move into a warehouse, or out of it if the quantity is below 0.
    struct pending {
        QString document;
        qint64 product;
        Decimal quantity;
    };
    Reading<QList<pending>> of_getpending(const Value &alckcode);

    // Posts the opening stock of a year for a warehouse that has no stock yet. The ledger shows
    // it on the last day of the year before.
    QString of_init_depot(const Value &aiyear, const Value &aickcode);
    Reading<bool> of_already_init_depot(const Value &aiyear, const Value &alckcode); // whether it has any stock row

    // The cost of a product: the moving average or, if there is none, its purchase price 单价.
    Reading<Decimal> of_getspprice(const Value &alspcode);
    Reading<QHash<qint64, Decimal>> of_getspprices(const QList<Value> &alspcodes); // of many at once, by product key
    // Works a receipt into the average cost; call it before posting the receipt, unless its movements have a price:
    // then of_addkc does it. A product's first cost is also applied to what was posted and sold before.
    QString of_recalc_price(const Value &alspcode, const Value &adecprice, const Value &altotal);
    // Call before completing a reopened purchase, with the products that it has a price for, as the old price may
    // have been wrong: those without 单价 that came by no other purchase lose their cost, also in the ledger and in
    // sales. The next receipt sets their first cost again.
    QString of_forget_price(const QString &asfplsh, const QList<Value> &alspcodes);
    // Call before storing new purchase prices 单价, given by product key. Returns the costs to store with them; the
    // products that it leaves out keep theirs. Until its first purchase a product costs its 单价, and a new one also
    // corrects what was posted, sold, counted and lost at the old one. No COMMIT.
    Reading<QHash<qint64, Value>> of_followprices(const QHash<qint64, Value> &adjprices);

    // --- settings ------------------------------------------------------------

    // Names of the company's parameters: whether sales (xs) and customer returns (xt) may
    // change prices and discounts, and whether the stock query shows costs to the
    // administrator alone. All are on unless they are "false", in any letter case.
    const QString sp_xs_price = QStringLiteral("xs_price"), sp_xs_zk = QStringLiteral("xs_zk");
    const QString sp_xt_price = QStringLiteral("xt_price"), sp_xt_zk = QStringLiteral("xt_zk");
    const QString sp_kc_query_cbj = QStringLiteral("kc_query_cbj");
    Reading<QString> of_parm(const QString &ascsmc); // "" for an unknown one
    Reading<bool> of_parm_on(const QString &ascsmc);
    [[nodiscard]] SqlError of_setparm(const QString &ascsmc, const QString &ascsz); // no COMMIT

    // Settings of the machine, by section and key of param.ini; "" when missing.
    QString of_getini(const QString &askey1, const QString &askey2);
    void of_setini(const QString &askey1, const QString &askey2, const QString &asvalue);

    // This machine's warehouse for new documents, 0 for none. Each company has its own setting.
    int of_getdepot();
    void of_setdepot(const Value &ckcode);

    bool of_isadmin();
    QString of_getappname() { return QStringLiteral("Vantorel"); }

    // --- upkeep of the company file ------------------------------------------

    // Deletes the paid documents of a period, given as yyyy年mm月dd日, with their
    // payments: abjh those of suppliers, abxs those of customers.
    QString of_cleardata(bool abjh, bool abxs, const QString &asbegindate, const QString &asenddate);

    Reading<QString> of_getdbver(); // yyyymmdd
    // Lets the user choose an upgrade file that is newer than the company. Returns nothing if
    // none was chosen, or after a message box.
    std::optional<upgrade_file> of_choose_upgrade(upgrade_file::fit fit);
    // Lets the user choose such a file, runs it whole or not at all and shows the result. Always
    // returns "", and leaves the company's version as it is.
    QString of_upgrade_db();

    // --- data of reports -----------------------------------------------------

    // Each fills work tables of this connection, which its report then reads. A warehouse or
    // customer of null, 0 or less stands for all of them, and so does an empty partner code.

    // Columns of tmp_report_sp: the stock and cost of each product before a day. The second
    // fills other columns, for the day after a period.
    QString of_makekc(QDate addate, const Value &alckcode);
    QString of_makekc1(QDate addate, const Value &alckcode);
    QString of_kc_detail(QDate addate1, QDate addate2, const Value &alckcode); // v_tmp_kccb

    // The movements of a period: sums in v_tmp_wl_total, single ones in v_tmp_wl_detail.
    // Call of_makekc and of_makekc1 first, for the same period and warehouse.
    QString of_total(QDate adbegin, QDate adend, const Value &alckcode);
    QString of_total_detail(QDate adbegin, QDate adend, const Value &alckcode);

    // What customers owe us, in v_tmp_kh_ys, and what we owe suppliers, in v_tmp_gys_yf.
    QString of_kh_ys(QDate ad_b_date, QDate ad_e_date, const QString &as_khdm);
    QString of_gys_yf(QDate ad_b_date, QDate ad_e_date, const QString &as_khdm);

    // Columns of tmp_report_sp: the quantities sold and paid in a period, given as yyyymmdd.
    QString of_khdjjqtj(const Value &alkhcode, const QString &asdate1, const QString &asdate2);

    Reading<Decimal> of_getkhqk(const Value &alkhcode); // what a customer owes

    // --- rules that this program does not have -------------------------------

    bool of_begin() { return true; }
    bool of_sp_used(const Value &) { return false; }
    QString of_dontuse_sp(const Value &) { return {}; }
    void of_goto_dj(const QString &) { }

private:
    static Decimal costof(const Decimal &average, const Decimal &price) { return average > 0 ? average : price; }
    // What the cost of a product is calculated from: its stock in all warehouses, the moving average and 单价.
    struct costing {
        Decimal stock, average, price;

        // Works a receipt into the average, and returns the changes to store.
        QList<Transaction::Change> receive(const Value &product, const Decimal &paid, const Decimal &received);
    };
};
