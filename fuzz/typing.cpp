/*
 * Turns the input bytes into a sequence of user actions and program calls on one grid with a
 * drop-down list. Each step takes its action and argument from the input, and the event handlers
 * take their answers from it too, sometimes running further steps in the middle of an event. After
 * each step check aborts if the current rows are out of range. The definitions have to be
 * registered before a Busy is made, since its constructor uses them.
 */
#include "platform/grid/gridcore.h"

// A user who does random things in a grid, and event handlers that do so too.
namespace
{
class Busy : public GridCore
{
public:
    Busy(const char *data, size_t size) : next_(data), end_(data + size)
    {
        setdataobject("d_typing");
        // Keys 1 and 2 share the text "same", so that a typed text can fit more than one row of
        // the list.
        for (int row = 1; row <= 3; row++) {
            getchild("key")->insertrow(0);
            getchild("key")->setitem(row, 1, row);
            getchild("key")->setitem(row, 2, row < 3 ? "same" : "other");
        }
    }

    bool step()
    {
        if (next_ == end_)
            return false;
        static const QString texts[] = {"", "1", "2", "x", "same", "2004-02-10"};
        // The bytes 27 and 8 give action 27 % 24 = 3 with argument 8 % 6 = 2, which is
        // insertrow(2).
        const int what = taken(24), which = taken(6);
        GridCore &list = *getchild("key");
        switch (what) {
        case 0:
        case 1:
        case 2:
            edittext(texts[which]);
            break;
        case 3:
            insertrow(which);
            break;
        case 4:
            deleterow(which);
            break;
        case 5:
            // An empty grid has the current row 0, which std::max turns into 1. The column runs
            // from 0 to 5 though there are four, so wrong ones are tried as well.
            setitem(std::max(1, getrow()), which, texts[which]);
            break;
        case 6:
            accept();
            break;
        case 7:
            moveto(which, which % 5);
            break;
        case 8:
        case 9:
            key(9, which & 1);
            break;
        case 10:
            key(13, 0);
            break;
        case 11:
            key(27, 0);
            break;
        case 12:
            key(which & 1 ? 38 : 40, 0);
            break;
        case 13:
            openlist();
            break;
        case 14:
            picklistrow(which);
            break;
        case 15:
            tick();
            break;
        case 16:
            pickvalue(texts[which]);
            break;
        case 17:
            leaveeditor();
            break;
        case 18:
            setfilter(which & 1 ? "" : "num > 1"), filter();
            break;
        case 19:
            setsort(which & 1 ? "num a" : "num d"), sort();
            break;
        case 20:
            list.setfilter(which & 1 ? "" : "name = 'same'"), list.filter();
            break;
        case 21:
            setitemstatus(std::max(1, getrow()), 0, Primary, RowStatus(which % 4));
            break;
        case 22:
            // 0 resets the grid, odd values show the list's arrow, the other even ones protect
            // num. The casts give both branches the same type.
            which ? void(modify(which & 1 ? "key.dddw.showlist=yes" : "num.protect=1")) : void(reset());
            break;
        case 23:
            setfullstate(getfullstate());
            break;
        }
        check();
        return true;
    }

    int editchanged(int, const Item &, const QString &) override { return handler(2); }
    int itemchanged(int, const Item &, const QString &) override { return handler(3); }
    int itemerror(int, const Item &, const QString &) override { return handler(4); }
    int rowfocuschanging(int, int) override { return handler(2); }
    int rowfocuschanged(int) override { return handler(1); }
    int itemfocuschanged(int, const Item &) override { return handler(1); }
    int dwndropdown() override { return handler(1); }
    void showtext(const QString &) override { leaveeditor(); }

private:
    // Input that has run out counts as 0. Without uchar a byte above 127 could be negative and
    // give a negative index into texts.
    int taken(int below) { return next_ == end_ ? 0 : uchar(*next_++) % below; }

    int handler(int answers)
    {
        // About one event in three runs a step inside the handler, at most four deep, which bounds
        // the recursion.
        if (depth_ < 4 && taken(3) == 0) {
            depth_++;
            step();
            depth_--;
        }
        return taken(answers);
    }

    void key(int code, int flags)
    {
        // An open list gets the key first; the grid sees it if the list hands it on or is closed.
        if (!islistopen() || listkey(code) == Key::ForGrid)
            gridkey(code, flags);
    }

    void accept()
    {
        // Tested at the outermost level alone, because inside a handler an edit further out may
        // still be unfinished.
        if (accepttext() == 1 && depth_ == 0 && ispending())
            qFatal("accepted, but still pending");
    }

    void check() const
    {
        // Row 0 is current exactly when the grid is empty.
        if (getrow() < 0 || getrow() > rowcount() || (getrow() == 0) != (rowcount() == 0))
            qFatal("row %d of %d is current", getrow(), rowcount());
        if (listrow() < 0 || listrow() > listcount())
            qFatal("row %d of %d in the list", listrow(), listcount());
        gettext();
    }

    const char *next_, *end_;
    int depth_ = 0;
};
} // namespace

extern "C" int LLVMFuzzerInitialize(int *, char ***)
{
    // The list's definition, which d_typing refers to by name in dddw.name.
    registerdefinition("ddw_typing", "grid(processing=1) table() column(name=key coltype=long) column(name=name)");
    registerdefinition("d_typing", R"(grid(processing=1) table()
        column(name=key coltype=long tabsequence=10 dddw.name=ddw_typing dddw.datacolumn=key dddw.displaycolumn=name
          dddw.allowedit=yes)
        column(name=num coltype=decimal(2) tabsequence=20 editmask.mask='0.00')
        column(name=tick coltype=long tabsequence=30 edit.style=checkbox)
        column(name=day coltype=date tabsequence=40 protect='0~tif(getrow() = 2,1,0)'))");
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    Busy grid(data, size);
    while (grid.step()) { }
    return 0;
}
