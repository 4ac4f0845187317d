#pragma once

#include "templates/w_frame_main_tree_and_detail_dw_1_select.h"

// The picker: a dialog in which the user chooses products by category.
class w_spxx_tree : public w_frame_main_tree_and_detail_dw_1_select
{
    Q_OBJECT
protected:
    struct categories : code_tree {
        using code_tree::code_tree;
        tree_query pfc_need_all_data() override;
    };

public:
    explicit w_spxx_tree(const choice_controls &controls = {.tree = make<categories>});
};

// The same, beginning with what a customer usually buys. usemessage.longparm is the customer's key.
class w_spxx_tree_spec_customer : public w_spxx_tree
{
    Q_OBJECT
public:
    w_spxx_tree_spec_customer();

private:
    struct usual_first : categories {
        using categories::categories;
        tree_query pfc_need_all_data() override;
    };
    struct products : choice_rows {
        using choice_rows::choice_rows;
        int pfc_retrieve1(const Value &category) override;
    };

    const qint64 i_l_khcode;
    u_dw dw_spec_customer{this, {.name = "dw_spec_customer", .visible = false}};
};

// Only what a warehouse holds. usemessage.longparm is its key.
class w_spxx_tree_spec_ck : public w_spxx_tree
{
    Q_OBJECT
public:
    w_spxx_tree_spec_ck();

private:
    struct products : choice_rows {
        using choice_rows::choice_rows;
        int pfc_retrieve1(const Value &category) override;
    };

    const qint64 i_l_ckcode;
};
