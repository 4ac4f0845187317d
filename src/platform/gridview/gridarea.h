#pragma once

#include "platform/gridview/grid.h"
#include "platform/gridview/gridsheet.h"

#include <QAbstractScrollArea>

class CellCalendar;
class CellEditor;
class CellList;
class SplitHandle;

// The Qt widget of a grid: scrolls, paints, and translates keys and the mouse for GridCore. Changes in the grid are
// noted at once and applied before the next painting; only the current cell moves immediately, since handlers ask for
// its editor.
class GridArea : public QAbstractScrollArea
{
public:
    explicit GridArea(Grid &grid);
    ~GridArea() override;

    void begin(); // called once the grid is constructed; grid_ must not be used before

    void layoutchanged();
    void textschanged(); // or other rows are shown
    void setnumbered(bool on);
    void setsplit(bool on, const QStringList &columns);
    void currentchanged();
    void editorchanged();
    void textrefused();
    void finishtyping();
    void changed();     // posts settle()
    void settle();      // fits scroll bars, editor and list to the grid again
    void showcurrent(); // scrolls to the current cell if it is out of view
    void aimatcell();   // what is typed next is for the current cell again
    void leavecell();   // what is typed next is for no cell
    bool iscellleft() const { return aim_ != Aim::Cell; }

    const GridSheet &sheet() const { return sheet_; }
    void showagain(int first, int across); // a row, and pixels
    int fullheight() const; // pixels, with all rows
    int firstrow() const;
    int lastrow() const;   // the last one fully visible
    int scrolledx() const; // pixels
    void scrolltox(int pixels);
    QRect shownrect(int row, const GridSheet::Place &place) const; // of a cell, without what the split hides
    QRect listplace();          // on the screen, in pixels; null while no list is open
    CellEditor *editor() const; // null while it shows no cell

    // Keys; an open list or calendar gets them first. True means that the key is used up.
    GridCore::Key popupkey(int code);
    bool keypressed(QKeyEvent *event);
    bool typedaside(int code, bool letter); // whether to drop a key after a click on something that takes no text
    bool isclicked() const { return clicked_ && keepsfocus(); }
    // The mouse on the grid, whichever widget got the event. True means that the event is used up.
    bool mousepressed(QMouseEvent *event, QPoint at);
    bool mousemoved(QPoint at);
    bool mousereleased(QMouseEvent *event, QPoint at);
    void drag() { drag_ = Drag::Asked; }
    void focuscame();
    void focusleft(Qt::FocusReason reason);

private:
    struct Spot { // what is at a point
        GridSheet::Band band = GridSheet::Detail;
        int row = 0;
        const GridSheet::Place *place = nullptr;
    };
    struct Pane { // a part of the view's width, and how far the columns in it are scrolled
        int left, right, scrolled;
    };
    Spot spotat(QPoint at) const;
    const GridSheet::Place *edgeat(QPoint at) const; // the heading whose right edge is there
    int raisemouse(const char *name, int (Grid::*event)(int, int, int, const Item &), QPoint at, const Spot &spot);

    int roomacross() const;
    int bodytop() const;
    int bodybottom() const;
    int rowsbottom() const;
    int rowheight() const;
    qint64 topmost() const; // the record of the first row on the screen
    int rowtop(int row) const;
    int scrolledat(int x) const; // 0 before the split
    QRect cellrect(int row, const GridSheet::Place &place) const;
    bool hasfocus() const;
    bool keepsfocus() const;
    const GridSheet::Place *focusedplace() const; // of the current cell while it takes what is typed
    void leave();                                 // ends the edit if the focus has gone elsewhere for good

    void prepare(); // calculates what the visible rows show
    void setranges();
    void placeeditor();
    void showpopups();
    void openpopup();
    void closepopup();
    bool aimat(int row, int column);                         // false if the text typed before is refused
    bool openedat(bool onarrow, bool washere, bool doubled); // opens a list or calendar if the click asks for it
    bool gotorow(int row);                                   // or the nearest one that exists
    bool selectpending();
    bool beginrow(QKeyEvent *event);
    void resizecolumn(int width);
    void drop(QPoint global);
    void enddrag();

    void initStyleOption(QStyleOptionFrame *option) const override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override; // reports the current cell as the caret
    bool event(QEvent *event) override;
    bool eventFilter(QObject *object, QEvent *event) override; // while a list or calendar is open
    bool viewportEvent(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void paintpane(QPainter &painter, const Pane &pane, const QRect &part);
    void paintband(QPainter &painter, const Pane &pane, GridSheet::Band band, int y);
    void paintrows(QPainter &painter, const Pane &pane, const QRect &part);
    void paintcurrent(QPainter &painter);
    void resizeEvent(QResizeEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;
    void wheelEvent(QWheelEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void hideEvent(QHideEvent *event) override;

    Grid &grid_;
    GridSheet sheet_;
    CellEditor *editor_;
    CellList *list_ = nullptr; // made when first opened
    CellCalendar *calendar_ = nullptr;
    SplitHandle *handle_ = nullptr; // only with hsplitscroll
    bool begun_ = false;
    bool settled_ = false, asked_ = false; // settle() has nothing to do; its call is posted
    bool stale_ = false;                   // texts have changed since they were painted

    // Typing is for what the user clicked last: the current cell, or something that takes no text. Lost: text typed
    // since then was dropped, and so is the Enter after it.
    enum class Aim : quint8 { Cell, Nothing, Lost } aim_ = Aim::Cell;
    bool aimed_ = false; // a handler has chosen a cell while a click was leaving the row

    qint64 topmostrecord_ = 0;                  // topmost() when the ranges were last set
    // The first row's record when last painted, and the newest record so far: if all rows are newer, columns start from
    // their designed widths again.
    qint64 firstrecord_ = 0, newestrecord_ = 0;

    qint64 pressedrecord_ = 0; // the record and object under the left button, until its release
    QString pressedname_;
    enum class Drag : quint8 { None, Asked, Moving } drag_ = Drag::None;
    QPoint pressedat_;
    bool clicked_ = false; // the current cell was reached with the mouse
    bool chosen_ = false;  // the last click has chosen a cell other than the one now under the mouse
    QString sized_; // the object whose width follows the mouse
    int sizedleft_ = 0;
};
