#pragma once

#include "platform/grid/gridtrace.h"
#include "platform/ui/application.h"
#include "platform/ui/control.h"

class GridArea;
class PageView;
class QPainter;
struct Page;

// The grid on a window: rows below fixed headings, or a record as a form, with an editor in the current cell. GridCore
// holds the rows and the rules of editing; the view shows them and passes keys and clicks on.
//
// Positions are layout units from the grid's corner. Item is empty on empty space, row is 0 on headings and below the
// last row.
class Grid : public Control, public GridCore
{
    Q_OBJECT
public:
    explicit Grid(ControlOwner *owner, const Design &design = {});
    ~Grid() override;

    int setfocus() override; // also returns to a cell that was left
    void leavecell();        // letters change nothing until a key or a click chooses a cell
    bool iscellleft() const; // by leavecell() or a click on something that takes no text

    using GridCore::property;
    QString modify(const QString &statements) override; // may also scroll: grid.horizontalscrollposition

    int accepttext() override; // includes text still being composed in an input method

    // The editor of the current cell. Position 1 is before the first character; cells without free text return 1, too.
    int position() const;
    int selectedlength() const;
    int selecttext(int start, int length); // returns the number of characters selected

    QRect listplace() const; // of the open drop-down list on the screen, in pixels; null for none

    virtual int setredraw(bool on); // a plain switch, not a counter; turning it on repaints
    // Called inside clicked, it begins a drag once the mouse moves with the button down. The grid on which the button
    // is released gets dragdrop.
    int drag();
    QString dragicon() const { return dragicon_; }
    void setdragicon(const QString &picture) { dragicon_ = picture; }

    bool hscrollbar() const { return hscrollbar_; }
    void sethscrollbar(bool on);
    bool vscrollbar() const { return vscrollbar_; }
    void setvscrollbar(bool on);
    // In grid style the first columns stay in place while the others scroll sideways: initially those up to the last
    // visible one of `columns`, but never more than half of the grid's width. The user moves this split with a handle
    // left of the scroll bar.
    bool hsplitscroll() const { return hsplitscroll_; }
    void sethsplitscroll(bool on, const QStringList &columns = {});
    void setborder(int border) override;
    void setnumbered(bool on); // in grid style shows the row numbers before the rows
    bool closed() const { return closed_; }
    void setclosed(bool on); // shows that the rows can no longer be changed
    // Left and right edge of a column as shown, which may be wider than designed: units from the beginning of the rows,
    // however far they are scrolled.
    std::pair<int, int> columnedges(int column) const;
    // The same from the grid's corner, as scrolled now, without what the split hides.
    std::pair<int, int> shownedges(int column) const;
    int fullheight() const; // the height at which all rows are visible
    // To be called when the same rows have been read again: the columns keep their widths, row `first` is the first on
    // the screen again if enough rows follow it, and the grid is scrolled sideways by `across` units.
    void showagain(int first, int across);
    bool livescroll = true; // kept, without effect: the grid always scrolls at once

    // Prints all rows as they are laid out, with the settings grid.printer, grid.zoom and grid.print.…, without a
    // dialog. The user is told where a PDF was saved. A cancelled print is not a failure.
    int print(QString &err);
    int print(); // shows the error itself
    // With grid.print.preview=yes the grid shows these pages instead of its rows; scrollvertical gets the page number.
    int pagecount() const;
    int getpage() const;
    int scrolltopage(int page);
    void setpreviewzoom(int percent); // 0 shows a whole page

    // Raised before the row changes. 1 means that the handler has chosen the cell itself.
    virtual int clicked(int /*x*/, int /*y*/, int /*row*/, const Item & /*dwo*/) { return 0; }
    virtual int doubleclicked(int /*x*/, int /*y*/, int /*row*/, const Item & /*dwo*/) { return 0; }
    virtual int rbuttondown(int /*x*/, int /*y*/, int /*row*/, const Item & /*dwo*/) { return 0; }
    virtual int rbuttonup(int /*x*/, int /*y*/, int /*row*/, const Item & /*dwo*/) { return 0; }
    using Control::rbuttondown;
    virtual int wm_dwnmousemove(int /*x*/, int /*y*/, int /*row*/, const Item & /*dwo*/) { return 0; }
    bool isclicked() const; // whether the current cell was reached with the mouse
    // Raised by Ctrl+V. 1 means that the handler has pasted it; otherwise the text goes into the current cell.
    virtual int pasting() { return 0; }
    virtual int buttonclicked(int /*row*/, int /*action*/, const Item & /*dwo*/) { return 0; }
    virtual int dragdrop(Control * /*source*/, int /*row*/, const Item & /*dwo*/) { return 0; }
    virtual int scrollhorizontal(int /*position*/, int /*pane*/) { return 0; }
    virtual int scrollvertical(int /*position*/) { return 0; }
    virtual int wm_paint(QPainter & /*painter*/) { return 0; } // over the grid's own painting, in pixels

protected:
    virtual bool beginrow() { return false; } // after the last one; false if keys may not do that
    int askkeydown(int key, int flags) override;
    bool isentry() const override { return true; }

    void layoutchanged() override;
    void rowschanged() override;
    void cellchanged(int row) override;
    void currentchanged() override;
    void editorchanged() override;
    void textrefused() override;
    void showtext(const QString &text) override;
    void listfailed(const QString &text) override;
    int callevent(const std::function<int()> &event) override { return ::callevent(event); }
    QString viewproperty(const QString &path) const override;

private:
    friend class GridArea;
    friend class Printout;
    PageView *pages() const; // null without preview
    void pageschanged();
    GridArea *area() const; // null once the window has deleted it

    // Raises and traces an event of the view, as ask() does for GridCore's. Does nothing once the window is closed.
    template <class... A> int raise(const char *name, const std::function<int()> &event, const A &...args)
    {
        if (isinvalid(this))
            return 0;
        TraceLine line(*this, name, args...);
        return line.answer(callevent(event));
    }

    QPointer<QWidget> pages_;
    mutable const Page *drawnpage_ = nullptr;
    QString dragicon_;
    bool hscrollbar_ = false, vscrollbar_ = false, hsplitscroll_ = false, closed_ = false;
};
