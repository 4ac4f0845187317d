#pragma once

#include "masterfile/record_mistakes.h"
#include "templates/w_frame_main_tree_and_detail_dw_1.h"

// 职员信息: the staff by department; the company, above the departments, shows everybody. All of them can log in,
// initially with the default password for new users.
class w_yhxx : public w_frame_main_tree_and_detail_dw_1
{
    Q_OBJECT
public:
    w_yhxx();

    int pfc_open() override { return tv_main.expanditem(tv_main.finditem(RootItem, 0)); }
    bool wf_agreed() override { return i_mistakes.agreed(dw_detail); }
    QString pfc_recheck() override;
    int pfc_before_print() override;

private:
    struct departments : code_tree {
        using code_tree::code_tree;
        tree_query pfc_need_data(int parenthandle, int parentlevel, const QString &parentdata) override;
    };

    struct staff : code_rows {
        using code_rows::code_rows;
        int pfc_retrieve1(const Value &department) override;
        int insertrow(int before) override; // needs a department
        int pfc_afterinsertrow(int row) override;
        int pfc_itemchanged(int row, const QString &column, const QString &data) override;
        int itemchanged(int row, const Item &dwo, const QString &data) override;
        int pfc_beforedeleterow(int row) override;
        int pfc_beforeupdate(bool accept, bool resetflag) override;
        int update(bool accept, bool resetflag) override; // moves the grants to the new codes

    private:
        bool isadmin(int row) const;

        QString i_s_password; // of the row that is being inserted
    };

    record_mistakes i_mistakes{"yhdm", "yhmc", f_wrongcells("yhdm", "yhmc")};
};
