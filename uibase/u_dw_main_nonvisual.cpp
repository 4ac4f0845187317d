/*
 * Opens hidden main grids on a window at run time and records them for a later release. of_init
 * has to supply the window first. Each of_get_next_data then opens one more grid, and
 * of_free_all_dw_main closes them and empties the list.
 */
#include "uibase/u_dw_main_nonvisual.h"

#include "platform/ui/messagebox.h"
#include "platform/ui/window.h"

u_dw_main_nonvisual::u_dw_main_nonvisual(ControlOwner *owner, const Design &design) : u_dw_main(owner, design)
{
    setvisible(false);
    i_b_auto_set_dict = false;
}

void u_dw_main_nonvisual_array::of_init(Window *parent)
{
    if (parent)
        i_w_parent = parent;
    else
        messagebox("错误", "传入了无效的窗口，请检查窗口参数是否正确");
}

s_tv_db_data u_dw_main_nonvisual_array::of_get_next_data()
{
    // Without a window an empty record is returned and nothing is added to the list.
    if (!i_w_parent)
        return {};
    Control *opened = i_w_parent->openuserobject("u_dw_main_nonvisual", 0, 0);
    // The cast gives null if the opened control is of another type, and the release loop skips
    // such entries.
    s_tv_db_data_array.append({0, qobject_cast<u_dw_main_nonvisual *>(opened)});
    return s_tv_db_data_array.last();
}

void u_dw_main_nonvisual_array::of_free_all_dw_main()
{
    for (const s_tv_db_data &data : std::as_const(s_tv_db_data_array))
        if (i_w_parent && data.dw_main)
            i_w_parent->closeuserobject(data.dw_main);
    s_tv_db_data_array.clear();
}
