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

    QString i_s_main_link_col_name, i_s_detail_link_col_name; // "fplsh,khcode": the columns of both, pair by pair
    bool i_b_needupdate = true;                               // saved with the header; else no change counts

    // --- operations ------------------------------------------------------------------

    // Joins it to its header, once both have their definitions. -1 without one.
    int of_register(u_dw_main *main);

    // Reads the lines that belong to the only linked value. Windows whose lines
    // need more than that override it.
    virtual int pfc_retrieve1(const Value &link) { return retrieve({link}); }

    int setitem(int row, Col column, const Value &value) override;

    // --- events ------------------------------------------------------------------------

    int pfc_afterinsertrow(int row) override;
    int pfc_paste_item(const QString &column, int clipboardrow) override; // pasted lines belong to this header
    int itemchanged(int row, const Item &dwo, const QString &data) override;

private:
    friend class u_dw_main;
    struct Link {
        int main, detail; // column numbers
    };

    int of_retrieve();                                                       // for the current header
    void of_refresh_data_from_main(int first, int last, int maincolumn = 0); // 0 = all linked ones
    void of_refresh_data_to_main(int row, int column);
    const Link *linkof(int column) const;

    u_dw_main *i_dw_main = nullptr;
    QList<Link> i_links;
    bool i_b_filling = false; // a new line gets its defaults
};
