/*
 * Loads every grid definition among the program's resources and tries it against the database and
 * the other definitions. For each one the test sets name and then runs the checks for its rows,
 * key, lists, expressions and places. They do not stop at a fault but add a line to faults, which
 * is compared with an empty text at the end, so one run shows everything. The constructor must
 * first load the libraries and make the work tables, since definitions and their selects depend on
 * these.
 */
#include "business/business.h"
#include "depot/depot.h"
#include "invoicing/invoicing.h"
#include "masterfile/masterfile.h"
#include "querybook/querybook.h"
#include "syskit/syskit.h"
#include "templates/templates.h"
#include "tests/company.h"
#include "vantor/n_cst_spec.h"

#include "platform/value/convert.h"

#include <QDirIterator>
#include <QRect>

namespace
{
// All definitions that the program's libraries hold. Each check adds a line for each fault.
class Definitions : public CompanyTest
{
protected:
    Definitions()
    {
        // A library is loaded, with its definitions, only if something in it is called.
        for (const auto &load : {registertemplates, registersyskit, registermasterfile, registerbusiness, registerdepot,
                                 registerinvoicing, registerquerybook})
            load();
        // The work tables of reports.
        for (const QString &error :
             {gnv_spec.of_makekc(today(), {}), gnv_spec.of_makekc1(today(), {}),
              gnv_spec.of_total(today(), today(), {}), gnv_spec.of_total_detail(today(), today(), {}),
              gnv_spec.of_kh_ys(today(), today(), {}), gnv_spec.of_gys_yf(today(), today(), {}),
              gnv_spec.of_khdjjqtj({}, "20040201", "20040229")})
            EXPECT_EQ(error, "");
    }

    // Keeps the texts of errors in the database and in scripts, so that checkrows can report them
    // under the definition's name.
    struct Tried : DataStore {
        int dberror(int, const QString &text, const QString &, Buffer, int) override
        {
            errors.append(text);
            return 1;
        }
        int error(int, const QString &text, const QString &object, const QString &script, int, int) override
        {
            errors.append(object + ' ' + text + ' ' + script);
            return 0;
        }
        QStringList errors;
    };

    void fault(const QString &text) { faults.append(name + ": " + text); }

    // The SELECT runs with any arguments, and each of its columns has the type and the origin that the definition
    // expects.
    void checkrows(const Definition &definition)
    {
        const QString select = definition.setting("select");
        // Without a select the rows do not come from the database, and there is nothing to
        // compare.
        if (select.isEmpty())
            return;
        Arguments some;
        // An entry reads "name type". A long gets 1 and a string a date, which serves for periods
        // and is valid as plain text too; everything else is taken for a list.
        for (const QString &argument : definition.setting("arguments").split(',', Qt::SkipEmptyParts)) {
            const QString type = argument.trimmed().section(' ', 1);
            some.append(type == "long"         ? Argument(1)
                            : type == "string" ? Argument("2004年02月10日")
                                               : Argument(QStringList{"1", "2"}));
        }
        // Confirms that splitting the setting here finds as many arguments as the definition
        // itself does.
        EXPECT_EQ(some.size(), definition.arguments().size());
        Tried grid;
        grid.setdataobject(name);
        grid.settransobject(sqlca);
        for (const Arguments &arguments : {Arguments(), some})
            grid.retrieve(arguments);
        for (const QString &error : grid.errors)
            fault(error);

        // This second run, with null for each parameter, is only for the description of the
        // result's columns; its rows are ignored.
        QList<Transaction::Column> results;
        must(sqlca.query(
            select, Arguments(Transaction::parameters(select).size(), Value()),
            [&](QList<Transaction::Column> &columns) { results = columns; }, [](Value *) {}));
        if (results.size() > definition.columncount())
            fault("more results than columns");
        // Definitions number their columns from 1, while results start at 0. The smaller count is
        // the limit, as the fault above does not end the check.
        for (int number = 1; number <= std::min(int(results.size()), definition.columncount()); number++) {
            const GridObject &column = definition.column(number);
            const Transaction::Column &result = results[number - 1];
            // Any means that the database names no type for the result, so there is nothing to
            // hold against the column.
            if (result.type.kind != ColType::Any && result.type.kind != column.coltype.kind)
                fault(column.name + " is " + result.type.text());
            // A save writes to updatetable and updatecolumn, so the value shown must have been
            // read from there. Only the result is put in lower case; the definition's names must
            // be so already.
            if (column.is(Prop::Update) &&
                (result.table.toLower() != column.updatetable || result.origin.toLower() != column.updatecolumn))
                fault(column.name + " comes from " + result.table + '.' + result.origin);
        }
    }

    // A save changes only one row, as the definition has the whole key of its table.
    void checkkey(const Definition &definition)
    {
        QStringList keys;
        for (int number = 1; number <= definition.columncount(); number++)
            if (definition.column(number).is(Prop::Key))
                keys.append(definition.column(number).updatecolumn);
        // If a table's key were fplsh and detailid and a definition marked only fplsh, saving one
        // line would reach all lines of the document.
        for (const QString &column : got(sqlca.keyof(definition.setting("updatetable"))).columns)
            if (!keys.contains(column) && name != "dw_spqc") // uses other columns that are unique there
                fault("lacks the key column " + column);
    }

    void checklists(const Definition &definition)
    {
        for (int number = 1; number <= definition.columncount(); number++) {
            const GridObject &column = definition.column(number);
            if (column.text(Prop::DddwName).isEmpty())
                continue;
            QString error;
            const auto list = Definition::load(column.text(Prop::DddwName), error);
            // Stays 0 if the list is not found or lacks the column, and the test for 0 then keeps
            // the null list from being used.
            const int data = list ? list->columnnumber(column.text(Prop::DddwDataColumn)) : 0;
            // The chosen entry's data goes into the column, so both need the same kind of type.
            if (!data || !list->columnnumber(column.text(Prop::DddwDisplayColumn)))
                fault(column.name + " has no list " + error);
            else if (list->column(data).coltype.kind != column.coltype.kind)
                fault(column.name + " has a different type than its list");
        }
    }

    void checkexpressions(const Definition &definition)
    {
        Tried grid;
        grid.setdataobject(name);
        // The expressions are evaluated for row 1, which has to exist.
        grid.insertrow(0);
        for (const auto &object : definition.objects())
            for (size_t property = 0; property < size_t(Prop::Count); property++) {
                const Setting &setting = (*object)[Prop(property)];
                // A computed object has its expression as the text of that property; other
                // properties carry one beside their fixed value.
                const QString expression = Prop(property) == Prop::Expression ? setting.text : setting.expression;
                // quoted() escapes quotes and tildes within the expression, which would otherwise
                // end the argument early. "!" is the answer to a failure.
                if (!expression.isEmpty() && grid.describe("evaluate(" + quoted(expression) + ",1)") == "!")
                    fault(object->name + " cannot compute " + expression);
            }
    }

    // No object covers another, and forms fit into a window.
    void checkplaces(const Definition &definition)
    {
        const auto place = [](const GridObject &object) {
            // QRect ends one unit before x plus width: an object at 0 with width 100 ends at 99,
            // so a neighbour at 100 touches but does not intersect it.
            return QRect(object.number(Prop::X).whole(), object.number(Prop::Y).whole(),
                         object.number(Prop::Width).whole(), object.number(Prop::Height).whole());
        };
        std::vector<const GridObject *> shown;
        for (const auto &object : definition.objects()) {
            // In a grid style only the summary is placed freely, so the other bands are not
            // checked.
            const bool free = !definition.isgridstyle() || object->band == "summary";
            // Objects in the background may lie under others. An invisible one counts only if it
            // has a place in the tab sequence.
            if (!free || object->isbehind() || (!object->is(Prop::Visible) && !object->is(Prop::TabSequence)))
                continue;
            if (!definition.isgridstyle() && place(*object).right() > 4480)
                fault(object->name + " is outside the window");
            // Compares with the earlier objects only, so each pair is met once. Positions count
            // within a band, so equal ones in two bands do not clash.
            for (const GridObject *other : shown)
                if (other->band == object->band && place(*other).intersects(place(*object)))
                    fault(object->name + " covers " + other->name);
            shown.push_back(object.get());
        }
    }

    // The definition being checked; fault() puts it before each text, so it is set before the
    // checks.
    QString name;
    QStringList faults;
};
}

TEST_F(Definitions, FitTheirTablesListsAndPlaces)
{
    QDirIterator files(":/grids");
    int count = 0;
    while (files.hasNext()) {
        name = QFileInfo(files.next()).completeBaseName();
        QString error;
        const auto definition = Definition::load(name, error);
        if (!definition) {
            // A definition that cannot be loaded is a fault too, and is not counted below.
            faults.append(error);
            continue;
        }
        checkrows(*definition);
        checkkey(*definition);
        checklists(*definition);
        checkexpressions(*definition);
        checkplaces(*definition);
        count++;
    }
    // Without resources the loop would find no fault and pass.
    EXPECT_GT(count, 80);
    EXPECT_EQ(faults.join('\n'), "");
}
