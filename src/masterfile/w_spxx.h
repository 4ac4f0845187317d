#pragma once

#include "masterfile/record_mistakes.h"
#include "templates/w_frame_main_tree_and_detail_dw_1.h"

// 商品基本信息: the products by category, and the current one's stock in each warehouse. The categories are edited in
// their tree. A product that is in stock, or that documents name, cannot be deleted.
class w_spxx : public w_frame_main_tree_and_detail_dw_1_inf
{
    Q_OBJECT
public:
    w_spxx();

    int pfc_open() override;
    QString pfc_recheck() override;
    bool wf_agreed() override { return i_mistakes.agreed(dw_detail); }

private:
    void choosefirst(); // the first category with products, otherwise the first without categories below it

    struct categories : code_tree {
        using code_tree::code_tree;
        tree_query pfc_need_all_data() override;
        QString pfc_addbrother(const QString &code, const QString &name) override;
        QString pfc_addchild(const QString &parentcode, const QString &parentname, const QString &code,
                             const QString &name) override;
        QString pfc_modifyitem(const QString &oldcode, const QString &oldname, const QString &newcode,
                               const QString &newname) override;
        QString pfc_deleteitem(const QString &parentcode, const QString &parentname, const QString &code,
                               const QString &name, bool parentisend) override;
    };

    struct products : code_rows {
        using code_rows::code_rows;
        int pfc_retrieve1(const Value &category) override;
        bool lackscategory(); // to which new products would belong; true after a notice
        int insertrow(int before) override;
        int pfc_pastefromexcel() override;
        int pfc_afterinsertrow(int row) override;
        int pfc_itemchanged(int row, const QString &column, const QString &data) override;
        int itemchanged(int row, const Item &dwo, const QString &data) override;
        int pfc_beforedeleterow(int row) override;
        int pfc_beforeupdate(bool accept, bool resetflag) override;
        QString of_explaintaken(const QString &code) const override;
        QString of_readothers(QList<paste_identity> &others) override; // of other categories
    };

    record_mistakes i_mistakes;
};
