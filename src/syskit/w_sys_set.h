#pragma once

#include "templates/w_response.h"
#include "uipublic/controls.h"
#include "vantor/n_cst_spec.h"

#include "platform/controls/tab.h"

// 套账设置: maintenance, parameters and upgrade of the company in use. Each change is stored at once.
// For any user but the administrator it closes as soon as it opens.
class w_sys_set : public w_response
{
    Q_OBJECT
public:
    w_sys_set();

    int open() override;
    int pfc_open() override;
    int closequestion() override { return !wf_updatepassword(); }

    void wf_initparm();
    QString wf_updateparm(const QString &asparm_name, const QString &asparm_value); // "" or the reason of a failure

private:
    int wf_purge() { return openwindow("w_delete_jh_xs"); }
    int wf_skipkeys();
    int wf_fillpinyin();
    int wf_upgrade();
    bool wf_updatepassword(); // false when what was typed is refused

    template <int (w_sys_set::*action)()> struct button : u_cb {
        using u_cb::u_cb;
        int clicked() override { return (owner<w_sys_set>().*action)(); }
    };
    // Its tag is the name of its parameter.
    struct parameter : CheckBox {
        parameter(TabPage *page, int line, const QString &caption, const QString &name);
        int clicked() override;
    };
    struct password : u_sle {
        using u_sle::u_sle;
        int modified() override { return owner<w_sys_set>().wf_updatepassword(), 0; }
    };

    QString i_s_password; // as stored

public:
    Tab tab_1{this, {.x = 40, .y = 36, .width = 2320, .height = 1040, .taborder = 10}};

    TabPage tp_sys{&tab_1, {.text = "系统"}};
    u_gb gb_2{&tp_sys, {.x = 60, .y = 40, .width = 720, .height = 480, .text = ""}};
    button<&w_sys_set::wf_purge> cb_1{&tp_sys, {.x = 140, .y = 112, .width = 560, .text = "清理数据"}};
    button<&w_sys_set::wf_skipkeys> cb_6{&tp_sys, {.x = 140, .y = 240, .width = 560, .text = "清理序列"}};
    button<&w_sys_set::wf_fillpinyin> cb_8{&tp_sys, {.x = 140, .y = 368, .width = 560, .text = "刷新拼音数据"}};

    TabPage tp_parm{&tab_1, {.text = "参数"}};
    parameter cbx_xs_price{&tp_parm, 0, "销售开单允许修改单价", gnv_spec.sp_xs_price};
    parameter cbx_xs_zk{&tp_parm, 1, "销售开单允许修改折扣", gnv_spec.sp_xs_zk};
    parameter cbx_xt_price{&tp_parm, 2, "销售退货允许修改单价", gnv_spec.sp_xt_price};
    parameter cbx_xt_zk{&tp_parm, 3, "销售退货允许修改折扣", gnv_spec.sp_xt_zk};
    parameter cbx_kc_query_cbj{&tp_parm, 4, "库存查询成本仅对管理员开放", gnv_spec.sp_kc_query_cbj};
    u_st st_default_pwd{&tp_parm, {.x = 60, .y = 660, .width = 560, .text = "新职员的初始密码："}};
    password sle_default_pwd{&tp_parm,
                             {.x = 620, .y = 648, .width = 660, .taborder = 20, .password = true, .limit = 200}};

    TabPage tp_upgrade{&tab_1, {.text = "升级"}};
    button<&w_sys_set::wf_upgrade> cb_4{&tp_upgrade,
                                        {.x = 60, .y = 40, .width = 560, .taborder = 10, .text = "升级数据文件"}};
    MultiLineEdit mle_1{
        &tp_upgrade,
        {.x = 60, .y = 168, .width = 2180, .height = 700, .taborder = 20, .readonly = true, .vscrollbar = true}};

    closer cb_5{this, {.x = 2058, .y = 1116, .width = 302, .taborder = 20, .text = "退出"}};
};
