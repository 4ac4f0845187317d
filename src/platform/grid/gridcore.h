#pragma once

#include "platform/grid/definition.h"
#include "platform/grid/expression.h"
#include "platform/grid/gridtypes.h"
#include "platform/sql/transaction.h"

#include <QHash>
#include <QString>

#include <functional>
#include <memory>
#include <optional>
#include <vector>

class GridChild;
class GridTrace;
class RowStore;
struct Row;

// A definition, its rows and the operations on them: all of a grid but the screen. Datastores, drop-down lists and the
// grids on windows descend from it, so a function that takes any grid takes a GridCore&.
//
// Rows and columns are numbered from 1. Operations return 1 or -1 unless stated otherwise. Application grids extend the
// virtual operations; the versions here raise only the events below and call no virtual operation themselves.
class GridCore : protected ExpressionScope
{
public:
    GridCore();
    GridCore(const GridCore &) = delete;
    GridCore &operator=(const GridCore &) = delete;
    virtual ~GridCore();

    // --- definition ----------------------------------------------------------

    // Both discard the rows and the drop-down lists, end any sharing, raise no events and keep the transaction. On -1
    // the grid is unchanged.
    virtual int create(const QString &text, QString &err);
    virtual int setdataobject(const QString &name);
    QString dataobject() const { return dataobject_; } // "" after create()

    QString describe(const QString &path) const override; // also evaluate('expression',row)
    // Whether this is a valid expression here and can be computed for the row; null counts as a result.
    bool computes(const QString &expression, int row) const;
    // Skips wrong statements, logs a warning about the first and returns its error, or "". If an object may be missing,
    // the caller asks definition().find() first.
    virtual QString modify(const QString &statements);
    int setvalues(Col column, const QList<std::pair<QString, QString>> &shown_and_stored);
    const Definition &definition() const { return *definition_; }
    int columnnumber(Col column) const; // 0 for an unknown one
    // The value of a property in one row, with its expression evaluated.
    Value property(const GridObject &object, Prop property, int row) const;
    // The text that a cell or computed field shows.
    QString displaytext(const GridObject &object, int row) const;
    QString unitof(const GridObject &cell, int row) const; // stands behind its number, and may be typed there

    // --- rows ----------------------------------------------------------------

    int rowcount() const override;
    int getrow() const { return current_; }
    int modifiedcount() const;
    quint64 revision() const override; // changes whenever rows change
    int deletedcount() const;
    int filteredcount() const;

    virtual int insertrow(int before); // 0 appends; returns the new row's number
    virtual int deleterow(int row);    // 0 = the current one
    virtual int reset();
    virtual int scrolltorow(int row);
    int restorerow(int row);
    int rowsmove(int first, int last, Buffer from, int before, Buffer to);
    virtual int rowscopy(int first, int last, Buffer from, GridCore &target, int before, Buffer to);

    // Stores the value and marks the cell as changed, even if the value is the same.
    virtual int setitem(int row, Col column, const Value &value);
    int setcell(int row, Col column, const Value &value); // the same without what application grids add to setitem()
    Value getcell(int row, Col column) const;

    // With original, returns the value last retrieved or saved. For a missing cell, returns null and raises error.
    Value getitem(int row, Col column, Buffer buffer = Primary, bool original = false) const;
    Value getitemstring(int row, Col column, Buffer buffer = Primary, bool original = false) const;
    Value getitemnumber(int row, Col column, Buffer buffer = Primary, bool original = false) const;
    Value getitemdecimal(int row, Col column, Buffer buffer = Primary, bool original = false) const;
    Value getitemdate(int row, Col column, Buffer buffer = Primary, bool original = false) const;
    Value getitemdatetime(int row, Col column, Buffer buffer = Primary, bool original = false) const;

    // Column 0 is the row itself.
    RowStatus getitemstatus(int row, Col column, Buffer buffer) const;
    int setitemstatus(int row, Col column, Buffer buffer, RowStatus status);
    virtual int resetupdate();

    qint64 getrowidfromrow(int row) const; // an id for the row's whole life, 0 for no row
    int getrowfromrowid(qint64 id) const;  // 0 when the row is not shown

    // All buffers, statuses, originals and the current row; cheap to copy.
    using FullState = std::shared_ptr<const struct GridState>;
    FullState getfullstate() const;
    // Restores it exactly, without events. Without currentrow the present record stays current.
    int setfullstate(const FullState &state, bool currentrow = true);

    int selectrow(int row, bool on); // 0 = all
    bool isselected(int row) const;
    int getselectedrow(int after) const;

    // Until the other grid gets a new definition, it shows the same rows, order, filter and statuses, with its own
    // layout and current row.
    int sharedata(GridCore &other);

    // --- search and order ----------------------------------------------------

    // The first match, 0 for none, -1 for a bad expression; backwards when first > last.
    int find(const QString &expression, int first, int last) const;
    int findvalue(Col column, const Value &value, int first, int last) const; // without quoting
    int setfilter(const QString &expression);                                 // "" = none
    virtual int filter();
    // Filters by a function instead, which is called for all rows in their order; null shows all rows. For searches at
    // each keystroke. The next filter() ignores it.
    int filterby(const std::function<bool(int row)> &shown);
    int setsort(const QString &columns); // "khdm a, #3 d"
    virtual int sort();

    // --- database ------------------------------------------------------------

    virtual int settransobject(Transaction &transaction);
    Transaction *transaction() const { return transaction_; }
    int setsqlselect(const QString &select);

    // The row count, -1 after a failure. Arguments by position; missing ones are null.
    virtual int retrieve(const Arguments &args = {});
    // The same without arguments, for rows that are not changed here. A server sends them only if they have changed
    // since the last call.
    int refresh();
    // Writes the pending changes through the transaction, without COMMIT. They stay pending on -1, and without
    // resetflag also on 1.
    virtual int update(bool accept = true, bool resetflag = true);
    int updatedeleted(); // only the DELETEs
    // Whether the table's rows with this value in the column are still exactly those read, compared as in update().
    Reading<bool> isasread(Col column, const Value &value);

    // --- drop-down lists -----------------------------------------------------

    GridCore *getchild(Col column) const; // null for a column without one
    // Reads the lists that have no rows yet. insertrow() and retrieve() do so, and a list that could not be read is
    // tried again whenever it is needed. False, after listfailed(), if one still cannot be read.
    bool readlists();
    // The value of childcolumn in the list's row with that key, which may be filtered out or deleted.
    Value lookup(Col column, const Value &key, Col childcolumn) const;

    // --- entry, as the cell editor or a test drives it -----------------------

    int getcolumn() const; // 0 if Tab reaches no cell of the current row
    QString getcolumnname() const;
    virtual int setcolumn(Col column);
    virtual int accepttext(); // -1 when the text stays pending
    QString gettext() const;  // what the current cell's editor holds

    // The user changed the editor's text to this, which includes the characters of a mask, but is "" when blank.
    void edittext(const QString &text);
    // The user picked a list entry or a date, spun to another value or ticked the cell's box. The value is stored at
    // once, by the rules of accepttext().
    int pickvalue(const QString &stored);
    int tick();
    void canceledit(); // Esc
    // The focus went to another control. Inside a commit this does nothing: a message box has taken the focus.
    void leaveeditor();
    bool iscommitting() const { return commit_ != Commit::None; } // inside itemchanged or itemerror
    bool ispending() const;                                       // the user changed the text and it is not yet stored
    bool istyped() const;                                         // pending, and typed rather than picked
    bool isrefused() const;                                       // pending because it was refused
    // Whether the typed text fits several entries of the open list, of which the user has to choose one. Enter and Tab
    // choose the one where the list's cursor is; a click on another cell does not.
    virtual bool isunclear() { return false; }

    // The user goes to another cell: stores what is pending, then moves, with the events for a new row or cell. If the
    // column cannot be entered, only the row changes. -1 if the old cell stays current.
    int moveto(int row, int column);
    // The same for keys that move up and down. A series of them stays in one column, even if rowfocuschanged moves the
    // cursor to a different one on the way.
    int gotorow(int row);
    // The next or previous cell that Tab reaches from there; row 0 = none, the
    // focus leaves the grid. From column 0 the first or last one of that row.
    struct Cell {
        int row = 0, column = 0;
    };
    virtual Cell nextcell(Cell from, bool forward) const;
    bool canenter(int row, int column) const;   // visible, in the tab order and not protected
    bool iseditable(int row, int column) const; // the same in a grid that is not read-only
    bool istypable(int row, int column) const;  // takes free text, not only list entries or a tick
    bool ischecked(int row, int column) const;  // the state of a check box

    // The list of the current cell: the rows of its child, or its fixed values. The user opens it (arrow, F4,
    // Alt+Down), and with dddw.showlist=yes typing does, too. When keys move its cursor, the cell shows that row as if
    // it had been typed.
    int openlist(); // raises dwndropdown; -1 if there is none or it cannot be read
    void closelist();
    bool islistopen() const;
    int listrow() const; // where its cursor is, 0 = nowhere
    int listcount() const;
    int picklistrow(int row);                   // the user clicked it
    void returntotyped();                       // after arrow keys in the list, typing resumes the text typed before
    void forgettyped() { edit_.typed.clear(); } // after a click in the cell, typing changes the text shown

    // Keys, by the codes of keydown. While a list is open, listkey() comes first. A key that it leaves to the grid
    // raises keydown and then goes to gridkey().
    enum class Key { Used, ForGrid, ForText, ForWindow };
    Key listkey(int key);
    Key gridkey(int key, int flags); // Tab, Enter, Esc, Space, Up and Down

    // --- events --------------------------------------------------------------

    virtual int editchanged(int row, const Item &dwo, const QString &data);
    virtual int itemchanged(int row, const Item &dwo, const QString &data); // 1 refuse and stay, 2 store nothing
    virtual int itemerror(int row, const Item &dwo, const QString &data);   // 1 refuse, 2 accept, 3 cancel the edit
    virtual int rowfocuschanging(int oldrow, int newrow);                   // 1 keeps the row
    virtual int rowfocuschanged(int row);
    virtual int itemfocuschanged(int row, const Item &dwo);
    virtual int dwndropdown();   // the user opens the list of the current cell
    virtual int retrievestart(); // 1 = do not retrieve
    virtual int retrieveend(int rowcount);
    virtual int updateend(int inserted, int updated, int deleted);
    virtual int dberror(int code, const QString &text, const QString &sql, Buffer buffer, int row); // 1 = reported
    virtual int error(int number, const QString &text, const QString &object, const QString &script, int line,
                      int action); // 1 = ignore it: it is not even logged

protected:
    // --- what a view adds; no-ops without one --------------------------------

    virtual void layoutchanged() { }            // a new definition, or modify()
    virtual void rowschanged() { }              // new rows, or a new order
    virtual void cellchanged(int /*row*/) { }   // values or statuses of a row; 0 = of any row
    virtual void currentchanged() { }           // current row or column
    virtual void editorchanged() { }            // its text, unless the user typed it, or its list
    virtual void textrefused() { }              // the refusal has been reported; the user goes on in that cell
    virtual void showtext(const QString &text); // a message of the grid itself; without a view it is logged
    virtual void listfailed(const QString &text) { showtext(text); } // why a list cannot be read
    virtual QString viewproperty(const QString &path) const;         // grid.firstrowonpage and the like; "" = not known

    // Gives columns the lists that the database defines for them; false = to be called again.
    virtual bool findlists() { return true; }
    virtual void listscame() { } // lists were read late: rows may have been added without them
    // Typing these finds a list entry, too.
    virtual QString initials(const QString & /*name*/) const { return {}; }

    // Calls an event. An exception stops here: it is reported, and 0 is returned.
    virtual int callevent(const std::function<int()> &event);

    Item itemof(const GridObject *object) const;

    // Every event is raised through one of these (gridtrace.h), which trace it and stop exceptions. ask() returns what
    // the event returned:
    //     if (ask("retrievestart", &GridCore::retrievestart) == 1)
    template <typename... P, typename... A> int ask(const char *name, int (GridCore::*event)(P...), const A &...args);
    template <typename... P, typename... A> void tell(const char *name, int (GridCore::*event)(P...), const A &...args);

private:
    friend class GridChild;
    friend class GridTrace;

    // What expressions see.
    int findcolumn(QStringView name) const override;
    ColType columntype(int column) const override;
    std::shared_ptr<const Expression> computed(QStringView name) const override;
    const Value &cell(int row, int column, bool original) const override;
    bool isrownew(int row) const override;
    QString lookupdisplay(int row, int column) const override;
    void expressionfailed(const QString &expression, const QString &reason) const override;

    std::shared_ptr<const Expression> compiled(const QString &expression, QString *error = nullptr) const;
    // The same for what cells show: a bad expression raises error, once.
    std::shared_ptr<const Expression> compiledorreported(const QString &expression) const;

    void usedefinition(std::unique_ptr<Definition> definition, const QString &name);
    std::optional<QString> evaluated(const QString &path) const;
    QString typeofrows(int column) const;

    // Replaces the rows with those of another store: a new, empty one after create(), or another grid's.
    void userows(const std::shared_ptr<RowStore> &rows);
    // Runs a function that changes the order of the rows, or which rows are shown. Each grid stays on its record. If
    // that is gone, the row `otherwise` becomes current, or with 0 the row that took its number.
    void rearrange(const std::function<void()> &change, int otherwise = 0);
    const Value &missingcell(int row, const Col &column) const;
    void filterrows();
    struct SortKey {
        int column; // 0 = an expression
        std::shared_ptr<const Expression> expression;
        bool descending;
    };
    std::optional<std::vector<SortKey>> sortkeys(const QString &columns) const;
    Arguments bound(const QString &select, const Arguments &args) const;
    void reportrefusal(const QString &sql, Buffer buffer, int row);

    // How row operations treat a text that is being typed. It belongs to its record and moves with it automatically.
    void cellset(int row, int column);            // a stored value replaces a text typed into its cell
    void dropedit();                              // forgets the text, without an event
    void enterfirstcell();                        // after rowfocuschanged, when insertrow() has filled an empty grid
    bool readlist(int column);                    // like readlists(), for one column
    virtual bool islist() const { return false; } // a drop-down column's list: keeps every deleted row

    // The user's edit of a cell. It ends when another cell or record becomes current.
    enum class List : quint8 { Closed, Typing, Opened }; // Typing opens it only with dddw.showlist=yes
    struct Edit {
        qint64 record = 0;
        int column = 0;
        bool pending = false; // changed and not yet stored
        bool refused = false;
        QString text = {};                // as the editor shows it
        QString typed = {};               // before keys moved to an entry
        std::optional<QString> data = {}; // what was picked, or what the text stands for
        List list = List::Closed;
    };
    enum class Commit : quint8 { None, Changing, Refusing }; // inside itemchanged, inside itemerror

    bool isediting() const;
    Edit &editing(); // begins one if there is none
    int commit();
    int offer(); // checks the text, then asks the handlers
    int refuse(const Item &dwo, const QString &data);
    int storeedit();
    using Entry = std::pair<QString, QString>; // of a list: what cells show, and what they store
    Entry entry(int row) const;
    int entrymeant(const QString &typed) const; // its row, 0 = none
    bool findentry();                           // for the text, if only entries can be stored
    int pick(const Entry &entry);
    void hold(const Entry &entry); // as pending, unless the cell has it already
    void holdrow(int row);
    QString typeddata(const GridObject &column) const;
    QString begintext(int row, int column) const;
    QString setting(const GridObject &object, Prop property, int row) const;
    QString formatted(const GridObject &object, const Value &value, int row) const;
    const QList<int> &taborder() const;
    GridChild *child(int column) const;

    QString dataobject_;
    QString digest_; // of the rows that refresh() has read
    std::unique_ptr<Definition> definition_;
    std::shared_ptr<RowStore> rows_;
    Transaction *transaction_ = nullptr;
    mutable QHash<QString, std::shared_ptr<const Expression>> compiled_;          // by text
    mutable QHash<int, std::shared_ptr<GridChild>> children_;                     // by column, created on first use
    enum class Supply : quint8 { Unread, Missing, Read } lists_ = Supply::Unread; // since settransobject()

    int current_ = 0;
    int column_ = 0;
    Edit edit_;
    Commit commit_ = Commit::None;
    int upanddown_ = 0; // the column in which Up and Down stay, until something else moves the cursor
    mutable QList<int> taborder_;
    mutable int taborderof_ = -1; // revision of the definition
    GridTrace *trace_ = nullptr;
};
