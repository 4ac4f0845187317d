#pragma once

#include "platform/grid/gridtrace.h"
#include "platform/ui/application.h"
#include "platform/ui/control.h"

class GridArea;
class PageView;
class QPainter;
struct Page;

// The grid on a window: rows side by side with headings that stay, or a record as
// a form, and an editor in the current cell. Rows, rules and the way of an edit
// are those of GridCore; the view shows them and hands keys and clicks over.
//
// Places are layout units from the grid's corner. Item is empty on empty space,
// row 0 on headings and below the last row.
class Grid : public Control, public GridCore
{
    Q_OBJECT
public:
    explicit Grid(ControlOwner *owner, const Design &design = {});
    ~Grid() override;

    int setfocus() override; // also into the cell that was left
    void leavecell();        // letters change nothing until a key or a click chooses a cell
    bool iscellleft() const; // so, or by a click beside the cells

    using GridCore::property;
    QString modify(const QString &statements) override; // may also scroll: grid.horizontalscrollposition

    int accepttext() override; // also what is still being composed in an input method

    // The editor of the current cell. Position 1 is before the first character, and
    // the answer for cells without free text.
    int position() const;
    int selectedlength() const;
    int selecttext(int start, int length); // the number of characters selected

    QRect listplace() const; // of the open drop-down list on the screen, in pixels; null for none

    virtual int setredraw(bool on); // a plain switch, not a counter; on repaints
    // Called inside clicked, it begins when the mouse moves with the button down.
    // The grid below the release gets dragdrop.
    int drag();
    QString dragicon() const { return dragicon_; }
    void setdragicon(const QString &picture) { dragicon_ = picture; }

    bool hscrollbar() const { return hscrollbar_; }
    void sethscrollbar(bool on);
    bool vscrollbar() const { return vscrollbar_; }
    void setvscrollbar(bool on);
    // In grid style the first columns stay in place while the others scroll sideways: at first
    // those up to the last one named that shows, but never more than half of the grid holds.
    // The user moves this split by a handle before the scroll bar.
    bool hsplitscroll() const { return hsplitscroll_; }
    void sethsplitscroll(bool on, const QStringList &columns = {});
    void setborder(int border) override;
    void setnumbered(bool on); // in grid style the numbers of the rows stand before them
    bool closed() const { return closed_; }
    void setclosed(bool on); // the rows look like something that nobody changes any more
    // Where a column stands on the screen, which fits widths to its room: units from the
    // beginning of the rows, however far they are scrolled.
    std::pair<int, int> columnedges(int column) const;
    // The same from the grid's corner, as it is scrolled now, less what has gone behind the split.
    std::pair<int, int> shownedges(int column) const;
    int fullheight() const; // in which it would show all its rows
    // The rows are those that were shown, read anew: no column moves for them, and that one is again the first on the
    // screen, where enough of them follow, and scrolled so far across.
    void showagain(int first, int across);
    bool livescroll = true; // kept, without effect: the grid always scrolls at once

    // All rows as they are laid out, by the settings grid.printer, grid.zoom and grid.print.…,
    // without a dialog. The user is told where a PDF lies. A cancelled print has not failed.
    int print(QString &err);
    int print(); // shows the reason itself
    // With grid.print.preview=yes the grid shows those pages instead of its rows, and
    // scrollvertical tells which.
    int pagecount() const;
    int getpage() const;
    int scrolltopage(int page);
    void setpreviewzoom(int percent); // 0 shows a whole page

    // Before the row changes; 1 when the event has chosen the cell itself.
    virtual int clicked(int /*x*/, int /*y*/, int /*row*/, const Item & /*dwo*/) { return 0; }
    virtual int doubleclicked(int /*x*/, int /*y*/, int /*row*/, const Item & /*dwo*/) { return 0; }
    virtual int rbuttondown(int /*x*/, int /*y*/, int /*row*/, const Item & /*dwo*/) { return 0; }
    virtual int rbuttonup(int /*x*/, int /*y*/, int /*row*/, const Item & /*dwo*/) { return 0; }
    using Control::rbuttondown;
    virtual int wm_dwnmousemove(int /*x*/, int /*y*/, int /*row*/, const Item & /*dwo*/) { return 0; }
    bool isclicked() const; // the current cell, and not reached by keys
    virtual int buttonclicked(int /*row*/, int /*action*/, const Item & /*dwo*/) { return 0; }
    virtual int dragdrop(Control * /*source*/, int /*row*/, const Item & /*dwo*/) { return 0; }
    virtual int scrollhorizontal(int /*position*/, int /*pane*/) { return 0; }
    virtual int scrollvertical(int /*position*/) { return 0; }
    virtual int wm_paint(QPainter & /*painter*/) { return 0; } // over the grid's own painting, in pixels

protected:
    virtual bool beginrow() { return false; } // behind the last one, where keys may do that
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
    GridArea *area() const; // null when the window has taken it along

    // Events of the view, for traces as those of GridCore. Nothing comes after the end.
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
