#pragma once

#include "templates/document_header.h"
#include "templates/document_lines.h"
#include "templates/w_frame_twodw_md_3.h"
#include "uibase/print/uo_printer.h"
#include "vantor/n_cst_spec.h"

// What a window makes instead of the plain header and lines.
struct document_controls {
    maker<u_dw_main> main = make<document_header>;
    maker<u_dw_detail> detail = make<document_lines>;
};

// The window of a document: its header above its lines.
//
// It begins with a new document, whose number is a proposal until it is stored. 保存 stores
// header and lines; 完成 posts them besides, after which nobody can change them. 打印 stores
// what the paper shows; a new document goes again when the user leaves it and answers 否.
// Whatever fails leaves the tables as they were and what was typed on the screen. No
// document is posted twice or changed after its posting, also when several people have it
// open, and none is stored while a partner, product, warehouse, account or member of staff
// that it names is gone.
class w_frame_twodw_md_3_inf_dj_with_check : public w_frame_twodw_md_3
{
    Q_OBJECT
public:
    explicit w_frame_twodw_md_3_inf_dj_with_check(const document_controls &controls = {});

    // --- settings, made in constructors -------------------------------------------

    QString i_s_no_tablename, i_s_no_fieldname = "fplsh"; // where the documents are, and their number
    QString i_s_no_fieldnameex;                           // a second number to find one by
    QString i_s_kind;                                     // with which their numbers begin, "XSD"
    QString i_s_where;                                    // condition that keeps the window to that kind
    QString i_s_main_no_fieldname = "fplsh", i_s_main_stat_fieldname = "stat"; // in dw_main
    QString i_s_main_date_fieldname;
    QString i_s_line_key, i_s_line_qty;                // of a line: its product; its quantities, with commas between
    QString i_s_line_table;                            // prefix of the lines' own columns, "p_spxsdetail_"
    QString i_s_scan_quantity = "sjsl";                // of the lines, typed behind a scan: pieces, or boxes
    QList<std::pair<QString, QString>> i_product_cols; // what a line takes over from the list of products
    bool i_b_drop_empty = false;                       // lines without a product go when 商品 is pressed
    QString i_s_picker;                                // the dialog of 查询; without one it asks for a number
    QString i_s_noparty = "请指定客户!";               // refuses a document whose partner is missing
    int i_i_lock = completed, i_i_normal = 0;
    int i_l_work_mode = 48242616; // what a document can do; there is only this one way

    QString i_s_no;        // number of the document shown
    bool ibcancel = false; // a completed document is being reopened

    // --- what a window supplies, in the order of the calls ----------------------------

    virtual int wf_autocheck() { return 0; }  // 自动核对
    virtual QString wf_check() { return {}; } // why the document cannot be completed, or ""
    // Then pfc_validate.
    virtual bool wf_agreed(); // asks before a completion what only the user knows
    // The next three run behind the write lock, so they show no box and
    // answer instead. What they read stays true until the COMMIT.
    virtual QString wf_getno(); // for a new document, and again when somebody else has taken the number
    virtual QString wf_recheck(bool /*completing*/) { return {}; } // why it cannot be saved or completed, or ""
    virtual QString wf_oper() { return {}; }                       // posts it without COMMIT; "" or the error
    virtual void wf_lock(bool /*locked*/) { }                      // the document can, or cannot, be changed now

    // --- documents ----------------------------------------------------------------------

    Q_INVOKABLE int wf_goto_no(const QString &number); // shows that document
    bool of_islocked() const;                          // completed, as last read or saved

    // --- steps that several documents share ----------------------------------------------

    QString of_linecol(const QString &column) const { return i_s_line_table + column; }
    // 商品: lines for products that the user chooses in that dialog; `after` completes each new line. The cursor
    // then stands in the quantity of the first one, or when none is new in the code of the next line.
    int of_choose(const QString &picker, std::function<void(int row)> after = {});
    // Moves these goods, or with direct sets their stock, on the document's day.
    QString of_move(const QList<n_cst_spec::movement> &goods, bool direct = false);
    // 取消完成: takes the posting back, for which wf_oper runs with the opposite of this
    // quantity, and opens the document again. Refuses one that a payment or an invoice names.
    int of_reopen(const QString &quantity);
    // The same for a posting of another sort. takeback runs behind the write lock and
    // answers "" or the error, which tell shows after the ROLLBACK.
    int of_unlock(const std::function<QString()> &takeback, int (*tell)(const QString &));
    // 结算: opens the payment window for this partner and document, if the menu item
    // with that path is granted.
    int of_pay(const QString &partycolumn, const QString &key, const QString &window);
    // Before a print: the lines go onto the firm's own forms, if it uses any.
    void of_paper();
    // Refuses the first product that stands on two lines; "" without any.
    QString of_twice(const QString &column);
    // Tells the user what a completion would do. False after 取消, with the cursor in that cell of the lines.
    bool of_agree(int row, const QString &column, const QString &text);
    // The same about these lines, if there are any. In the text %1 becomes their number, and %2 names the first ones.
    bool of_agree(const QList<int> &lines, const QString &column, const QString &text);

    int pfc_open() override;
    int scanned(const QString &code) override;
    void of_activated() override; // a new document that nobody has touched takes its number anew
    bool of_need_save() override { return isprinted() || isedited(); }
    void of_declined() override { i_b_unwanted = true; }
    int pfc_close() override;
    int pfc_full_update() override;
    int pfc_rollback() override;
    int pfc_btn_new_click() override;
    int pfc_btn_query_click() override;

protected:
    friend class document_lines;
    virtual bool of_iswritten(int line) const { return hasproduct(line) || hasquantity(line); }
    virtual QList<Value> of_warehouses(int /*line*/) const { return {}; }  // to or from which it moves its goods
    virtual void of_productschanged(int /*first*/, int /*last*/) { }       // typed or chosen; their columns are filled
    virtual bool isedited() { return w_frame_twodw_md_3::of_need_save(); } // since it was stored, or begun

    bool isstored() const;  // else it is new
    bool isprinted() const; // and stored for that alone: nobody has said yet that it is to stay
    bool of_cansave() const override { return i_l_outdated != dw_main.getrowidfromrow(dw_main.getrow()); }
    int of_delete_main() override;
    int of_print(bool preview) override; // stores first; refuses a document that others have changed since it was read
    void of_delete_detail() override;    // whoever takes a wrong product out types the right one next
    QString of_refuse(u_dw &grid, int row, const QString &column, const QString &text) override;

private:
    friend class document_header;
    int begin();
    void dropunwanted(); // before the window shows another document
    void setuntouched(); // nobody has typed anything yet
    void relist();
    void renew(); // the lists, at the first goods since the document was begun, shown or saved
    int show(const QString &number);
    void neighbour(bool next);
    void complete();
    bool finish();                               // else the user has read why not
    void tellseen(const QString &no, QDate day); // which goods are to be counted anew
    void setkept();                              // the user has stored it
    bool carryout(int status, const std::function<QString()> &work, int (*tell)(const QString &));

    bool of_prepare();
    bool isvalid(); // else the user has read why not
    bool hasproduct(int row) const;
    bool hasquantity(int row) const;
    bool renumber();
    Reading<bool> isasread();
    bool claim(int status);
    QString whatisgone();
    bool recheck(bool completing);
    QString whyfinal() const;
    void settle();
    // Those lines that are seen stay where they are, whatever it does. A key leads to a cell that is out of sight.
    void keepstill(const std::function<void()> &change);
    QString number() const { return dw_main.getitem(dw_main.getrow(), i_s_main_no_fieldname).text(); }
    QDate dateof(const QString &column) const { return dw_main.getitem(dw_main.getrow(), column).date(); }
    QString condition() const { return i_s_where.trimmed().isEmpty() ? QString() : " and (" + i_s_where + ")"; }

    uo_printer iuoprinter{this};

    // The last line was empty, and the cursor stood there: whoever has saved types on.
    bool i_b_emptyline = false, i_b_atemptyline = false;
    qint64 i_l_printed = -1;   // the header of the new document that was printed, until the user stores it
    bool i_b_refused = false;  // what is edited could not be stored
    bool i_b_unwanted = false; // the user has answered 否 when asked whether to save
    bool i_b_waits = false;    // for goods, maybe since before a price or a package was changed
    qint64 i_l_outdated = -1;  // the header, as it was read, of a document that others have changed since

public:
    u_tbbr &uo_prior = of_addbutton(uo_query, "uo_prior", "上一张", "prior", [this] { neighbour(false); });
    u_tbbr &uo_next = of_addbutton(uo_query, "uo_next", "下一张", "next", [this] { neighbour(true); });
    button uo_autocheck{this, completing, "自动核对", "check", [this] { of_accept() && wf_autocheck(); }, "F9"};
    button uo_lock{this, completing, "完成", "lock", [this] { complete(); }, "Ctrl+Return"};
};

using w_frame_twodw_md_3_inf_dj = w_frame_twodw_md_3_inf_dj_with_check;
