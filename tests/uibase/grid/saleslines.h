/*
 * A grid of sales lines with a drop-down list of products, and a window that holds only this grid.
 * The constructor registers both definitions and sets the options, and constructor() connects the
 * grid to sqlca. When a cell changes, pfc_itemchanged first stores the product's key, then
 * pfc_after_itemchanged computes the total from the quantity.
 */
#pragma once

#include "uibase/grid/u_dw_custom.h"

#include "platform/ui/window.h"

// The lines of sales document X on a window, without its header.
class SalesLines : public u_dw_custom
{
public:
    explicit SalesLines(ControlOwner *owner) : u_dw_custom(owner, {.name = "dw_detail", .width = 3000, .height = 1200})
    {
        // The hidden columns serve the code behind the list: pycode and txm are searched for typed
        // text, spcode and spbzs are looked up for the line.
        registerdefinition("d_products", R"(grid(processing=1)
            table(select="select spdm, spmc, pycode, txm, spcode, spbzs from p_spxxb where spcode > 0 order by spdm")
            column(name=spdm coltype=char(20)) column(name=spmc coltype=char(100))
            column(name=pycode coltype=char(100) visible=0) column(name=txm coltype=char(20) visible=0)
            column(name=spcode coltype=long visible=0) column(name=spbzs coltype=decimal(4) visible=0))");
        // The left join keeps a line whose product is missing. Code and name belong to p_spxxb and
        // not to the updated table, so a product is saved only through the hidden spcode.
        registerdefinition("d_lines", R"(grid(processing=1) table(updatetable=p_spxsdetail arguments="fplsh string"
            select="select p.spdm, p.spmc, d.ckcode, d.zjsl, d.sltotal, d.fplsh, d.detailid, d.spcode
                    from p_spxsdetail d left join p_spxxb p on p.spcode = d.spcode
                    where d.fplsh = :fplsh order by d.detailid")
            column(name=spdm coltype=char(20) dbname=p_spxxb.spdm title="商品编码" tabsequence=10
              dddw.name=d_products dddw.datacolumn=spdm dddw.displaycolumn=spdm dddw.allowedit=yes)
            column(name=spmc coltype=char(100) dbname=p_spxxb.spmc title="商品名称" protect=1)
            column(name=ckcode coltype=long title="仓库")
            column(name=zjsl coltype=decimal(4) title="整件数")
            column(name=sltotal coltype=decimal(4) title="数量" protect=1)
            column(name=fplsh coltype=char(20) key=yes visible=0)
            column(name=detailid coltype=long key=yes visible=0)
            column(name=spcode coltype=long visible=0))");
        setdataobject("d_lines");
        // The open list leaves out products that other lines already have.
        i_s_autouniquefiltercol = "spdm";
        // Numbers the lines, so that their order on the screen is also the order in the table.
        i_s_fillrownumcol = "detailid";
        i_b_drag_move_row = true;
        // A row is dragged by its name, a protected cell in which no click starts an edit.
        i_s_drag_move_row_col = "spmc";
    }

    int constructor() override
    {
        u_dw_custom::constructor();
        settransobject(sqlca);
        of_linktodddw("spdm", "spmc", "spmc");
        return 0;
    }

    int pfc_afterinsertrow(int row) override
    {
        u_dw_custom::pfc_afterinsertrow(row);
        // fplsh is part of the key and there is no header to supply it. Without a value the save
        // is refused.
        setitem(row, "fplsh", "X");
        return 0;
    }

    int pfc_itemchanged(int row, const QString &column, const QString &data) override
    {
        if (column == "spdm")
            setitem(row, "spcode", lookup(column, data, "spcode"));
        return 0;
    }

    int pfc_after_itemchanged(const QString &column, int row) override
    {
        u_dw_custom::pfc_after_itemchanged(column, row);
        if (column == "zjsl")
            setitem(row, "sltotal", getcell(row, "zjsl") * lookup("spdm", getcell(row, "spdm"), "spbzs"));
        return 0;
    }
};

struct LinesWindow : Window {
    LinesWindow() : Window({.width = 3100, .height = 1300, .windowtype = WindowType::Popup}) { }

    SalesLines dw_detail{this};
};
