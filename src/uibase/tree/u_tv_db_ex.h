#pragma once

#include "uibase/tree/f_edit_code.h"
#include "uibase/tree/m_edit_tree.h"
#include "uibase/tree/u_tv_db.h"

#include <memory>

// A tree of codes that the user can change with a menu on the right mouse button. A code is the code of the item above
// it plus as many digits as its level has.
//
// The window writes each change into its own table and returns "" or, after rolling back, the error. The tree commits
// and only then changes the item and the details, so that a failure leaves everything as it was.
class u_tv_db_ex : public u_tv_db
{
    Q_OBJECT
public:
    explicit u_tv_db_ex(ControlOwner *owner, const Design &design = {});

    bool i_b_canedit = false;
    QString i_s_level_len = "233"; // digits of each level

    // Each asks about unsaved details first, then for code and name or for a confirmation.
    void of_addbrother(int handle); // below the same parent; a root if there is none
    void of_addchild(int handle);
    void of_modify(int handle);
    void of_deleteitem(int handle); // only one without items below it

    virtual QString pfc_addbrother(const QString & /*code*/, const QString & /*name*/) { return {}; }
    virtual QString pfc_addchild(const QString & /*parentcode*/, const QString & /*parentname*/,
                                 const QString & /*code*/, const QString & /*name*/)
    {
        return {};
    }
    virtual QString pfc_modifyitem(const QString & /*oldcode*/, const QString & /*oldname*/,
                                   const QString & /*newcode*/, const QString & /*newname*/)
    {
        return {};
    }
    // parentisend: the parent has no other items below it; false for a root.
    virtual QString pfc_deleteitem(const QString & /*parentcode*/, const QString & /*parentname*/,
                                   const QString & /*code*/, const QString & /*name*/, bool /*parentisend*/)
    {
        return {};
    }

    int rbuttondown(int handle) override;
    using u_tv_db::rbuttondown;

private:
    std::optional<code_entry> ask(int level, const QString &front, const code_entry &entry, bool end);
    bool finish(const QString &what, QString error);
    int insert(int parent, const code_entry &entry);

    std::unique_ptr<m_edit_tree> menuedit;
};
