/*
 * Builds the popup menu of a grid. The enabled items, and the detail paste that starts disabled,
 * carry lambdas that call back into the parent grid by reference, so the menu must not be used
 * after that grid is gone. Printing goes ahead only when accepttext answers 1, so a refused entry
 * stops it. The constructor body then puts these items and a few disabled entries, parted by
 * separators, under m_data.
 */
#include "uibase/grid/m_dw_pop.h"

#include "uibase/grid/u_dw.h"

#include "platform/ui/application.h"

m_dw_pop::m_dw_pop(u_dw &parent) :
    Menu({.name = "m_dw_pop"}),
    m_print({.name = "m_print", .text = "打印[&P]"}, [&] { return parent.accepttext() == 1 ? parent.print() : 0; }),
    m_colset({.name = "m_colset", .text = "列设置[&C]"}, [&] { return parent.of_showsetcolvisible(), 0; }),
    m_printtitleset({.name = "m_printtitleset", .text = "打印标题设置"}, [&] { return parent.of_settitle(), 0; }),
    m_copy({.name = "m_copy", .text = "复制"}, [&] { return parent.pfc_copy(); }),
    m_paste({.name = "m_paste", .text = "粘贴"}, [&] { return parent.pfc_paste(*parent.i_ds_clipboard); }),
    m_pastewithdetail({.name = "m_pastewithdetail", .text = "粘贴(包含明细数据)", .enabled = false},
                      [&] { return raiseevent(&parent, "pfc_pastewithdetail"); }),
    m_pastefromexcel({.name = "m_pastefromexcel", .text = "粘贴自Excel"}, [&] { return parent.pfc_pastefromexcel(); })
{
    const auto separator = [] { return new MenuItem({.text = "-"}); };
    additem(&m_data);
    // The braced list needs one element type, so the members are cast to match the plain items.
    // Its order is the order in which m_data receives them.
    for (MenuItem *item :
         {new MenuItem({.name = "m_find", .text = "查找[&F]", .microhelp = "数据查找", .enabled = false}), separator(),
          static_cast<MenuItem *>(&m_print),
          new MenuItem({.name = "m_export", .text = "导出[&E]", .microhelp = "导入数据", .enabled = false}),
          separator(), static_cast<MenuItem *>(&m_colset), static_cast<MenuItem *>(&m_printtitleset), separator(),
          static_cast<MenuItem *>(&m_copy), static_cast<MenuItem *>(&m_paste),
          static_cast<MenuItem *>(&m_pastewithdetail), separator(), static_cast<MenuItem *>(&m_pastefromexcel)})
        m_data.additem(item);
}
