/*
 * Runs the helper program dbsupport/dbserver as a child process and turns its exit code and output
 * into results and messages. Its commands pass through keeper(), which returns an answer; told()
 * shows a failed one to the user, while restart() hands the text back instead. The settings under
 * options supply folder, address and password and are read anew at each use. n_on_file builds on
 * of_stop and of_start: the server must have let go of the file before sqlca opens it directly,
 * and sqlca must have closed it before the server starts again.
 */
#include "services/n_cst_network.h"

#include "dbserver/keeperfolder.h"
#include "services/globals.h"
#include "services/messages.h"

#include "platform/system/files.h"
#include "platform/system/profile.h"
#include "platform/ui/messagebox.h"

#include <QProcess>
#include <QScopeGuard>

#include <arpa/inet.h>

namespace
{
const QString options = rootpos + "\\Option";
const QString notstarted = "启动服务失败!", notstopped = "关闭服务失败!";
const QString connecting = "正在连接数据文件，请耐心稍候...";

KeeperFolder keeperfolder()
{
    // Read on each call, so a changed ServerFolder takes effect with the next command; without one
    // the default-constructed folder is used.
    const QString chosen = registryget(options, "ServerFolder");
    return chosen.isEmpty() ? KeeperFolder() : KeeperFolder{chosen};
}

struct answer {
    bool done = false;
    QString text; // what the keeper has printed, or why it has failed
};

// Waits without a limit, since a large company takes time. The password goes through the
// standard input, where no other process sees it.
answer keeper(const QStringList &arguments, const QString &input = {})
{
    QProcess process;
    process.start(gnv_app.is_apppath() + "/dbsupport/dbserver",
                  QStringList{"--folder", keeperfolder().path} + arguments);
    process.write(input.toUtf8());
    // Closing the channel sends the end of the input, so a child that reads to the end does not
    // wait forever.
    process.closeWriteChannel();
    // This also fails when the program could not be started; there is no output then, so the
    // reason comes from QProcess.
    if (!process.waitForFinished(-1))
        return {false, process.errorString()};
    // The exit code means nothing after a crash, so the exit status has to be normal as well.
    const bool done = process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0;
    return {done, QString::fromUtf8(done ? process.readAllStandardOutput() : process.readAllStandardError()).trimmed()};
}

// Passes the result on, so that callers can show a failure and return in one step.
bool told(const answer &answer, const QString &failure)
{
    if (!answer.done)
        f_msgerr(failure + "\r\n\r\n" + answer.text);
    return answer.done;
}

bool agreed(const QString &question) { return messagebox("提示信息", question, Exclamation, YesNo, 2) == 1; }

QString inuse(int desks, const QString &file)
{
    return QString("还有 %1 台电脑正在使用 %2。\r\n\r\n").arg(desks).arg(file);
}

// Where the server listens: on every address if it is set by name, as a name may resolve differently on this machine.
QString listening(ServerAddress address)
{
    in6_addr parsed;
    const QByteArray host = address.host.toLatin1();
    if (inet_pton(AF_INET, host, &parsed) != 1 && inet_pton(AF_INET6, host, &parsed) != 1)
        address.host = "*";
    return address.text();
}

answer stop() { return keeper({"--stop"}); }

answer start(const QString &file)
{
    const QString address = listening(ServerAddress::fromtext(registryget(options, "Server")));
    // By convention "--" ends the options, so a file name that begins with a dash is not taken for
    // one. The password is sent as one line.
    return keeper({"--listen", address, "--", file}, n_cst_network::of_getpassword() + u'\n');
}

// May run inside any statement, so it shows no message box.
QString restart(const QString &file)
{
    // Something is being served already, so there is nothing to do; an empty text means success
    // here.
    if (n_cst_network::of_getservice())
        return {};
    gnv_app.of_showwait(connecting);
    const auto end = qScopeGuard([] { gnv_app.of_closewait(); });
    // The order matters: a failed stop or an existing notice returns before the file is served
    // again.
    if (const answer stopped = stop(); !stopped.done)
        return notstopped + "\r\n\r\n" + stopped.text;
    if (QString notice; readtext(keeperfolder().notice(), notice) == 1) // the desks' work is in another file
        return notice;
    const answer started = start(file);
    return started.done ? QString() : notstarted + "\r\n\r\n" + started.text;
}
}

// --- settings -----------------------------------------------------------------------------

QString n_cst_network::of_setup(const QString &mode, const QString &server, const QString &password)
{
    const bool off = mode == u"off";
    if (!off && mode != u"server" && mode != u"client")
        return "The mode must be server, client or off.";
    if (ServerAddress::fromtext(server).port == 0)
        return "Write the server as HOST or HOST:PORT.";
    if (!off && (password.isEmpty() || password == deliveredpassword))
        return "The desks need a password other than the default.";
    // The password is written only after registryhide has succeeded, and Network comes last, so a
    // failed step leaves the former mode stored. "off" empties both, after which of_getpassword
    // falls back on deliveredpassword.
    const bool stored = registryhide() == 1 && registryset(options, "DBPassword", off ? QString() : password) == 1 &&
        registryset(options, "Server", server) == 1 && registryset(options, "Network", off ? QString() : mode) == 1;
    return stored ? QString() : "The settings cannot be written.";
}

QString n_cst_network::of_getpassword()
{
    const QString set = registryget(options, "DBPassword");
    return set.isEmpty() ? deliveredpassword : set;
}

ServerAddress n_cst_network::of_getaddress(const QString &name)
{
    ServerAddress address = ServerAddress::fromtext(registryget(options, "Server"));
    // A host in the settings wins. Without one the server machine uses itself, and a client uses
    // the name it was given.
    if (address.host.isEmpty())
        address.host = g_b_server ? "127.0.0.1" : name;
    address.password = of_getpassword();
    // Only one of the two hooks is set. The lambda copies the name because it can run after this
    // call has returned; if the machine is no longer a client by then, the former address is kept.
    if (g_b_server)
        address.restart = restart;
    else
        address.latest = [name](const ServerAddress &former) {
            return gnv_app.of_getnetwork() == u"client" ? of_getaddress(name) : former;
        };
    return address;
}

// --- the keeper ---------------------------------------------------------------------------

std::optional<n_cst_network::service> n_cst_network::of_getservice()
{
    const answer status = keeper({"--status"});
    if (!status.done || status.text.isEmpty())
        return {};
    // The first line is the number of desks and the rest is the file: "3", a line break and
    // "/data/a.db" give 3 desks and /data/a.db.
    return service{status.text.section(u'\n', 1), status.text.section(u'\n', 0, 0).toInt()};
}

bool n_cst_network::of_start(const QString &file) { return told(start(file), notstarted); }

bool n_cst_network::of_stop()
{
    const std::optional<service> running = of_getservice();
    // This program's own connection is one of the desks: with 3 desks and sqlca connected, 2
    // others remain. If nothing is served, no question is asked.
    const int others = running ? running->desks - sqlca.isconnected() : 0;
    if (others > 0 && !agreed(inuse(others, running->file) + "那些电脑上的工作会中断，仍要继续吗？"))
        return false;
    // From here on sqlca is disconnected even if the stop fails; n_on_file relies on this to tell
    // a failed stop from a refusal.
    sqlca.disconnect();
    return told(stop(), notstopped);
}

void n_cst_network::of_leave()
{
    if (!of_isunfinished())
        return;
    // Unlike of_stop, this does not subtract the program's own connection, so sqlca has to be
    // disconnected before the call, or it counts as a desk.
    if (const service running = of_getservice().value_or(service()); running.desks > 0) {
        if (!qApp->isSavingSession()) // at a logout nobody is there to close the box
            f_msginfo(inuse(running.desks, running.file) + "请不要关闭或注销本机。这个文件还没有存完，不能当备份！");
        return;
    }
    gnv_app.of_showwait("正在保存数据文件，请耐心稍候...");
    const answer stopped = stop();
    gnv_app.of_closewait(); // with no window left, it would cover the box
    told(stopped, notstopped);
}

bool n_cst_network::of_isunfinished() { return keeperfolder().hasunfinished(); }

void n_cst_network::of_recover()
{
    if (!of_isunfinished())
        return;
    const answer recovered = keeper({"--recover"});
    // Empty output means that the recovery succeeded with nothing to tell the user.
    if (!told(recovered, "网络上录入的数据还没有写回数据文件，下次登录时会再试！") || recovered.text.isEmpty())
        return;
    f_msginfo(recovered.text);
    // Delete the notice only now that it has been shown, and only if nothing was added meanwhile.
    const QString place = keeperfolder().notice();
    if (QString notice; readtext(place, notice) == 1 && notice == recovered.text)
        deletefile(place);
}

bool n_cst_network::of_reclaim(const QString &file)
{
    // Must run before another statement changes sqlerrtext, which still holds the reason for the
    // refusal.
    if (!agreed(sqlca.sqlerrtext + "仍要使用这个文件吗？"))
        return false;
    if (sqlca.reclaim(file) == 0)
        sqlca.connect(file);
    // True means only that the user agreed; whether the file is open must be asked of sqlca.
    return true;
}

// --- work on the file itself --------------------------------------------------------------

n_on_file::n_on_file()
{
    // Without a network sqlca already works on the file itself, so i_b_ready keeps its initial
    // true and the destructor has nothing to undo.
    if (gnv_app.of_getnetwork().isEmpty())
        return;
    // Taken before of_stop disconnects sqlca.
    const QString file = sqlca.file();
    i_b_ready = g_b_server && n_cst_network::of_stop();
    // If the user refuses, the connection stands and nothing needs to be served again. After a
    // failed stop the connection is gone, so the destructor still tries to start the server.
    if (!sqlca.isconnected())
        i_s_served = file;
    if (i_b_ready && sqlca.connect(file) != 0) {
        f_msgerr("连接数据文件失败!\r\n\r\n" + sqlca.sqlerrtext);
        i_b_ready = false;
    }
}

n_on_file::~n_on_file()
{
    if (i_s_served.isEmpty())
        return;
    gnv_app.of_showwait(connecting);
    // The direct connection has to end before the server gets the file; connect() without a file
    // then goes back to the data source in dbparm.
    sqlca.disconnect();
    if (n_cst_network::of_start(i_s_served) && sqlca.connect() != 0)
        f_msgerr("连接数据文件失败!\r\n\r\n" + sqlca.sqlerrtext);
    gnv_app.of_closewait();
}
