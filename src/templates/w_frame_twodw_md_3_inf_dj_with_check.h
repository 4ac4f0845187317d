#pragma once

#include "templates/document_header.h"
#include "templates/document_lines.h"
#include "templates/mistakes.h"
#include "templates/w_frame_twodw_md_3.h"
#include "uibase/print/uo_printer.h"
#include "vantor/n_cst_spec.h"

// The header and the lines of a document. A window may pass its own classes for them.
struct document_controls {
    maker<u_dw_main> main = make<document_header>;
    maker<u_dw_detail> detail = make<document_lines>;
};

// The window of a document: its header above its lines.
//
// The window opens with a new document, whose number is a proposal until it is stored. 保存 stores header and lines;
// 完成 also posts them, and then nobody can change them. 打印 stores what the paper shows; a new document that was
// stored only for that is deleted again if the user leaves it and answers 否. After a failure the tables are as they
// were, and the screen still shows what was typed. The header says what a stored document has not done yet, and one
// that was reopened is not left without a question. No document is posted twice or changed after its posting, even if
// several people have it open, and none is stored that names a deleted partner, product, warehouse, account or member
// of staff.
class w_frame_twodw_md_3_inf_dj_with_check : public w_frame_twodw_md_3
{
    Q_OBJECT
public:
    explicit w_frame_twodw_md_3_inf_dj_with_check(const document_controls &controls = {});

    // --- settings, made in constructors -------------------------------------------

    QString i_s_no_tablename, i_s_no_fieldname = "fplsh"; // table of the documents, and its column with their number
    QString i_s_no_fieldnameex;                           // column with a second number to find documents by
    QString i_s_kind;                                     // prefix of their numbers, "XSD"
    QString i_s_where;                                    // condition that limits the window to that kind
    QString i_s_main_no_fieldname = "fplsh", i_s_main_stat_fieldname = "stat"; // columns of dw_main
    QString i_s_main_date_fieldname;
    QString i_s_line_key, i_s_line_qty;                // columns of the lines: product; quantities, separated by commas
    QString i_s_line_table;                            // prefix of the lines' own columns, "p_spxsdetail_"
    QString i_s_line_name = "p_spxxb_spmc";            // column by which questions name a line
    QString i_s_scan_quantity = "sjsl";                // gets the cursor after a scan: loose units, or packages
    QList<std::pair<QString, QString>> i_product_cols; // what a line takes over from the list of products
    bool i_b_drop_empty = false;                       // 商品 deletes lines without a product
    bool i_b_takes_stock = false;                      // goods leave the first warehouse of of_warehouses
    QString i_s_picker;                                // the dialog of 查询; without one it asks for a number
    QStringList i_partner_cols;                        // columns of dw_main that choosing a partner fills in
    QString i_s_noparty = "请指定客户!";               // shown when the partner is missing
    QString i_s_noproduct = " 第 %1 行没有指定商品!";  // %1 is the line
    // Shown until 完成: what has not happened yet; in the next line, when the user should press the buttons.
    QString i_s_undone = "单据还没有完成\n核对好了";
    int i_i_lock = completed, i_i_normal = 0;
    int i_l_work_mode = 48242616; // what a document can do; nothing reads it

    QString i_s_no;        // number of the document shown
    bool ibcancel = false; // a completed document is being reopened
    struct {
        QPointer<w_frame> window;
        QString classname;
    } i_opener; // of a payment: the document window whose 结算 has opened it

    // --- what a window supplies, in the order of the calls ----------------------------

    virtual int wf_autocheck() { return 0; }  // 自动核对
    virtual QString wf_check() { return {}; } // why the document cannot be completed, or ""
    // Then pfc_validate, and this: adds what wf_agreed asks the user, all in one box.
    [[nodiscard]] virtual SqlError wf_questions(QList<question> &questions) const;
    // The next three run under the write lock, so they must not open a message box before a ROLLBACK. What they read
    // stays true until the COMMIT.
    virtual QString wf_getno(); // for a new document, and again if another desk has taken that number
    virtual QString wf_recheck(bool /*completing*/) { return {}; } // why it cannot be saved or completed, or ""
    virtual QString wf_oper() { return {}; }                       // posts it without COMMIT; "" or the error
    virtual void wf_lock(bool /*locked*/) { }                      // the document can, or cannot, be changed now

    // --- documents ----------------------------------------------------------------------

    Q_INVOKABLE int wf_goto_no(const QString &number); // shows that document
    bool of_islocked() const;                          // completed, as last read or saved

    // --- steps that several documents share ----------------------------------------------

    QString of_linecol(const QString &column) const { return i_s_line_table + column; }
    // 商品: adds lines for the products that the user chooses in the dialog `picker`; `after` completes each new line.
    // Moves the cursor to the quantity of the first new line or, if there is none, to the code of the next line.
    int of_choose(const QString &picker, std::function<void(int row)> after = {});
    // Posts these movements or, if `direct`, these counted stocks, on the document's date.
    QString of_move(const QList<n_cst_spec::movement> &goods, bool direct = false);
    // 取消完成: reverses the posting by running wf_oper with the opposite of this quantity, and reopens the document.
    // Refuses that if a payment or an invoice names the document.
    int of_reopen(const QString &quantity);
    // The same for another sort of posting. `takeback` reverses it under the write lock and returns "" or the error,
    // which `tell` shows after the ROLLBACK.
    int of_unlock(const std::function<QString()> &takeback, int (*tell)(const QString &));
    // 结算: opens the payment window for this partner and document, if the user may use the menu item `key`.
    int of_pay(const QString &partycolumn, const QString &key, const QString &window);
    // Both take the number of a document, "XSD040210001". The first returns the menu item for opening balances and
    // prepayments. The second returns a paragraph for refusals: how to undo a completed payment there, or "".
    static QString of_dealings(const QString &document);
    static QString of_howtoundo(const QString &document);
    // Called before a print: selects the firm's own forms as paper, if it uses any.
    void of_paper();
    // Refuses the first product that is on two lines; "" if there is none.
    QString of_twice(const QString &column);
    // A paragraph for refusals: the delivered quantity is missing, and 自动核对 fills it in.
    QString of_howtodeliver() const;
    QString of_nameline(int row) const; // "第 2 行  雪碧"
    // A paragraph for refusals that a mistake may have caused: the cells that look wrong, or "".
    QString of_maybewrong() const;

    // The numbers of a line of goods. Those for which it has no cell are null.
    line_numbers of_numbers(int row) const;
    virtual QString of_numbercol(const QString &name) const; // the column of a member of line_numbers

    // What the header says of a document that is not completed: the advice or, once stored, i_s_undone with the buttons
    // to press; otherwise "".
    virtual QString of_undone() const;

    int pfc_open() override;
    bool wf_catchup() override;
    bool wf_agreed() override;
    int scanned(const QString &code) override;
    void of_activated() override; // an untouched new document takes the number that is next now
    bool of_need_save() override { return isprinted() || isedited(); }
    bool of_mustask() override;
    QString of_leavequestion(const QString &text) override;
    bool of_confirmed() override;
    void of_declined() override;
    int pfc_close() override;
    int pfc_full_update() override;
    int pfc_rollback() override;
    int pfc_btn_new_click() override;
    int pfc_btn_query_click() override;

protected:
    friend class document_lines;
    // Set while the user expects the document shown to be completed: the beginning of the question that is asked before
    // the window leaves it, with its number as %1.
    QString i_s_expected;

    virtual bool of_iswritten(int line) const { return hasproduct(line) || hasquantity(line); }
    virtual QList<Value> of_warehouses(int /*line*/) const { return {}; } // to or from which the line moves goods
    virtual void of_productschanged(int /*first*/, int /*last*/) { }      // called once the product columns are filled
    virtual bool isedited(); // since it was stored, or begun; not if just a partner was chosen
    // What the user should do before entering this document, in two lines like i_s_undone, or "".
    virtual QString of_advice() const { return of_nowarehouse(); }
    void of_advise(); // shows the advice for what is true now
    // Adds the cells that were probably typed by mistake; each text also names the cell.
    [[nodiscard]] virtual SqlError of_findmistakes(QList<mistake> &mistakes) const;
    // By line: the usual price, with which a typed one is compared. Null, or no line at all, if there is none.
    virtual Reading<QList<Value>> of_usualprices() const { return QList<Value>(); }

    QList<Value> of_products() const;                        // of the lines, in their order
    using stock = QHash<std::pair<qint64, qint64>, Decimal>; // by warehouse and product
    Reading<stock> of_readstock() const;                     // of the lines' products
    static Reading<bool> of_isexact();

    bool isstored() const;                               // otherwise it is new
    bool isprinted() const { return i_since.isprinted; } // stored only for a print: the user has not saved it yet
    bool of_mayrestore() override { return true; }       // a new document asks whether to save it
    bool of_prefersyes() override; // not once others have changed the document, nor if the user has only looked at it
    int of_delete_main() override;
    int of_print(bool preview) override; // stores first; refuses a document that others have changed since it was read
    void of_delete_detail() override;    // then moves the cursor to an empty line, for the product to enter instead
    QString of_refuse(u_dw &grid, int row, const QString &column, const QString &text) override;

private:
    friend class document_header;
    int begin();
    void leave(); // before the window shows another document
    void dropunwanted();
    void setuntouched(); // marks the document as not edited
    void relist();
    void renew(); // rereads the lists for the first product after the document was begun, shown or saved
    int show(const QString &number);
    void neighbour(bool next);
    bool complete();                             // false after a message box
    bool finish();                               // false after a message box
    void tellseen(const QString &no, QDate day); // shows which goods have to be counted again
    void setkept();                              // the user has saved the document
    bool carryout(int status, const std::function<QString()> &work, int (*tell)(const QString &));

    bool of_prepare();
    bool isvalid();                                     // false after a message box
    void setanswered(const QList<question> &questions); // they are then not asked again
    QString textof(const question &question) const;
    QString keyof(const question &question, const mistake &line) const;
    [[nodiscard]] SqlError of_findheldback(QList<question> &questions) const;
    QString of_nowarehouse() const; // where the user enters the warehouses that the company lacks, or ""
    bool hasproduct(int row) const;
    bool hasquantity(int row) const;
    bool haslines() const;   // not only empty ones
    bool isexpected() const; // i_s_expected applies
    bool renumber();
    Reading<bool> isasread();
    bool claim(int status);
    QString whatisgone();
    bool recheck(bool completing);
    QString whyfinal() const;
    void settle();
    // Keeps the visible lines in place on the screen, whatever `change` does. The next key scrolls to the cursor.
    void keepstill(const std::function<void()> &change);
    QString number() const { return dw_main.getitem(dw_main.getrow(), i_s_main_no_fieldname).text(); }
    QDate dateof(const QString &column) const { return dw_main.getitem(dw_main.getrow(), column).date(); }
    QString condition() const { return i_s_where.trimmed().isEmpty() ? QString() : " and (" + i_s_where + ")"; }

    uo_printer iuoprinter{this};

    // What has happened to the document shown since it was begun or read. Once the user saves it, the first two are
    // false.
    struct {
        bool isprinted = false;  // stored only for a print, and deleted again if the user does not want it
        bool isrefused = false;  // the edits could not be stored; if it was printed, only they are then dropped
        bool isunwanted = false; // the user has answered 否 when asked whether to save
        bool isoutdated = false; // others have changed it, so it cannot be saved any more
    } i_since;
    QString i_s_advice;       // as last read
    QSet<QString> i_answered; // what the user has answered with 确定, or had completed before reopening the document
    bool i_b_waits = false;   // the next product rereads the lists, as prices or packages may have changed
    // Whether the last line was empty before the save, and whether the cursor was in it; settle restores both.
    bool i_b_emptyline = false, i_b_atemptyline = false;

public:
    u_tbbr &uo_prior = of_addbutton(uo_query, "uo_prior", "上一张", "prior", [this] { neighbour(false); });
    u_tbbr &uo_next = of_addbutton(uo_query, "uo_next", "下一张", "next", [this] { neighbour(true); });
    button uo_autocheck{this, completing, "自动核对", "check", [this] { of_accept() && wf_autocheck(); }, "F9"};
    button uo_lock{this, completing, "完成", "lock", [this] { complete(); }, "Ctrl+Return"};
};

using w_frame_twodw_md_3_inf_dj = w_frame_twodw_md_3_inf_dj_with_check;
