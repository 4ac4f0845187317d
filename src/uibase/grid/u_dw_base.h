#pragma once

#include "uibase/data/anygrid.h"

#include "platform/gridview/grid.h"

// What all grids on windows have: hooks around the operations of the layer, named pfc_, which
// windows answer on their grids; a flag that tells whether something is unsaved; and words
// for what the database refuses.
class u_dw_base : public Grid
{
    Q_OBJECT
public:
    explicit u_dw_base(ControlOwner *owner, const Design &design = {});

    int of_setentertotab(bool on); // off: Enter is left to the grid and the window's default button
    int of_getparentwindow(Window *&window) const;

    // --- rows, each with its hooks ---------------------------------------------

    int insertrow(int before) override;
    int deleterow(int row) override; // -1 also when pfc_beforedeleterow refuses
    int reset() override;
    int filter() override;
    int setitem(int row, Col column, const Value &value) override;
    // -1 when the typed text or pfc_beforeupdate refuses; no COMMIT.
    int update(bool accept = true, bool resetflag = true) override;
    int resetupdate() override;
    void of_setmodifiedflag(bool modified); // raises pfc_modified or pfc_nomodified when it changes
    bool of_isedited(const QStringList &beside) const; // a cell of another column than these

    // Does what reads the rows anew, and stays in the current cell, by the row's key: what is typed next belongs
    // to the record that it belonged to before. In the place of one that is gone the next one is current, but takes
    // no letters.
    // The order is the one that the user has chosen.
    void of_reread(const std::function<void()> &read);

    // After a COMMIT that is InDoubt, while the new rows still have the keys that were drawn for them.
    void of_notedoubt();
    // Whether such a row turns out to be stored, so that saving would store it twice. Asked behind
    // the write lock, which it takes. True after a ROLLBACK and a message, also for a failure.
    bool of_wouldsavetwice();

    // Columns and rows of a SELECT in the place of the former ones, undressed. False with
    // the reason when it is refused; a failure while reading goes to dberror.
    bool of_getdatafromsql(const QString &as_sql, QString &as_err);

    // A hidden computed column: the statement that adds one, and the same done here.
    static QString of_mk_jsl(const QString &name, const QString &expression) { return f_mk_jsl(name, expression); }
    int of_c_jsl(const QString &name, const QString &expression) { return f_c_jsl(*this, name, expression); }

    // --- hooks -----------------------------------------------------------------------

    virtual int pfc_init();
    virtual int pfc_afterinsertrow(int /*row*/) { return 0; }
    virtual int pfc_beforedeleterow(int /*row*/) { return 0; }                      // not 0 keeps the row
    virtual int pfc_beforeupdate(bool /*accept*/, bool /*resetflag*/) { return 0; } // below 0 ends the save
    virtual int pfc_afterupdate() { return 0; }                                     // written, not committed
    virtual int pfc_zerorows() { return 0; }                                        // no row is left
    virtual int pfc_modified() { return 0; }
    virtual int pfc_nomodified() { return 0; }
    virtual int pfc_dberror(int /*code*/, const QString & /*text*/, const QString & /*sql*/, Buffer, int /*row*/)
    {
        return 0; // 1 = reported
    }
    virtual int pfc_itemerror(int /*row*/, const Item &, const QString & /*data*/) { return 0; } // 0 = explain it
    virtual int pfc_error() { return 0; }
    virtual int keyup(int /*key*/, int /*flags*/) { return 0; } // a key that keydown has left

    // --- events of the layer -----------------------------------------------------------

    int editchanged(int row, const Item &dwo, const QString &data) override;
    int itemchanged(int row, const Item &dwo, const QString &data) override;
    int itemerror(int row, const Item &dwo, const QString &data) override;
    int retrievestart() override;
    int retrieveend(int rowcount) override;
    int updateend(int inserted, int updated, int deleted) override;
    int dberror(int code, const QString &text, const QString &sql, Buffer buffer, int row) override;
    int error(int number, const QString &text, const QString &object, const QString &script, int line,
              int action) override;

protected:
    // Hooks are raised like the events of the layer, so that traces have them.
    using GridCore::ask;
    using GridCore::tell;
    template <class T, typename... P, typename... A> int ask(const char *name, int (T::*hook)(P...), const A &...args)
    {
        TraceLine line(*this, name, args...);
        return line.answer((static_cast<T *>(this)->*hook)(args...));
    }
    template <class T, typename... P, typename... A> void tell(const char *name, int (T::*hook)(P...), const A &...args)
    {
        TraceLine line(*this, name, args...);
        (static_cast<T *>(this)->*hook)(args...);
    }

    static void previouscell(); // as by Shift+Tab
    QString initials(const QString &name) const override;

    // What the user reads of a refused statement, and of a refused text.
    virtual QString of_explain(int code, const QString &text, int row);
    virtual QString of_explaininvalid(int column, const QString &data) const;
    virtual QString of_explaintaken(const QString &code) const;             // by another record
    virtual void of_showmissing(int /*row*/, const QString & /*field*/) { } // a value that has to be there

    bool ib_entertotab = true;
    bool ib_modified = true; // so that pfc_nomodified is raised once at the beginning

private:
    QString missingvalue(const QString &errortext, int row);
    bool refusetaken(Buffer buffer, int row);
    QList<const GridObject *> keys() const;
    const GridObject *onlykey() const;

    QHash<qint64, Value> i_doubted; // keys, by the ids of their rows
    int i_l_row_of_before_retrieve = 0;
};
