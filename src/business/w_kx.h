#pragma once

#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"
#include "uibase/data/n_ds.h"

// A kind of payment, which settles one kind of document.
struct payment_kind {
    QString window, code, title;
    QString form; // the title on paper
    int rowsofpage = print_settings().rowsofpage;
    QString place;      // which documents are paid in it, and where the menu has it
    QString lines;      // the grid definition of the lines
    QString settles;    // XSD …
    QString paid;       // 收款 or 付款, in the headings of the lines
    QString over;       // what a payment must not exceed: 应付金额 …
    QString under = {}; // the same for a document below 0; if empty, `over` applies to it too
    QString signs = {}; // what the sign of an amount means, where both may be entered
};
extern const payment_kind payment_kinds[6];

// 销售款项, 客户退货款, 进货款项, 退货给供应商收款, 供应商其他往来付款: one row of payment_kinds each.
//
// The lines are the partner's documents that are not yet settled. Completing the payment marks those that it pays off
// as settled; the rest stay outstanding. Completion is refused if other payments have changed the amounts meanwhile, so
// that nothing is paid twice. 取消完成 removes the marks, but its button is hidden.
//
// The caption above the lines names what else the partner has, and where it is settled or completed. 新单 begins
// another payment with the same account, but in a payment that 结算 has opened it leads back to the next sale or
// purchase.
class w_kx : public w_frame_twodw_md_3_inf_dj_with_check
{
    Q_OBJECT
public:
    explicit w_kx(const payment_kind &kind);

    // Updates this line of an open payment (0 = all lines) to what is outstanding now, deletes it if nothing is, and
    // appends documents that have no line. A message box reports an amount lost with a line, unless foreseen.
    void wf_refresh_inf(int alrow = 0);
    void wf_autopay(); // asks for a discount and an amount, and allocates them from the first line down

    int open() override;
    void of_activated() override; // shows documents that were completed meanwhile
    void chosen() override;
    int pfc_lookup(const QStringList &asparams) override; // "khcode", the partner, the document to pay
    int pfc_btn_new_click() override;
    int pfc_validate() override;
    int pfc_before_print() override;
    bool wf_catchup() override;
    QString wf_check() override;
    QString wf_oper() override;
    void wf_lock(bool locked) override;
    QString of_undone() const override; // also that a new payment has taken over an account other than the usual one

protected:
    SqlError of_findmistakes(QList<mistake> &mistakes) const override; // in amounts and discounts

private:
    struct header : document_header {
        using document_header::document_header;
        int pfc_afterinsertrow(int row) override;
        int pfc_itemchanged(int row, const QString &column, const QString &data) override;
        int buttonclicked(int row, int action, const Item &dwo) override;
    };
    struct lines : document_lines {
        using document_lines::document_lines;
        int pfc_version_control() override;
        int pfc_afterinsertrow(int row) override;
        int retrieveend(int rowcount) override;
        int keydown(int key, int flags) override;
        int clicked(int x, int y, int row, const Item &dwo) override;
        int rowfocuschanging(int from, int to) override;
        int rowfocuschanged(int row) override;
        QString of_howtocorrect() const override;

    private:
        bool of_movediscount();

        bool i_b_toamount = false; // the cursor enters the next line at its amount
    };

    bool of_iscustomer() const { return i_kind.code.startsWith('X'); }
    Decimal of_amount(int row, const QString &column) const { return dw_detail.getitem(row, column).number(); }
    Decimal of_paid(int row) const { return of_amount(row, "bck") + of_amount(row, "bczk"); }
    bool of_iswritten(int row) const override { return !of_isempty(row); }
    bool isedited() override;          // without lines nothing can be saved
    QString of_howtocorrect() const;   // a paragraph for whoever wants to change a completed payment
    QString of_surplus() const;        // where money goes that exceeds the debts: a paragraph, or "" for refunds
    QString of_surplus(int row) const; // the same for what a line has too much
    // What is odd about a line's discount or amount, or "". `total` is that of the whole payment.
    QString of_doubtdiscount(int row, const Decimal &total) const;
    QString of_doubtamount(int row) const;
    // Adds each document of goods that was paid but for exactly the advances that this payment uses up.
    [[nodiscard]] SqlError of_findrest(QList<mistake> &mistakes) const;
    bool of_isover(int row) const; // pays more than is outstanding
    bool of_isnegative(int row) const { return of_amount(row, "needmoney") < 0 && !i_kind.under.isEmpty(); }
    bool of_isempty(int row) const { return of_amount(row, "bck") == 0 && of_amount(row, "bczk") == 0; }
    enum foresight { unforeseen, foreseen }; // foreseen: the user has changed the partner, or has just been told
    void of_outdate(foresight how);
    [[nodiscard]] SqlError of_read();       // fills dw_inf
    [[nodiscard]] SqlError of_tellothers(); // names above the lines what else the partner has
    void of_setcaption(const QStringList &others);
    int of_find(const Value &document); // its row in dw_inf, 0 = not outstanding
    Decimal of_allocate(const QString &column, Decimal total);
    QString of_unsettle(); // marks the documents of all lines as outstanding again
    QString of_mark(const QString &changes, Arguments args, const QList<Value> &documents) const;

    const payment_kind &i_kind;
    Value i_usual;             // the account of a payment that follows no other
    Value i_account;           // of the last payment that was completed here
    n_ds dw_inf;               // the partner's documents that are not settled
    bool i_b_outdated = false; // the lines may belong to the previous partner, or show old amounts
    foresight i_how = unforeseen;
};
