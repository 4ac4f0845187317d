#pragma once

#include "services/n_cst_resize.h"
#include "uibase/data/n_ds.h"
#include "uibase/grid/u_dw_base.h"

class Menu;
class m_dw_pop;
class u_dw_srv;
struct paste_identity;
struct paste_plan;

// What the menu of a grid needs from the print manager that prints it.
class print_titles
{
public:
    bool i_b_use_keyword = false; // the user may set the titles
    virtual int of_showsettitle() = 0;

protected:
    ~print_titles() = default;
};

// The grid with which windows show and edit their rows.
//
// Every change of a cell, typed or made by code, raises its hooks. Enter moves from cell to cell and from the last one
// into a new row; changed cells are blue; the right button opens a menu; the widths that the user gives to columns are
// kept.
class u_dw : public u_dw_base
{
    Q_OBJECT
public:
    explicit u_dw(ControlOwner *owner, const Design &design = {});
    ~u_dw() override;

    // --- settings, read once by the constructor event unless noted ------------

    bool i_b_auto_addrow_when_downarrow = true; // Down or Enter at the very end appends a row; read at each key
    bool i_b_enter_stays = false; // in the last cell if it appends no row: the next text must not go into another grid
    int i_l_modified_data_color = gci_dw_modified_color; // of changed cells
    bool i_b_dont_scrollrow = false;                     // the current row stays; read at each move
    bool useappbkcolor = true;                           // the background that all grids share, if there is one
    bool i_b_twocolor_gridrow = false;
    bool i_b_doubleclicksort = false; // by a double click on a heading; read at each click
    bool i_b_autodecimalformat = false;
    bool i_b_can_copy = false;          // the menu copies and pastes rows
    bool i_b_can_copyfromexcel = false; // it pastes from spreadsheets; columns 1 and 2 have to be a code and a name
    QString i_s_sizecol;                // for that: the column that distinguishes goods with the same name
    QString i_s_barcodecol;             // for that: the column of their bar codes
    bool i_b_nulldddw_retrieve_when_dropdown = true;                     // an empty list is read when it opens
    bool akleft = true, aktop = true, akright = false, akbottom = false; // the window's edges that it is anchored to

    // Stores a menu of the window in om_popup; the right button still opens the grid's own.
    int of_changepopup(std::unique_ptr<Menu> popup); // -1 for null

    // --- rows ----------------------------------------------------------------------

    int setitem(int row, Col column, const Value &value) override; // with pfc_itemchanged

    QString of_getcolnamebyfieldname(const QString &field) const; // "" when no column shows that field
    Item of_getdwofromname(const QString &column) const;          // case-sensitive, among the first 48; empty for none
    int of_fulltextfind(const QString &text) const;               // the first row with a cell that shows it; 0 for none

    // --- drop-down columns -------------------------------------------------------

    // `listcolumn` of the list entry for the value in a cell; "" or 0 if there is no entry.
    QString of_getdddwitemstring(int row, const QString &column, const QString &listcolumn) const;
    int of_getdddwitemnumber(int row, const QString &column, const QString &listcolumn) const;
    Decimal of_getdddwitemdecimal(int row, const QString &column, const QString &listcolumn) const;
    QString of_getdddwitemany(int row, const QString &column, const QString &listcolumn) const; // as the list shows it
    QString of_getdddwitemstringex(const Value &key, const QString &column, const QString &listcolumn) const;
    QString of_getdisplay(int row, const QString &column) const; // the text that the cell shows; "" for none

    // Whenever the value in `column` changes, `listcolumn` of its list entry is copied into `to`; emptying the cell
    // empties `to` too.
    void of_linktodddw(const QString &column, const QString &listcolumn, const QString &to);
    void of_refreshlink(int row, const QString &column, const Value &key);        // copies it now
    int of_setitemmustindddw(int row, const QString &column, const Value &value); // 0 unless the list has it
    QString of_dddwshow() const; // where the open list is on the screen: "left:120right:380"; "" for none

    // --- appearance; lost when another definition is loaded --------------------

    void of_set_modified_item_color(int colour);
    void of_twocolorrow();
    void of_autodecimalformat();              // 12, 12.5, 12.25; columns with a format of their own keep it
    void of_showsetcolvisible();              // the user chooses the columns
    void of_showagain(const QString &column); // one that the user has hidden
    void of_settitle();                       // the user sets the titles of the print

    // --- clipboard -----------------------------------------------------------------

    virtual void of_copy();                                               // all rows shown, into i_ds_clipboard
    void of_paste(const GridCore &rows);                                  // from of_pasterow on, by column number
    void of_pastefromexcel();                                             // if the user accepts what it will do
    std::optional<Value> of_pastedvalue(int column, const QString &text); // as if typed; nothing if it does not fit
    int of_setitem(int row, int column, const QString &text);             // stores that; -1 if it does not fit

    QString i_s_id; // names of window and grid: the key under which column widths are kept
    print_titles *i_u_dw_pm = nullptr;
    std::unique_ptr<n_ds> i_ds_clipboard; // null until the first copy

    // --- hooks -----------------------------------------------------------------------

    int pfc_init() override;
    virtual int pfc_version_control() { return 0; } // the window adapts the definition
    virtual int pfc_after_version_control();
    // The value of a cell changes. If the user has typed it, pfc_after_itemchanged follows, whose base version stores
    // it; until then the row may hold the old one. The return value is ignored: only itemchanged can refuse.
    virtual int pfc_itemchanged(int /*row*/, const QString & /*column*/, const QString & /*data*/) { return 0; }
    virtual int pfc_after_itemchanged(const QString &column, int row);
    virtual int pfc_beforte_doubleclickedsort(const QString & /*column*/) { return 0; } // anything but 0 prevents it
    virtual int pfc_copy();
    virtual int pfc_paste(GridCore &rows);
    virtual int pfc_paste_item(const QString & /*column*/, int /*clipboardrow*/) { return 1; } // 1 pastes the cell
    virtual int pfc_pastefromexcel();
    int pasting() override; // Ctrl+V pastes the cells of a spreadsheet like the menu

    // --- events of the platform --------------------------------------------------------

    int constructor() override;
    int destructor() override;
    int resize(int sizetype, int width, int height) override;
    int other(int wparam, int lparam) override;
    int keydown(int key, int flags) override;
    int doubleclicked(int x, int y, int row, const Item &dwo) override;
    int rbuttonup(int x, int y, int row, const Item &dwo) override;
    int editchanged(int row, const Item &dwo, const QString &data) override;
    int itemchanged(int row, const Item &dwo, const QString &data) override;
    int dwndropdown() override;
    int rowfocuschanging(int oldrow, int newrow) override;

protected:
    QString of_explaininvalid(int column, const QString &data) const override;
    void of_showmissing(int row, const QString &field) override;
    bool beginrow() override;

    bool isreadonly() const;
    virtual int of_pasterow() const;    // the first row to paste over; 0 = below the last one
    void copyrows(int first, int last); // into i_ds_clipboard, which is emptied first
    virtual void preparepopup();        // enables what can be done now
    // The records of the grid's table that the grid does not show. Returns an error text, empty on success.
    virtual QString of_readothers(QList<paste_identity> & /*others*/) { return {}; }

    std::unique_ptr<m_dw_pop> i_m_popup; // grids with headings have one
    std::unique_ptr<Menu> om_popup;

private:
    struct Link {
        QString column, listcolumn, to;
    };

    void of_carryout(const paste_plan &plan);
    int of_setpasted(int row, int column, const Value &value); // and the columns linked to it
    Value listedkey(int column, const QString &text);
    void filllist(const QString &column);

    n_cst_resize i_nvo_resize;
    std::unique_ptr<u_dw_srv> i_dwsrv;
    QList<Link> i_linktoddw;
    QString i_s_old_sort_col, i_s_old_sort_order;
    bool i_b_besiderows = false; // the menu was opened outside the rows, and pastes new ones
};
