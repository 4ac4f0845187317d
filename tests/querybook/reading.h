/*
 * Opens report windows, runs their queries and reads figures from the rows, as a base for tests
 * that compare reports. A test calls open(), then query() for a period, then figure() on the rows
 * it returns. The libraries and a privilege check that grants everything are set up before and the
 * latter is removed after each test.
 */
#pragma once

#include "business/business.h"
#include "masterfile/masterfile.h"
#include "platform/ui/lifecycle.h"
#include "querybook/querybook.h"
#include "querybook/w_kc_query.h"
#include "querybook/w_report.h"
#include "templates/templates.h"
#include "term/term.h"
#include "tests/company.h"
#include "uibase/uibase.h"

// Tests that read reports, as a user with all rights.
class ReportTest : public CompanyTest
{
protected:
    ReportTest()
    {
        for (const auto &load :
             {registeruibase, registertemplates, registerterm, registermasterfile, registerbusiness, registerquerybook})
            load();
        f_validate_privilege = [](const QString &, const QString &, const QString &, bool) { return true; };
    }
    ~ReportTest() override
    {
        Lifecycle::deleteall();
        f_validate_privilege = {};
    }

    template <class T = w_report> static T &open(const QString &window)
    {
        // The cast is unchecked: T must be the class that the window's name stands for.
        auto &opened = *static_cast<T *>(opensheet(window));
        idle();
        return opened;
    }

    // Chooses the period, if the report has one, and queries.
    static report_rows &query(w_report &window, QDate begin, QDate end)
    {
        if (window.ddlb_1) {
            window.ddlb_1->i_d_begin_date = begin;
            window.ddlb_1->i_d_end_date = end;
        }
        EXPECT_GE(window.pfc_dw_main_retrieve(), 0) << window.classname().toStdString();
        return window.dw_main;
    }

    // The value of a cell or an expression; empty counts as 0.
    static Decimal figure(const GridCore &grid, const QString &expression, int row = 0)
    {
        // The expression stands between single quotes, so texts within it need double ones. Row 0
        // serves for totals, which belong to no row.
        const QString text = grid.describe(QString("evaluate('%1',%2)").arg(expression).arg(row));
        EXPECT_NE(text, "!") << expression.toStdString();
        return Value(text).number();
    }
};
