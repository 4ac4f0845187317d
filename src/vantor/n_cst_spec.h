#pragma once

#include "services/globals.h"
#include "services/n_cst_network.h"

#include "platform/sql/reading.h"
#include "platform/value/value.h"

// An upgrade file: eight digits, the version that it brings a company to, and behind them
// its statements.
struct upgrade_file {
    static constexpr QStringView any = u"99999999";
    enum fit { by_file, by_company }; // whose version `any` makes the two fit, however old the file is

    QString version, statements;
    std::unique_ptr<n_on_file> place = {}; // sqlca can run them while this lives
};

// The business rules: what concerns more than the grids of one window.
//
// It keeps nothing between calls; everything is read from the company file. Codes and
// quantities are taken as a grid gives them, null included.
//
// What writes or prepares data answers "", or why it failed; then everything since the
// last COMMIT has been taken back. Posting leaves the COMMIT to whoever completes the
// document, all else ends with its own.
class n_cst_spec
{
public:
    // --- documents -----------------------------------------------------------

    // The number behind the greatest one of that kind and work date: XSD040210001. That of a
    // purged document counts while an invoice names it, or the new one would pass for invoiced.
    // Nothing is reserved, so it may be taken when the document is saved.
    // "" after ROLLBACK and a message when there is no such kind, or the numbers cannot be read.
    QString of_getnextval(const QString &asname);

    // Shows a sales or purchase document in its own window, if the user may open that.
    void of_showno(const QString &asno);

    // Whether a completed document may be opened again: no payment or invoice names it.
    Reading<bool> of_canmodify_dj(const QString &astype, const QString &asfplsh);

    // Why a partner (KH), product (SP), warehouse (CK) or member of staff (ZY) may not be
    // deleted, or "".
    QString of_candelete(const QString &askey, const Value &alkeyvalue);

    // The code of the product with that code, else with that bar code, if possible one in use; "" for none.
    Reading<QString> of_findproduct(const QString &asscan);

    // --- stock ---------------------------------------------------------------

    // Posts movements, or with abdirect counted stocks, on the day of adtrq. Later
    // balances follow. Nothing is posted before a later opening stock-taking that has
    // counted the product. Until the COMMIT nobody else can post.
    struct movement {
        Value warehouse, product, quantity;
        std::optional<Decimal> price = {}; // of a receipt, which is worked into the cost first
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
    // Where movements of a day are not posted, since a later opening stock-taking has counted the product: the keys of
    // warehouse and product.
    Reading<QSet<std::pair<qint64, qint64>>> of_countedlater(const Value &adtrq);

    // Whether a stock-taking that has corrected the books by the first quantity had seen the second, which the books
    // did not have: it comes nearer to them with it than without.
    static bool of_hasseen(Decimal gained, Decimal movement) { return (gained - movement).abs() < gained.abs(); }
    // Code, name and warehouse of the goods that stock-takings had seen before this document of that day has moved them
    // in the books. So they are wrong now.
    Reading<QStringList> of_getseen(const QString &asremark, const Value &adtrq);

    Reading<Decimal> of_getckkc(const Value &alckcode, const Value &alspcode); // the stock now
    // The same at the end of a day.
    Reading<Decimal> of_getckkc_rq(const Value &alckcode, const Value &alspcode, const Value &adtrq);
    // The same of many products at once, each with its average cost, by their keys.
    struct booked {
        Decimal quantity;
        Value cost;
    };
    Reading<QHash<qint64, booked>> of_getbooked(const Value &alckcode, const QList<Value> &alspcodes,
                                                const Value &adtrq);
    // What open documents will move into a warehouse, or with a quantity below 0 out of it.
    struct pending {
        QString document;
        qint64 product;
        Decimal quantity;
    };
    Reading<QList<pending>> of_getpending(const Value &alckcode);

    // Gives a warehouse that has no stock yet its opening stock of a year, which the ledger
    // shows on the last day of the year before.
    QString of_init_depot(const Value &aiyear, const Value &aickcode);
    Reading<bool> of_already_init_depot(const Value &aiyear, const Value &alckcode); // has it any stock row

    // The cost of a product: the moving average, else its purchase price.
    Reading<Decimal> of_getspprice(const Value &alspcode);
    Reading<QHash<qint64, Decimal>> of_getspprices(const QList<Value> &alspcodes); // of many at once, by their keys
    // Works a receipt into the average; to be called before its posting. The first cost of a product also goes to
    // what was posted and sold before.
    QString of_recalc_price(const Value &alspcode, const Value &adecprice, const Value &altotal);
    // Before a purchase is completed again, for the products that it brings at a price, since the former one may have
    // been wrong: those without 单价 that no other purchase has brought lose their cost, also in the ledger and in
    // sales. of_recalc_price then gives them their first one anew.
    QString of_forget_price(const QString &asfplsh, const QList<Value> &alspcodes);
    // Gives what was posted and sold while a product had no cost its first one. No COMMIT.
    [[nodiscard]] SqlError of_firstcost(const Value &alspcode, const Decimal &cost);

    // --- settings ------------------------------------------------------------

    // Names of the company's parameters: whether sales (xs) and customer returns (xt) may
    // change prices and discounts, and whether the stock query keeps costs to the
    // administrator. All are on unless they are "false", in any letter case.
    const QString sp_xs_price = QStringLiteral("xs_price"), sp_xs_zk = QStringLiteral("xs_zk");
    const QString sp_xt_price = QStringLiteral("xt_price"), sp_xt_zk = QStringLiteral("xt_zk");
    const QString sp_kc_query_cbj = QStringLiteral("kc_query_cbj");
    Reading<QString> of_parm(const QString &ascsmc); // "" for an unknown one
    Reading<bool> of_parm_on(const QString &ascsmc);
    [[nodiscard]] SqlError of_setparm(const QString &ascsmc, const QString &ascsz); // no COMMIT

    // Settings of the machine, by section and key of param.ini; "" when missing.
    QString of_getini(const QString &askey1, const QString &askey2);
    void of_setini(const QString &askey1, const QString &askey2, const QString &asvalue);

    // The machine's warehouse for new documents, 0 for none. Its number is another one in each company.
    int of_getdepot();
    void of_setdepot(const Value &ckcode);

    bool of_isadmin();
    QString of_getappname() { return QStringLiteral("Vantorel"); }

    // --- upkeep of the company file ------------------------------------------

    // Deletes the paid documents of a period, given as yyyy年mm月dd日, with their
    // payments: abjh those of suppliers, abxs those of customers.
    QString of_cleardata(bool abjh, bool abxs, const QString &asbegindate, const QString &asenddate);

    Reading<QString> of_getdbver(); // yyyymmdd
    // Lets the user choose an upgrade file that is newer than the company. Nothing when none
    // was chosen, or after a message.
    std::optional<upgrade_file> of_choose_upgrade(upgrade_file::fit fit);
    // Runs such a file whole or not at all and tells how it went; always "". The version stays.
    QString of_upgrade_db();

    // --- data of reports -----------------------------------------------------

    // Each fills work tables of this connection, which its report then reads. A warehouse or
    // customer of null, 0 or less stands for all of them, and so does an empty partner code.

    // Columns of tmp_report_sp: the stock and cost of each product before a day. The second
    // fills other columns, for the day behind a period.
    QString of_makekc(QDate addate, const Value &alckcode);
    QString of_makekc1(QDate addate, const Value &alckcode);
    QString of_kc_detail(QDate addate1, QDate addate2, const Value &alckcode); // v_tmp_kccb

    // The movements of a period: sums in v_tmp_wl_total, single ones in v_tmp_wl_detail.
    // Both need the stock before and behind the period, of the same warehouse.
    QString of_total(QDate adbegin, QDate adend, const Value &alckcode);
    QString of_total_detail(QDate adbegin, QDate adend, const Value &alckcode);

    // What partners owe us, in v_tmp_kh_ys, and we them, in v_tmp_gys_yf.
    QString of_kh_ys(QDate ad_b_date, QDate ad_e_date, const QString &as_khdm);
    QString of_gys_yf(QDate ad_b_date, QDate ad_e_date, const QString &as_khdm);

    // Columns of tmp_report_sp: the quantities sold and paid in a period, given as yyyymmdd.
    QString of_khdjjqtj(const Value &alkhcode, const QString &asdate1, const QString &asdate2);

    Reading<Decimal> of_getkhqk(const Value &alkhcode); // what a customer owes

    // --- rules that this program leaves open ---------------------------------

    bool of_begin() { return true; }
    bool of_sp_used(const Value &) { return false; }
    QString of_dontuse_sp(const Value &) { return {}; }
    void of_goto_dj(const QString &) { }

private:
    static Decimal costof(const Decimal &average, const Decimal &price) { return average > 0 ? average : price; }
    // What the cost of a product is formed from: its stock in all warehouses, the moving average and 单价.
    struct costing {
        Decimal stock, average, price;

        // The average goes on from there.
        QList<Transaction::Change> receive(const Value &product, const Decimal &paid, const Decimal &received);
    };
};
