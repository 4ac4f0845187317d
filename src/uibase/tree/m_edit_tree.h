#pragma once

#include "platform/ui/menu.h"

class u_tv_db_ex;

// The menu of a tree of codes. Its commands work on the item that is selected.
class m_edit_tree : public Menu
{
    Q_OBJECT
public:
    explicit m_edit_tree(u_tv_db_ex &tree);

    MenuItem &m_addb, &m_addc, &m_edit, &m_delete;
};
