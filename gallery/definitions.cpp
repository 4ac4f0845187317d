// Every grid definition of the program, with rows of the demo company.
#include "gallery/pages.h"

#include "services/messages.h"
#include "vantor/n_cst_spec.h"

#include "platform/controls/treeview.h"
#include "platform/gridview/grid.h"
#include "platform/ui/application.h"
#include "platform/ui/window.h"

#include <QDirIterator>

namespace
{
// Returns the value that the query delivers. After an error it shows the message and hands back
// the value as it was constructed, so callers carry on without a check of their own.
Value first(const QString &sql)
{
    Value value;
    if (const SqlError error = sqlca.read(sql, {}, {&value}))
        f_msgerr(error.text);
    return value;
}

// Reports show the last month of the demo company.
QDate lastday() { return first("select shsj from p_spxs order by shsj desc limit 1").date(); }
// Goes back to day 1 of the same month: if the last sale was on the 17th, 1 - 17 = -16 days are
// added.
QDate firstday() { return lastday().addDays(1 - lastday().day()); }

// The last document of the kind that the definition's name points to.
Value document(const QString &definition)
{
    // The table below does not list p_cx_kh. Without this early return such a name could fall
    // through to the last entry and get a sales number.
    if (definition.startsWith("d_cx_kh"))
        return first("select min(fplsh) from p_cx_kh where khcode = 23");
    // The order counts, since the first mark contained in the name wins. "jhd_other" must stand
    // before "jh", which it contains too. Every name contains the empty mark, so that entry must
    // stay last, and it ensures that the search finds something.
    const struct {
        const char *mark, *table, *kind;
    } kinds[] = {
        {"xsd_other", "p_spxs", "XOD"}, {"jhd_other", "p_sprkd", "JOD"}, {"kx", "p_payment", "XSK"},
        {"fp", "p_fp", "FAP"},          {"sppd", "p_sppd", "PDD"},       {"db", "p_spdb", "DBD"},
        {"sy", "p_profitloss", "SYD"},  {"jh", "p_sprkd", "JHD"},        {"gys", "p_sprkd", "JHD"},
        {"", "p_spxs", "XSD"},
    };
    const auto found = std::ranges::find_if(kinds, [&](const auto &kind) { return definition.contains(kind.mark); });
    // Some tables hold several kinds, so the prefix selects one. For a name with "xsd_other" the
    // condition becomes fplsh like 'XOD%'; the last % stays as the wildcard.
    return first(QString("select max(fplsh) from %1 where fplsh like '%2%'").arg(found->table, found->kind));
}

Argument argument(const QString &definition, const QString &name)
{
    if (name == "fplsh" || name == "asfplsh" || name == "asno")
        return document(definition);
    // This argument is a list, so the single number is wrapped in one. The text passed on is
    // matched like a definition's name: "jh" leads to JHD and the empty text to XSD.
    if (name == "numbers")
        return QStringList{document(definition.contains("jh") ? "jh" : "").text()};
    if (name == "b" || name == "begin")
        return firstday().toString("yyyy年MM月dd日");
    if (name == "e" || name == "end")
        return lastday().toString("yyyy年MM月dd日");

    const bool purchases = definition.contains("jh") || definition.contains("gys");
    const bool payments = definition == "d_kx_sel";
    const int party = purchases ? 11 : 23;
    // Not static, because several entries depend on the definition.
    const QHash<QString, Argument> known{
        {"kind",
         definition == "d_kx_other" ? "FK"
             : payments             ? "XSK"
             : purchases            ? "JHD"
                                    : "XSD"},
        {"astype", purchases ? "JHD" : "XSD"},
        {"khcode", 23},
        {"party", party},
        {"alkhcode", party},
        {"k", party},
        {"khlx", "02"},
        {"yhbm", "%"},
        {"yhdm", "01"},
        {"category", "%"},
        {"asspdl", "01001"},
        {"ckcode", 2},
        {"asckcode", 2},
        {"aiyear", lastday().year()},
        {"aixh", 0},
        {"year", lastday().year()},
        {"month", lastday().month()},
        {"dictid", "YHBM"},
        {"spcode", 64},
        {"lb", "XSD"},
        {"a", 1},
        {"all", 1},
        {"open", 0},
    };
    // An unknown name still yields an argument, so the ones after it keep their places.
    return known.value(name, Argument(Value()));
}

QStringList names()
{
    QStringList names;
    for (QDirIterator files(":/grids"); files.hasNext();)
        names.append(QFileInfo(files.next()).completeBaseName());
    // QDirIterator promises no order, so the names are sorted for the tree.
    names.sort();
    return names;
}

// Fills the work tables that reports read.
void fill()
{
    const QDate begin = firstday(), end = lastday();
    gnv_spec.of_makekc(begin, {});
    gnv_spec.of_makekc1(end, {});
    gnv_spec.of_total(begin, end, {});
    gnv_spec.of_total_detail(begin, end, {});
    gnv_spec.of_kh_ys(begin, end, {});
    gnv_spec.of_gys_yf(begin, end, {});
    // This call takes its dates as text, such as 20040201, where the others take a QDate.
    gnv_spec.of_khdjjqtj({}, begin.toString("yyyyMMdd"), end.toString("yyyyMMdd"));
}

class Viewer : public Window
{
public:
    Viewer() : Window({.title = "表格", .width = 6400, .height = 3200}) { }

    void show(const QString &name)
    {
        // The definition comes first because its argument names are read below.
        dw_1.setdataobject(name);
        dw_1.settransobject(sqlca);
        Arguments arguments;
        for (const QString &each : dw_1.definition().arguments())
            arguments.append(argument(name, each));
        // With no rows, or after a failure, an empty row lets the fields of the definition still
        // be seen.
        if (dw_1.retrieve(arguments) < 1)
            dw_1.insertrow(0);
    }

    // Wide enough for all columns.
    QPixmap picture(const QString &name)
    {
        show(name);
        // The least right edge. An object at 4700 that is 300 wide raises it to 5000 and the grid
        // to 5120; lines and objects lying behind do not count.
        int right = 4480;
        for (const auto &object : dw_1.definition().objects())
            if (!object->isbehind() && object->type != GridObject::Line)
                right = std::max(right, int((object->number(Prop::X) + object->number(Prop::Width)).whole()));
        dw_1.setsize(right + 120, dw_1.definition().isgridstyle() ? 1500 : 460);
        return dw_1.widget()->grab();
    }

private:
    struct list : TreeView {
        using TreeView::TreeView;
        int selectionchanged(int, int now) override
        {
            TreeViewItem item;
            getitem(now, item);
            // The label is the definition's name, as open() inserted it.
            owner<Viewer>().show(item.label);
            return 0;
        }
    };
    list tv_1{this, {.width = 1300, .taborder = 10}};
    Grid dw_1{this, {.name = "dw_1", .x = 1320, .taborder = 20, .hscrollbar = true, .vscrollbar = true}};

    int resize(int, int width, int height) override
    {
        tv_1.setheight(height);
        // The tree keeps its width and the grid gets the rest: of 6400, 6400 - 1320 = 5080.
        dw_1.setsize(width - dw_1.x(), height);
        return 0;
    }
    int open() override
    {
        for (const QString &name : names())
            tv_1.insertitemlast(0, {.label = name});
        return resize(0, workspacewidth(), workspaceheight());
    }
};
}

Window *makedefinitions()
{
    // A static is initialised once, so the work tables are filled for the first window and later
    // windows use them as they are.
    [[maybe_unused]] static const bool filled = (fill(), true);
    return new Viewer;
}

void writedefinitions(const QString &folder)
{
    // The cast is not checked, so "definitions" must stand for a window made by makedefinitions.
    auto *viewer = static_cast<Viewer *>(opensheet("definitions"));
    // QPixmap::save creates no folders, so the target folder must exist already.
    for (const QString &name : names())
        viewer->picture(name).save(folder + '/' + name + ".png");
}
