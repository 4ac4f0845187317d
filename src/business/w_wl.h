#pragma once

#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"
#include "uibase/chrome/u_notice.h"

#include <QDeadlineTimer>

// A kind of documents with a partner: one row of a table.
struct wl_kind {
    QString window, code, title;
    QString form;                         // the title on paper
    QString lines;                        // their definition
    int direction;                        // goods come into the warehouse, 1, or leave it, -1; 0 = money alone
    QString payment = {}, privilege = {}; // what 结算 opens, and the menu item that has to be granted
    QString header = {}, captions = {};   // what modify changes in the header and in the lines
};

// The header, with the buttons that pay the document and open it again.
class wl_header : public document_header
{
public:
    using document_header::document_header;
    int buttonclicked(int row, int action, const Item &dwo) override;
    int pfc_after_itemchanged(const QString &column, int row) override;
};

// The lines, in which quantity, discount and amount follow from one another.
class wl_lines : public document_lines
{
public:
    using document_lines::document_lines;

    // The quantity by which an edit of that column, without its table, changes the stock.
    virtual Value of_stockchange(int row, const QString &column) const;
    void of_retestlimits(int row); // after code has changed its quantity: a warning may have lost its reason

    int pfc_version_control() override;
    int pfc_afterinsertrow(int row) override;
    int pfc_after_itemchanged(const QString &column, int row) override;
    int itemchanged(int row, const Item &dwo, const QString &data) override;
    int retrieveend(int rowcount) override;
    void of_shownotice(bool rowschanged = true);

protected:
    void rowschanged() override;

private:
    void of_testlimits(int row, const QString &column);

    struct warning {
        qint64 line; // the id of its row
        Value product;
        QString text;
    };
    QList<warning> i_warnings; // of the lines that pass a stock limit, the latest first
};

// What documents of purchase and of sale have in common.
//
// Goods are posted with the quantity really delivered, shtotal, on the document's date.
// Documents about money alone have lines for balances and prepayments.
class w_wl : public w_frame_twodw_md_3_inf_dj_with_check
{
    Q_OBJECT
public:
    w_wl(const wl_kind &kind, const document_controls &controls);

    const wl_kind &i_kind;
    u_notice uo_notice{this}; // below the lines: which of them pass a stock limit, or lost their price

    // --- settings, made in constructors -------------------------------------------

    QString i_s_party;   // column of dw_main
    QString i_s_price;   // column of dw_detail
    QString i_s_nodepot; // refusal of wf_check; %1 is the line

    bool of_hasgoods() const { return i_kind.direction != 0; }

    // Warns when the stock of a product, changed by that quantity, passes its limits.
    QString wf_kcsxx(const Value &alspcode, const Value &adecsltotal);
    [[nodiscard]] SqlError of_readlimits(const Value &alspcode);
    QString i_s_unread; // why the last reading of them failed; until one succeeds, or a save
    virtual QString of_lostterms() const { return {}; } // what lines no longer cost, for the notice

    // "" takes it away. Unless the rows have changed, the lines keep still under the hand.
    void of_notice(const QString &text, bool rowschanged = true);

    int pfc_open() override;
    void of_activated() override; // a sale completed in another window has changed the stock
    int pfc_validate() override;
    int pfc_before_print() override { return of_paper(), 0; }
    int wf_autocheck() override; // all was delivered as written
    QString wf_check() override;
    bool wf_agreed() override; // to goods without a price, too
    QString wf_oper() override;
    void wf_lock(bool locked) override;

protected:
    int of_arrange() override;
    QList<Value> of_warehouses(int line) const override;
    void of_placenotice(bool rowschanged);
    virtual n_cst_spec::movement of_movement(int row) const; // of one line

private:
    struct {
        Value product, name, upper, lower, stock;
        QDeadlineTimer fresh; // serves all cells of a line that are typed one after another
    } i_limits;
};
