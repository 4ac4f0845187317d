#include "uibase/grid/m_dw_pop.h"

#include "uibase/grid/u_dw.h"

#include "platform/ui/application.h"

m_dw_pop::m_dw_pop(u_dw &parent) :
    Menu({.name = "m_dw_pop"}), iw_parentdw(parent),
    m_print({.name = "m_print", .text = "打印[&P]"},
            [this] { return iw_parentdw.accepttext() == 1 ? iw_parentdw.print() : 0; }),
    m_colset({.name = "m_colset", .text = "列设置[&C]"}, [this] { return iw_parentdw.of_showsetcolvisible(), 0; }),
    m_printtitleset({.name = "m_printtitleset", .text = "打印标题设置"},
                    [this] { return iw_parentdw.of_settitle(), 0; }),
    m_copy({.name = "m_copy", .text = "复制"}, [this] { return iw_parentdw.pfc_copy(); }),
    m_paste({.name = "m_paste", .text = "粘贴"},
            [this] { return iw_parentdw.i_ds_clipboard ? iw_parentdw.pfc_paste(*iw_parentdw.i_ds_clipboard) : 0; }),
    m_pastewithdetail({.name = "m_pastewithdetail", .text = "粘贴(包含明细数据)", .enabled = false},
                      [this] { return raiseevent(&iw_parentdw, "pfc_pastewithdetail"); }),
    m_pastefromexcel({.name = "m_pastefromexcel", .text = "粘贴自Excel"},
                     [this] { return iw_parentdw.pfc_pastefromexcel(); })
{
    const auto separator = [] { return new MenuItem({.text = "-"}); };
    additem(&m_data);
    for (MenuItem *item : std::initializer_list<MenuItem *>{&m_find, separator(), &m_print, &m_export, separator(),
                                                            &m_colset, &m_printtitleset, separator(), &m_copy, &m_paste,
                                                            &m_pastewithdetail, separator(), &m_pastefromexcel})
        m_data.additem(item);
}
