#pragma once

#include "uibase/data/s_rect.h"
#include "uibase/grid/n_typeahead.h"
#include "uibase/grid/u_dw.h"

class u_dwinput_excelflag_pop;

// The grid with code lists, generated keys and searchable drop-down lists.
//
// New rows get defaults and the next code, lists are searched while the user types, rows can be dragged to another
// place, and a save numbers the lines and allocates the keys. Lists of columns are written as "khcode,#3".
class u_dw_custom : public u_dw
{
    Q_OBJECT
public:
    explicit u_dw_custom(ControlOwner *owner, const Design &design = {});

    // --- settings, made in constructors -------------------------------------------

    bool i_b_auto_set_dict = true;      // columns named in t_dictlist show their code list
    bool i_b_always_show_arrow = false; // otherwise only the current cell shows its drop-down arrow
    bool i_b_dddw_defaultvalue = true;  // drop-downs of a new row: as in the row above, in row 1 the first entry
    bool i_b_if_zerorow_then_addrow = false;
    QString i_s_autouniquefiltercol;           // columns whose lists are searched while the user types
    bool i_b_offer_again = false;              // those lists also offer what another row has
    QString i_s_autoinccol;                    // columns whose new codes follow the one above
    QString i_s_fillrownumcol;                 // numbered 1 to n before each save
    QString i_s_fillsequencecol, i_s_sequence; // the key of new rows and the table that allocates it
    int i_i_sequencefilltype = 0;              // 3 = a key for each, 2 = one for all, 1 = only for a given row
    bool i_b_drag_move_row = false;            // with the mouse, or Ctrl with Up or Down
    QString i_s_drag_move_row_col;             // the column where a drag begins; empty = any
    QString i_s_dragrowpic = QStringLiteral("pic\\ico\\exchange.ico");
    bool i_b_excel_flag = false; // a button in the cell opens a larger edit; Shift+click frames a block of cells

    // --- operations ------------------------------------------------------------------

    // Defaults are not an edit: the new row has the status New, and no save writes it until it is changed.
    int insertrow(int before) override;

    // Gives a column the code list `dictname`. 0 unless exactly one list has that name; -1 for a column without width
    // or a failed read. Without arguments: all columns, by their own names.
    int of_set_dict();
    int of_set_dict(const QString &column, const QString &dictname);

    // Numbers the rows in their present order. An untouched row stays New.
    void of_fillrownum(u_dw &grid, const QString &column);
    // Allocates keys for edited rows without one, each by a new row in a counter table. Returns 1, 0 if there is
    // nothing to do, or -1 with the reason in usemessage.stringparm. No COMMIT.
    static int of_fillautoinc(u_dw &grid, const QString &column, const QString &sequence, int filltype, int currentrow);
    int of_fillselfautoinc(const QString &column, const QString &sequence, int filltype, int currentrow)
    {
        return of_fillautoinc(*this, column, sequence, filltype, currentrow);
    }
    // The same for a table whose keys the database generates; `sequence` is its name. Nothing is inserted: the rows
    // have to go into that table before the COMMIT.
    static int of_fillsequence(u_dw &grid, const QString &column, const QString &sequence, int filltype,
                               int currentrow);

    // The numbers of the listed columns; 0 and a message box for a name that the grid lacks.
    static QList<int> of_decode_col_name_to_col_num(const GridCore &grid, const QString &columns);
    bool of_isautouniquefiltercol(int column) const;
    void of_restorefilterdddw(int column); // shows the whole list again; 0 = of all columns
    bool of_refreshdddw();                 // reads the lists again; false if one could not be read
    void of_show_arrow(bool always);

    // With i_b_excel_flag: the button, and the framed block by column and row numbers; left -1 = none.
    void of_openinputpop();
    void of_resetpoppos();
    s_rect of_getselection() const { return i_r_selection; }
    void of_setselection(const s_rect &block);
    void of_drawexcelflag(QPainter &painter) const;

    // --- hooks and events ----------------------------------------------------------------

    // A default for the first row, taken from the list; anything but 0 leaves the cell empty.
    virtual int pfc_set_dddw_defaultvalue(const QString & /*column*/, const Value & /*value*/) { return 0; }

    int constructor() override;
    int destructor() override;
    int pfc_afterinsertrow(int row) override;
    int pfc_beforeupdate(bool accept, bool resetflag) override;
    int pfc_zerorows() override;
    int keydown(int key, int flags) override;
    int clicked(int x, int y, int row, const Item &dwo) override;
    int dragdrop(Control *source, int row, const Item &dwo) override;
    int editchanged(int row, const Item &dwo, const QString &data) override;
    int dwndropdown() override;
    int itemchanged(int row, const Item &dwo, const QString &data) override;
    int itemfocuschanged(int row, const Item &dwo) override;
    int rowfocuschanging(int oldrow, int newrow) override;
    int retrievestart() override;
    int wm_paint(QPainter &painter) override;
    bool isunclear() override;

protected:
    bool findlists() override;
    void listscame() override;
    void of_beginanew(int row); // gives an untouched row its defaults again

private:
    n_typeahead *typeahead(int column); // null for a column without a list
    bool isunlisted(int column, const QString &data) const;
    bool readdefinitions(n_ds &lists, const QStringList &names, std::function<int()> again);
    GridCore *showdict(const QString &column, const QString &dictid, bool allowedit);
    void sizedict(const QString &column);
    void numberrow(u_dw &grid, int row, const QString &column, int number);
    void moverow(int from, int to);

    QList<int> i_i_autoinccol_num;
    std::vector<n_typeahead> i_typeahead;
    QList<std::function<int()>> i_undefined; // retries for code lists whose definitions could not be read
    int i_l_dragedrow = 0;
    QPointer<u_dwinput_excelflag_pop> u_pop;
    s_rect i_r_selection;
};
