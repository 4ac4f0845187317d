/*
 * Builds a report window from its row and runs its query. The constructor places the controls that
 * the panel lists; the pointers to the others are tested before use. For a query, readpanel()
 * turns the controls into criteria, findproduct() settles a single product code, an optional
 * preparation fills work tables, and arguments() orders the values for the grid. i_asked keeps the
 * criteria of the latest query, and opened rows and print titles go by it, as the panel may have
 * changed since.
 */
#include "querybook/w_report.h"

#include "services/messages.h"
#include "vantor/n_cst_spec.h"

#include "platform/value/convert.h"
#include "platform/value/plaintext.h"

#include <QScopeGuard>

constexpr auto sorthint = "请双击数据列标题排序";

// True for an empty text too: 0 blanks in 0 characters.
static bool isblank(const QString &text) { return text.count(' ') == text.size(); }

w_report::w_report(const report &row) : w_frame_onedw_query_bottom_term(make<rows>), i_report(row)
{
    settitle(row.title);
    i_b_autoquery = row.autoquery;
    pfc_setinformation(row.sorthint ? sorthint : "");

    dw_main.setdataobject(row.definition());
    dw_main.i_b_twocolor_gridrow = row.banded;
    dw_main.i_b_doubleclicksort = row.sortable;
    dw_main.of_setentertotab(row.entertotab);
    dw_main.i_s_key_col = row.below.code;
    dw_main.i_s_flag_col = row.below.flag;
    dw_main.i_s_level_col = row.below.level;

    uo_print_manager.titlebandheight = row.print.band;
    uo_print_manager.i_b_autogroup = row.print.grouped;
    uo_print_manager.i_b_use_keyword = row.print.keywords;
    // Counts the lines before the first null: {periodline} gives 1, two lines give 2, none gives
    // 0.
    uo_print_manager.i_i_title_level_count = int(std::ranges::find(row.lines, nullptr) - row.lines.begin());
    uo_print_manager.i_i_footer_level_count = 0;
    if (row.print.summary)
        uo_print_manager.i_i_summary_height = row.print.summary;
    if (row.below.query)
        uo_print_manager.i_s_hideobjs = "b_tree_1,b_tree_2";
    if (row.panel.empty())
        uo_print_manager.maintitle = quoted(row.title);

    for (const term &each : row.panel)
        place(each);
    // An empty panel leaves nothing to choose, and an instant period queries at each choice, so
    // neither gets a button. Later a null cb_query tells of_panelchanged() and of_rereadrows()
    // that they may query by themselves.
    if (!row.panel.empty() && !find(term::instantperiod)) {
        cb_query = &of_addterm<start>({}, {.width = 330, .text = "开始统计"});
        setdefaultbutton(cb_query);
    }
    if (const term *legend = find(term::legend)) {
        of_addlegend(24955377, "退货");
        of_addlegend(255, legend->label);
    }
}

// --- panel ------------------------------------------------------------------------------

void w_report::place(const term &term)
{
    switch (term.kind) {
    case term::codes:
    case term::exactcodes:
        sle_b_spdm = &of_addterm<first_code>(term.label, {});
        sle_e_spdm = &of_addterm<last_code>("到：", {});
        break;
    case term::period:
    case term::instantperiod:
        ddlb_1 = &of_addterm<choice<u_ddlb_date_range_large>>(term.label, {});
        break;
    case term::shortperiod:
        ddlb_1 = &of_addterm<choice<u_ddlb_date_range>>(term.label, {});
        break;
    case term::party:
        ddlb_kh = &of_addterm<partner>(term.label, {.name = "ddlb_kh", .width = 1200, .height = 96});
        ddlb_kh->i_s_dddw = term.list;
        ddlb_kh->i_s_datacolumn = "khcode";
        ddlb_kh->i_s_displaycolumn = "khmc";
        break;
    case term::warehouse:
        ddlb_ck = &of_addterm<choice<u_ddlb_sql>>(term.label, {.width = 818});
        ddlb_ck->i_s_display_col_name = "ckmc";
        break;
    case term::account:
        ddlb_zh = &of_addterm<choice<u_ddlb_sql>>(term.label, {});
        ddlb_zh->i_s_display_col_name = "display";
        break;
    case term::number:
        sle_fplsh = &of_addterm<u_sle>(term.label, {});
        break;
    case term::legend: // added after the button
        break;
    }
}

const term *w_report::find(term::Kind kind) const
{
    const auto found = std::ranges::find(i_report.panel, kind, &term::kind);
    return found == i_report.panel.end() ? nullptr : &*found;
}

int w_report::pfc_open()
{
    wf_colvisible(1);
    for (const auto &[list, kind] : {std::pair(ddlb_ck, term::warehouse), std::pair(ddlb_zh, term::account)}) {
        if (!list)
            continue;
        // Reported, as some reports cover all warehouses when this list is empty.
        if (const SqlError failed = list->of_getitemfromsql(find(kind)->list))
            f_msgerr(failed.text);
    }
    if (!i_b_autoquery)
        of_panelchanged();
    return w_frame_onedw_query_bottom_term::pfc_open();
}

// Saves typing a single code twice: while the end is empty, A1 goes into both fields, and as long
// as i_b_filled is set the end follows each change of the start. An end that was typed first stays
// as it is.
int w_report::first_code::modified()
{
    auto &window = owner<w_report>();
    if (window.i_b_filled || window.sle_e_spdm->text().isEmpty()) {
        window.sle_e_spdm->settext(text());
        window.i_b_filled = true;
    }
    return 0;
}

int w_report::of_panelchanged()
{
    if (!dw_main.transaction()) // the first entries are chosen before the window opens
        return 0;
    if (!cb_query)
        return pfc_dw_main_retrieve();
    // The notice goes away again if the user returns to the choices of the latest query.
    uo_notice.settext(i_asked && *i_asked == readpanel() ? "" : "请按“开始统计”");
    return 0;
}

int w_report::of_arrange()
{
    // The base class must lay out the grid first, as the notice is placed over its lower edge.
    w_frame_onedw_query_bottom_term::of_arrange();
    const int height = uo_notice.of_heightfor(width());
    uo_notice.setpos(0, dw_main.y() + dw_main.height() - height);
    uo_notice.setsize(width(), height);
    return 0;
}

criteria w_report::readpanel() const
{
    criteria c;
    if (ddlb_1) {
        c.begin = ddlb_1->i_d_begin_date;
        c.end = ddlb_1->i_d_end_date;
    }
    if (sle_b_spdm) {
        c.from = plaincode(sle_b_spdm->text());
        c.to = plaincode(sle_e_spdm->text());
        // Where blanks are a code, only two empty fields leave the codes open, and a blank in both
        // asks for that very code. Elsewhere blanks count as empty.
        c.allproducts = find(term::exactcodes) ? (c.from + c.to).isEmpty() : isblank(c.from + c.to);
    }
    if (ddlb_kh) {
        c.party = ddlb_kh->of_getvalue();
        c.partyname = ddlb_kh->of_gettext();
        c.partycode = ddlb_kh->of_getdddwitemstring(1, "f_a", "khdm");
    }
    if (ddlb_ck) {
        c.warehouse = ddlb_ck->of_getcurrentbycolnamenum("ckcode");
        c.warehousename = ddlb_ck->text();
    }
    if (ddlb_zh) {
        c.account = ddlb_zh->of_getcurrentbycolnamestring("val");
        c.accountname = ddlb_zh->text();
    }
    if (sle_fplsh && !isblank(sle_fplsh->text()))
        c.number = plaincode(sle_fplsh->text().trimmed());
    return c;
}

// --- query ------------------------------------------------------------------------------

// The argument a, see report.
bool w_report::iseverything(const criteria &asked) const
{
    // The first control present decides alone, in this order. So w_zh_detail with all accounts
    // gives true even if a partner is chosen.
    if (sle_b_spdm)
        return asked.allproducts;
    if (ddlb_zh)
        return asked.account.isnull();
    return (ddlb_ck ? asked.warehouse : asked.party).isnull();
}

Arguments w_report::arguments(const criteria &asked) const
{
    Arguments arguments;
    const QHash<QString, Value> named = asked.arguments();
    // The definition sets the order: one that declares e, a, b gets the end, the flag, the begin.
    // A name unknown here adds no value, which would shift those after it. The constant comes
    // last, so its parameter must be declared last.
    for (const QString &name : dw_main.definition().arguments())
        if (name == "a")
            arguments.append(int(iseverything(asked)));
        else if (named.contains(name))
            arguments.append(named[name]);
    if (i_report.constant)
        arguments.append(i_report.constant);
    return arguments;
}

// Accepts a bar code, too, and reports an unknown code, which otherwise looks like a product without sales.
bool w_report::findproduct(criteria &asked)
{
    pfc_setinformation(i_report.sorthint ? sorthint : "");
    st_inf.settextcolor(0);
    // Only a single code is looked up; the ends of a range need not be products.
    if (asked.from != asked.to || isblank(asked.from))
        return true;
    const Reading<QString> code = gnv_spec.of_findproduct(asked.from.trimmed());
    if (code.failed()) {
        f_msgerr(code.error().text);
        return false;
    }
    // Only a warning: the result is still true, and the query runs.
    if (code->isEmpty()) {
        pfc_setinformation("没有找到指定的商品!");
        st_inf.settextcolor(255);
    } else if (code->compare(asked.from, Qt::CaseInsensitive) != 0) {
        // Both ends take the code that was found, but only in asked; the fields keep what was
        // typed. A difference in case alone changes nothing.
        asked.from = asked.to = *code;
    }
    return true;
}

int w_report::pfc_dw_main_retrieve()
{
    if (!of_accept())
        return -1;
    criteria asked = readpanel();
    if (!findproduct(asked))
        return -1;
    const report::preparation &prepare = i_report.prepare;
    QString error;
    {
        const WaitingPointer waiting;
        // Closes the wait window on each way out of the block. The block ends before tell(), so an
        // error box does not have to share the screen with it.
        const QScopeGuard closing([] { gnv_app.of_closewait(); });
        if (*i_report.wait)
            gnv_app.of_showwait(i_report.wait);
        if (prepare.run)
            error = prepare.run(asked);
        if (error.isEmpty()) {
            if (*prepare.reading)
                gnv_app.of_showwait(prepare.reading);
            // Set after the preparation, so that a failed one leaves the criteria of the query
            // before, and ahead of the retrieve, so that they are in place once there are rows to
            // open.
            i_asked = asked;
            uo_notice.settext({});
            return dw_main.retrieve(arguments(asked));
        }
    }
    prepare.tell(error);
    return -1;
}

void w_report::chosen()
{
    // A choice repeats a query but does not start the first one.
    if (i_asked)
        pfc_dw_main_retrieve();
}

int w_report::of_rereadrows()
{
    int read = 0;
    if (i_asked && !cb_query)
        dw_main.of_reread([&] { read = pfc_dw_main_retrieve(); });
    return read;
}

tree_query w_report::rows::pfc_get_child_data(int alparentrow)
{
    const auto &window = owner<w_report>();
    const report::rows_below &below = window.i_report.below;
    // There is a row to open only after a query, so i_asked is set. Taking its criteria and not
    // the panel's keeps the opened rows in step with the row above them.
    return below.query(getitem(alparentrow, below.key), *window.i_asked);
}

int w_report::rows::doubleclicked(int x, int y, int row, const Item &dwo)
{
    report_rows::doubleclicked(x, y, row, dwo);
    if (const char *number = owner<w_report>().i_report.drill; number && row > 0)
        gnv_spec.of_showno(getitem(row, number).text());
    return 0;
}

// --- print ------------------------------------------------------------------------------

int w_report::of_print(bool preview)
{
    if (!of_accept())
        return 0;
    if (sle_b_spdm)
        sle_b_spdm->modified(); // Ctrl+P may come while the user is still in it
    criteria chosen = readpanel();
    if (!findproduct(chosen))
        return 0;
    // The rows on the screen will do only if they answer the panel as it is now. findproduct() has
    // to come before this comparison, as i_asked holds the code found for a bar code, not the bar
    // code. Otherwise the query runs first, and -1 from it cancels the print.
    const bool shown = i_asked && *i_asked == chosen && dw_main.rowcount();
    return shown || pfc_dw_main_retrieve() != -1 ? w_frame_onedw_query_bottom_term::of_print(preview) : 0;
}

int w_report::pfc_before_print()
{
    if (i_report.panel.empty()) // keeps the title from the constructor, or the user's own
        return 0;
    const QString company = i_report.company ? gnv_logininf.of_getconame() : QString();
    uo_print_manager.maintitle = quoted(company + (i_report.heading ? i_report.heading : i_report.title));
    // The titles must tell what the printed rows were asked with, even if the panel was changed
    // afterwards.
    const criteria asked = i_asked ? *i_asked : readpanel();
    const auto &[first, second] = i_report.lines;
    if (first)
        uo_print_manager.lefttitle1 = quoted(first(asked));
    if (second)
        uo_print_manager.lefttitle2 = quoted(second(asked));
    return 0;
}
