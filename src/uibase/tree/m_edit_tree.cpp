/*
 * Builds a menu of four commands, each of which calls one method of the tree when clicked. A
 * command stores the tree by reference together with the method, so the tree must exist as long as
 * the menu can be used.
 */
#include "uibase/tree/m_edit_tree.h"

#include "uibase/tree/u_tv_db_ex.h"

namespace
{
class Command : public MenuItem
{
public:
    using Operation = void (u_tv_db_ex::*)(int handle);
    Command(u_tv_db_ex &tree, const QString &name, const QString &text, Operation operation) :
        MenuItem({.name = name, .text = text}), i_tv(tree), i_operation(operation)
    {
    }
    // The handle is looked up at the click, not when the menu is built, so it follows the
    // selection.
    int clicked() override
    {
        (i_tv.*i_operation)(i_tv.of_currentitemhandle());
        return 0;
    }

private:
    u_tv_db_ex &i_tv;
    const Operation i_operation;
};
}

m_edit_tree::m_edit_tree(u_tv_db_ex &tree) :
    Menu({.name = "m_edit_tree"}), m_addb(*new Command(tree, "m_addb", "增加同级", &u_tv_db_ex::of_addbrother)),
    m_addc(*new Command(tree, "m_addc", "增加子级", &u_tv_db_ex::of_addchild)),
    m_edit(*new Command(tree, "m_edit", "修改", &u_tv_db_ex::of_modify)),
    m_delete(*new Command(tree, "m_delete", "删除", &u_tv_db_ex::of_deleteitem))
{
    for (MenuItem *item : {&m_addb, &m_addc, &m_edit, &m_delete})
        additem(item);
}
