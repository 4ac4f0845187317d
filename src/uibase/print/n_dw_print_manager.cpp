// Turns a grid into its printable copy.

#include "uibase/print/n_dw_print_manager.h"

#include "platform/print/pagination.h"
#include "platform/print/paper.h"
#include "platform/ui/window.h"
#include "platform/value/convert.h"
#include "services/texts.h"
#include "uibase/print/page_setup.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

// Each clause of a definition text is one line, as values contain no line breaks.
static QRegularExpression clause(const QString &beginning)
{
    // The option lets ^ match at every line start. A dot still stops at a line break, so a pattern
    // stays inside its clause unless it names \n itself.
    return QRegularExpression(u'^' + beginning, QRegularExpression::MultilineOption);
}

static QStringList namesin(const QString &list)
{
    QStringList names;
    f_decodestrtoarray(list, names);
    return names;
}

// --- the two grids ------------------------------------------------------------------------

int n_dw_print_manager::of_setinputgridview(u_dw *grid)
{
    if (!grid)
        return -1;
    i_dw_inputdw = grid;
    i_i_headheight = grid->definition().bandheight(u"header"_s);
    return 1;
}

int n_dw_print_manager::of_setoutputgridview(u_dw *grid)
{
    if (!grid)
        return -1;
    i_dw_outputdw = grid;
    return 1;
}

QString n_dw_print_manager::of_clonedw()
{
    if (!of_assigned())
        return u"打印对象没有初始化!(NOT Assigned)"_s;
    // No copy is made here: both pointers then name the same grid. An empty result means success,
    // also when there is no dataobject and the output stays as it was.
    if (!i_dw_inputdw->dataobject().isEmpty())
        i_dw_outputdw = i_dw_inputdw;
    return {};
}

void n_dw_print_manager::of_refreshoutgridview()
{
    if (!of_assigned())
        return;
    // Switched off first, so that switching on is a real change even if the preview was already
    // showing.
    i_dw_outputdw->modify(u"grid.print.preview=no"_s);
    i_dw_outputdw->modify(u"grid.print.preview=yes"_s);
}

void n_dw_print_manager::of_getobjects(const GridCore &grid)
{
    // Adds to the names already collected; a second call does not start afresh.
    i_s_objects += grid.describe(u"grid.objects"_s).split(u'\t', Qt::SkipEmptyParts);
}

QList<const GridObject *> n_dw_print_manager::printed(const QString &band) const
{
    QList<const GridObject *> objects;
    for (const auto &object : copy().objects())
        if (object->band == band && object->type != GridObject::Line && isprinted(*object))
            objects.append(object.get());
    // Left to right as on paper; objects at the same x keep the order of the definition.
    std::ranges::stable_sort(objects, {}, [](const GridObject *object) { return object->number(Prop::X); });
    return objects;
}

QList<const GridObject *> n_dw_print_manager::cells() const
{
    QList<const GridObject *> objects = printed(u"detail"_s);
    objects.removeIf([](const GridObject *object) { return object->type == GridObject::Text; });
    return objects;
}

// --- the conversion -----------------------------------------------------------------------

bool n_dw_print_manager::of_copyasitis(QString &aserr)
{
    if (!of_copy(aserr))
        return false;
    i_dw_inputdw->sharedata(*i_dw_outputdw);
    return true;
}

bool n_dw_print_manager::of_gridtofree(bool abgroup, QString &aserr)
{
    if (!of_copy(aserr))
        return false;
    // The first two steps only hide objects; the third then takes the width from what they have
    // hidden, so it must follow them.
    of_hidecols();
    of_hidecolifnull();
    of_invisiblecoltozerowidth();
    of_setpage();
    of_fitcolumns();

    i_dw_outputdw->modify(u"grid.processing=0"_s);
    if (abgroup) {
        // of_dwgroup() must come before the replacement: it raises existing levels by one, and
        // would turn a header.1 made earlier into header.2. The replacement makes the headings the
        // header of the new group. It finds them by "name=" right after the band, which holds
        // because of_copy() has named every object.
        QString syntax = of_dwgroup(i_dw_outputdw->describe(u"grid.syntax"_s), rowsofpage, i_b_newpage);
        if (i_dw_outputdw->create(syntax.replace(u"(band=header name="_s, u"(band=header.1 name="_s), aserr) != 1)
            return false;
    }
    i_b_autogroup = abgroup;
    of_undress();
    of_movecoltitle();
    aserr = i_dw_outputdw->modify(of_bandheights(abgroup));
    if (!aserr.isEmpty())
        return false;
    of_drawline(abgroup);
    of_coltitletocompute();
    // Data is shared last, once the definition is final, as grouping creates the copy a second
    // time.
    i_dw_inputdw->sharedata(*i_dw_outputdw);
    return true;
}

// Copies the grid with all changes by the window and the user, and names every object.
bool n_dw_print_manager::of_copy(QString &aserr)
{
    static const QRegularExpression unnamed = clause(uR"(\w+\(band=\S+ (?!name=))"_s);
    QString syntax = i_dw_inputdw->describe(u"grid.syntax"_s);
    // A match that ends at position 250 gets "name=unnamed_250 " there and no longer matches, so
    // the loop ends. Each later match lies further on, which makes the names unique.
    for (auto found = unnamed.match(syntax); found.hasMatch(); found = unnamed.match(syntax))
        syntax.insert(found.capturedEnd(), u"name=unnamed_%1 "_s.arg(found.capturedEnd()));
    if (i_dw_outputdw->create(syntax, aserr) != 1)
        return false;
    // Forgets the orientation found for an earlier copy; of_setpage() falls back on this value.
    i_i_orientation = AnyOrientation;

    QString changes = u"grid.readonly=yes"_s;
    for (const auto &object : i_dw_inputdw->definition().objects()) {
        // The syntax always contains a format, which the copy would otherwise use instead of the edit mask.
        if ((*object)[Prop::EditMaskMask].given && !(*object)[Prop::Format].given)
            changes += u" %1.format=%2"_s.arg(object->name, quoted(object->text(Prop::EditMaskMask)));
        if (object->isshut())
            changes += u" %1.visible=0"_s.arg(object->name);
    }
    i_dw_outputdw->modify(changes);
    return true;
}

void n_dw_print_manager::of_hidecols()
{
    QString changes;
    for (const QString &name : namesin(i_s_hidecols) + namesin(i_s_hideobjs))
        if (copy().find(name)) // a name that this kind of document lacks does no harm
            changes += u" %1.visible=0"_s.arg(name);
    // The label above a total only repeats the heading of its column.
    for (const GridObject *total : printed(u"summary"_s)) {
        // For a total named amount this looks for amount_t. A label in another band or at another
        // x is not above the total and stays.
        const GridObject *label = copy().find(total->name + "_t"_L1);
        if (label && label->band == total->band && label->number(Prop::X) == total->number(Prop::X))
            changes += u" %1.visible=0"_s.arg(label->name);
    }
    i_dw_outputdw->modify(changes);
}

void n_dw_print_manager::of_hidecolifnull()
{
    QString changes;
    // Adds up the lengths of the displayed texts over the rows; 0 means that the column shows
    // nothing. The input is asked, as the copy has no data until the end of the conversion.
    for (const QString &name : namesin(i_s_hidecolsifnull))
        if (whole(i_dw_inputdw->describe(u"evaluate('sum(len(lookupdisplay(%1)))',0)"_s.arg(name))) <= 0)
            changes += u" %1.visible=0"_s.arg(name);
    i_dw_outputdw->modify(changes);
}

// Unlike grid style, free form does not hide what belongs to a hidden column.
void n_dw_print_manager::of_invisiblecoltozerowidth()
{
    QString changes;
    for (const auto &object : copy().objects())
        if (!isprinted(*object))
            changes += (object->type == GridObject::Line ? u" %1.visible=0"_s : u" %1.visible=0 %1.width=0"_s)
                           .arg(object->name);
    i_dw_outputdw->modify(changes);
}

// Removes what only helps on the screen: banded rows and the colour of unsaved cells.
void n_dw_print_manager::of_undress()
{
    QString changes;
    for (const auto &object : copy().objects()) {
        changes += u" %1.background.mode=1"_s.arg(object->name);
        // Only a colour expression that refers to the object's own original value is replaced,
        // such as one on qty that contains qty.original. Other colour expressions are kept.
        if ((*object)[Prop::Color].expression.contains(object->name + ".original"_L1))
            changes += u" %1.color=0"_s.arg(object->name);
    }
    i_dw_outputdw->modify(changes);
}

// --- groups -------------------------------------------------------------------------------

static QString groupclause(const QString &by, bool newpage)
{
    return u"group(level=1 header.height=0 trailer.height=0 by=('%1' ) newpage=%2 )\n"_s.arg(by,
                                                                                             newpage ? u"yes" : u"no");
}

static QString pagegroup(int rows, bool newpage)
{
    // The hidden c_page numbers the pages: with 20 rows, row 20 gives ceiling(20/20) = 1 and row
    // 21 gives 2, so a group ends after every 20 rows. A count of 0 or less takes the one from the
    // settings. of_fixedpagerows() searches for these two lines, so change its pattern together
    // with them.
    return groupclause(u"c_page"_s, newpage) +
        u"compute(band=detail name=c_page expression='ceiling(getrow()/%1)' x=0 y=0 width=0 visible=0 )\n"_s.arg(
            rows > 0 ? rows : print_settings().rowsofpage);
}

QString n_dw_print_manager::of_dwgroup(QString syntax, int rows, bool newpage) const
{
    static const QRegularExpression level = clause(uR"((?:group\(level="?|\w+\(band=(?:header|trailer)\.)(\d+))"_s);
    static const QRegularExpression object = clause(uR"((?:group|text|column|compute)\()"_s);
    // Frees level 1 for the new group: group 1 becomes 2, and its header.1 and trailer.1 follow.
    // The search goes on after each number, as starting over would raise it again. When 9 becomes
    // 10 the text grows by one, which does no harm because a match must begin a line.
    for (auto found = level.match(syntax); found.hasMatch(); found = level.match(syntax, found.capturedEnd()))
        syntax.replace(found.capturedStart(1), found.capturedLength(1), QString::number(found.captured(1).toInt() + 1));
    // The new clause goes before the first group or object, or to the end if there is none.
    // Grouping by columns ignores `rows`.
    const qsizetype first = syntax.indexOf(object);
    return syntax.insert(first < 0 ? syntax.size() : first,
                         i_s_groupby.isEmpty() ? pagegroup(rows, newpage) : groupclause(i_s_groupby, newpage));
}

QString n_dw_print_manager::of_fixedpagerows(QString syntax, int rows, bool newpage)
{
    static const QRegularExpression group = clause(uR"(group\(.*'c_page'.*\ncompute\(band=detail name=c_page .*\n)"_s);
    // Replaces the group and its c_page together. The null text tells the caller that the
    // definition has no page group.
    return syntax.contains(group) ? syntax.replace(group, pagegroup(rows, newpage)) : QString();
}

// --- the finished copy --------------------------------------------------------------------

void n_dw_print_manager::of_setpage()
{
    const page_setup setup = page_setup::load(i_s_dw_id);
    const bool own = whole(i_dw_inputdw->describe(u"grid.print.paper.size"_s)) == ownpaper;
    const Window *source = i_dw_inputdw->parentwindow();
    setpaper(i_dw_outputdw->parentwindow(), paperof(source));

    QString changes =
        u"grid.print.documentname=%1 grid.printer=%2"_s.arg(quoted(source->title()), quoted(setup.printer));
    // Continuous paper overrides the paper in the setup. An orientation in the setup wins over
    // i_i_orientation, which counts only when the setup leaves it open.
    changes +=
        u" grid.print.paper.size=%1 grid.print.orientation=%2 grid.zoom=%3"_s.arg(own ? defaultpaper : setup.paper)
            .arg(setup.orientation == AnyOrientation ? i_i_orientation : setup.orientation)
            .arg(setup.zoom);
    // 14 mm keeps the print 1.3 mm clear of the strip.
    if (own) // continuous paper has strips with holes, 12.7 mm wide, which are torn off
        changes += u" grid.print.margin.left=%1 grid.print.margin.right=%1"_s.arg(qRound(14 * xunitspermm));
    // A side without a value keeps the margin that the copy already has. These follow the strip
    // margins in the text, so a margin from the setup is the later one for its side.
    for (size_t side = 0; side < setup.margins.size(); side++)
        if (setup.margins[side])
            changes += u" grid.print.margin.%1=%2"_s.arg(page_setup::sides[side]).arg(*setup.margins[side]);
    i_dw_outputdw->modify(changes);
}

void n_dw_print_manager::of_init()
{
    // Also puts the zoom back to that of the setup, so a repeated call does not shrink a page that
    // is already reduced.
    of_setpage();
    // A page holds as many rows as rowsofpage asks for, in smaller print if need be.
    if (!copy().find(u"c_page") || rowsofpage < 1 || rowsofpage >= print_settings().rowsofpage)
        return;
    const PageLayout page(copy(), i_dw_outputdw->parentwindow());
    // A document shorter than a page only has to fit the rows it has.
    const int needed = pageheightfor(copy(), std::min(rowsofpage, lastprintedrow(*i_dw_outputdw)));
    // At scale 1, a page 900 high that needs 1000 gets zoom 90. int() rounds down, since rounding
    // up could push the last row off the page.
    if (needed > page.height())
        i_dw_outputdw->modify(u"grid.zoom=%1"_s.arg(int(100 * page.scale * page.height() / needed)));
}

void n_dw_print_manager::of_sharedddw()
{
    for (int column = 1; column <= copy().columncount(); column++) {
        // Lists are paired by column number, which agrees in both grids because the copy is
        // created from the input's syntax. A column without a list on either side is passed over.
        GridCore *list = i_dw_inputdw->getchild(column), *twin = i_dw_outputdw->getchild(column);
        if (list && twin)
            list->sharedata(*twin);
    }
}
