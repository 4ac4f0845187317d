#pragma once

#include "services/messages.h"
#include "uibase/tree/u_tv_db.h"

#include <array>
#include <span>
#include <vector>

// What the user has chosen in the panel of a report. Null means all partners, warehouses, accounts or numbers.
struct criteria {
    QDate begin, end;
    QString from, to; // product codes, as typed
    bool allproducts = true;
    Value party, warehouse, account, number;
    QString partycode, partyname, warehousename, accountname;

    // For the arguments of definitions: b and e are the period, f and t the product codes, to be compared with
    // naturalorder(spdm), k the partner, w the warehouse, z the account, n the number.
    QHash<QString, Value> arguments() const;

    bool operator==(const criteria &other) const;
};

// A control of the panel.
struct term {
    enum Kind {
        codes,
        exactcodes, // blanks are a code, not an empty field
        period,
        shortperiod,
        instantperiod, // each choice runs the query, so there is no button
        party,
        warehouse,
        account,
        number,
        legend, // the colours of returns and, named by the label, of overdue documents
    };
    Kind kind;
    const char *label;
    const char *list = ""; // for a partner a definition, for a warehouse or an account a SELECT
};

// A report window. Its grid is retrieved with the arguments that the definition names, see criteria. The argument a is
// 1 if the main filter is left open: the product codes, in panels without them the account, then the warehouse, then
// the partner.
struct report {
    struct print_layout {
        int band = 180;      // height of the titles
        bool grouped = true; // into pages
        int summary = 0;     // room below the totals
        bool keywords = false;
    };
    struct preparation {
        QString (*run)(const criteria &) = nullptr; // fills the work tables; "" or the error
        const char *reading = "";                   // the wait text after it
        int (*tell)(const QString &) = f_msgerr;
    };
    struct rows_below {
        const char *key = "", *code = "", *flag = "", *level = ""; // columns of the grid
        tree_query (*query)(const Value &key, const criteria &) = nullptr;
    };
    using titleline = QString (*)(const criteria &);

    const char *window, *title;
    const char *grid = nullptr;     // by default named like the window
    const char *constant = nullptr; // one more argument after those of the panel
    std::vector<term> panel = {};   // from left to right
    bool autoquery = true;
    const char *wait = ""; // the wait text; without one only the pointer changes
    preparation prepare = {};

    bool banded = true, sortable = true, entertotab = true;
    bool sorthint = false;
    const char *drill = nullptr; // the column with the number of the document that a double click opens
    rows_below below = {};

    const char *heading = nullptr;       // of the print; by default the title
    bool company = true;                 // the company's name precedes the heading
    std::array<titleline, 2> lines = {}; // below the heading
    print_layout print = {};

    QString definition() const { return grid ? grid : "d" + QString(window).mid(1); }
};

std::span<const report> reports(); // all of them
