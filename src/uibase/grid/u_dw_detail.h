#pragma once

#include "uibase/grid/u_dw_custom.h"

class u_dw_main;

// The lines of a header: the rows that belong to the current row of a master grid.
//
// Linked columns tie them to it. With the header's values there the lines are read, new
// lines take them over, and whoever changes one, in the header or in a line, changes it
// everywhere.
class u_dw_detail : public u_dw_custom
{
    Q_OBJECT
public:
    using u_dw_custom::u_dw_custom;

    // --- settings, made in constructors -------------------------------------------

    QString i_s_main_link_col_name, i_s_detail_link_col_name;       // "fplsh,khcode": the columns of both, pair by pair
    QString i_s_main_refresh_col_name, i_s_detail_refresh_col_name; // linked too, but the lines are not read by them
    bool i_b_needupdate = true;                                     // saved with the header; else no change counts
    bool i_b_onebyone = false;                                      // one row: the rest of the header's own record
    bool i_b_always_need_retrieve = false;   // read for a header that has just been inserted, too
    bool i_b_dont_del_when_main_del = false; // stays when the header is deleted

    // --- operations ------------------------------------------------------------------

    // Joins it to its header, once both have their definitions. -1 without one.
    int of_register(u_dw_main *main);

    // The pairs as column numbers, counted from 1; 0 for what is not there.
    int of_get_link_col_count() const { return int(i_links.size()); }
    int of_get_main_link_col_num(int index) const { return i_links.value(index - 1).main; }
    int of_get_detail_link_col_num(int index) const { return i_links.value(index - 1).detail; }
    int of_get_refresh_col_count() const { return int(i_refreshes.size()); }
    int of_get_main_refresh_col_num(int index) const { return i_refreshes.value(index - 1).main; }
    int of_get_detail_refresh_col_num(int index) const { return i_refreshes.value(index - 1).detail; }

    int setitem(int row, Col column, const Value &value) override;
    // Hands the value of a line's column to the header; 0 when that column is in no pair.
    // The user is told when the header's column cannot hold it.
    int of_refresh_data_to_main(int row, int mainrow, int column, const Value &value);
    // Gives a line all linked values of a header, which is no change of the line.
    int of_refresh_all_data_from_main(int mainrow, int row);

    // --- events ------------------------------------------------------------------------

    // Read the lines that belong to so many linked values. Windows whose lines need more
    // than that override theirs.
    virtual int pfc_retrieve1(const Value &a) { return retrieve({a}); }
    virtual int pfc_retrieve2(const Value &a, const Value &b) { return retrieve({a, b}); }
    virtual int pfc_retrieve3(const Value &a, const Value &b, const Value &c) { return retrieve({a, b, c}); }
    virtual int pfc_retrieve4(const Value &a, const Value &b, const Value &c, const Value &d)
    {
        return retrieve({a, b, c, d});
    }
    virtual int pfc_retrieve5(const Value &a, const Value &b, const Value &c, const Value &d, const Value &e)
    {
        return retrieve({a, b, c, d, e});
    }

    int pfc_afterinsertrow(int row) override;
    int pfc_paste_item(const QString &column, int clipboardrow) override; // pasted lines belong to this header
    int itemchanged(int row, const Item &dwo, const QString &data) override;
    int destructor() override;

private:
    friend class u_dw_main;
    struct Pair {
        int main = 0, detail = 0; // column numbers
    };

    QList<Pair> decoded(const QString &maincolumns, const QString &columns) const;
    Pair pairof(int Pair::*side, int column) const; // the first with that column; zeros for none
    static bool canhold(const GridCore &grid, int column, const Value &value); // else with a message
    void follow(int row, int column, const Value &value);
    void followheader(int mainrow, int row);
    void handon(qint64 record, int column);
    void joinrecord();
    bool issaved() const { return i_b_needupdate && describe(QStringLiteral("grid.updatetable")) != u"?"; }

    QPointer<u_dw_main> i_dw_main;
    QList<Pair> i_links, i_refreshes;
    bool i_b_filling = false; // a new line gets its defaults
};
