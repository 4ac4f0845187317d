#pragma once

#include "platform/grid/gridcore.h"

#include <QFont>
#include <QHash>
#include <QPainter>
#include <QStaticText>

#include <array>

// A grid in pixels: where the objects of its bands are, and what they show. It paints the grid on a window and the list
// below a cell.
//
// Texts and colours are calculated when a row is first painted, and kept until something changes.
//
// A number is never shown in part: it becomes ### if its column cannot grow, and an ellipsis if the edge of the view
// cuts it off.
class GridSheet
{
public:
    enum Band : quint8 { Header, Detail, Summary, Footer, BandCount };

    // One object of a band, with the place that its content may fill.
    struct Place {
        const GridObject *object = nullptr;
        QRect rect = {};                    // in its band
        int font = 0;                       // number of its font
        int alignment = 0;                  // as the property: 0 left, 1 right, 2 centre
        bool boxed = false;                 // drawn as a field with a frame, in forms
        bool ticked = false;                // a check box
        bool opens = false;                 // has a list or a calendar
        bool hasarrow = false;              // that opens it, if there is room for one
        bool sized = false;                 // a heading whose right edge the user can drag
        bool figure = false;                // a number or a date, which is misleading when cut off
        const GridObject *column = nullptr; // in grid style the cell whose width it follows
    };

    explicit GridSheet(const GridCore &grid) : grid_(grid) { }

    void reset();                       // the definition was replaced or changed
    void forgettexts() { looks_ = {}; } // values changed
    void setwidth(int width);           // the last column reaches at least this far
    void setheight(int height);         // the lines of a form spread to fill it, up to a comfortable distance

    // The columns in grid style are fitted to the view; the definition keeps its widths.
    void fitto(int width);     // according to cut texts, stretch, aside and fixed; 0 = to their contents
    void setnumbered(bool on); // shows the row numbers before the rows
    // Widens columns for prepared texts that found no room; returns true if there were any. Unless the rows are new
    // (`others`), text typed or picked moves no column, since the user may already be aiming the next click.
    bool widen(bool others = true);
    bool forgetwidths();                 // for new rows; returns true if that changes any
    void holdfit(const QString &column); // the user resizes this one, and the others keep their widths

    // The split is after the last of these columns that ends in the left half of the view.
    void setsplit(const QStringList &columns);
    bool movesplit(int x); // to the edge of a column near x; returns true if it has moved
    int split() const;     // the width of what stays in place; 0 also while all columns fit

    bool isgridstyle() const { return grid_.definition().isgridstyle(); }
    int height(Band band) const;
    int width() const;
    const std::vector<Place> &places(Band band) const;
    const Place *placeof(int column) const;
    const Place *placeat(Band band, int row, QPoint point) const; // null on empty space
    const QFont &font(const Place &place) const { return fonts_[size_t(place.font)]; }

    // One row of the detail band, or another band, to be painted at `corner`. Only what is between left and right needs
    // painting. Marked rows have a colour of their own, whatever colours their cells have.
    struct Row {
        Band band = Detail;
        int row = 0;
        QPoint corner = {};
        int left = 0, right = 0;
        bool marked = false, hovered = false;
        bool closed = false;            // nothing can be changed any more
        const Place *current = nullptr; // the cell that has the focus
        bool edited = false;            // an editor shows the text of that cell
        QString pressed = {};           // the name of a button held down
    };
    void paint(QPainter &painter, const Row &row) const;
    // Calculates what a row shows before it is painted, since expressions may raise events.
    void prepare(Band band, int row) const { looks(band, row); }
    // The lines between the columns, down the whole height.
    void paintrules(QPainter &painter, int x, int top, int bottom) const;

    static constexpr int padding = 4;     // left and right of a text
    static constexpr int arrowwidth = 16; // of the part of a cell that opens a list
    // The space before the text of a cell, or after it if right-aligned.
    static int paddingof(const QRect &cell, int textwidth);
    QRect textrect(const Place &place) const; // without the arrow if that always shows or the text is right-aligned

private:
    struct Look {
        bool shown = false, writable = false, on = false;
        bool fixed = false; // takes no input, in a row that takes some
        int penwidth = 0;
        QStaticText text = {}, unit = {};
        QPoint at = {}, unitat = {};
        QColor ink = {}, fill = {};
    };
    using Looks = std::vector<Look>; // of one row, as many as places

    struct Layout {
        std::array<std::vector<Place>, BandCount> places;
        std::array<int, BandCount> heights{};
        int width = 0;
        int split = 0;
        int gutter = 0;   // for the row numbers
        int spread = 100; // percent of the designed heights
    };

    const Layout &layout() const;
    int vertical(Decimal units) const; // pixels, with the lines of a form spread
    void place(const GridObject &object) const;
    void fit() const;
    std::vector<Place *> order(int &used) const;
    void share(const std::vector<Place *> &cells, int spare) const;
    int widthof(const Place &cell) const; // before its share of the spare width
    bool istyped(const QString &column) const;
    const Looks &looks(Band band, int row) const;
    Look look(const Place &place, int row) const;
    void markfixed(Looks &looks) const; // of a row
    static QColor groundof(const Row &row, const Looks &looks);
    QColor fillof(const Look &look, const Row &row) const;
    void settext(Look &look, const Place &place, QString text, const QString &unit) const;
    void paintplace(QPainter &painter, const Place &place, const Look &look, const Row &row) const;
    void paintgutter(QPainter &painter, const Row &row) const;
    void paintline(QPainter &painter, const Place &place, int penwidth, QPoint corner) const;

    const GridCore &grid_;
    int least_ = 0, room_ = 0, view_ = 0; // as given to setwidth(), setheight() and fitto()
    bool numbered_ = false, held_ = false;
    QStringList staying_; // the columns before the split
    // Pixels by cell name: what the contents need, what they have asked for since, and the share of the spare width.
    QHash<QString, int> needed_;
    mutable QHash<QString, int> asked_, shares_;
    mutable int given_ = 0; // the spare width given out in total
    // Limits for given_: cells to the right must not move while the user enters rows, and width that the user takes
    // from one column goes to no other.
    int limit_ = INT_MAX, drawnlimit_ = INT_MAX;
    mutable std::optional<Layout> layout_;
    mutable std::vector<QFont> fonts_;
    mutable std::array<QHash<int, Looks>, BandCount> looks_;
};
