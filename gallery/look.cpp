// Every control in one window, to judge the look of the program.
#include "gallery/pages.h"

#include "platform/controls/button.h"
#include "platform/controls/dropdownlistbox.h"
#include "platform/controls/edit.h"
#include "platform/controls/label.h"
#include "platform/controls/shape.h"
#include "platform/controls/tab.h"
#include "platform/controls/treeview.h"
#include "platform/ui/application.h"
#include "platform/ui/colour.h"
#include "platform/ui/window.h"

namespace
{
// A picture with its caption to the right, as one control. The caller chooses only x, caption and
// picture file; the rest is fixed. The picture spans 9 to 155 and the caption 160 to 320, so both
// fit the width of 330. Whoever changes that width must also change the x values in Gallery, which
// step by the same 330.
struct ToolButton : UserObject {
    // The two parts take this as their owner, not the window, so their positions count from the
    // corner of the button. The base is constructed before them and is there when they attach.
    ToolButton(ControlOwner *owner, int x, const QString &caption, const QString &picture) :
        UserObject(owner, {.x = x, .y = 8, .width = 330, .height = 148}),
        p_1(this, {.x = 9, .y = 8, .width = 146, .height = 128, .picturename = "pic\\32\\" + picture}),
        st_1(this, {.x = 160, .y = 44, .width = 160, .text = caption})
    {
    }
    // Declared in the order of the initialiser list, since C++ constructs members in the order of
    // declaration.
    Picture p_1;
    StaticText st_1;
};

// A tree that fills itself with three levels: one root, three groups, two entries in each group.
struct Categories : TreeView {
    using TreeView::TreeView;

    // An overridden method, not a C++ constructor; the real constructors are inherited from
    // TreeView by the using line.
    int constructor() override
    {
        // Items name their picture by number, 1 for the root and 2 for the rest, so the order of
        // these two calls decides who gets which.
        addpicture("pic\\16\\bag.bmp");
        addpicture("pic\\16\\book.bmp");
        // Parent 0 puts the item at the top level. The handle that comes back serves as parent for
        // the groups.
        const int all = insertitemlast(0, {.label = "商品分类", .pictureindex = 1});
        for (const QString label : {"01 五金工具", "02 水暖器材", "03 电器照明"}) {
            const int group = insertitemlast(all, {.label = label, .pictureindex = 2});
            // left(2) takes the number of the group, so "01 五金工具" gets the children "0101 进口" and
            // "0102 国产". A group label must therefore begin with its two digits.
            insertitemlast(group, {.label = label.left(2) + "01 进口", .pictureindex = 2});
            insertitemlast(group, {.label = label.left(2) + "02 国产", .pictureindex = 2});
        }
        // Opens the root, then the child that finditem answers for it, and selects that child, so
        // that open and closed branches show side by side.
        expanditem(all);
        expanditem(finditem(ChildItem, all));
        selectitem(finditem(ChildItem, all));
        return 0;
    }
};

// Places the controls as members, with their designs in the initialisers. Members are constructed
// from top to bottom, so an owner must stand above whatever is placed on it. The numbers in
// taborder leave gaps, so that a control can be put between two others without renumbering.
class Gallery : public Window
{
public:
    Gallery() : Window({.title = "控件一览", .width = 4700, .height = 2500})
    {
        // The buttons are declared further down but exist by now, because members are constructed
        // before the body of the constructor runs.
        setdefaultbutton(&cb_ok);
        setcancelbutton(&cb_cancel);
    }

private:
    // Each x is the previous one plus 330, the width of a ToolButton, so the buttons adjoin. The
    // last one ends at 4640 in a window 4700 wide, which leaves no room for another.
    ToolButton uo_new{this, 20, "新单", "new.bmp"}, uo_delete{this, 350, "删除", "delete.bmp"},
        uo_save{this, 680, "保存", "save.bmp"}, uo_undo{this, 1010, "恢复", "undo.bmp"},
        uo_add{this, 1340, "商品", "add.bmp"}, uo_remove{this, 1670, "删除", "remove.bmp"},
        uo_prior{this, 2000, "上一张", "prior.bmp"}, uo_next{this, 2330, "下一张", "next.bmp"},
        uo_query{this, 2660, "查询", "query.bmp"}, uo_print{this, 2990, "打印", "print.bmp"},
        uo_preview{this, 3320, "预览", "preview.bmp"}, uo_check{this, 3650, "核对", "check.bmp"},
        uo_lock{this, 3980, "完成", "lock.bmp"}, uo_exit{this, 4310, "退出", "exit.bmp"};
    // The buttons end at 8 + 148 = 156, so the line runs 8 below them.
    Line ln_1{this, {.beginx = 0, .beginy = 164, .endx = 4700, .endy = 164, .linecolor = 13491684}};

    Categories tv_1{this, {.x = 37, .y = 200, .width = 900, .height = 1000, .taborder = 10}};
    // Has no items of its own; open() adds them.
    TreeView tv_2{this, {.x = 37, .y = 1240, .width = 900, .height = 500, .taborder = 15, .checkboxes = true}};

    // The box is only a frame: the fields inside belong to the window and use its coordinates.
    // Moving the box means moving them too. Its rows are 112 apart, with labels at 300, 412, 524
    // and so on down to 1084.
    GroupBox gb_1{this, {.x = 1000, .y = 200, .width = 1700, .height = 1000, .text = "单据"}};
    StaticText st_1{this, {.x = 1050, .y = 300, .width = 350, .text = "单据编号："}};
    SingleLineEdit sle_1{this, {.x = 1400, .y = 292, .width = 700, .taborder = 20, .text = "XSD040210007"}};
    StaticText st_2{this, {.x = 1050, .y = 412, .width = 350, .text = "开单日期："}};
    // The text is the plain date, year first; the mask gives the form in which it is shown and
    // typed.
    EditMask em_1{this,
                  {.x = 1400,
                   .y = 400,
                   .width = 700,
                   .height = 80,
                   .taborder = 30,
                   .text = "2004-02-10",
                   .mask = "yyyy年mm月dd日",
                   .spin = true}};
    StaticText st_3{this, {.x = 1050, .y = 524, .width = 350, .text = "客户："}};
    // The height reaches from 512 to 1068, across the four rows below, because it allows for the
    // opened list. The long third entry tries the width.
    DropDownListBox ddlb_1{this,
                           {.x = 1400,
                            .y = 512,
                            .width = 1000,
                            .height = 556,
                            .taborder = 40,
                            .text = "李四超市",
                            .items = {"张三商店", "李四超市", "北京王府井百货（集团）有限公司"}}};
    StaticText st_4{this, {.x = 1050, .y = 636, .width = 350, .text = "金额："}};
    // In the mask 0 stands for a digit that is shown in any case and # for one shown when needed,
    // so 1234.5 reads 1234.50.
    EditMask em_2{this,
                  {.x = 1400,
                   .y = 624,
                   .width = 700,
                   .height = 80,
                   .taborder = 50,
                   .text = "1234.5",
                   .alignment = 1,
                   .mask = "##########0.00##"}};
    StaticText st_5{this, {.x = 1050, .y = 748, .width = 350, .text = "密码："}};
    SingleLineEdit sle_2{this, {.x = 1400, .y = 740, .width = 700, .taborder = 60, .text = "secret", .password = true}};
    StaticText st_6{this, {.x = 1050, .y = 860, .width = 350, .text = "只读："}};
    // Read-only here and disabled two rows below, so that the two looks can be compared.
    SingleLineEdit sle_3{this,
                         {.x = 1400, .y = 852, .width = 700, .taborder = 70, .text = "不能修改", .readonly = true}};
    StaticText st_7{this, {.x = 1050, .y = 972, .width = 350, .text = "停用：", .enabled = false}};
    SingleLineEdit sle_4{this, {.x = 1400, .y = 964, .width = 700, .taborder = 80, .text = "停用", .enabled = false}};
    // The caption says that it is red: the value 255 fills the lowest byte, which holds the red
    // part of a colour.
    StaticText st_8{this,
                    {.x = 1050, .y = 1084, .width = 1500, .text = "打开一个数据文件（红色文字）：", .textcolor = 255}};

    GroupBox gb_2{this, {.x = 2760, .y = 200, .width = 900, .height = 480, .text = "时间"}};
    // One of the three starts checked, one unchecked and one disabled, to show the three states
    // together.
    RadioButton rb_1{this, {.x = 2820, .y = 300, .width = 700, .taborder = 90, .text = "指定时间", .checked = true}};
    RadioButton rb_2{this, {.x = 2820, .y = 396, .width = 700, .taborder = 91, .text = "显示未完成单据"}};
    RadioButton rb_3{this, {.x = 2820, .y = 492, .width = 700, .taborder = 92, .text = "停用", .enabled = false}};

    GroupBox gb_3{this, {.x = 2760, .y = 720, .width = 900, .height = 480, .text = "选项"}};
    CheckBox cbx_1{
        this, {.x = 2820, .y = 820, .width = 780, .taborder = 95, .text = "销售开单允许修改单价", .checked = true}};
    CheckBox cbx_2{this, {.x = 2820, .y = 916, .width = 780, .taborder = 96, .text = "销售开单允许修改折扣"}};
    // The one check box here with its text to the left of the box.
    CheckBox cbx_3{
        this,
        {.x = 2820, .y = 1012, .width = 400, .taborder = 97, .text = "含税：", .checked = true, .lefttext = true}};

    CommandButton cb_ok{this, {.x = 3760, .y = 212, .width = 274, .taborder = 100, .text = "确定"}};
    CommandButton cb_cancel{this, {.x = 3760, .y = 324, .width = 274, .taborder = 110, .text = "取消"}};
    CommandButton cb_off{this, {.x = 3760, .y = 436, .width = 274, .taborder = 120, .text = "停用", .enabled = false}};
    CommandButton cb_long{this, {.x = 3760, .y = 548, .width = 600, .taborder = 130, .text = "刷新拼音数据"}};
    // The fill 16777215 has all 24 bits set, which is white.
    Rectangle r_1{this,
                  {.x = 3760, .y = 720, .width = 600, .height = 120, .linecolor = 9145230, .fillcolor = 16777215}};
    // Narrow and 200 high on purpose: the text has to break into several lines to be seen whole.
    StaticText st_9{this,
                    {.x = 3760,
                     .y = 900,
                     .width = 700,
                     .height = 200,
                     .text = "较高的文字会自动换行，因此一段较长的说明可以完整地显示出来。"}};
    Hyperlink shl_1{this, {.x = 3760, .y = 1120, .width = 421, .height = 52, .text = "www.example.com"}};

    // Must stand above its pages, whose constructor adds them to the QTabWidget of this tab at
    // once. The pages in turn stand above their contents, and the order of declaration is the
    // order of the tabs.
    Tab tab_1{this, {.x = 1000, .y = 1240, .width = 2660, .height = 900, .taborder = 140}};
    TabPage tp_1{&tab_1, {.text = "升级"}};
    // Placed on the page, so x and y count from the corner of the page and taborder begins again
    // at 10.
    MultiLineEdit mle_1{&tp_1,
                        {.x = 40,
                         .y = 40,
                         .width = 1900,
                         .height = 640,
                         .taborder = 10,
                         .text = "alter table p_spxxb add pycode char(20) null;\nupdate p_spxxb set spbzs = 1;\n"}};
    CommandButton cb_4{&tp_1, {.x = 2000, .y = 40, .width = 500, .taborder = 20, .text = "升级数据文件"}};
    TabPage tp_2{&tab_1, {.text = "参数"}};
    CheckBox cbx_4{&tp_2, {.x = 40, .y = 40, .width = 900, .text = "库存查询成本仅对管理员开放"}};
    TabPage tp_3{&tab_1, {.text = "系统"}};
    // Ends at 2180 + 320 = 2500, the height of the window, so it lies along the lower edge.
    Picture p_1{this, {.x = 0, .y = 2180, .width = 4681, .height = 320, .picturename = "pic\\vanlogo.bmp"}};

    int open() override
    {
        // Only "进货管理" begins with "进" and gets state 2; the other two get state 1, so both states
        // of the check boxes are seen.
        for (const QString label : {"客户管理", "进货管理", "销售管理"})
            tv_2.insertitemlast(0, {.label = label, .statepictureindex = label.startsWith("进") ? 2 : 1});
        return 0;
    }
};
}

// Each call makes a new window and hands it out as a bare pointer; nothing here keeps or deletes
// it.
Window *makelook() { return new Gallery; }
