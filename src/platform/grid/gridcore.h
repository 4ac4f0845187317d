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

// A definition, its rows, and what is done with them: everything of a grid but
// the screen. Datastores, drop-down lists and the grids on windows descend from
// it, so "any grid" as an argument is a GridCore&.
//
// Rows and columns count from 1. Operations answer 1 or -1 unless stated. The
// virtual operations are the ones that application grids extend; the versions
// here raise only the events below and call no virtual operation themselves.
class GridCore : protected ExpressionScope
{
public:
    GridCore();
    GridCore(const GridCore &) = delete;
    GridCore &operator=(const GridCore &) = delete;
    virtual ~GridCore();

    // --- definition ----------------------------------------------------------

    // Both drop rows, sharing and children, raise nothing and keep the
    // transaction. On -1 the grid is unchanged.
    virtual int create(const QString &text, QString &err);
    virtual int setdataobject(const QString &name);
    QString dataobject() const { return dataobject_; } // "" after create()

    QString describe(const QString &path) const override; // also evaluate('expression',row)
    // Whether it is an expression of this grid that can be computed for the row, if only to null.
    bool computes(const QString &expression, int row) const;
    // Skips wrong statements, warns of the first and answers what is wrong with it, else "". Whoever
    // names what may be missing asks definition().find() first.
    virtual QString modify(const QString &statements);
    int setvalues(Col column, const QList<std::pair<QString, QString>> &shown_and_stored);
    const Definition &definition() const { return *definition_; }
    int columnnumber(Col column) const; // 0 for an unknown one
    // A property as it is for one row, its expression evaluated.
    Value property(const GridObject &object, Prop property, int row) const;
    // The text that a cell or computed field shows.
    QString displaytext(const GridObject &object, int row) const;

    // --- rows ----------------------------------------------------------------

    int rowcount() const override;
    int getrow() const { return current_; }
    int modifiedcount() const;
    quint64 revision() const override; // another one after every change of rows
    int deletedcount() const;
    int filteredcount() const;

    virtual int insertrow(int before); // 0 appends; the new row's number
    virtual int deleterow(int row);    // 0 = the current one
    virtual int reset();
    virtual int scrolltorow(int row);
    int restorerow(int row);
    int rowsmove(int first, int last, Buffer from, int before, Buffer to);
    virtual int rowscopy(int first, int last, Buffer from, GridCore &target, int before, Buffer to);

    // Stores and marks the cell changed, also when the value is the same.
    virtual int setitem(int row, Col column, const Value &value);
    int setcell(int row, Col column, const Value &value); // the same, at the end of every propagation
    Value getcell(int row, Col column) const;

    // With original, the value last retrieved or saved. A missing cell gives null and raises error.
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
    // Exactly as it was, no events. Without currentrow the present record stays current.
    int setfullstate(const FullState &state, bool currentrow = true);

    int selectrow(int row, bool on); // 0 = all
    bool isselected(int row) const;
    int getselectedrow(int after) const;

    // The other grid shows the same rows, order, filter and statuses with its own
    // layout and current row, until it is created anew.
    int sharedata(GridCore &other);

    // --- search and order ----------------------------------------------------

    // The first match, 0 for none, -1 for a bad expression; backwards when first > last.
    int find(const QString &expression, int first, int last) const;
    int findvalue(Col column, const Value &value, int first, int last) const; // without quoting
    int setfilter(const QString &expression);                                 // "" = none
    virtual int filter();
    // By a function instead, which is asked about all rows in their order; null shows
    // them all. For searches at each stroke. The next filter() knows nothing of it.
    int filterby(const std::function<bool(int row)> &shown);
    int setsort(const QString &columns); // "khdm a, #3 d"
    virtual int sort();

    // --- database ------------------------------------------------------------

    virtual int settransobject(Transaction &transaction);
    Transaction *transaction() const { return transaction_; }
    int setsqlselect(const QString &select);

    // The row count, -1 after a failure. Arguments by position; missing ones are null.
    virtual int retrieve(const Arguments &args = {});
    // The same without arguments for rows that nobody changes here. A server sends them only
    // when they are no longer those of the last call.
    int refresh();
    // Writes what is pending through the transaction, without COMMIT. After -1
    // everything is pending as before. Without resetflag it stays pending anyway.
    virtual int update(bool accept = true, bool resetflag = true);
    int updatedeleted(); // only the DELETEs
    // Whether the table still holds just the rows that were read with this value in the column,
    // as update() would compare them.
    Reading<bool> isasread(Col column, const Value &value);

    // --- drop-down lists -----------------------------------------------------

    GridCore *getchild(Col column) const; // null for a column without one
    // Reads the lists that have no rows yet. Inserting or retrieving the first row does so, and whoever
    // needs a list that could not be read does it again. False after telling why one still cannot be.
    bool readlists();
    // Another column of the list's row with that key, from all its buffers.
    Value lookup(Col column, const Value &key, Col childcolumn) const;

    // --- entry: the cell editor, a person or a test on one side, the rules of --
    // --- storing on the other -------------------------------------------------

    int getcolumn() const; // 0 while Tab reaches no cell
    QString getcolumnname() const;
    virtual int setcolumn(Col column);
    virtual int accepttext(); // -1 when the text stays pending
    QString gettext() const;  // what the current cell's editor holds

    // The user changed the editor's text; this is the whole of it, under a mask in
    // its form, but "" when blank.
    void edittext(const QString &text);
    // The user picked a row of the open list, an entry of a fixed list or a date,
    // spun to another value or ticked the cell's box: stored at once, with the rules
    // of accepttext().
    int pickvalue(const QString &stored);
    int tick();
    void canceledit(); // Esc
    // The focus went to another control. A message box inside a commit commits nothing again.
    void leaveeditor();
    bool iscommitting() const { return commit_ != Commit::None; } // inside itemchanged or itemerror
    bool ispending() const;                                       // the user changed the text and it is not yet stored
    bool istyped() const;                                         // pending as it was typed, not as it was picked
    bool isrefused() const;                                       // it was to be stored, and stays as it is

    // Another cell by mouse or keys: stores what is pending, then moves, with the
    // events of a change of row or cell. A column that cannot be entered leaves the
    // column as it is. -1 when something kept the old cell.
    int moveto(int row, int column);
    // The same by keys that lead up and down. One after the other they stay in one column, also where the
    // rowfocuschanged of a row between has chosen another column.
    int gotorow(int row);
    // The next or previous cell that Tab reaches from there; row 0 = none, the
    // focus leaves the grid. From column 0 the first or last one of that row.
    struct Cell {
        int row = 0, column = 0;
    };
    virtual Cell nextcell(Cell from, bool forward) const;
    bool canenter(int row, int column) const;   // visible, in the tab order and not protected
    bool iseditable(int row, int column) const; // the same in a grid that is not read-only
    bool istypable(int row, int column) const;  // by free text, not only by entries of a list or a tick
    bool ischecked(int row, int column) const;  // the state of a check box

    // The list of the current cell: the rows of its child, or its fixed values. It
    // opens by the user (arrow, F4, Alt+Down) and, where dddw.showlist says so,
    // while typing. The row that keys move its cursor to stands in the cell as if typed.
    int openlist(); // by the user, with dwndropdown; -1 when the cell has none
    void closelist();
    bool islistopen() const;
    int listrow() const; // where the cursor stands, 0 = nowhere
    int listcount() const;
    int picklistrow(int row); // a click on it
    void returntotyped();     // whoever types on behind keys in the list means the text before them
    void forgettyped() { edit_.typed.clear(); } // unless a click has come between

    // Keys, by the codes of keydown: first listkey() while a list is open; what that
    // leaves for the grid raises keydown and then goes to gridkey().
    enum class Key { Used, ForGrid, ForText, ForWindow };
    Key listkey(int key);
    Key gridkey(int key, int flags); // Tab, Enter, Esc, Space, Up and Down

    // --- events --------------------------------------------------------------

    virtual int editchanged(int row, const Item &dwo, const QString &data);
    virtual int itemchanged(int row, const Item &dwo, const QString &data); // 1 refuse and stay, 2 store nothing
    virtual int itemerror(int row, const Item &dwo, const QString &data);   // 1 refuse, 2 accept, 3 let go
    virtual int rowfocuschanging(int oldrow, int newrow);                   // 1 keeps the row
    virtual int rowfocuschanged(int row);
    virtual int itemfocuschanged(int row, const Item &dwo);
    virtual int dwndropdown();   // the user opens the list of the current cell
    virtual int retrievestart(); // 1 = do not
    virtual int retrieveend(int rowcount);
    virtual int updateend(int inserted, int updated, int deleted);
    virtual int dberror(int code, const QString &text, const QString &sql, Buffer buffer, int row); // 1 = reported
    virtual int error(int number, const QString &text, const QString &object, const QString &script, int line,
                      int action); // 1 = ignore it: not even the log tells

protected:
    // --- what a view adds; no-ops without one --------------------------------

    virtual void layoutchanged() { }            // another definition, or modify()
    virtual void rowschanged() { }              // other rows, another order
    virtual void cellchanged(int /*row*/) { }   // values or statuses of a row; 0 = of any
    virtual void currentchanged() { }           // current row or column
    virtual void editorchanged() { }            // its text, by others than the user, or its list
    virtual void textrefused() { }              // the user has read why, and goes on there
    virtual void showtext(const QString &text); // a message of the layer's own; logs without a view
    virtual void listfailed(const QString &text) { showtext(text); } // why a list cannot be read
    virtual QString viewproperty(const QString &path) const;         // grid.firstrowonpage and the like; "" = not known

    // Gives columns their lists where the database says which; false = to be asked again.
    virtual bool findlists() { return true; }
    virtual void listscame() { } // rows may stand there that had to do without them
    // By which the entries of a list are found as well.
    virtual QString initials(const QString & /*name*/) const { return {}; }

    // Calls an event. An exception ends here: it is reported and counts as the answer 0.
    virtual int callevent(const std::function<int()> &event);

    Item itemof(const GridObject *object) const;

    // Every event goes through one of these (gridtrace.h), so that traces have it
    // and an exception ends there: ask() for those whose answer counts.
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
    // The same for what cells show: a bad one raises error, once.
    std::shared_ptr<const Expression> compiledorreported(const QString &expression) const;

    void usedefinition(std::unique_ptr<Definition> definition, const QString &name);
    std::optional<QString> evaluated(const QString &path) const;
    QString typeofrows(int column) const;

    // Shows the rows of that store instead of the former ones: an empty store of its
    // own with as many columns as the definition after create(), or another grid's.
    void userows(const std::shared_ptr<RowStore> &rows);
    // Changes their order or which of them are shown. Every grid stays on its record;
    // where that is gone, the given row is current, else the one that took its number.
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

    // What row operations owe the person who types. A text typed belongs to its
    // record and goes with it by itself.
    void cellset(int row, int column);            // setitem() and setcell(): replaces a text typed into that cell
    void dropedit();                              // other rows altogether: the text is forgotten, no event
    void enterfirstcell();                        // insertrow() into an empty grid, behind rowfocuschanged
    bool readlist(int column);                    // the same as readlists() for one
    virtual bool islist() const { return false; } // behind a drop-down column: keeps every deleted row

    // What the user does in a cell. It ends when another cell or record is current.
    enum class List : quint8 { Closed, Typing, Opened }; // Typing opens it where dddw.showlist says so
    struct Edit {
        qint64 record = 0;
        int column = 0;
        bool pending = false; // changed and not yet stored:
        bool refused = false;
        QString text = {};                // as the editor shows it
        QString typed = {};               // before keys led to an entry
        std::optional<QString> data = {}; // what was picked, or what the text stands for
        List list = List::Closed;
    };
    enum class Commit : quint8 { None, Changing, Refusing }; // inside itemchanged, inside itemerror

    bool isediting() const;
    Edit &editing(); // begins when it has not
    int commit();
    int offer(); // the text to its column and the handlers
    int refuse(const Item &dwo, const QString &data);
    int storeedit();
    using Entry = std::pair<QString, QString>; // of a list: what cells show, and what they store
    Entry entry(int row) const;
    int entrymeant(const QString &typed) const; // its row, 0 = none
    bool findentry();                           // for the text, where nothing else can be stored
    int pick(const Entry &entry);
    void hold(const Entry &entry); // as pending, unless it is there already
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
    mutable QHash<QString, std::shared_ptr<const Expression>> compiled_; // by text
    mutable QHash<int, std::shared_ptr<GridChild>> children_;            // by column, made when first asked for
    enum class Supply : quint8 { Unread, Missing, Read } lists_ = Supply::Unread; // since settransobject()

    int current_ = 0;
    int column_ = 0;
    Edit edit_;
    Commit commit_ = Commit::None;
    int upanddown_ = 0; // the column of the keys that lead there, as long as nothing else has moved the cursor
    mutable QList<int> taborder_;
    mutable int taborderof_ = -1; // revision of the definition
    GridTrace *trace_ = nullptr;
};
