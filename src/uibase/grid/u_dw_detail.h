#pragma once

#include "uibase/grid/u_dw_custom.h"

class u_dw_main;

// The lines of a header: the rows that belong to the current row of a header grid.
//
// Linked columns tie the lines to their header. The header's values in these columns select the lines to read, new
// lines copy them, and changing one, in the header or in a line, changes it everywhere.
class u_dw_detail : public u_dw_custom
{
    Q_OBJECT
public:
    using u_dw_custom::u_dw_custom;

    // --- settings, made in constructors -------------------------------------------

    QString i_s_main_link_col_name, i_s_detail_link_col_name;       // "fplsh,khcode": the columns of both, pair by pair
    QString i_s_main_refresh_col_name, i_s_detail_refresh_col_name; // linked too, but not used to read the lines
    bool i_b_needupdate = true;                                     // false = changes are neither saved nor asked about
    bool i_b_onebyone = false;                                      // one row: the rest of the header's own record
    bool i_b_always_need_retrieve = false;   // also read for a header that has just been inserted
    bool i_b_dont_del_when_main_del = false; // the lines stay when the header is deleted

    // --- operations ------------------------------------------------------------------

    // Links it to its header, once both have their definitions. -1 without a header.
    int of_register(u_dw_main *main);

    // The pairs of columns, by an index from 1; column 0 if there is none.
    int of_get_link_col_count() const { return int(i_links.size()); }
    int of_get_main_link_col_num(int index) const { return i_links.value(index - 1).main; }
    int of_get_detail_link_col_num(int index) const { return i_links.value(index - 1).detail; }
    int of_get_refresh_col_count() const { return int(i_refreshes.size()); }
    int of_get_main_refresh_col_num(int index) const { return i_refreshes.value(index - 1).main; }
    int of_get_detail_refresh_col_num(int index) const { return i_refreshes.value(index - 1).detail; }

    int setitem(int row, Col column, const Value &value) override;
    // Copies the value of a line's column to the header; 0 if that column is in no pair. A message box reports a value
    // that the header's column cannot hold.
    int of_refresh_data_to_main(int row, int mainrow, int column, const Value &value);
    // Copies all linked values of a header to a line, which does not mark the line as changed.
    int of_refresh_all_data_from_main(int mainrow, int row);

    // --- events ------------------------------------------------------------------------

    // Read the lines by this many linked values. Windows whose lines need more arguments override them.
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
    static bool canhold(const GridCore &grid, int column, const Value &value); // false after a message box
    void follow(int row, int column, const Value &value);
    void followheader(int mainrow, int row);
    void handon(qint64 record, int column);
    void joinrecord();
    bool issaved() const { return i_b_needupdate && describe(QStringLiteral("grid.updatetable")) != u"?"; }

    QPointer<u_dw_main> i_dw_main;
    QList<Pair> i_links, i_refreshes;
    bool i_b_filling = false; // a new line is getting its defaults
};
