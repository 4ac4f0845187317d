/*
 * Supplies the smallest document window on which the shared document logic can be tested, and a
 * fixture that opens it in a small company. The constructor of Deliveries tells its base class
 * which tables, columns and links to use, and the overridden steps can be made to fail by name
 * through `fault`. The fixture registers the two grid definitions and the window class before it
 * opens the window, because both are looked up by name. Its helpers write and read lines in one
 * text form, so that window, tables and stock can be compared directly.
 */
#pragma once

#include "platform/ui/lifecycle.h"
#include "templates/templates.h"
#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"
#include "tests/company.h"
#include "uibase/data/n_custom_message.h"
#include "uibase/uibase.h"
#include "vantor/n_cst_spec.h"

// Deliveries to customers, as small as a document can be. `fault` is the step of a
// completion that fails.
class Deliveries : public w_frame_twodw_md_3_inf_dj_with_check
{
    struct header : document_header {
        using document_header::document_header;
        int pfc_afterinsertrow(int row) override
        {
            document_header::pfc_afterinsertrow(row);
            // Has to agree with the condition in `i_s_where`, or the window would not find its own
            // documents again.
            setitem(row, "saletype", "XSD");
            return setitem(row, "shsj", gnv_logininf.of_getworkdate());
        }
    };

public:
    // The base class gets a factory for the head, so that `dw_main` is made as a `header` and new
    // rows pass through the method above.
    Deliveries() : w_frame_twodw_md_3_inf_dj_with_check({.main = make<header>})
    {
        i_s_no_tablename = "p_spxs";
        i_s_kind = "XSD";
        i_s_where = " saletype = 'XSD' ";
        i_s_main_date_fieldname = "shsj";
        i_s_line_key = "spcode";
        i_s_line_qty = "sltotal,price";
        dw_main.setdataobject("delivery");
        dw_detail.setdataobject("deliverylines");
        // Head and lines are tied together by the document number, which has the same name in both
        // tables.
        dw_detail.i_s_main_link_col_name = dw_detail.i_s_detail_link_col_name = "fplsh";
        // Numbered by row; together with the document number this is the key of a line and the
        // order in which lines are read.
        dw_detail.i_s_fillrownumcol = "detailid";
    }

    QString fault;
    QString wf_check() override { return fault == "check" ? fault : ""; }
    int pfc_validate() override
    {
        // The result is only a number, so the text of the refusal travels in the global message.
        usemessage.stringparm = fault;
        return fault == "validate" ? -1 : 0;
    }
    // Posts the lines one by one, negated because goods leave: a quantity of 5 adds -5. It stops
    // at the first error and takes nothing back itself, so undoing the earlier lines is left to
    // the caller.
    QString wf_oper() override
    {
        for (int row = 1; row <= dw_detail.rowcount(); row++) {
            const QString error = gnv_spec.of_addkc(1, dw_detail.getitem(row, "spcode"),
                                                    -dw_detail.getitem(row, "sltotal"), today(), i_s_no);
            if (!error.isEmpty())
                return error;
        }
        // Fails only after all lines are posted, when the stock has already moved; a test can then
        // see whether that is undone.
        return fault == "post" ? fault : "";
    }
};

// An open window for deliveries, in a company with the products 1 to 3.
class DeliveriesTest : public CompanyTest
{
protected:
    DeliveriesTest()
    {
        registeruibase();
        registertemplates();
        registerdefinition("delivery", R"(grid(processing=0) table(updatetable=p_spxs arguments="fplsh string"
            select="select fplsh, khcode, shsj, stat, saletype from p_spxs where fplsh = :fplsh")
            column(name=fplsh coltype=char(20) key=yes title="单号：" protect=1)
            column(name=khcode coltype=long title="客户：")
            column(name=shsj coltype=datetime title="日期：")
            column(name=stat coltype=long initial=0 protect=1)
            column(name=saletype coltype=char(10) visible=0))");
        // The left join keeps a line whose product is not found; its product code is then null.
        registerdefinition("deliverylines", R"(grid(processing=1)
            table(updatetable=p_spxsdetail arguments="fplsh string"
              select="select p.spdm, d.sltotal, d.price, d.fplsh, d.detailid, d.spcode
                      from p_spxsdetail d left join p_spxxb p on p.spcode = d.spcode
                      where d.fplsh = :fplsh order by d.detailid")
            column(name=p_spxxb_spdm coltype=char(20) dbname=p_spxxb.spdm tabsequence=10)
            column(name=sltotal coltype=decimal(4) title="数量")
            column(name=price coltype=decimal(2) title="单价")
            column(name=fplsh coltype=char(20) key=yes visible=0)
            column(name=detailid coltype=long key=yes visible=0)
            column(name=spcode coltype=long visible=0 compare=yes))");
        run("insert into p_stock (ckcode, ckmc) values (1, '一库')");
        run("insert into p_spxxb (spcode, spdm, spmc, useit) values (1, 'A', '可乐', 1), (2, 'B', '雪碧', 1),"
            " (3, 'C', '果汁', 1)");
        // Committed before the window opens, so that a rollback there cannot take the products
        // away.
        must(sqlca.commit());
        registerclass("deliveries", [] { return new Deliveries; });
        window = open();
    }
    // Runs before the destructor of the base fixture, so the windows go first.
    ~DeliveriesTest() override { Lifecycle::deleteall(); }

    static Deliveries *open() { return static_cast<Deliveries *>(opensheet("deliveries", Another)); }

    // Lines as "product quantity, …"; product 0 for none.
    static void enter(Deliveries &window, const QString &lines)
    {
        // The qualified name calls the version of GridCore even where a derived grid has its own.
        window.dw_detail.GridCore::reset();
        for (const QString &line : lines.split(", ")) {
            const int row = window.dw_detail.insertrow(0);
            // Zero or no number leaves the cell as the new row has it: "1 5, 0 3" gives five of
            // product 1 and a line of three without a product. An empty text still makes one blank
            // line.
            if (const int product = line.section(' ', 0, 0).toInt())
                window.dw_detail.setitem(row, "spcode", product);
            if (const int quantity = line.section(' ', 1).toInt())
                window.dw_detail.setitem(row, "sltotal", quantity);
        }
    }
    // Gives the lines in the form that `enter` takes, so that a test can compare the two texts.
    static QString entered(const Deliveries &window)
    {
        return rows(window.dw_detail, "spcode sltotal").replace('\n', ", ");
    }
    static QString stored()
    {
        // Covers all documents in the table, in the order of their numbers, not just the one in
        // the window.
        return rows("select spcode, sltotal from p_spxsdetail order by fplsh, detailid").replace('\n', ", ");
    }
    static QString stock() { return rows("select spcode, sltotal from p_spkcb order by spcode").replace('\n', ", "); }

    Deliveries *window;
};
