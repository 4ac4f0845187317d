/*
 * Times the grid as a widget, drawn on Qt's offscreen platform. For Paint, Both holds a Screen and
 * a plain table whose model, Texts, takes its texts from that same grid; paint scrolls and draws
 * either of them. TypeIntoList sends keystrokes to an Entry, which filters its list at each one.
 * Both setups are built once, at first use, and kept for later runs, and needapplication has to
 * come before any window.
 */
#include "platform/gridview/grid.h"

#include "platform/ui/testing.h"
#include "platform/ui/theme.h"
#include "platform/value/convert.h"

#include <benchmark/benchmark.h>

#include <QAbstractTableModel>
#include <QHeaderView>
#include <QTableView>

// The grid compared with a plain Qt table that shows the same texts in the same places: 40 rows of 15 columns, banded
// and formatted by expressions. "ratio" is the grid's time divided by the table's.
namespace
{
constexpr int rows = 100000, shown = 40, columns = 15;

// Called by both setups, whichever comes first; the statics make sure that there is one
// application.
void needapplication()
{
    // QApplication keeps references to argc and argv, so they must live as long as it does.
    static int argc = 1;
    static char name[] = "bench", *argv[] = {name, nullptr};
    // Has to be set before the application is constructed, which is when Qt chooses its platform.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    static auto *const application = new QApplication(argc, argv); // outlives the static windows
    Q_UNUSED(application)
    theme::apply();
}

QString definition()
{
    QString text = "grid(processing=1) table() ";
    // Each third column is text, the others are decimals: c3 is char(40), c4 decimal(4). The
    // background expression gives odd rows one colour and even rows the other. The format
    // expression shows 25 without decimals and 12.5 with them.
    for (int column = 1; column <= columns; column++)
        text += QString(R"x(column(name=c%1 title="列%1" width=350 tabsequence=%1 coltype=%2 background.mode=0
            background.color="16777215~tif(mod(getrow(),2)=1,16777215,rgb(237,237,220))" %3) )x")
                    .arg(column)
                    .arg(column % 3 ? "decimal(4)" : "char(40)")
                    .arg(column % 3 ? QString("format=\"'#'~tif(abs(round(c%1,0) - c%1) < 0.000001,"
                                              "'#########0','#########0.####')\"")
                                          .arg(column)
                                    : QString());
    return text;
}

// The grid behind Paint with its 100,000 rows. 24 is the row height that Both gives the table too,
// and shown + 1 leaves room for the heading: 4 * (24 * 41 + 4) = 3952.
struct Screen : Window {
    Screen() : Window({.width = 5600, .height = 4 * (24 * (shown + 1) + 4), .windowtype = WindowType::Popup})
    {
        QString error;
        dw.create(definition(), error);
        std::vector<QList<Value>> cells;
        for (int row = 1; row <= rows; row++) {
            dw.insertrow(0);
            // The numbers are multiples of 12.5, so both branches of the format occur: row 1 has
            // 12.5 in c1, and row 2 has 100 in c4, from 2 * 4 = 8.
            for (int column = 1; column <= columns; column++)
                dw.setcell(row, column,
                           column % 3 ? Value(number("12.5") * ((row * column) % 997))
                                      : Value(QString("商品名称%1").arg(row)));
        }
    }
    Grid dw{this, {.name = "dw", .width = 5600, .height = 4 * (24 * (shown + 1) + 2)}};
};

// Gives the table the grid's own display texts. The first request for a row fetches the texts of
// all its columns, and later ones are only looked up, so a row that was asked for before costs the
// table no formatting. Later changes in the grid do not reach the kept texts.
class Texts : public QAbstractTableModel
{
public:
    explicit Texts(const Grid &grid) : grid_(grid) { }

    int rowCount(const QModelIndex &) const override { return rows; }
    int columnCount(const QModelIndex &) const override { return columns; }
    QVariant data(const QModelIndex &index, int role) const override
    {
        if (role != Qt::DisplayRole)
            return {};
        // Creates an empty list for a row not yet seen; mutable allows that in a const method. Qt
        // counts rows and columns from 0 and the grid from 1, hence the row + 1 below, while
        // texts[0] belongs to column 1.
        QStringList &texts = texts_[index.row()];
        if (texts.isEmpty())
            for (int column = 1; column <= columns; column++)
                texts += grid_.displaytext(grid_.definition().column(column), index.row() + 1);
        return texts[index.column()];
    }

private:
    const Grid &grid_;
    mutable QHash<int, QStringList> texts_;
};

// Makes the grid's window and the table side by side. The widgets are created in the body, not as
// members, because needapplication has to run first. The table gets the size of the grid's widget
// and rows of 24 pixels, so that both show the same part of the data.
struct Both {
    Both()
    {
        needapplication();
        screen = new Screen;
        openwindow(*screen);
        idle();
        model = new Texts(screen->dw);
        table = new QTableView;
        table->setModel(model);
        table->verticalHeader()->hide();
        table->verticalHeader()->setDefaultSectionSize(24);
        table->horizontalHeader()->setDefaultSectionSize(77);
        table->resize(screen->dw.widget()->size());
        table->show();
        idle();
    }
    Screen *screen;
    Texts *model;
    QTableView *table;
};

Both &both()
{
    // Built at the first call only, as filling 100,000 rows would be too slow for each run.
    static Both both;
    return both;
}

// Returns the seconds for scrolling down by `step` rows and painting once.
double paint(QAbstractScrollArea &area, QImage &image, int step)
{
    QScrollBar &bar = *area.verticalScrollBar();
    const auto begin = std::chrono::steady_clock::now();
    // Goes back to the top when the step would pass the end. A step of 0 leaves the position as it
    // is and measures painting alone.
    bar.setValue(bar.value() + step > bar.maximum() ? 0 : bar.value() + step);
    // Draws at once into the image, so the painting is complete when the clock is read. What the
    // scrolling has left in the event queue is handled by idle, after that.
    area.viewport()->render(&image);
    const auto end = std::chrono::steady_clock::now();
    idle();
    return std::chrono::duration<double>(end - begin).count();
}

void Paint(benchmark::State &state)
{
    auto &grid = *static_cast<QAbstractScrollArea *>(both().screen->dw.widget());
    QTableView &table = *both().table;
    QImage image(grid.size(), QImage::Format_RGB32);
    // The scroll bars keep their position from run to run. The longest run moves 200 * 40 = 8,000
    // rows and all six together 16,400, which stays within the 40,000 rows whose texts are
    // prepared below.
    const int step = int(state.range(0)), split = int(state.range(1));
    // Set in every run, with or without a split, because the runs share one window and would
    // otherwise keep the settings of the run before.
    both().screen->dw.sethsplitscroll(split, {"c1", "c2"});
    // With c15 at 900 the columns take 14 * 350 + 900 = 5,800, more than the grid's width of
    // 5,600, so there is something to scroll sideways. At 350 they take 5,250 and fit.
    both().screen->dw.modify(QString("c15.width=%1 grid.horizontalscrollposition=150").arg(split ? 900 : 350));
    // The texts of the plain table exist before it is measured.
    for (int row = 0; row < 40 * 1000; row++)
        both().model->data(both().model->index(row, 0), Qt::DisplayRole);
    double ours = 0, theirs = 0;
    for (auto _ : state) {
        const double seconds = paint(grid, image, step);
        theirs += paint(table, image, step);
        ours += seconds;
        // The table's painting happens in the same pass but is left out of the reported time.
        state.SetIterationTime(seconds);
    }
    state.counters["ratio"] = ours / theirs;
}
// Six runs: painting in place, scrolling by one row and by a whole screen, each without and with
// the split.
BENCHMARK(Paint)
    ->ArgNames({"rows_scrolled", "split"})
    ->ArgsProduct({{0, 1, shown}, {0, 1}})
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(200);
}

namespace
{
constexpr int products = 20000;

// A line's product cell. Each keystroke searches all texts of the list.
struct Entry : Grid {
    using Grid::Grid;

    // Keeps the products that contain the typed text in any of three columns. The text is put in
    // lower case because the filter compares it with lower(). A first "s" still fits all 20,000
    // products, "sp0012" only 100.
    int editchanged(int, const Item &, const QString &data) override
    {
        GridCore &list = *getchild(1);
        const QString like = " like " + quoted('%' + data.toLower() + '%');
        list.setfilter("lower(#2)" + like + " or lower(#3)" + like + " or lower(#4)" + like);
        return list.filter();
    }
};

struct Lines : Window {
    Lines() : Window({.width = 4000, .height = 4000, .windowtype = WindowType::Popup})
    {
        // Comes before create, whose dddw.name refers to it.
        registerdefinition("d_bench_typed", R"(grid(processing=1) table() column(name=spcode coltype=long visible=0)
            column(name=spdm coltype=char(20)) column(name=spmc coltype=char(100)) column(name=pycode coltype=char(20)))");
        QString error;
        dw.create(R"(grid(processing=1) table() column(name=spdm coltype=char(20) tabsequence=10
            dddw.name=d_bench_typed dddw.datacolumn=spdm dddw.displaycolumn=spdm dddw.allowedit=yes dddw.showlist=yes)
            column(name=spmc coltype=char(100)))",
                  error);
        GridCore &list = *dw.getchild(1);
        for (int product = 1; product <= products; product++) {
            // One value for each column, in the order of the definition: product 12 gives 12,
            // SP000012, 商品12 and sp12.
            const Value cells[] = {product, QString("SP%1").arg(product, 6, 10, QChar(u'0')),
                                   QString("商品%1").arg(product), QString("sp%1").arg(product)};
            list.insertrow(0);
            for (int column = 1; column <= 4; column++)
                list.setitem(product, column, cells[column - 1]);
        }
        // SP000400 to SP016000, codes that are all in the list.
        for (int line = 1; line <= shown; line++)
            dw.setitem(dw.insertrow(0), 1, QString("SP%1").arg(line * 400, 6, 10, QChar(u'0')));
    }
    Entry dw{this, {.name = "dw", .width = 4000, .height = 3900, .taborder = 10}};
};

// From the keystroke until the list and the cells are painted.
void TypeIntoList(benchmark::State &state)
{
    // The library may call this function several times; the window and its list are made in the
    // first call only.
    static Lines &window = []() -> Lines & {
        needapplication();
        auto *made = new Lines;
        openwindow(*made);
        return *made;
    }();
    int stroke = 0;
    for (auto _ : state) {
        // After six letters the whole text is selected, so that the next letter replaces it and
        // the word begins again. This is not timed.
        if (stroke++ % 6 == 0) {
            state.PauseTiming();
            window.dw.selecttext(1, 100);
            state.ResumeTiming();
        }
        // stroke has already been raised, hence the - 1: the first pass types the "s".
        type(window.dw, QString("sp0012")[(stroke - 1) % 6]);
    }
}
BENCHMARK(TypeIntoList)->Unit(benchmark::kMillisecond);
}
