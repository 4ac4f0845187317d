#include "masterfile/w_yhxx.h"

#include "masterfile/records.h"
#include "platform/value/convert.h"
#include "services/messages.h"
#include "services/password.h"
#include "templates/references.h"
#include "vantor/n_cst_spec.h"

w_yhxx::w_yhxx() : w_frame_main_tree_and_detail_dw_1({.tree = make<departments>, .detail = make<staff>})
{
    settitle("职员信息");
    pfc_setinformation("新职员授权以后才能登录：系统 → 权限管理");
    uo_query.setvisible(false);
    tv_main.i_i_levelcount = 2;

    dw_detail.setdataobject("d_yhxx");
    dw_detail.i_s_main_link_col_name = "#1";
    dw_detail.i_s_detail_link_col_name = "yhbm";
    dw_detail.i_s_fillsequencecol = "yhcode";
    dw_detail.i_s_sequence = "pubsequence";
    dw_detail.i_i_sequencefilltype = 3;
    dw_detail.i_s_autoinccol = "yhdm";
    dw_detail.i_b_nulldddw_retrieve_when_dropdown = false;
    dw_detail.i_b_dddw_defaultvalue = false;
    dw_detail.i_b_excel_flag = true;

    uo_print_manager.titlebandheight = 150;
    uo_print_manager.i_i_title_level_count = uo_print_manager.i_i_footer_level_count = 0;
}

int w_yhxx::pfc_before_print()
{
    uo_print_manager.maintitle = quoted(gnv_logininf.of_getconame() + "职员基本信息");
    return 0;
}

tree_query w_yhxx::departments::pfc_need_data(int, int parentlevel, const QString &)
{
    if (parentlevel == 0)
        return {"select '' val, :name display from dummy", {gnv_logininf.of_getconame()}};
    return {"select val, display from t_dict where dictid = 'YHBM' order by val"};
}

int w_yhxx::staff::pfc_retrieve1(const Value &department)
{
    const bool all = department.text().isEmpty();
    i_b_auto_addrow_when_downarrow = !all; // new staff belong to a department
    return retrieve({all ? Value("%") : department});
}

// --- new staff ------------------------------------------------------------------------

int w_yhxx::staff::insertrow(int before)
{
    const auto &tree = owner<w_yhxx>().tv_main;
    if (tree.of_getlevel(tree.of_currentitemhandle()) <= 1) {
        f_msginfo("增加职员必须指定部门，如果您还没有定义好部门，请先到系统基础资料中增加部门！");
        return -1;
    }
    const Reading<QString> password = gnv_spec.of_parm("default_pwd");
    if (password.failed()) {
        f_msgerr(password.error().text);
        return -1;
    }
    i_s_password = *password;
    return code_rows::insertrow(before);
}

int w_yhxx::staff::pfc_afterinsertrow(int row)
{
    code_rows::pfc_afterinsertrow(row);
    if (getitem(row, "yhdm").isnull()) // the first one of a department
        setitem(row, "yhdm", "01");
    f_freecode(*this, row, "yhdm"); // other departments have staff too
    return setitem(row, "yhmm", hashpassword(i_s_password));
}

QString w_yhxx::pfc_recheck() { return f_findgone(dw_detail, {reference::entry("yhbm", "部门", "YHBM")}); }

// --- codes, by which users log in and are granted what they may do ----------------------

bool w_yhxx::staff::isadmin(int row) const
{
    return getitemstatus(row, 0, Primary) < New && getitem(row, "yhdm", Primary, true) == "00";
}

int w_yhxx::staff::pfc_itemchanged(int row, const QString &column, const QString &data)
{
    return f_trimcode(*this, row, {"yhdm"}, column, data);
}

int w_yhxx::staff::itemchanged(int row, const Item &dwo, const QString &data)
{
    if (dwo.name == "yhdm" && isadmin(row) && data != "00")
        return f_msginfo("系统管理员的编码不能修改！");
    return code_rows::itemchanged(row, dwo, data);
}

int w_yhxx::staff::pfc_beforedeleterow(int row)
{
    return isadmin(row) ? f_msginfo("系统管理员不能删除！") : f_askdelete("ZY", getitem(row, "yhcode"));
}

int w_yhxx::staff::pfc_beforeupdate(bool accept, bool resetflag)
{
    if (f_deletebelongings("ZY", f_deletedkeys(*this, "yhcode")) < 0)
        return -1;
    return code_rows::pfc_beforeupdate(accept, resetflag);
}

// Grants are stored under the user's code. While the codes are written, the grants are kept under temporary codes made
// from the users' keys: colleagues may swap codes, and another desk may have changed a code since it was read.
int w_yhxx::staff::update(bool accept, bool resetflag)
{
    if (accept && accepttext() == -1)
        return -1;
    QList<std::pair<Value, QString>> moving; // keys of users, each with a code that nobody has
    for (int row = 1; row <= rowcount(); row++)
        if (getitemstatus(row, 0, Primary) == DataModified &&
            getitem(row, "yhdm", Primary, true).text() != getitem(row, "yhdm").text())
            moving.append({getitem(row, "yhcode"), QChar(1) + getitem(row, "yhcode").text()});

    SqlError failed;
    for (const auto &[person, parked] : std::as_const(moving))
        if (!failed)
            failed = sqlca.exec("update p_user_privilege set yhdm = ? where yhdm ="
                                " (select yhdm from p_yhxxb where yhcode = ?)",
                                {parked, person});
    if (!failed && code_rows::update(accept, resetflag) != 1)
        return -1;
    for (const auto &[person, parked] : std::as_const(moving))
        if (!failed)
            failed = sqlca.exec("update p_user_privilege set yhdm = (select yhdm from p_yhxxb where yhcode = ?)"
                                " where yhdm = ?",
                                {person, parked});
    if (!failed)
        return 1;
    f_msgerr(sqlca.of_undo(failed));
    return -1;
}
