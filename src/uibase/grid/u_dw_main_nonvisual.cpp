#include "uibase/grid/u_dw_main_nonvisual.h"

#include "platform/ui/messagebox.h"

u_dw_main_nonvisual::u_dw_main_nonvisual(ControlOwner *owner, const Design &design) : u_dw_main(owner, design)
{
    setvisible(false);
    i_b_auto_set_dict = false;
}

void u_dw_main_nonvisual_array::of_init(Window *parent)
{
    if (isinvalid(parent))
        messagebox("错误", "传入了无效的窗口，请检查窗口参数是否正确");
    else
        i_w_parent = parent;
}

s_tv_db_data u_dw_main_nonvisual_array::of_get_next_data()
{
    if (isinvalid(i_w_parent))
        return {};
    Control *opened = i_w_parent->openuserobject("u_dw_main_nonvisual", 0, 0);
    s_tv_db_data_array.append({.dw_main = qobject_cast<u_dw_main_nonvisual *>(opened)});
    return s_tv_db_data_array.last();
}

void u_dw_main_nonvisual_array::of_free_all_dw_main()
{
    for (const s_tv_db_data &data : std::exchange(s_tv_db_data_array, {}))
        if (!isinvalid(data.dw_main)) // otherwise it has closed with its window
            data.dw_main->parentwindow()->closeuserobject(data.dw_main);
}
