#pragma once

#include "uibase/data/anygrid.h"

#include "platform/gridview/grid.h"

// What all grids on windows have in common: hooks named pfc_ around the operations of Grid, which windows override on
// their grids; a flag for unsaved changes; and messages for what the database refuses.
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
    // -1 also when the typed text is refused or pfc_beforeupdate refuses; no COMMIT.
    int update(bool accept = true, bool resetflag = true) override;
    int resetupdate() override;
    void of_setmodifiedflag(bool modified);            // raises pfc_modified or pfc_nomodified when it changes
    bool of_isedited(const QStringList &beside) const; // a cell outside these columns

    // Calls `read` to read the rows again, then sorts them as the user has chosen and returns to the same cell of the
    // same record, by its key: what the user types next belongs there. If the record is gone, the row in its place
    // becomes current, but takes no letters until the user chooses a cell.
    void of_reread(const std::function<void()> &read);

    // Call it after a COMMIT that is InDoubt, while the new rows still have the keys that were allocated for them.
    void of_notedoubt();
    // Whether such a row was stored after all, so that saving would store it twice; also true if the check fails. Takes
    // the write lock before it checks. Before returning true it rolls back and shows a notice.
    bool of_wouldsavetwice();

    // Replaces columns and rows with those of a SELECT, in default appearance. False with the reason if the SELECT is
    // refused; a failure while reading goes to dberror.
    bool of_getdatafromsql(const QString &as_sql, QString &as_err);

    // of_mk_jsl returns the modify() statement that adds a hidden computed column, of_c_jsl adds it.
    static QString of_mk_jsl(const QString &name, const QString &expression) { return f_mk_jsl(name, expression); }
    int of_c_jsl(const QString &name, const QString &expression) { return f_c_jsl(*this, name, expression); }

    // --- hooks -----------------------------------------------------------------------

    virtual int pfc_init();
    virtual int pfc_afterinsertrow(int /*row*/) { return 0; }
    virtual int pfc_beforedeleterow(int /*row*/) { return 0; }                      // anything but 0 keeps the row
    virtual int pfc_beforeupdate(bool /*accept*/, bool /*resetflag*/) { return 0; } // below 0 cancels the save
    virtual int pfc_afterupdate() { return 0; }                                     // written, not committed
    virtual int pfc_zerorows() { return 0; }                                        // no row is left
    virtual int pfc_modified() { return 0; }
    virtual int pfc_nomodified() { return 0; }
    virtual int pfc_dberror(int /*code*/, const QString & /*text*/, const QString & /*sql*/, Buffer, int /*row*/)
    {
        return 0; // 1 = reported
    }
    virtual int pfc_itemerror(int /*row*/, const Item &, const QString & /*data*/) { return 0; } // 0 = show the message
    virtual int pfc_error() { return 0; }
    virtual int keyup(int /*key*/, int /*flags*/) { return 0; } // a key that keydown has not used

    // --- events of the platform --------------------------------------------------------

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
    // Hooks are raised like the events of the platform, so that traces show them.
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

    static void previouscell(); // as Shift+Tab does
    QString initials(const QString &name) const override;

    // The messages for a refused statement and for a refused text.
    virtual QString of_explain(int code, const QString &text, int row);
    virtual QString of_explaininvalid(int column, const QString &data) const;
    virtual QString of_explaintaken(const QString &code) const;             // a code that another record has
    virtual void of_showmissing(int /*row*/, const QString & /*field*/) { } // a required value that is missing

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
