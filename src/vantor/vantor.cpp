/*
 * Starts and ends the program. open() gives up early if the setup is not yet in effect or the
 * program already runs; otherwise it prepares the connection for the network mode, settles the
 * company file and builds both menus before the main window opens. close() undoes this,
 * disconnecting before a server leaves the network.
 */
#include "vantor/vantor.h"

#include "services/globals.h"
#include "services/messages.h"
#include "services/n_cst_network.h"
#include "uibase/data/n_custom_message.h"

#include "platform/system/profile.h"
#include "platform/ui/frame.h"
#include "platform/ui/messagebox.h"

#include <QDir>

using namespace Qt::StringLiterals;

static std::unique_ptr<Menu> makemenu(const QString &name)
{
    return std::unique_ptr<Menu>(qobject_cast<Menu *>(createobject(name)));
}

int vantor::open(const QString &commandline)
{
    if (registryget(u"HKEY_CLASSES_ROOT\\.vtd"_s, u"RB"_s) == u"0") {
        messagebox(u"提示："_s, u"安装程序的设置还没有生效，请重新启动计算机再运行本程序！"_s);
        quit(false);
        return 0;
    }
    if (gnv_ext_fun.of_alreadyrun()) {
        f_msginfo(u"对不起，您已经运行了本程序！"_s);
        quit(false);
        return 0;
    }

    gnv_app.of_showwait(u"正在连接数据文件，请耐心稍候..."_s);
    const QString network = gnv_app.of_getnetwork();
    g_b_server = network == u"server";
    sqlca.of_prepare(network.isEmpty() ? u"vantor"_s : u"vantorv2"_s);
    // A relative path is taken from the current directory, an absolute one stays as it is.
    const QString file =
        commandline.isEmpty() ? gnv_app.is_apppath() + u"/演示套帐.vtd"_s : QDir::current().filePath(commandline);
    // The login reports a missing file only if the user has named it.
    gnv_app.i_s_dbfile = fileexists(file) || !commandline.isEmpty() ? file : QString();
    gnv_app.pfc_open(commandline);

    i_main = makemenu(g_s_main_menu);
    i_report = makemenu(g_s_report_menu);
    // These plain pointers are borrowed from i_main and i_report, and are set before the window
    // opens; until then wherenew in the menu code finds no main menu and names no place.
    m_jxc_main = i_main.get();
    m_jxc_report = i_report.get();
    usemessage.longparm = 2;
    openwindow(u"w_mismdimain"_s);
    gnv_app.of_closewait();
    gw_sysmdi = Frame::current();
    return 0;
}

int vantor::close()
{
    gnv_app.pfc_close();
    sqlca.disconnect();
    if (g_b_server)
        n_cst_network::of_leave();
    return 0;
}
