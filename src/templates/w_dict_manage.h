#pragma once

#include "templates/w_frame.h"
#include "uibase/grid/u_dw_detail.h"
#include "uibase/tree/f_edit_code.h"
#include "uibase/tree/u_tv_db.h"

// Code lists, and beside them the entries of the chosen one. Each change is stored at once.
class w_dict_manage : public w_frame
{
    Q_OBJECT
public:
    w_dict_manage();

    QString i_s_wherelist; // the lists offered: "'YHBM','SFKFS'"

    int open() override;

protected:
    int of_arrange() override;

private:
    struct lists : u_tv_db {
        using u_tv_db::u_tv_db;
        tree_query pfc_need_data(int parenthandle, int parentlevel, const QString &parentdata) override;
    };

    struct entries : u_dw_detail {
        using u_dw_detail::u_dw_detail;
        int pfc_retrieve1(const Value &list) override;
        int rowfocuschanged(int row) override;
    };

    code_entry entryof(int row) const;
    code_entry current() const { return entryof(dw_dict_manage.getrow()); }
    int levelof(const QString &code) const;
    Reading<bool> isneeded(const QString &code) const;
    std::optional<code_entry> ask(int level, const code_entry &entry, const QString &front);
    bool claim(const code_entry &entry, const QString &ifneeded = {});
    void add(bool child);
    void edit();
    void remove();
    void store(const QString &sql, const Arguments &args, const QString &code); // then shows `code`
    bool show(const QString &code); // reads the entries again; false after an error box

    QString i_s_dictid, i_s_levellen; // the chosen list, and how many digits each level adds: "23"

public:
    button uo_addbrother{this, making, "增加同级", "add", [this] { add(false); }, "Ctrl+N"};
    button uo_addchild{this, making, "增加子级", "add", [this] { add(true); }};
    button uo_edit{this, making, "修改", "edit", [this] { edit(); }};
    button uo_delete{this, making, "删除", "delete", [this] { remove(); }};

    lists tv_dictlist{this, {.width = 900, .taborder = 10}};
    splitter splitbar{this, {.width = 23, .height = 1000}};
    entries dw_dict_manage{this, {.name = "dw_dict_manage", .taborder = 20}};
};
