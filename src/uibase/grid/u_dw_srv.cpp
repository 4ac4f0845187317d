#include "uibase/grid/u_dw_srv.h"

#include "platform/controls/button.h"
#include "platform/controls/treeview.h"
#include "platform/ui/window.h"

using namespace Qt::StringLiterals;

namespace
{
// The columns and computed fields of the rows from left to right.
QList<const GridObject *> cells(const GridCore &grid)
{
    QList<const GridObject *> cells;
    for (const auto &object : grid.definition().objects())
        if (object->band == "detail"_L1 && (object->type == GridObject::Column || object->type == GridObject::Compute))
            cells.append(object.get());
    std::ranges::stable_sort(cells, {}, [](const GridObject *cell) { return cell->number(Prop::X); });
    return cells;
}

// 列设置: the headings of a grid, ticked if their column is shown.
class column_choice : public Window
{
    struct ok : CommandButton {
        using CommandButton::CommandButton;
        int clicked() override { return owner<column_choice>().apply(); }
    };
    struct cancel : CommandButton {
        using CommandButton::CommandButton;
        int clicked() override { return closewindow(parentwindow()); }
    };

public:
    column_choice(GridCore &grid, QStringList &hidden) :
        Window({.title = "列设置", .width = 1100, .height = 1300, .windowtype = WindowType::Response}), grid_(grid),
        hidden_(hidden)
    {
        tv_columns.setcheckboxes(true);
        setdefaultbutton(&cb_ok);
        setcancelbutton(&cb_cancel);
        for (const GridObject *cell : cells(grid)) {
            const GridObject *heading = grid.definition().find(cell->name + "_t"_L1);
            const bool shown = cell->is(Prop::Visible) && !cell->isbehind();
            if (heading && (shown || hidden.contains(cell->name)))
                tv_columns.insertitemlast(0,
                                          {.label = QString(heading->text(Prop::Text)).remove(u'\n'),
                                           .data = cell->name,
                                           .statepictureindex = shown ? 2 : 1});
        }
    }

private:
    int apply()
    {
        QString changes;
        hidden_.clear();
        TreeViewItem item;
        for (int line = tv_columns.finditem(RootItem, 0); tv_columns.getitem(line, item) == 1;
             line = tv_columns.finditem(NextItem, line)) {
            const bool shown = item.statepictureindex == 2;
            changes += u" %1.visible=%2"_s.arg(item.data.text()).arg(int(shown));
            if (!shown)
                hidden_.append(item.data.text());
        }
        grid_.modify(changes);
        return closewindow(this);
    }

    GridCore &grid_;
    QStringList &hidden_;
    TreeView tv_columns{this, {.x = 30, .y = 30, .width = 1040, .height = 1100, .taborder = 10, .hasbuttons = false}};
    ok cb_ok{this, {.x = 500, .y = 1170, .width = 270, .taborder = 20, .text = "确定"}};
    cancel cb_cancel{this, {.x = 800, .y = 1170, .width = 270, .taborder = 30, .text = "取消"}};
};
}

QList<const GridObject *> u_dw_srv::of_shown(const GridCore &grid)
{
    QList<const GridObject *> shown = cells(grid);
    shown.removeIf([](const GridObject *cell) { return !cell->is(Prop::Visible) || cell->isbehind(); });
    return shown;
}

int u_dw_srv::of_findnextvisiblecol(int column, bool editable) const
{
    bool behind = false;
    for (const GridObject *cell : of_shown(*i_dw)) {
        if (behind && cell->id && (!editable || i_dw->canenter(i_dw->getrow(), cell->id)))
            return cell->id;
        behind |= cell->id == column;
    }
    return 0;
}

void u_dw_srv::of_showsetcolvisible() { openwindow(*new column_choice(*i_dw, i_hidden)); }

void u_dw_srv::of_showagain(const QString &column)
{
    if (i_hidden.removeOne(column))
        i_dw->modify(column + ".visible=1"_L1);
}

void u_dw_srv::of_decode_detail_cols(const GridCore &grid)
{
    i_ds_suminf.clear();
    for (const auto &object : grid.definition().objects())
        if (object->band == "summary"_L1 && std::ranges::any_of(cells(grid), [&](const GridObject *cell) {
                return cell->is(Prop::Visible) && cell->number(Prop::X) == object->number(Prop::X);
            }))
            i_ds_suminf.append(object->name);
}
