#include "platform/system/files.h"
#include "services/globals.h"
#include "tests/app/desktop.h"
#include "tests/platform/database.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusServer>
#include <QDBusVirtualObject>

#include <sys/socket.h>
#include <sys/un.h>

// The program as users start it, on the first day of a new firm.
class FirstDay : public testing::Test, protected Desktop
{
protected:
    FirstDay()
    {
        // Root's default server folder is shared by the whole machine, and may hold a company.
        writetext(home.filePath(".config/trade/registry.ini"),
                  '[' + rootpos + "\\Option]\nServerFolder=" + home.filePath("server"));
    }

    void login()
    {
        see("登录");
        type("brevak\r");
        sheet("业务菜单");
    }
    void sheet(const QString &title) { see("Vantorel - [" + title + ']'); }
    void open(const QString &keys, const QString &title)
    {
        press(keys + " Return");
        sheet(title);
    }
    bool leave()
    {
        press("alt+p Up Return");
        return endswell();
    }

    // Prints the window in front and returns the words on the paper.
    QString print(const QString &title)
    {
        const QString window = front();
        press("ctrl+p");
        see("打印");
        press("Return");
        see(window);
        QDir prints(home.filePath("Documents"));
        const QString file = prints.filePath(prints.entryList({title + "*.pdf"}).value(0));
        const QString words = tool("pdftotext", {"-layout", file, "-"}).simplified();
        QFile::remove(file);
        return words;
    }

    QString stored(const QString &sql) const
    {
        Transaction reader;
        return reader.connect(company) == 0 ? rows(reader, sql) : reader.sqlerrtext;
    }

    const QString program = gnv_app.is_apppath() + "/trade", company = home.filePath("firm.vtd");
};

TEST_F(FirstDay, LeadsFromANewCompanyToAPaidSaleAndItsMargin)
{
    start(program);
    see("登录");
    press("Tab Tab Tab Return");
    see("新建");
    type("firm\r");
    await("the company", [this] { return QFile::exists(company); });
    see("提示"); // names user and password
    press("Return");
    login();

    open("alt+d Down", "仓库信息");
    press("ctrl+n");
    type("main");
    press("ctrl+s");

    open("alt+d", "商品基本信息");
    press("Menu Down Return");
    see("增加");
    type("tools\r");
    sheet("商品基本信息");
    press("Insert");
    type("1001\rhammer");
    press("ctrl+s");

    open("alt+d Down Down", "供应商信息");
    press("ctrl+n");
    type("01\rmaker");
    press("ctrl+s");

    open("alt+d Down Down Down", "客户信息");
    press("ctrl+n");
    type("02\rbuyer");
    press("ctrl+s");

    open("alt+j", "进货开单");
    type("01\r");
    press("F6");
    type("1001\r10\r\r5.25\r"); // product, packages, units, price
    press("F9 ctrl+Return");

    open("alt+x", "销售开单");
    type("02\r");
    press("F6");
    type("1001\r4\r\r8.1\r");
    press("F9 ctrl+Return");
    const QString note = print("销售开单");
    for (const QString words : {"buyer", "1001 hammer", "8.10", "32.40"})
        EXPECT_TRUE(note.contains(words)) << words.toStdString() << " in " << note.toStdString();

    press("F8");
    sheet("销售款项");
    press("ctrl+Return");
    ASSERT_TRUE(leave());

    EXPECT_EQ(
        stored("select ckmc, spmc, sltotal, cbj from p_spkcb join p_stock using (ckcode) join p_spxxb using (spcode)"),
        "main hammer 6 5.25");
    EXPECT_EQ(stored("select khmc, stat, shtotal * spjj from v_spjhmd join p_khxxb using (khcode)"), "maker 100 52.5");
    EXPECT_EQ(stored("select khmc, m.stat, payend, xstotal, kx from p_spxs m join p_khxxb using (khcode)"
                     " join v_xs_total using (fplsh) join v_xsk on ywfplsh = fplsh"),
              "buyer 100 1 32.4 32.4");
    EXPECT_EQ(QDir(home.path()).entryList({"firm*"}), QStringList("firm.vtd"));

    start(program, {"--chosen"}); // as the desktop's icon does
    see("登录");
    hangup();
    login();
    press("alt+b Down Down Right Down Return");
    see("商品销售毛利明细表"); // outside the frame
    const QString report = print("商品销售毛利明细表");
    for (const QString words : {"1001 hammer", "32.40", "21.00", "11.40"})
        EXPECT_TRUE(report.contains(words)) << words.toStdString() << " in " << report.toStdString();
    tool("xdotool", {"mousemove", "10", "755", "click", "1"});
    sheet("业务菜单"); // which hides the report
    press("alt+w Up Return");
    see("商品销售毛利明细表");
    press("alt+F4");
    sheet("业务菜单");
    EXPECT_TRUE(leave());
}

// If the user has turned to another program while this one was busy, a dialog that opens here must not take the
// keyboard: the next keys would answer it unread.
TEST_F(FirstDay, LeavesTheKeyboardToAnotherProgram)
{
    ASSERT_TRUE(QFile::copy(gnv_app.is_apppath() + "/dbsupport/vantortpl", company));
    start(program, {company});
    login();
    open("alt+s", "单位信息");
    const QString other = "外观 - [控件一览]";
    halt(true);
    press("ctrl+p");
    type("firm\r"); // is kept for the window behind the dialog
    tool("sh", {"-c", gnv_app.is_apppath() + "/gallery >/dev/null 2>&1 &"});
    see(other);
    halt(false);
    QThread::sleep(1);
    EXPECT_EQ(front(), other);
    activate("单位信息");
    see("打印");
    press("Escape");
    sheet("单位信息");

    halt(true);
    press("alt+F4"); // makes the program ask whether to save what was typed
    activate("控件一览");
    see(other);
    QThread::sleep(1);
    halt(false);
    QThread::sleep(1);
    EXPECT_EQ(front(), other);
    activate("单位信息");
    see("提示:");
    press("Escape");
    sheet("单位信息");
    press("ctrl+s");
    EXPECT_TRUE(leave());
    EXPECT_EQ(stored("select dwmc from p_dwxxb"), "firm");
}

// The session bus of a desktop without ibus, over which the session asks whether it may end. It notes which names the
// program looks for.
class SessionBus : public QDBusVirtualObject
{
public:
    SessionBus()
    {
        connect(&server_, &QDBusServer::newConnection, this, [this](QDBusConnection program) {
            program.registerVirtualObject("/", this, QDBusConnection::SubPath);
        });
    }

    QString address() const { return server_.address(); }
    void tell(const QString &event)
    {
        objection.reset();
        listener->send(QDBusMessage::createSignal(client, "org.gnome.SessionManager.ClientPrivate", event) << 0u);
    }

    QVariantList soughtfor;
    std::optional<QDBusConnection> listener;
    std::optional<QString> objection; // the answer to the last question

private:
    QString introspect(const QString &) const override { return {}; }
    bool handleMessage(const QDBusMessage &message, const QDBusConnection &program) override
    {
        const QVariantList arguments = message.arguments();
        soughtfor += arguments;
        if (message.member() == "EndSessionResponse")
            objection = arguments[0].toBool() ? QString() : arguments[1].toString();
        if (message.member() == "AddMatch" && arguments[0].toString().contains("'EndSession'"))
            listener = program;
        if (message.member() == "RegisterClient")
            return program.send(message.createReply(QVariant::fromValue(QDBusObjectPath(client))));
        return message.member() == "Hello" && program.send(message.createReply(":1.1"));
    }

    static constexpr const char *client = "/org/gnome/SessionManager/Client1";
    QDBusServer server_;
};

TEST_F(FirstDay, StartsThroughX11InAWaylandSession)
{
    const QByteArray path = home.filePath("wayland").toLocal8Bit();
    sockaddr_un address{AF_UNIX, {}};
    ASSERT_LT(size_t(path.size()), sizeof address.sun_path);
    std::copy(path.begin(), path.end(), address.sun_path);
    const int compositor = socket(AF_UNIX, SOCK_STREAM, 0); // never answers a program that connects
    ASSERT_EQ(bind(compositor, reinterpret_cast<sockaddr *>(&address), sizeof address), 0);
    ASSERT_EQ(listen(compositor, 1), 0);

    SessionBus bus;
    start("env",
          {"XDG_SESSION_TYPE=wayland", "WAYLAND_DISPLAY=" + path, "DBUS_SESSION_BUS_ADDRESS=" + bus.address(),
           "PATH=", program});
    see("登录");
    EXPECT_TRUE(bus.soughtfor.contains("org.freedesktop.portal.IBus")) << "where Fcitx answers too";
    press("Escape");
    EXPECT_TRUE(endswell());
    close(compositor);
}

// GNOME 49 and later end a session like this: they show the objection, but may log out all the same.
TEST_F(FirstDay, LosesNothingAtALogout)
{
    ASSERT_TRUE(QFile::copy(gnv_app.is_apppath() + "/dbsupport/demo", company));
    SessionBus desktop;
    const auto objection = [&] {
        desktop.tell("QueryEndSession");
        await("an answer", [&] { return desktop.objection.has_value(); });
        return desktop.objection->toStdString();
    };
    start("env", {"DBUS_SESSION_BUS_ADDRESS=" + desktop.address(), program, company});
    see("登录");
    await("who takes part in the session", [&] { return desktop.listener.has_value(); });
    EXPECT_EQ(objection(), "");
    login();
    open("alt+x", "销售开单");
    EXPECT_EQ(objection(), "");
    type("01");
    EXPECT_EQ(objection(), "请先保存，再注销或关机！");
    type("0\r\r7\r"); // and his number, so that there is something to save
    EXPECT_TRUE(print("销售开单").contains("中学")) << "customer 010; 01 alone finds another one";
    press("alt+p Up Return");
    see("提示:");
    EXPECT_EQ(objection(), "请先关闭对话框，再注销或关机！");
    desktop.tell("EndSession");
    EXPECT_TRUE(endswell());
}
