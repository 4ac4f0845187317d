#include "syskit/w_sys_set.h"

#include "services/messages.h"
#include "services/sequence.h"
#include "services/texts.h"
#include "syskit/f_validate_privilege.h"
#include "syskit/upgradelog.h"

w_sys_set::w_sys_set() : w_response({.title = "套账设置", .width = 2400, .height = 1250}) { setcancelbutton(&cb_5); }

int w_sys_set::open()
{
    w_response::open();
    return validateadmin() ? 0 : closewindow(this);
}

int w_sys_set::pfc_open()
{
    w_response::pfc_open();
    wf_initparm();
    return 0;
}

// --- 系统 -------------------------------------------------------------------------------

int w_sys_set::wf_skipkeys()
{
    qint64 last = 0;
    for (int i = 0; i < 100; ++i) {
        const Reading<qint64> key = f_drawkey("pubsequence");
        if (key.failed())
            return f_msgerr(sqlca.of_undo(key.error()));
        last = *key;
    }
    const QString error = sqlca.of_finish();
    return error.isEmpty() ? f_msginfo("成功!目前序列值为:" + QString::number(last)) : f_msgerr(error);
}

int w_sys_set::wf_fillpinyin()
{
    const struct {
        QString table, key, name;
    } lists[] = {{"p_spxxb", "spcode", "spmc"}, {"p_khxxb", "khcode", "khmc"}};
    for (const auto &list : lists) {
        const QString blank = "coalesce(trim(pycode), '') = ''";
        QList<Arguments> codes;
        if (const SqlError failed =
                sqlca.readrows(QString("select %1, %2 from %3 where %4").arg(list.name, list.key, list.table, blank),
                               {}, [&](const Value *row) {
                                   codes.append({f_getfirstletter(row[0].text()), row[1]});
                               }))
            return f_msgerr(failed.text);
        const QString update = QString("update %1 set pycode = ? where %2 = ? and %3").arg(list.table, list.key, blank);
        SqlError failed;
        for (auto code = codes.cbegin(); code != codes.cend() && !failed; ++code)
            failed = sqlca.exec(update, *code);
        if (const QString error = sqlca.of_finish(failed); !error.isEmpty())
            f_msgerr(error);
    }
    return f_msginfo("刷新结束！");
}

// --- 参数 -------------------------------------------------------------------------------

w_sys_set::parameter::parameter(TabPage *page, int line, const QString &caption, const QString &name) :
    CheckBox(page,
             {.x = 60,
              .y = 60 + 108 * line,
              .width = 1200,
              .taborder = 10 + line,
              .text = caption,
              .tag = name,
              .checked = true})
{
}

int w_sys_set::parameter::clicked()
{
    const QString error = owner<w_sys_set>().wf_updateparm(tag(), checked() ? "true" : "false");
    return error.isEmpty() ? 0 : f_msgerr(error);
}

void w_sys_set::wf_initparm()
{
    QString error;
    for (parameter *box : {&cbx_xs_price, &cbx_xs_zk, &cbx_xt_price, &cbx_xt_zk, &cbx_kc_query_cbj}) {
        if (const Reading<bool> on = gnv_spec.of_parm_on(box->tag()); on.failed())
            error = on.error().text;
        else
            box->setchecked(*on);
    }
    if (const Reading<QString> stored = gnv_spec.of_parm("default_pwd"); stored.failed())
        error = stored.error().text;
    else
        sle_default_pwd.settext(i_s_password = *stored);

    // A value that could not be read must not be edited.
    tp_parm.setenabled(error.isEmpty());
    if (!error.isEmpty())
        f_msgerr(error);
}

QString w_sys_set::wf_updateparm(const QString &asparm_name, const QString &asparm_value)
{
    return sqlca.of_finish(gnv_spec.of_setparm(asparm_name, asparm_value));
}

bool w_sys_set::wf_updatepassword()
{
    const QString typed = sle_default_pwd.text();
    if (typed == i_s_password)
        return true;
    const QString error = typed.isEmpty() ? "初始密码不能为空！" : wf_updateparm("default_pwd", typed);
    if (error.isEmpty()) {
        i_s_password = typed;
        return true;
    }
    sle_default_pwd.settext(i_s_password);
    f_msgerr(error);
    return false;
}

// --- 升级 -------------------------------------------------------------------------------

int w_sys_set::wf_upgrade()
{
    if (const std::optional<upgrade_file> file = gnv_spec.of_choose_upgrade(upgrade_file::by_file)) {
        mle_1.settext(runupgrade(*file));
        mle_1.scrolltoend();
        wf_initparm(); // the file may have changed them
    }
    return 0;
}
