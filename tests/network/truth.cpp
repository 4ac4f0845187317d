/*
 * Checks that the program gives the same results when its SQLite company file is lent to a
 * database server as when it reads the file directly. Most tests prepare data with spoil, record a
 * result from the file, lend the company through the shared fixture, and then repeat the same
 * steps for expectsame. The recorded results are texts by name, built by answers for grids and by
 * visit for menu items. Reading tests lend with lendreversed, so that a missing sort order shows
 * up, while writing tests give the company back first and then compare the file's contents.
 */
#include "tests/network/network.h"

#include "data/habits.h"
#include "data/year.h"
#include "depot/depot.h"
#include "invoicing/invoicing.h"
#include "masterfile/masterfile.h"
#include "querybook/querybook.h"
#include "querybook/w_report.h"
#include "syskit/syskit.h"
#include "vantor_menu/menus.h"

#include "platform/controls/treeview.h"

#include <QDirIterator>

namespace
{
using Shown = QMap<QString, QString>; // by the name of the grid, menu item or table

QString cells(const GridCore &grid)
{
    // Columns are numbered from 1. Their names come from the definition, so a column that is added
    // to a grid is compared without a change here.
    QStringList columns;
    for (int column = 1; column <= grid.definition().columncount(); column++)
        columns.append(grid.definition().column(column).name);
    return ::rows(grid, columns.join(' '));
}

// The demo company, with gaps and ties wherever they might upset a sort order.
class OneTruth : public NetworkTest
{
protected:
    OneTruth()
    {
        for (const auto &add :
             {registersyskit, registermasterfile, registerdepot, registerinvoicing, registerquerybook, registermenus})
            add();
        // Grants all privileges, so that no menu item is refused because of the user who happens
        // to be logged in.
        f_validate_privilege = [](const QString &, const QString &, const QString &, bool) { return true; };
        // A fixed clock keeps values that depend on the current time equal in the two runs that
        // are compared.
        setclock(QDateTime(lastday, QTime(9, 0)));
        gnv_logininf.of_setworkdate(lastday);
    }

    // Makes some values null in every column that allows it, some names equal and some codes lower case.
    void spoil()
    {
        // Starts from the demo company, so a second call produces the same spoiled data even after
        // a test has changed the first.
        use(gnv_app.is_apppath() + "/" + g_s_demo_file);
        // The query gives one "table column" pair per line, leaving out primary keys and columns
        // declared not null. The checksum of the pair picks a remainder from 0 to 22: with 5, the
        // rows with rowid 5, 28, 51 and so on become null. The first arg call fills %1 and %2
        // together, the second fills %3.
        for (const QString &column :
             rows("select t.name, c.name from sqlite_schema t, pragma_table_info(t.name) c where t.type = 'table'"
                  " and t.name glob 'p_*' and t.name <> 'p_basicarg' and not c.pk and not c.\"notnull\"")
                 .split('\n'))
            run(QString("update %1 set %2 = null where rowid % 23 = %3")
                    .arg(column.section(' ', 0, 0), column.section(' ', 1))
                    .arg(qChecksum(column.toUtf8()) % 23)); // so a new column changes nothing in the others
        // The order does not matter for a khcode such as 35, which meets both conditions:
        // lower(null) is null, so it stays null.
        run("update p_khxxb set khdm = null where khcode % 7 = 0; update p_khxxb set khdm = lower(khdm) where khcode % "
            "5 = 0");
        // Equal names make ties, so a grid that sorts by name alone leaves the order of these rows
        // open and the comparison can notice it.
        run("update p_khxxb set khmc = '同名' where khcode % 9 = 0; update p_spxxb set spmc = '同名' where spcode % 9 "
            "= 0");
        save("update p_yhxxb set yhmc = '同名' where yhcode % 2 = 0");
    }

    // Lends the company and reverses the server's rows, so that no order agrees by chance.
    void lendreversed()
    {
        // This must be read before lending, because sqlite_schema exists in the SQLite file and
        // not on the server.
        const QStringList tables =
            rows("select name from sqlite_schema where name glob '[pt]_*' and type = 'table'").split('\n');
        // A fatal assertion leaves just the function it stands in, so callers wrap lendreversed
        // itself in the same macro.
        ASSERT_NO_FATAL_FAILURE(lend());
        ServerLink link;
        ASSERT_FALSE(server.intrude(link));
        // ctid is the physical place of a row. Rows stored as 1, 2, 3 are written back as 3, 2, 1,
        // so a select without a complete order by is likely to return them differently than the
        // file does.
        for (const QString &table : tables)
            ASSERT_FALSE(link.script(QString("create temp table x as select * from %1 order by ctid desc;"
                                             "delete from %1; insert into %1 select * from x; drop table x")
                                         .arg(table)
                                         .toUtf8()));
    }

    // Returns the values to try for a grid's argument of this name.
    static QList<Argument> candidates(const QString &name)
    {
        // Takes the first column of each row. A failing select is reported with its text and
        // yields what was read until then.
        const auto read = [](const QString &select) {
            QList<Argument> found;
            EXPECT_FALSE(sqlca.readrows(select, {}, [&](Value *v) { found.append(v[0]); })) << select.toStdString();
            return found;
        };
        // Adds at most one value per table: the most frequent one that is not null, or the
        // smallest of those on a tie. The second sort key keeps the choice independent of row
        // order. A table without such values adds nothing, and two tables may add the same value
        // twice.
        const auto commonest = [&](const QString &column, const QString &tables) {
            QList<Argument> found;
            for (const QString &table : tables.split(' '))
                found +=
                    read(QString("select %1 from %2 where %1 is not null group by 1 order by count(*) desc, 1 limit 1")
                             .arg(column, table));
            return found;
        };
        // Compares whole words, so "k" does not match "khcode".
        const auto is = [&](const char *names) { return QString(names).split(' ').contains(name); };
        // One document is taken from each of these tables, so that a grid made for one kind of
        // document finds rows with at least one of the numbers.
        if (is("fplsh asfplsh asno"))
            return commonest("fplsh",
                             "p_spxsdetail p_sprkddetail p_paymentdetail p_fpdetail p_sppddetail p_profitlossdetail"
                             " p_spdbdetail p_cx_kh_detail");
        // The null at the end tries the grid without a particular value, where comparisons in SQL
        // behave differently than with "".
        if (is("k khcode alkhcode party"))
            return commonest("khcode", "p_spxs p_sprkd p_khspxx p_cx_kh") << Value();
        if (is("w ckcode asckcode"))
            return commonest("ckcode", "p_spqcb p_profitloss") << Value();
        if (is("category asspdl"))
            return commonest("spdl", "p_spxxb") << "%"
                                                << "";
        // This argument is itself a list. The empty list is tried too, since an SQL condition over
        // no values is an edge case of its own.
        if (is("numbers"))
            return {rows("select fplsh from p_spxs where fplsh like 'XSD2603%'").split('\n'), QStringList()};
        if (is("spcode"))
            return commonest(name, "p_spkcb");
        if (is("yhdm"))
            return commonest(name, "p_user_privilege");
        const std::pair<const char *, QList<Argument>> fixed[] = {
            {"a all open hidecost aixh", {0, 1}},
            {"b begin", {firstday.addMonths(6).toString("yyyy年MM月dd日")}},
            {"e end", {lastday.toString("yyyy年MM月dd日")}},
            {"f", {"01"}},
            {"t", {"03"}},
            {"kind astype lb", {"XSD", "JHD", "XSK", "FK"}},
            {"year aiyear", {lastday.year()}},
            {"month", {6}},
            {"khlx z", {"01", "02"}},
            {"dictid", {"SPDL"}},
            {"yhbm", {"%", "01"}},
            {"n invoice", {"", Value()}},
        };
        for (const auto &[names, values] : fixed)
            if (is(names))
                return values;
        // A new argument name fails here rather than being skipped. The empty result also leaves
        // its grid without any list of arguments.
        ADD_FAILURE() << "what should be tried for the argument " << name.toStdString() << '?';
        return {};
    }

    // Returns every grid definition that reads data, each with the lists of arguments to try.
    using Questions = QMap<QString, QList<Arguments>>;
    static Questions questions()
    {
        Questions all;
        for (QDirIterator files(":/grids"); files.hasNext();) {
            QString error;
            const QString name = QFileInfo(files.next()).completeBaseName();
            const auto definition = Definition::load(name, error);
            // Definitions that cannot be loaded or have no select are left out, as there is
            // nothing to retrieve.
            if (!definition || definition->setting("select").isEmpty())
                continue;
            // Starts with one empty list, so a grid without arguments is still asked once. Each
            // argument then multiplies the lists by its candidates: two values for the first and
            // three for the second make six lists.
            QList<Arguments> lists{{}};
            for (const QString &argument : definition->arguments()) {
                QList<Arguments> longer;
                // The inner loop takes each list by value, because << changes it and the next
                // candidate needs the shorter one again.
                for (const Argument &value : candidates(argument))
                    for (Arguments list : lists)
                        longer.append(list << value);
                lists = longer;
            }
            all[name] = lists;
        }
        return all;
    }

    static Shown answers(const Questions &questions)
    {
        const QDate begin = firstday.addMonths(6);
        // The calls in the braces run from left to right, and all of them finish before the first
        // result is checked. They run again on each call of answers, so the figures are computed
        // once from the file and once through the server.
        for (const QString &error :
             {gnv_spec.of_makekc(begin, {}), gnv_spec.of_makekc1(lastday, {}), gnv_spec.of_total(begin, lastday, {}),
              gnv_spec.of_total_detail(begin, lastday, {}), gnv_spec.of_kh_ys(begin, lastday, {}),
              gnv_spec.of_gys_yf(begin, lastday, "gys00"), gnv_spec.of_kc_detail(begin, lastday, {}),
              gnv_spec.of_khdjjqtj({}, begin.toString(Qt::ISODate), lastday.toString(Qt::ISODate))})
            EXPECT_EQ(error, "");
        Shown shown{{"v_tmp_kccb", rows("select * from v_tmp_kccb order by spcode")}};
        for (const auto &[name, lists] : questions.asKeyValueRange()) {
            DataStore grid;
            grid.setdataobject(name);
            grid.settransobject(sqlca);
            // A negative result means that the retrieval failed. Its error text becomes part of
            // the answer, while a list of arguments that finds no rows adds nothing.
            for (const Arguments &arguments : lists)
                if (grid.retrieve(arguments) < 0)
                    shown[name] += "refused: " + sqlca.sqlerrtext + '\n';
                else if (grid.rowcount() > 0)
                    shown[name] += cells(grid) + '\n';
            // Two empty answers would agree without proving anything, so a grid must return rows
            // for at least one of its lists.
            EXPECT_NE(shown[name], "") << name.toStdString() << " has no rows to compare";
            EXPECT_FALSE(shown[name].contains("refused: "))
                << name.toStdString() << ' ' << sqlca.sqlerrtext.toStdString();
        }
        return shown;
    }

    static QString branches(const TreeView &tree, int handle)
    {
        // Walks depth first: an item's line is followed by those of its children, then by its next
        // sibling. The loop ends when getitem finds no item for the handle, which also ends the
        // recursion below an item without children.
        QString text;
        for (TreeViewItem item; tree.getitem(handle, item) == 1; handle = tree.finditem(NextItem, handle))
            text += item.label + ' ' + item.data.text() + '\n' + branches(tree, tree.finditem(ChildItem, handle));
        return text;
    }

    // Returns what its grids, lists and trees contain.
    static QString look(const ControlOwner &owner)
    {
        QString text;
        for (Control *control : owner.controls())
            if (const auto *grid = dynamic_cast<GridCore *>(control)) {
                text += cells(*grid) + '\n';
            } else if (const auto *list = qobject_cast<DropDownListBox *>(control)) {
                for (int entry = 1; entry <= list->totalitems(); entry++)
                    text += list->text(entry) + '\n';
            } else if (auto *tree = qobject_cast<TreeView *>(control)) {
                // Expanding comes before reading, so that items which a tree adds on opening a
                // branch are in the text as well.
                for (int root = tree->finditem(RootItem, 0); root > 0; root = tree->finditem(NextItem, root))
                    tree->expandall(root);
                text += branches(*tree, tree->finditem(RootItem, 0));
            } else if (const auto *inner = dynamic_cast<ControlOwner *>(control)) {
                text += look(*inner);
            }
        return text;
    }

    // Queries half a year, and opens the rows under the first three.
    static void query(w_report &report)
    {
        // Not every report has a control for the period, so the pointer can be null.
        if (report.ddlb_1) {
            report.ddlb_1->i_d_begin_date = firstday.addMonths(6);
            report.ddlb_1->i_d_end_date = lastday;
        }
        report.pfc_dw_main_retrieve();
        // Runs from the bottom up, because opening a row can insert others beneath it and shift
        // those that follow. With five rows it toggles 3, 2, 1; with none it does nothing.
        for (int row = std::min(3, report.dw_main.rowcount()); row > 0; row--)
            report.dw_main.of_toggle(row);
    }

    // Opens all that a menu offers, and the dialogs in which documents and products are chosen.
    static void visit(MenuItem &item, Shown &shown)
    {
        for (MenuItem *below : item.item())
            visit(*below, shown);
        if (item.isgroup() || item.text() == "-")
            return;
        // Taken after the items below have been visited. The hook and the dialog handler write to
        // this same entry, so the hook has to be replaced before the function returns.
        QString &text = shown[item.classname()];
        setmessageboxhook([&](const MessageBoxCall &box) { return text += box.text + '\n', box.defaultbutton; });
        // Closing the dialog after reading it lets the click that opened it continue.
        const InDialogs dialogs([&](Window &dialog) {
            text += look(dialog);
            closewindow(&dialog);
        });
        item.clicked();
        idle();
        // Iterates over a copy, since the clicks below can open or close windows and so change the
        // original list.
        for (Window *window : QList(Lifecycle::windows())) {
            if (auto *document = qobject_cast<Document *>(window)) {
                document->wf_goto_no("?"); // finds no document by either of its numbers
                document->uo_prior.clicked();
                document->uo_preview.clicked();
                document->uo_query.clicked();
            }
            if (auto *report = qobject_cast<w_report *>(window))
                query(*report);
            text += look(*window);
        }
        // Leaves no window for the next item, whose text would otherwise include it. The recording
        // hook is still set, so a message shown during deletion is kept too.
        Lifecycle::deleteall();
        setmessageboxhook(unexpectedbox);
    }
};
}

TEST_F(OneTruth, TheYearGivesTheSameRows)
{
    use(gnv_app.is_apppath() + "/../data/founded.vtd");
    ASSERT_NO_FATAL_FAILURE(lend());
    EXPECT_EQ(enteryear(lastday), "");
    setmessageboxhook(unexpectedbox);
    setdialoghook(unexpecteddialog);
    // The file has to be given back before contents can compare what was entered on the server.
    ASSERT_NO_FATAL_FAILURE(giveback());
    expectsame(contents(gnv_app.is_apppath() + "/" + g_s_demo_file), contents(file));
}

TEST_F(OneTruth, EveryGridReadsTheSame)
{
    spoil();
    // The arguments are chosen once, from the file, and serve both runs, so a difference can come
    // only from the answers.
    const Questions asked = questions();
    EXPECT_GT(asked.size(), 80);
    const Shown expected = answers(asked);
    ASSERT_NO_FATAL_FAILURE(lendreversed());
    expectsame(expected, answers(asked));
}

TEST_F(OneTruth, ThePurgeLeavesTheSame)
{
    const auto purge = [] { EXPECT_EQ(gnv_spec.of_cleardata(true, true, "2026-02-01", "2026-06-30"), ""); };
    spoil();
    const QMap<QString, QString> before = contents(file);
    purge();
    const QMap<QString, QString> expected = contents(file);
    // Makes sure that the purge removes something, as two purges without effect would agree as
    // well.
    EXPECT_LT(expected["p_spxs"].size(), before["p_spxs"].size());
    // The first purge changed the file, so the data is prepared anew for the server to start from
    // the same rows.
    spoil();
    ASSERT_NO_FATAL_FAILURE(lend());
    purge();
    ASSERT_NO_FATAL_FAILURE(giveback());
    expectsame(expected, contents(file));
}

TEST_F(OneTruth, EveryWindowShowsTheSame)
{
    const auto tour = [] {
        Shown shown;
        visit(*makemainmenu(), shown);
        visit(*makereportmenu(), shown);
        return shown;
    };
    spoil();
    const Shown expected = tour();
    // Guards against a tour that visits almost nothing and would then compare equal.
    EXPECT_GT(expected.size(), 70);
    ASSERT_NO_FATAL_FAILURE(lendreversed());
    expectsame(expected, tour());
}
