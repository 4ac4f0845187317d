#include "syskit/w_login.h"

#include "services/messages.h"
#include "services/n_cst_network.h"
#include "syskit/userpassword.h"
#include "templates/w_mismdimain.h"
#include "uibase/data/n_custom_message.h"
#include "vantor/n_cst_spec.h"

#include "platform/sql/longwait.h"
#include "platform/system/profile.h"
#include "platform/ui/filedialog.h"
#include "platform/ui/font.h"
#include "platform/ui/keyqueue.h"
#include "platform/ui/messagebox.h"
#include "platform/value/clock.h"
#include "platform/value/units.h"

#include <QDeadlineTimer>
#include <QFileInfo>
#include <QThread>
#include <QWidget>
#include <QWindow>

namespace
{
const QString filekind = " vtd (*.vtd), *.vtd";
const QString connecting = "正在连接数据文件，请耐心稍候...";

bool isclient() { return gnv_app.of_getnetwork() == u"client"; }

// Whether this is a company of the user's, not one from the program's folder such as the demo.
bool isown(const QString &file) { return !file.isEmpty() && !samefile(QFileInfo(file).path(), gnv_app.is_apppath()); }

QString templatefile() { return gnv_app.is_apppath() + u'/' + g_s_tpl_file; }

// Waits until the desktop shows the window, which would otherwise stay blank during a long wait.
void awaitscreen(const QWidget &window)
{
    for (const QDeadlineTimer end(1000); !window.windowHandle()->isExposed() && !end.hasExpired(); QThread::msleep(5))
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

int connectserver()
{
    sqlca.of_set_odbc_asa8_client("vantorv2", "vantorv2");
    return sqlca.connect();
}

// Leaves the result in sqlca. Returns false if the file is lent to a server and the user chooses not to use it.
bool connectfile(const QString &file)
{
    n_cst_network::of_recover();
    // A data source that cannot be written may still name another company.
    if (!g_b_server && sqlca.of_set_odbc_eas8("vantor", file) == 1)
        sqlca.connect();
    else
        sqlca.connect(file);
    return sqlca.sqldbcode != Transaction::Lent || n_cst_network::of_reclaim(file);
}

bool makecompany(const QString &file)
{
    // If a crash has left a journal under this name, SQLite would apply it to the new file.
    const QString journal = file + "-journal";
    deletefile(journal);
    return !fileexists(journal) && gnv_filesrv.of_copyfile(templatefile(), file) != 0;
}
}

bool f_login()
{
    usemessage.stringparm.clear(); // may still hold an earlier dialog's "OK"
    openwindow("w_login");
    if (usemessage.stringparm != u"OK")
        return false;
    auto &frame = static_cast<w_mismdimain &>(*gw_sysmdi);
    frame.wf_opensysmenu();
    frame.wf_showlogin();
    return true;
}

w_login::w_login() : w_response({.title = "登录", .width = 2200, .height = 1368})
{
    ddlb_user.i_s_display_col_name = "yhmc";
    setdefaultbutton(&cb_ok);
    setcancelbutton(&cb_cancel);
    uo_notice.setpos(0, st_file.y());
    uo_notice.setsize(width(), 128);
}

int w_login::open()
{
    w_response::open();
    if (isclient())
        for (Control *control : std::initializer_list<Control *>{&st_new, &cb_new, &st_open, &cb_open, &st_file})
            control->setvisible(false);
    wf_initlogin();
    post(this, [this] { // while the desktop opens the window, so that a plain file needs no wait text
        const bool slow = !gnv_app.of_getnetwork().isEmpty() || n_cst_network::of_isunfinished();
        if (slow)
            awaitscreen(*widget());
        wf_connect(gnv_app.i_s_dbfile, slow);
        if (!sqlca.isconnected())
            wf_initlogin();
    });
    return 0;
}

void w_login::wf_connect(const QString &asfile, bool abshowwait)
{
    i_s_file = asfile;
    if (abshowwait)
        gnv_app.of_showwait(connecting);
    wf_reset();
    sqlca.disconnect();
    const bool alone = gnv_app.of_getnetwork().isEmpty();
    const bool going = alone ? connectfile(asfile) : !g_b_server || wf_runserver(asfile);
    if (going && !alone && !sqlca.isconnected())
        connectserver();
    if (abshowwait || !going)
        gnv_app.of_closewait();
    if (!going) {
        showfile();
        return;
    }
    if (sqlca.sqlcode != 0) {
        refusefile();
        return;
    }
    if (g_b_server && !samefile(asfile, sqlca.file())) // the server has kept its previous file
        i_s_file = sqlca.file();
    gnv_app.i_s_dbfile = i_s_file;
    wf_initlogin();
}

bool w_login::wf_runserver(const QString &asfile)
{
    // A server that is shutting down no longer lets anybody in.
    const auto running = n_cst_network::of_getservice();
    if (running && (asfile.isEmpty() || samefile(asfile, running->file)) && connectserver() == 0)
        return true;
    if (!n_cst_network::of_stop()) // others go on with the server's file, or it cannot be returned
        return n_cst_network::of_getservice().has_value();
    if (!connectfile(asfile))
        return false;
    if (!sqlca.isconnected())
        return !f_msgerr("启动服务失败!\r\n\r\n" + sqlca.sqlerrtext);
    const QString file = sqlca.file();
    sqlca.disconnect();
    return n_cst_network::of_start(file);
}

void w_login::wf_reset()
{
    ddlb_user.reset();
    sle_password.settext({});
    st_file.settext("(没有指定数据文件)");
    uo_notice.settext({});
}

void w_login::wf_initlogin()
{
    wf_reset();
    proposeday();
    if (isclient())
        uo_notice.settext(warning());
    showfile();
    const SqlError failed = ddlb_user.of_getitemfromsql(
        "select yhdm, yhmc from p_yhxxb"
        " where yhdm in (select yhdm from p_user_privilege) or yhdm = '00' order by naturalorder(yhdm)");
    if (failed && sqlca.isconnected())
        f_msgerr(failed.text);
    ddlb_user.of_selectitembycolstring("yhdm", registryget(historypos, "LastUser"));
    sle_password.setfocus();
}

// Shown in the window: a message box would swallow the password that is being typed, and come back each morning.
QString w_login::warning() const
{
    const Value day = today(), own = owntoday(); // either may be the wrong one
    if (day != own)
        return "服务器日期是 " + day.text() + "，本机是 " + own.text() + "，请改正后重新登录！";
    if (!sqlca.isconnected() || !isown(i_s_file)) // no file, such as a backup, was double-clicked
        return {};
    constexpr int room = 130; // in pixels
    const QString open = QFileInfo(sqlca.file()).fileName();
    return "本机打开的是服务器上的“" + shortened(open, st_file.widget()->fontMetrics(), room) + "”，不是您选的文件！";
}

void w_login::proposeday()
{
    if (em_login_date.date() == i_d_proposed)
        em_login_date.settext(Value(today()).text());
    i_d_proposed = today();
}

void w_login::showfile()
{
    constexpr int margins = 80;
    if (!i_s_file.isEmpty()) // without a file, measuring would only delay the start
        st_file.settext(
            shortened(u'(' + i_s_file + u')', st_file.widget()->fontMetrics(), unittoxpix(st_file.width() - margins)));
}

int w_login::refusefile()
{
    const QString reason = sqlca.sqlerrtext;
    sqlca.disconnect();
    wf_reset();
    showfile();
    return f_msgerr("连接数据文件失败!\r\n\r\n" + reason);
}

int w_login::refuse(const QString &text, Control &field)
{
    messagebox("提示信息", text);
    return field.setfocus();
}

// Keeps the typed password for the user who is chosen next.
int w_login::connectagain()
{
    const QString password = sle_password.text();
    wf_connect(i_s_file, true);
    sle_password.settext(password);
    sle_password.selecttext(1, int(password.size()));
    return 0;
}

int w_login::confirm()
{
    // By now the server may run, the USB stick may be plugged in, or another program may have released the file.
    if (ddlb_user.totalitems() == 0)
        return connectagain();
    if (ddlb_user.text().isEmpty())
        return refuse("请先选择一个登录用户！", ddlb_user);
    if (sle_password.text().isEmpty())
        return refuse("请输入密码！", sle_password);
    if (!em_login_date.date().isValid())
        return refuse("请输入正确的日期！", em_login_date);
    const QString user = ddlb_user.of_getcurrentbycolnamestring("yhdm").text();
    const Reading<bool> known = ispasswordof(user, sle_password.text());
    if (known.failed())
        return f_msgerr(known.error().text);
    if (!*known) {
        sle_password.settext({});
        return refuse("您所输入的密码不对！请重新输入", sle_password);
    }
    // Last, since it takes longer than everything else that the login waits for.
    if (check() != 0)
        return refusefile();
    if (isinvalid(this)) // closed meanwhile
        return 0;
    sqlca.version(); // reads the server's clock, which may have been corrected since the window opened
    proposeday();
    gnv_logininf.of_setuser(user, ddlb_user.text());
    gnv_logininf.of_setworkdate(em_login_date.date());
    registryset(historypos, "LastUser", user);
    // The desktop's icon opens the file that is remembered here. A file that is on a USB stick, or was only
    // double-clicked, may be a backup.
    const bool hasnone = !fileexists(registryget(historypos, "LastFile")), onstick = i_s_file.startsWith("/media/");
    if (i_b_chosen ? hasnone || !onstick : hasnone && !onstick && isown(i_s_file) && !isclient())
        registryset(historypos, "LastFile", i_s_file);
    usemessage.stringparm = "OK";
    return closewindow(this);
}

int w_login::check()
{
    const auto toolate = [](const QString &damage) { f_msgerr(damage + "\r\n\r\n不能再保存数据，请使用备份文件！"); };
    const LongWait wait(connecting);
    if (sqlca.check(toolate) != 0)
        return -1;
    if (wait.islong())
        dropinput(); // such as the password once more, which the next window would otherwise get
    return 0;
}

int w_login::newfile()
{
    QString file, name;
    if (getsavefilename("新建", file, name, "vtd", filekind) != 1)
        return 0;
    if (fileexists(file)) // no answer to the dialog may replace a company with an empty one
        return f_msgerr("无法在指定的位置创建新的数据文件，请重新指定一个位置！");

    gnv_app.of_showwait(connecting);
    const bool made = makecompany(file);
    if (made)
        choose(file, false);
    gnv_app.of_closewait();
    if (!made)
        return f_msgerr("新建数据文件失败，请重试！");
    return sqlca.isconnected() ? tellpassword() : 0;
}

int w_login::tellpassword()
{
    const Reading<QString> password = gnv_spec.of_parm("default_pwd");
    if (password.failed())
        return f_msgerr(password.error().text);
    return f_msginfo("新公司已经建好，请登录：\r\n\r\n用户：" + ddlb_user.text() + "\r\n密码：" + *password +
                     "\r\n\r\n登录以后请换一个密码：系统 → 修改您的密码");
}

int w_login::openfile()
{
    QString file = isown(gnv_app.i_s_dbfile) ? gnv_app.i_s_dbfile : QString(), name;
    if (getopenfilename("打开", file, name, "vtd", filekind) == 1)
        choose(file, true);
    return 0;
}

void w_login::choose(const QString &file, bool showwait)
{
    i_b_chosen = true;
    wf_connect(file, showwait);
}
