#pragma once

#include "business/wl_lines.h"
#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"
#include "uibase/chrome/u_notice.h"

#include <QDeadlineTimer>

// A kind of document with a partner: one row of customer_kinds or supplier_kinds.
struct wl_kind {
    QString window, code, title;
    QString form;                         // the title on paper
    QString lines;                        // the grid definition of the lines
    int direction;                        // 1 = goods enter the warehouse, -1 = they leave it, 0 = money only
    QString payment = {}, privilege = {}; // what 结算 opens, and the menu item that has to be granted
    QString header = {}, captions = {};   // what modify() changes in the header and in the lines
};

// The header, with the buttons that pay and reopen the document.
class wl_header : public document_header
{
public:
    using document_header::document_header;
    int buttonclicked(int row, int action, const Item &dwo) override;
    int itemchanged(int row, const Item &dwo, const QString &data) override; // refuses a payment term of 1,000 days
    int pfc_after_itemchanged(const QString &column, int row) override;
    int wm_paint(QPainter &painter) override; // in a colour of its own for returns, which look like sales
};

// What purchase and sales documents have in common.
//
// Goods are posted with the quantity really delivered, shtotal, on the document's date.
// Documents without goods have lines for opening balances and prepayments.
class w_wl : public w_frame_twodw_md_3_inf_dj_with_check
{
    Q_OBJECT
public:
    w_wl(const wl_kind &kind, const document_controls &controls);

    const wl_kind &i_kind;
    u_notice uo_notice{this}; // below the lines: which of them violate a stock limit or lost an agreed price

    // --- settings, made in constructors -------------------------------------------

    QString i_s_party;   // column of dw_main
    QString i_s_price;   // column of dw_detail
    QString i_s_nodepot; // refusal of wf_check; %1 is the line

    bool of_hasgoods() const { return i_kind.direction != 0; }
    bool of_isreturn() const { return i_kind.code.endsWith("TH"); }

    QString of_numbercol(const QString &name) const override;

    // Returns a warning if this quantity takes the product's stock beyond its limits, or the error, or "".
    QString wf_kcsxx(const Value &alspcode, const Value &adecsltotal);
    [[nodiscard]] SqlError of_readlimits(const Value &alspcode);
    QString i_s_unread;                                   // error of the last of_readlimits, until a success or a save
    virtual QStringList of_remarks() const { return {}; } // what else the notice says

    // "" hides it. Unless rows have changed, the lines do not move on the screen.
    void of_notice(const QString &text, bool rowschanged = true);

    int pfc_open() override;
    void of_activated() override; // another window may have changed the stock
    int pfc_validate() override;
    int pfc_before_print() override { return of_paper(), 0; }
    int wf_autocheck() override; // copies the ordered quantities to the lines without a delivered one
    QString wf_check() override;
    SqlError wf_questions(QList<question> &questions) const override;
    QString wf_oper() override;
    void wf_lock(bool locked) override;

protected:
    int of_arrange() override;
    QList<Value> of_warehouses(int line) const override;
    void of_placenotice(bool rowschanged);
    virtual n_cst_spec::movement of_movement(int row) const; // the goods of this line
    // What the products cost in the last other sale or purchase: fruit has a new price each day, and none in the list.
    Reading<QHash<qint64, Value>> of_lastprices(const QList<Value> &products) const;

private:
    struct {
        Value product, name, upper, lower, stock;
        QDeadlineTimer fresh; // lasts long enough to type the cells of a line
    } i_limits;
};
