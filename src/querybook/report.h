#pragma once

#include "services/messages.h"
#include "uibase/tree/u_tv_db.h"

#include <array>
#include <span>
#include <vector>

// What the panel of a report says. Null stands for all partners, warehouses, accounts or
// numbers.
struct criteria {
    QDate begin, end;
    QString from, to; // product codes, as typed
    bool allproducts = true;
    Value party, warehouse, account, number;
    QString partycode, partyname, warehousename, accountname;

    // What a definition gets for the argument of that name: b and e the period, f and t the
    // product codes, k partner, w warehouse, z account, n number. Nothing for other names.
    std::optional<Value> argument(const QString &name) const;
};

// A control of the panel.
struct term {
    enum Kind {
        codes,
        exactcodes, // blanks count as codes too
        period,
        shortperiod,
        instantperiod, // each choice queries, so that there is no button
        party,
        warehouse,
        account,
        number,
        legend, // of the colours of returns and, named by the label, of overdue documents
    };
    Kind kind;
    const char *label;
    const char *list = ""; // the definition of a party's, the SELECT of a warehouse's or account's
};

// A report window. Its grid is retrieved with the arguments that the definition names, see
// criteria. The argument a is 1 when the first of codes, account, warehouse and party that
// the panel has is left open.
struct report {
    struct print_layout {
        int band = 180;      // height of the titles
        bool grouped = true; // into pages
        int summary = 0;     // height of the totals; 0 = as in the definition
        bool keywords = false;
    };
    struct preparation {
        QString (*run)(const criteria &) = nullptr; // fills the work tables; "" or why it failed
        const char *reading = "";                   // the wait text behind it
        int (*tell)(const QString &) = f_msgerr;
    };
    struct rows_below {
        const char *key = "", *code = "", *flag = "", *level = ""; // columns of the grid
        tree_query (*query)(const Value &key, const criteria &) = nullptr;
    };
    using titleline = QString (*)(const criteria &);

    const char *window, *title;
    const char *grid = nullptr;     // else named like the window
    const char *constant = nullptr; // the argument behind those of the panel
    std::vector<term> panel = {};   // from left to right
    bool autoquery = true;
    const char *wait = ""; // without a text the pointer waits
    preparation prepare = {};

    bool banded = true, sortable = true, entertotab = true;
    bool sorthint = false;
    const char *drill = nullptr; // the column with the number of the row's document
    rows_below below = {};

    const char *heading = nullptr;       // of the print; else the title
    bool company = true;                 // its name stands before the heading
    std::array<titleline, 2> lines = {}; // below the heading
    print_layout print = {};

    QString definition() const { return grid ? grid : "d" + QString(window).mid(1); }
};

std::span<const report> reports(); // all of them
