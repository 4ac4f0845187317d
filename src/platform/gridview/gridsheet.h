#pragma once

#include "platform/grid/gridcore.h"

#include <QFont>
#include <QHash>
#include <QPainter>
#include <QStaticText>

#include <array>

// A grid in pixels: where the objects of its bands stand, and what they show.
//
// Texts and colours are asked for when a row is painted for the first time, and
// kept until something changes. The grid on a window and the list below a cell
// are painted by it.
//
// No number is ever shown in part. Where its column cannot grow it shows as ###, and
// as an ellipsis where the edge of the view runs through it.
class GridSheet
{
public:
    enum Band : quint8 { Header, Detail, Summary, Footer, BandCount };

    // One object of a band, in the part of it that its content may fill.
    struct Place {
        const GridObject *object = nullptr;
        QRect rect = {};                    // in its band
        int font = 0;                       // number of its font
        int alignment = 0;                  // as the property: 0 left, 1 right, 2 centre
        bool boxed = false;                 // drawn as a field of its own, in free forms
        bool ticked = false;                // a check box
        bool opens = false;                 // a list or a calendar
        bool hasarrow = false;              // to open it, where there is room for one
        bool sized = false;                 // a heading whose right edge the user can drag
        bool figure = false;                // a number or a date, which misleads when it is cut
        const GridObject *column = nullptr; // in grid style the cell whose width it follows
    };

    explicit GridSheet(const GridCore &grid) : grid_(grid) { }

    void reset();                       // the definition is another one, or changed
    void forgettexts() { looks_ = {}; } // values changed
    void setwidth(int width);           // the last column reaches that far at least
    void setheight(int height);         // the lines of a form spread into that, up to a comfortable distance

    // The columns in grid style are fitted to the view; the definition keeps its widths.
    void fitto(int width);               // by cut texts, and by stretch, aside and fixed; 0 = to what they show
    void setnumbered(bool on);           // the numbers of the rows stand before them
    // For what was prepared and found no room; true when there was any. No column moves for a text that somebody types
    // or picks there, since the next click is aimed already; only when others have come.
    bool widen(bool others = true);
    bool forgetwidths();                 // other rows have come; true when that changes any
    void holdfit(const QString &column); // the user sizes that one, and the others keep still

    // The split lies behind the last of these columns that ends in the left half of the view.
    void setsplit(const QStringList &columns);
    bool movesplit(int x); // to the edge nearest to that; true when it is another
    int split() const;     // the width of what stays in place; 0 also while all columns are in sight

    bool isgridstyle() const { return grid_.definition().isgridstyle(); }
    int height(Band band) const;
    int width() const;
    const std::vector<Place> &places(Band band) const;
    const Place *placeof(int column) const;
    const Place *placeat(Band band, int row, QPoint point) const; // null on empty space
    const QFont &font(const Place &place) const { return fonts_[size_t(place.font)]; }

    // One row of the detail band, or another band, at its place. Everything outside
    // of the columns from left to right may be left out. Marked rows have a colour
    // of their own, whatever their cells say.
    struct Row {
        Band band = Detail;
        int row = 0;
        QPoint corner = {};
        int left = 0, right = 0;
        bool marked = false, hovered = false;
        bool closed = false;            // nothing can be changed any more
        const Place *current = nullptr; // the cell that has the focus
        bool edited = false;            // and leaves its text to an editor
        QString pressed = {};           // the name of a button held down
    };
    void paint(QPainter &painter, const Row &row) const;
    // Reckons what a row shows, in case that painting would be the wrong moment:
    // expressions may raise events.
    void prepare(Band band, int row) const { looks(band, row); }
    // The lines between the columns, down the whole height.
    void paintrules(QPainter &painter, int x, int top, int bottom) const;

    static constexpr int padding = 4;     // left and right of a text
    static constexpr int arrowwidth = 16; // of the part of a cell that opens a list
    // Where the text of a cell begins, or ends when it stands right.
    static int paddingof(const QRect &cell, int textwidth);
    QRect textrect(const Place &place) const; // its cell without the arrow

private:
    struct Look {
        bool shown = false, writable = false, on = false;
        int penwidth = 0;
        QStaticText text = {};
        QPoint at = {};
        QColor ink = {}, fill = {};
    };
    using Looks = std::vector<Look>; // of one row, as many as places

    struct Layout {
        std::array<std::vector<Place>, BandCount> places;
        std::array<int, BandCount> heights{};
        int width = 0;
        int split = 0;
        int gutter = 0;   // of the rows' numbers
        int spread = 100; // percent of the designed heights
    };

    const Layout &layout() const;
    int vertical(Decimal units) const; // pixels, with the lines of a form spread
    void place(const GridObject &object) const;
    void fit() const;
    std::vector<Place *> order(int &used) const;
    void share(const std::vector<Place *> &cells, int spare) const;
    int widthof(const Place &cell) const; // at least
    bool istyped(const QString &column) const;
    const Looks &looks(Band band, int row) const;
    Look look(const Place &place, int row) const;
    static QColor groundof(const Row &row, const Looks &looks);
    void settext(Look &look, const Place &place, QString text) const;
    void paintplace(QPainter &painter, const Place &place, const Look &look, const Row &row) const;
    void paintgutter(QPainter &painter, const Row &row) const;
    void paintline(QPainter &painter, const Place &place, int penwidth, QPoint corner) const;

    const GridCore &grid_;
    int least_ = 0, room_ = 0, view_ = 0;
    bool numbered_ = false, held_ = false;
    QStringList staying_; // the columns before the split
    // Pixels by the names of cells: what their contents need, have asked for since, and their share of the spare.
    QHash<QString, int> needed_;
    mutable QHash<QString, int> asked_, shares_;
    mutable int given_ = 0; // of the spare, to all of them
    // Limits for that: while somebody enters rows, the cells behind stay where the hand has seen them, and no other
    // column takes what one has lost that the user has drawn narrower.
    int limit_ = INT_MAX, drawnlimit_ = INT_MAX;
    mutable std::optional<Layout> layout_;
    mutable std::vector<QFont> fonts_;
    mutable std::array<QHash<int, Looks>, BandCount> looks_;
};
