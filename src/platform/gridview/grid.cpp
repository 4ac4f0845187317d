/*
 * Connects the grid's data core with the widget that shows it. Calls from the window go on to the
 * GridArea, with layout units turned into pixels and back, and what GridCore reports as changed
 * goes to the same widget, which mostly notes it and catches up before the next painting. The
 * widget can be gone before the grid is, so nearly every method asks area() first and otherwise
 * returns a neutral value.
 */
#include "platform/gridview/grid.h"

#include "platform/gridview/celleditor.h"
#include "platform/gridview/gridarea.h"
#include "platform/print/pagination.h"
#include "platform/ui/messagebox.h"
#include "platform/value/convert.h"
#include "platform/value/units.h"

using namespace Qt::StringLiterals;

// GridArea gets a grid that is still being built and only keeps the reference. begin() comes last,
// after the border, because it fits the columns to the room that the frame leaves.
Grid::Grid(ControlOwner *owner, const Design &design) :
    Control(owner, design, new GridArea(*this), 1280, 800), hscrollbar_(design.hscrollbar),
    vscrollbar_(design.vscrollbar)
{
    setborder(design.border == Design::OfClass ? 2 : design.border);
    area()->begin();
}

Grid::~Grid() { delete area(); } // while the rows that it shows are still there

GridArea *Grid::area() const { return static_cast<GridArea *>(widget()); }

int Grid::setfocus()
{
    // Before the focus moves: the focus event places the editor, and that needs the aim to be at
    // the cell.
    if (area())
        area()->aimatcell();
    return Control::setfocus();
}

void Grid::leavecell()
{
    if (area())
        area()->leavecell();
}

bool Grid::iscellleft() const { return area() && area()->iscellleft(); }

QString Grid::modify(const QString &statements)
{
    const QString error = GridCore::modify(statements);
    // GridCore has stored the setting by now, so the value is read back from the definition
    // instead of being parsed here.
    if (area() && statements.contains("horizontalscrollposition"_L1, Qt::CaseInsensitive))
        area()->scrolltox(unittoxpix(whole(definition().setting(u"horizontalscrollposition"_s))));
    return error;
}

// --- the editor -----------------------------------------------------------------

int Grid::accepttext()
{
    // First, so that composed text and an open calendar's entry are in the editor when GridCore
    // accepts it.
    if (area())
        area()->finishtyping();
    return GridCore::accepttext();
}

int Grid::position() const
{
    // editor() settles the view first, so the answer fits a cell chosen just before.
    const CellEditor *editor = area() ? area()->editor() : nullptr;
    return editor ? editor->cursorPosition() + 1 : 1;
}

// If nothing can be typed, the whole text counts as selected, as when a cell is entered.
int Grid::selectedlength() const
{
    const CellEditor *editor = area() ? area()->editor() : nullptr;
    return int(editor ? editor->selectedText().size() : gettext().size());
}

int Grid::selecttext(int start, int length)
{
    CellEditor *editor = area() ? area()->editor() : nullptr;
    if (!editor)
        return 0;
    // Start counts from 1 and both values are cut to the text: with 5 characters, start 4 and
    // length 10 give from 3 and 2 selected characters.
    const int size = int(editor->text().size()), from = std::clamp(start - 1, 0, size);
    editor->setSelection(from, std::clamp(length, 0, size - from));
    if (length <= 0)
        editor->setCursorPosition(from);
    return int(editor->selectedText().size());
}

// --- switches -------------------------------------------------------------------

int Grid::setredraw(bool on)
{
    if (!area())
        return -1;
    area()->setUpdatesEnabled(on);
    // While updates are off, the visible rows are not prepared, so their texts count as stale now.
    if (on)
        area()->textschanged();
    return 1;
}

int Grid::drag()
{
    if (!area())
        return -1;
    area()->drag();
    return 1;
}

void Grid::showagain(int first, int across)
{
    if (area())
        area()->showagain(first, unittoxpix(across));
}

void Grid::sethscrollbar(bool on)
{
    hscrollbar_ = on;
    // The scroll bar policy itself is set by setranges(), when the posted settle() runs.
    layoutchanged();
}

void Grid::setvscrollbar(bool on)
{
    vscrollbar_ = on;
    layoutchanged();
}

void Grid::sethsplitscroll(bool on, const QStringList &columns)
{
    hsplitscroll_ = on;
    if (area())
        area()->setsplit(on, columns);
}

void Grid::setnumbered(bool on)
{
    if (area())
        area()->setnumbered(on);
}

void Grid::setclosed(bool on)
{
    closed_ = on;
    // The qualified call bypasses overrides in derived classes.
    Grid::rowschanged();
}

static std::pair<int, int> edgesof(const QRect &cell)
{
    // QRect::right() is the last pixel inside: a cell at 10 with width 50 has right() 59, and its
    // edge is 60.
    return {xpixtounit(cell.left()), xpixtounit(cell.right() + 1)};
}

std::pair<int, int> Grid::columnedges(int column) const
{
    const GridSheet::Place *place = area() ? area()->sheet().placeof(column) : nullptr;
    return place ? edgesof(place->rect) : std::pair(0, 0);
}

std::pair<int, int> Grid::shownedges(int column) const
{
    const GridSheet::Place *place = area() ? area()->sheet().placeof(column) : nullptr;
    // Row 1 will do, as the row only moves the rectangle vertically. A column wholly behind the
    // split gets two equal edges: with the split at 100, pixels 20 to 59 become 100 and 100.
    return place ? edgesof(area()->shownrect(1, *place)) : std::pair(0, 0);
}

int Grid::fullheight() const { return area() ? ypixtounit(area()->fullheight()) : 0; }

void Grid::setborder(int border)
{
    Control::setborder(border);
    if (area())
        area()->setFrameShape(border ? QFrame::StyledPanel : QFrame::NoFrame);
}

// --- keys ------------------------------------------------------------------------

// An open list keeps its keys for itself.
int Grid::askkeydown(int key, int flags)
{
    if (pages_)
        return 0;
    if (area()->typedaside(key, key == SpaceKey))
        return 1;
    // Only a key left for the grid raises keydown. One that the list or calendar has used returns
    // 1, any other 0.
    const Key left = area()->popupkey(key);
    if (left != Key::ForGrid)
        return left == Key::Used;
    return raise(
        "keydown", [&] { return keydown(key, flags); }, key);
}

bool Grid::isclicked() const { return area() && area()->isclicked(); }

// --- what GridCore reports --------------------------------------------------------

void Grid::layoutchanged()
{
    if (!area())
        return;
    area()->layoutchanged();
    pageschanged();
}

void Grid::rowschanged()
{
    if (pages_)
        pageschanged();
    if (area())
        area()->textschanged();
}

void Grid::cellchanged(int)
{
    // The row is not needed, since all shown texts become stale. Many calls in a row still post
    // only one event.
    if (area())
        area()->textschanged();
}

void Grid::currentchanged()
{
    if (area())
        area()->currentchanged();
}

void Grid::editorchanged()
{
    if (area())
        area()->editorchanged();
}

void Grid::textrefused()
{
    if (area())
        area()->textrefused();
}

void Grid::showtext(const QString &text) { messagebox("提示:", text, Exclamation); }

// A broken connection fails all lists of a window, but the user gets one message, once the window is open. No box
// interrupts typing: the message comes when the text is accepted.
void Grid::listfailed(const QString &text)
{
    static std::weak_ptr<int> waiting; // expires when the message has been shown
    if (iscommitting())
        return showtext(text);
    if (ispending() || !waiting.expired())
        return;
    // The posted function holds the last reference once this method returns, so further failures
    // in any grid are dropped until it has run: if five lists fail, the first one posts and four
    // return.
    const auto telling = std::make_shared<int>();
    waiting = telling;
    post(this, [this, text, telling] { showtext(text); });
}

QRect Grid::listplace() const { return area() ? area()->listplace() : QRect(); }

QString Grid::viewproperty(const QString &path) const
{
    // While a page is drawn, its own rows count, not those on the screen.
    if (drawnpage_ && path.endsWith("rowonpage"_L1))
        return QString::number(path == "grid.firstrowonpage"_L1 ? drawnpage_->firstrow : drawnpage_->lastrow);
    if (!area())
        return {};
    const GridSheet &sheet = area()->sheet();
    const auto units = [](int pixels) { return QString::number(ypixtounit(pixels)); };
    // Gives 0 without rows, because firstrow() is capped at the row count.
    if (path == "grid.firstrowonpage"_L1)
        return QString::number(area()->firstrow());
    if (path == "grid.lastrowonpage"_L1)
        return QString::number(area()->lastrow());
    if (path == "grid.horizontalscrollposition"_L1)
        return QString::number(xpixtounit(area()->scrolledx()));
    // Rows are at least as high as a line of text needs, whatever the definition says.
    if (path == "grid.header.height"_L1 && sheet.isgridstyle())
        return units(sheet.height(GridSheet::Header));
    if (path == "grid.detail.height"_L1 && sheet.isgridstyle())
        return units(sheet.height(GridSheet::Detail));
    // Also reached for the two heights when the grid is shown as a form.
    return {};
}
