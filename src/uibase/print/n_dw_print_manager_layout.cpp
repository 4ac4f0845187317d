// The layout of the copy, from top to bottom:
//
//     header.1    main title, title lines, headings      without a group: header
//     detail      a row
//     summary     totals; with i_b_footeronsummary the footnotes below them
//     trailer.1   otherwise the footnotes                without a group: footer

#include "uibase/print/n_dw_print_manager.h"

#include "platform/print/pagination.h"
#include "platform/print/paper.h"
#include "platform/ui/font.h"
#include "platform/value/convert.h"
#include "platform/value/units.h"

#include <QFontMetrics>

#include <numeric>

using namespace Qt::StringLiterals;

namespace
{
constexpr int lineheight = 70;                  // the minimum for a line of titles
constexpr double mainlines = 1.5;               // height of the main title, in such lines
constexpr int titlegap = 16;                    // between the titles and the table
constexpr int mostmeasured = 5000;              // rows; takes less than 0.1 s
constexpr int thin = 4, thick = 8;              // rules
constexpr int cellgap = 5;                      // between two cells, with a rule in the middle
constexpr int twolines = 100;                   // the height of a row that holds two lines of full-size letters
constexpr int textair = 8;                      // space beside the widest text of a column, in pixels
constexpr int titleair = 100;                   // space beside the main title, in units
constexpr int mainsize = -16, mainweight = 700; // font of the main title: 16 points, bold

int units(const GridObject *object, Prop property) { return int(object->number(property).whole()); }
int sum(const QList<int> &numbers) { return std::accumulate(numbers.begin(), numbers.end(), 0); }
QString headband(bool grouped) { return grouped ? u"header.1"_s : u"header"_s; }

// The share of its widest text that a cell should hold on one line.
double leastline(const GridObject &cell, int rowheight)
{
    return cell.isfigure() ? 0.9 : rowheight < twolines ? 1 : 0.6;
}

QString upright(const GridObject *object, int y, int height)
{
    return u" %1.y=%2 %1.height=%3"_s.arg(object->name).arg(y).arg(height);
}

QString line(const QString &band, const QString &name, QLine ends, const QString &pen)
{
    return u" create line(band=%1 name=%2 x1=%3 y1=%4 x2=%5 y2=%6 pen.width=%7)"_s.arg(band, name)
        .arg(ends.x1())
        .arg(ends.y1())
        .arg(ends.x2())
        .arg(ends.y2())
        .arg(quoted(pen));
}
}

// --- columns ------------------------------------------------------------------------------

// A narrow table grows to the margins. A wide one gives up the empty space in its columns before its letters shrink.
void n_dw_print_manager::of_fitcolumns()
{
    const QList<const GridObject *> cells = this->cells();
    if (cells.isEmpty())
        return;
    const PageLayout page(copy(), i_dw_outputdw->parentwindow());
    i_i_orientation = page.turned ? Landscape : Portrait;
    const int width = units(cells.back(), Prop::X) + units(cells.back(), Prop::Width) + thick;
    const auto across = [&](double millimetres) { // in units, but at least the width of the titles
        return std::max(int(millimetres * xunitspermm / std::max(page.scale, 1.)), titlewidth());
    };
    const double room = page.size().shrunkBy(page.margins).width();
    const int least = across(page.turned ? room : std::min(room, widestupright)), most = across(room);
    of_sharewidth(std::clamp(width, least, most) - width, most / 6); // letters shrink by a seventh at most
}

// Widens or narrows all columns by `change` in total. Then those with long texts take empty space from the others. If
// that is not enough, the table may get too wide by up to `excess`, and shrinks as a whole: otherwise only the long
// texts would shrink, until they are hard to read.
void n_dw_print_manager::of_sharewidth(int change, int excess)
{
    const QList<const GridObject *> cells = this->cells();
    QList<int> widths, spare, missing;
    for (const GridObject *cell : cells)
        widths += units(cell, Prop::Width);
    const double growth = std::max(0., double(change) / std::max(1, sum(widths)));
    for (qsizetype i = 0; i < cells.size(); i++) {
        const int content = contentwidth(*cells[i]);
        widths[i] += int(widths[i] * growth);
        spare += std::max(0, widths[i] - content);
        missing += std::max(0, int(content * leastline(*cells[i], i_i_detailheight_unit)) - widths[i]);
    }
    const int toomuch = std::max(0, -change);
    const int given = std::clamp(sum(spare) + excess - toomuch, 0, sum(missing));
    const double taken = std::min(1., double(given + toomuch) / std::max(1, sum(spare)));
    const double more = double(given) / std::max(1, sum(missing));
    QString changes;
    for (qsizetype i = 0; i < cells.size(); i++)
        changes += u" %1.width=%2"_s.arg(cells[i]->name).arg(int(widths[i] - spare[i] * taken + missing[i] * more));
    i_dw_outputdw->modify(changes);
}

// The width of the widest text in the cell's column, including heading and totals. Measured in the grid, as the copy
// has no rows yet.
int n_dw_print_manager::contentwidth(const GridObject &cell) const
{
    const u_dw &grid = *i_dw_inputdw;
    const GridObject *column = grid.definition().find(cell.name);
    if (!column)
        return units(&cell, Prop::Width);
    int pixels = 0;
    for (const auto &each : grid.definition().objects()) {
        const GridObject *object = each.get();
        if (!isprinted(*object) || units(object, Prop::X) != units(column, Prop::X))
            continue;
        QFont font =
            makefont(object->text(Prop::FontFace), units(object, Prop::FontHeight), units(object, Prop::FontWeight));
        font.setHintingPreference(QFont::PreferNoHinting);
        font.setStyleStrategy(QFont::PreferNoShaping);
        const QFontMetrics metrics(font);
        const bool isrow = object->band == "detail"_L1;
        const int last = isrow ? std::min(grid.rowcount(), mostmeasured) : grid.rowcount();
        for (int row = isrow ? 1 : last; row <= last; row++)
            pixels = std::max(pixels, metrics.size(0, grid.displaytext(*object, row)).width());
    }
    return xpixtounit(pixels + textair);
}

// --- bands --------------------------------------------------------------------------------

void n_dw_print_manager::of_setbandheight(int titleheight, int footerheight)
{
    // Empty lines at the end take no room.
    i_i_title_level_count = lastline(print_place::title, i_i_title_level_count);
    i_i_footer_level_count = lastline(print_place::footnote, i_i_footer_level_count);
    const bool titled = !maintitle.isEmpty() || i_i_title_level_count > 0;
    i_i_titleheight =
        titled ? std::max(titleheight, int(lineheight * (i_i_title_level_count + mainlines))) + titlegap : titleheight;
    i_i_footerheight = std::max(footerheight, lineheight * i_i_footer_level_count);
    i_i_headheight += i_i_titleheight;
}

QString n_dw_print_manager::of_bandheights(bool abgroup) const
{
    QMap<QString, int> heights{{u"header"_s, 0}, {u"detail"_s, i_i_detailheight_unit}};
    heights[headband(abgroup)] = i_i_headheight;
    if (i_b_footeronsummary) {
        heights[u"summary"_s] = i_i_totalsheight + i_i_footerheight;
    } else {
        heights[u"summary"_s] = i_i_totalsheight + std::max(i_i_summary_height, 0);
        if (abgroup || i_i_footer_level_count > 0)
            heights[abgroup ? u"trailer.1"_s : u"footer"_s] = i_i_footerheight;
    }
    QString changes;
    for (const auto &[band, height] : heights.asKeyValueRange())
        changes += u" grid.%1.height=%2"_s.arg(band).arg(height);
    return changes;
}

// Moves the headings below the titles. Headings, cells and totals take the full height of their row, so that their
// text, of one line or two, is centred in it.
void n_dw_print_manager::of_movecoltitle()
{
    QString changes;
    for (const GridObject *object : printed(headband(i_b_autogroup)))
        changes += object->name.endsWith("_t"_L1)
            ? upright(object, i_i_titleheight, i_i_headheight - i_i_titleheight) + u" %1.color=0"_s.arg(object->name)
            : upright(object, i_i_titleheight + units(object, Prop::Y), units(object, Prop::Height));

    for (const GridObject *object : printed(u"detail"_s))
        changes += upright(object, 0, i_i_detailheight_unit);

    QMap<int, QList<const GridObject *>> totals; // by line
    for (const GridObject *object : printed(u"summary"_s))
        totals[units(object, Prop::Y)].append(object);
    i_i_totalsheight = 0;
    for (const QList<const GridObject *> &each : std::as_const(totals)) {
        for (const GridObject *object : each)
            changes += upright(object, i_i_totalsheight, i_i_detailheight_unit);
        i_i_totalsheight += i_i_detailheight_unit;
    }
    i_dw_outputdw->modify(changes);
}

// --- rules --------------------------------------------------------------------------------

void n_dw_print_manager::of_drawline(bool abgroup)
{
    const QList<const GridObject *> cells = this->cells();
    i_i_dwwidth = 0;
    if (cells.isEmpty())
        return;
    // Rules run through the gaps between the cells. A row's top rule is the bottom rule of the previous row.
    const auto before = [](const GridObject *cell) { return units(cell, Prop::X) - cellgap / 2; };
    const int left = before(cells.front()), right = before(cells.back()) + units(cells.back(), Prop::Width) + cellgap;
    const QString inner = QString::number(thin), border = QString::number(thick);
    QString changes;
    QStringList leftborders;
    const auto rule = [&](const QString &band, const QString &suffix, int top, int bottom, const QString &bottompen) {
        for (const GridObject *cell : cells)
            changes += line(band, cell->name + suffix, {before(cell), top, before(cell), bottom},
                            cell == cells.front() ? border : inner);
        changes += line(band, "right"_L1 + suffix, {right, top, right, bottom}, border);
        changes += line(band, "bottom"_L1 + suffix, {left, bottom, right, bottom}, bottompen);
        leftborders += cells.front()->name + suffix;
    };

    changes += line(headband(abgroup), u"top_t_LLine"_s, {left, i_i_titleheight, right, i_i_titleheight}, border);
    rule(headband(abgroup), u"_t_LLine"_s, i_i_titleheight, i_i_headheight, inner);
    rule(u"detail"_s, u"_LLine"_s, 0, i_i_detailheight_unit,
         u"%1\tif(getrow() = long(describe('grid.lastrowonpage')),%2,%1)"_s.arg(inner, border));
    const QString own = abgroup ? u"header.2"_s : u"header.1"_s; // of a group that the grid has itself
    if (const int height = copy().bandheight(own); height > 0)
        rule(own, u"_LLine_1"_s, 0, height, inner);
    if (i_b_footeronsummary && i_i_totalsheight > 0)
        rule(u"summary"_s, u"_summary_LLine"_s, 0, i_i_totalsheight, border);

    i_dw_outputdw->modify(changes);
    for (const QString &name : std::as_const(leftborders))
        of_recreateline(name);
    i_i_dwwidth = right;
}

// Puts the rule on top of everything else.
void n_dw_print_manager::of_recreateline(const QString &name)
{
    const GridObject *old = copy().find(name);
    if (!old)
        return;
    const QLine ends(units(old, Prop::X1), units(old, Prop::Y1), units(old, Prop::X2), units(old, Prop::Y2));
    i_dw_outputdw->modify("destroy "_L1 + name + line(old->band, name, ends, old->text(Prop::PenWidth)));
}

// --- texts --------------------------------------------------------------------------------

void n_dw_print_manager::of_coltitletocompute()
{
    QString changes;
    for (const auto &object : copy().objects())
        if (object->band == "detail"_L1)
            changes += of_texttocompute(object->name + "_t"_L1);
    i_dw_outputdw->modify(changes);
}

// Returns statements that replace a text by a computed field with the same words.
QString n_dw_print_manager::of_texttocompute(const QString &name) const
{
    const GridObject *text = copy().find(name);
    if (!text || text->type != GridObject::Text || !(*text)[Prop::Visible].expression.isEmpty())
        return {};
    QString statements = " destroy "_L1 + name;
    if (!text->is(Prop::Visible))
        return statements;
    statements += u" create compute(name=%1 expression=%2"_s.arg(name, quoted(quoted(text->text(Prop::Text))));
    for (const QString property :
         {"band", "alignment", "border", "x", "y", "width", "height", "font.face", "font.height", "font.weight"})
        statements += u" %1=%2"_s.arg(property, quoted(copy().describe(name + u'.' + property)));
    return statements + u')';
}

// The width that the titles need, within limits: a main title wider than a sheet shrinks instead.
int n_dw_print_manager::titlewidth() const
{
    const QString title = i_dw_outputdw->describe(u"evaluate(%1,1)"_s.arg(quoted(maintitle)));
    const int pixels = QFontMetrics(makefont(u"宋体"_s, mainsize, mainweight)).horizontalAdvance(title);
    return std::clamp(xpixtounit(pixels) + titleair, 2400, 3200);
}

void n_dw_print_manager::of_settext()
{
    if (!of_assigned())
        return;
    QString changes;
    const auto field = [&](const QString &band, const QString &name, QRect box, const QString &expression,
                           const QString &look = u"alignment=0"_s) {
        changes += u" create compute(band=%1 name=%2 x=%3 y=%4 width=%5 height=%6 %7 expression=%8)"_s.arg(band, name)
                       .arg(box.x())
                       .arg(box.y())
                       .arg(box.width())
                       .arg(box.height())
                       .arg(look, quoted(expression));
    };
    const auto isfree = [this](const print_place &beside, int column) {
        return std::ranges::any_of(print_places, [&](const print_place &place) {
            return place.in == beside.in && place.line == beside.line && place.column == column &&
                (this->*place.text).isEmpty();
        });
    };

    const int width = std::max(i_i_dwwidth, titlewidth()), third = width / 3;
    const int titles = i_i_title_level_count, footnotes = i_i_footer_level_count;
    const int height = int((i_i_titleheight - titlegap) / (titles + mainlines)), mainheight = int(height * mainlines);
    const QString head = headband(i_b_autogroup);
    const QString foot = i_b_footeronsummary ? u"summary"_s : i_b_autogroup ? u"trailer.1"_s : u"footer"_s;

    for (const print_place &place : print_places) {
        const QString &text = this->*place.text;
        if (text.isEmpty() || place.line > (place.in == print_place::footnote ? footnotes : titles))
            continue;
        if (place.in == print_place::main) {
            field(head, u"ObjectMain"_s, {0, 0, width, mainheight}, text,
                  u"alignment=2 font.height=%1 font.weight=%2"_s.arg(mainsize).arg(mainweight));
            continue;
        }
        int columns = 1; // the text reaches to its next neighbour
        while (isfree(place, place.column + columns))
            columns++;
        const int x = (place.column - 1) * third;
        const QString name = u"Object%1%2"_s.arg(place.column).arg(place.line);
        if (place.in == print_place::title) {
            field(head, u't' + name, {x, mainheight + (place.line - 1) * height, columns * third, height}, text);
        } else {
            const int spacing = i_i_footerheight / footnotes, top = i_b_footeronsummary ? i_i_totalsheight : 0;
            field(foot, u'f' + name, {x, top + (place.line - 1) * spacing, columns * third, spacing}, text);
        }
    }
    i_dw_outputdw->modify(changes);
}
