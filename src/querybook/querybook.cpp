/*
 * Ties window names to what builds them: one w_report for each row of reports(), held by
 * reference, and two windows with classes of their own.
 */
#include "querybook/querybook.h"

#include "querybook/w_kc_query.h"
#include "querybook/w_report.h"
#include "querybook/w_report_kh_test_row_selection.h"

#include "platform/ui/application.h"

void registerquerybook()
{
    for (const report &row : reports())
        registerclass(row.window, [&row] { return new w_report(row); });
    registerclass<w_kc_query>("w_kc_query");
    registerclass<w_report_kh_test_row_selection>("w_report_kh_test_row_selection");
}
