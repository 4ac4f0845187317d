// A sales document: the grid in all its edit styles, to be typed by hand.
#include "gallery/pages.h"

#include "platform/controls/button.h"
#include "platform/gridview/grid.h"
#include "platform/ui/application.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/window.h"
#include "platform/value/convert.h"

namespace
{
// The fields stand in the order of the columns of d_gallery_spxx, and open() copies them by
// position. A new field needs its column in the same place there.
const struct {
    int key;
    QString code, name, size, letters;
    int price;
} products[] = {
    {1, "01001", "十字螺丝刀", "6×150", "SZLSD", 12}, {2, "01002", "活动扳手", "8寸", "HDBS", 28},
    {3, "01003", "羊角锤", "0.5kg", "YJC", 19},       {4, "02001", "不锈钢水龙头", "4分", "BXGSLT", 45},
    {5, "02002", "PPR水管", "20×2.8", "PPRSG", 7},    {6, "02003", "角阀", "4分", "JF", 15},
    {7, "03001", "LED灯泡", "9W", "LEDDP", 8},        {8, "03002", "五孔插座", "86型", "WKCZ", 11},
};

// Enter goes on like Tab and adds a line behind the last one; typing searches the list.
struct Entry : Grid {
    using Grid::Grid;

    int keydown(int key, int flags) override
    {
        // Enter together with a nonzero flag, and every other key, is left to the grid.
        if (key != EnterKey || flags)
            return 0;
        // A line is added only in the last row, when nextcell finds no further cell and gives row
        // 0, and when adds is set, which is so for dw_detail alone. The line has to be there
        // before the Tab is sent, or the Tab would have no new row to enter.
        if (getrow() == rowcount() && !nextcell({getrow(), getcolumn()}, true).row && adds)
            insertrow(0);
        sendkey(TabKey);
        // Marks the key as handled, since the Tab takes its place.
        return 1;
    }

    int editchanged(int, const Item &dwo, const QString &data) override
    {
        GridCore *list = getchild(dwo.name);
        // Columns without a list have no child grid, so plain typing there changes nothing else.
        if (!list)
            return 0;
        // Both sides are put in upper case, so typing sz looks for SZ and finds 十字螺丝刀 by its
        // letters SZLSD.
        const QString like = " like " + quoted('%' + data.toUpper() + '%');
        // Columns 2, 3 and 5 are code, name and letters in d_gallery_kh and d_gallery_spxx, the
        // two lists that allow typing. A further list of that sort must keep these places.
        list->setfilter("upper(#2)" + like + " or upper(#3)" + like + " or upper(#5)" + like);
        list->filter();
        return 0;
    }

    int itemfocuschanged(int, const Item &dwo) override
    {
        if (GridCore *list = getchild(dwo.name)) {
            // The child grid serves all rows of its column. Without this, the list would still be
            // narrowed to what was typed in an earlier row.
            list->setfilter("");
            list->filter();
        }
        return 0;
    }

    // The first match counts, as the list shows it while one types.
    int itemchanged(int row, const Item &dwo, const QString &data) override
    {
        const GridCore *list = getchild(dwo.name);
        // Emptying a cell is accepted as it is; no list row is looked up for it.
        if (!list || data.isEmpty())
            return 0;
        // The current row of the list as editchanged has narrowed it. Row 0 means that nothing
        // matches, and the 1 returned below then refuses the text.
        const int found = list->getrow();
        if (!found)
            return 1;
        // Stores the list's data column and not the typed text: after sz, spdm receives 01001,
        // while khcode receives the partner's number.
        setitem(row, dwo.name, list->getcell(found, describe(dwo.name + ".dddw.datacolumn")));
        picked(row, dwo.name, *list, found);
        // Not 0, because the typed text would then be written over the value just set.
        return 2;
    }
    // Called after a match has been stored, so that a derived grid can fill further columns; the
    // header grid needs none.
    virtual void picked(int, const QString &, const GridCore &, int) { }

    bool adds = false;
};

struct Lines : Entry {
    using Entry::Entry;

    void picked(int row, const QString &column, const GridCore &list, int found) override
    {
        // Only a product fills other columns; choosing a depot leaves the line alone. The three
        // names are the same in the list and in the lines, so one name serves for reading and
        // writing.
        if (column == "spdm")
            for (const QString from : {"spmc", "spgg", "price"})
                setitem(row, from, list.getcell(found, from));
    }
};

class Document : public Window
{
public:
    Document() : Window({.title = "销售单", .width = 4700, .height = 2200})
    {
        // The definitions must be registered by now, which is why makedocument creates the window
        // last.
        dw_main.setdataobject("d_gallery_main");
        dw_detail.setdataobject("d_gallery_detail");
        dw_detail.adds = true;
    }

private:
    Entry dw_main{this,
                  {.name = "dw_main", .x = 20, .y = 20, .width = 4640, .height = 300, .taborder = 10, .border = 0}};
    Lines dw_detail{this,
                    {.name = "dw_detail",
                     .x = 20,
                     .y = 340,
                     .width = 4640,
                     .height = 1600,
                     .taborder = 20,
                     .hscrollbar = true,
                     .vscrollbar = true}};
    CommandButton cb_ok{this, {.x = 4000, .y = 2000, .width = 300, .taborder = 30, .text = "完成"}};

    int open() override
    {
        const struct {
            int key;
            QString code, name, letters;
        } partners[] = {
            {11, "0001", "张三商店", "ZSSD"}, {12, "0002", "李四超市", "LSCS"}, {13, "0003", "王五五金", "WWWJ"}};
        GridCore &list = *dw_main.getchild("khcode");
        for (const auto &[key, code, name, letters] : partners) {
            const int row = list.insertrow(0);
            list.setitem(row, 1, key);
            list.setitem(row, 2, code);
            list.setitem(row, 3, name);
            // Column 4, khdz, is passed over: it is hidden and the search does not look at it.
            list.setitem(row, 5, letters);
        }
        GridCore &spxx = *dw_detail.getchild("spdm");
        for (const auto &[key, code, name, size, letters, price] : products) {
            const int row = spxx.insertrow(0);
            const Value cells[] = {key, code, name, size, letters, price};
            // Columns count from 1 and the array from 0.
            for (int column = 1; column <= 6; column++)
                spxx.setitem(row, column, cells[column - 1]);
        }
        GridCore &depots = *dw_detail.getchild("ckcode");
        // A depot's code is its row number. The row is inserted first, so rowcount() already
        // counts it and gives 1, 2 and 3, which the lines below use as ckcode.
        for (const QString depot : {"总仓库", "门市部", "二号仓库"})
            depots.setitem(depots.insertrow(0), 2, depot), depots.setitem(depots.rowcount(), 1, depots.rowcount());

        dw_main.insertrow(0);
        dw_main.setitem(1, "fplsh", "XSD040210007");
        dw_main.setitem(1, "djtime", QDate(2004, 2, 10));
        for (int row = 1; row <= 3; row++) {
            dw_detail.insertrow(0);
            // The array counts from 0, so rows 1 to 3 show its second to fourth products, 01002,
            // 01003 and 02001.
            dw_detail.setitem(row, "spdm", products[row].code);
            dw_detail.setitem(row, "spmc", products[row].name);
            dw_detail.setitem(row, "spgg", products[row].size);
            // Prices of 12.5, 25 and 37.5 with quantities of 100, 200 and 300 give amounts of
            // 1250, 5000 and 11250, so the summary shows 600 pieces and 17500.00.
            dw_detail.setitem(row, "price", number("12.5") * row);
            dw_detail.setitem(row, "sl", row * 100);
            dw_detail.setitem(row, "ckcode", row);
            // Delivery falls on 10, 11 and 12 February, the first being the day of the document
            // itself.
            dw_detail.setitem(row, "shrq", QDate(2004, 2, 9 + row));
        }
        return 0;
    }
};
}

Window *makedocument()
{
    // The hidden khdz keeps pycode in fifth place, where the search in editchanged expects the
    // letters.
    registerdefinition("d_gallery_kh", R"(grid(processing=1) table()
        column(name=khcode coltype=long visible=0) column(name=khdm coltype=char(8) width=300)
        column(name=khmc coltype=char(100) width=700) column(name=khdz coltype=char(8) visible=0)
        column(name=pycode coltype=char(20) visible=0))");
    registerdefinition("d_gallery_spxx", R"(grid(processing=1) table()
        column(name=spcode coltype=long visible=0) column(name=spdm coltype=char(8) width=300)
        column(name=spmc coltype=char(100) width=700) column(name=spgg coltype=char(10) width=300)
        column(name=pycode coltype=char(20) visible=0) column(name=price coltype=decimal(2) visible=0))");
    registerdefinition("d_gallery_ck", R"(grid(processing=1) table()
        column(name=ckcode coltype=long visible=0) column(name=ckmc coltype=char(50) width=500))");
    // In a values list, ~t stands between the text shown and the value stored, and / between
    // entries: stat starts as 0 and shows 未完成.
    registerdefinition("d_gallery_main", R"(grid(processing=0) table(updatetable=p_spxs)
        column(name=fplsh coltype=char(20) title="单号：" protect=1 width=600)
        column(name=khcode coltype=long title="客户：" width=900 dddw.name=d_gallery_kh
          dddw.datacolumn=khcode dddw.displaycolumn=khmc dddw.allowedit=yes dddw.showlist=yes)
        column(name=djtime coltype=datetime title="日期：" format="yyyy年mm月dd日" width=560)
        column(name=stat coltype=long initial=0 title="状态：" values="未完成~t0/已完成~t100" protect=1)
        column(name=remark coltype=char(100) title="备注：" line=2 width=1700)
        column(name=fkfs coltype=char(10) title="付款：" values="现金~t1/支票~t2/转帐~t3" initial=1)
        button(name=b_pay text="付款"))");
    // The number before ~t is the plain colour, white; the expression after it is worked out for
    // each row and tints the even ones. The delimiter x is needed because the text itself contains
    // a bracket followed by a quote, which would end a plain raw string.
    const QString banded =
        R"x( background.mode=0 background.color="16777215~tif(mod(getrow(),2)=0,rgb(250,247,238),16777215)")x";
    // Every % is replaced by the row colouring, so the definition can use no % for anything else.
    // The summary fields have none and stay without bands.
    registerdefinition("d_gallery_detail",
                       QString(R"x(grid(processing=1) table(updatetable=t)
        column(name=spdm coltype=char(20) title="商品编码"% dddw.name=d_gallery_spxx dddw.datacolumn=spdm
          dddw.displaycolumn=spdm dddw.allowedit=yes dddw.showlist=yes dddw.percentwidth=300)
        column(name=spmc coltype=char(100) title="商品名称" width=700 protect=1%)
        column(name=spgg coltype=char(20) title="规格" width=350 protect=1%)
        column(name=ckcode coltype=long title="仓库"% dddw.name=d_gallery_ck dddw.datacolumn=ckcode
          dddw.displaycolumn=ckmc)
        column(name=sl coltype=decimal(4) title="数量"%)
        column(name=price coltype=decimal(4) title="单价" format="#########0.00##"%)
        compute(name=compute_1 expression="sl * price" title="金额" format="0.00"%)
        column(name=zp coltype=long title="赠品" checkbox.on=1 checkbox.off=0 width=200%)
        column(name=zk coltype=char(10) title="折扣" values="无~t1/九折~t0.9/八折~t0.8"%)
        column(name=shrq coltype=date title="送货日期" format="yyyy年mm月dd日"%)
        column(name=remark coltype=char(100) title="备注" width=500%)
        compute(name=compute_2 band=summary under=spmc expression="'合计：'" alignment=0)
        compute(name=compute_3 band=summary under=sl expression="sum(sl)" alignment=1)
        compute(name=compute_4 band=summary under=compute_1 expression="sum(compute_1)" format="0.00" alignment=1))x")
                           .replace('%', banded));
    return new Document;
}
