/*
 * Breaks the connection between a desk and its server at a chosen message and checks what the desk
 * then reports, shows and stores. A relay thread copies bytes between the two, one connection at a
 * time, while the test thread steers it through atomics. The fixture connects sqlca through this
 * relay and `other` straight to the server, so `other` shows what is really stored whatever
 * happens to sqlca. A cut is armed just before the work it should hit and disarms itself when it
 * strikes.
 */
#include "tests/network/network.h"

#include "masterfile/masterfile.h"
#include "templates/w_frame_main_tree_and_detail_dw_1.h"
#include "templates/w_frame_onedw_1.h"

#include <poll.h>

#include <atomic>
#include <thread>

namespace
{
// The cable between one desk and the server. A test can cut it at the next message from the desk.
class Cable
{
public:
    enum Cut {
        None,
        Before, // the message never arrives, and the server sees the connection close
        During, // the message is held up, and the server goes on waiting for it
        After,  // the message arrives, but not the answer
    };

    explicit Cable(int server) : server_(server)
    {
        listen(port.socket, 4);
        thread_ = std::thread([this] { carry(); });
    }
    ~Cable()
    {
        // Makes accept4() fail, which ends the loop in carry(). A connection that is still open
        // would keep pass() in a poll() without time limit, and join() with it, so the desk has to
        // disconnect first.
        shutdown(port.socket, SHUT_RDWR);
        thread_.join();
    }

    const Port port;
    std::atomic<Cut> cut = None;
    // Counts down only while a cut is armed and the message is one to cut. With 2, messages pass
    // at 2 and 1, the third is cut at 0, and the -1 left behind lets the next cut strike at once.
    std::atomic<int> spared = 0;    // number of messages that pass before the cut
    std::atomic<bool> down = false; // after a cut no desk can connect again
    std::atomic<int> cuts = 0;
    std::atomic<ssize_t> latest = 0, only = 0; // size of the latest message, and of the one to cut, 0 for any

private:
    void carry()
    {
        // Server ends of held-up messages. Closing one would tell the server that the desk has
        // gone, so they stay open until the cable itself ends.
        QList<int> waiting;
        for (int desk; (desk = accept4(port.socket, nullptr, nullptr, SOCK_CLOEXEC)) >= 0; close(desk)) {
            const int server = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
            const sockaddr_in address = Port::loopback(server_);
            // A refused desk is still accepted, then closed at once. `down` has no effect until a
            // cut has been counted, so a test can set it before the cut.
            const bool open = !(down && cuts > 0) &&
                ::connect(server, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0;
            if (open && pass(desk, server) == During)
                waiting.append(server);
            else
                close(server);
        }
        std::ranges::for_each(waiting, close);
    }

    Cut pass(int desk, int server)
    {
        char bytes[1 << 16];
        for (pollfd ends[] = {{desk, POLLIN, 0}, {server, POLLIN, 0}}; poll(ends, 2, -1) > 0;) {
            // If both ends are ready the desk goes first; the server's bytes are still there for
            // the next poll().
            const bool outward = ends[0].revents;
            const ssize_t size = read(outward ? desk : server, bytes, sizeof bytes);
            if (size <= 0)
                break;
            if (outward)
                latest = size;
            const bool meant = outward && (only == 0 || only == size);
            // The exchange disarms the cut, so the connection that the desk makes next is left
            // alone.
            const Cut now = meant && cut != None && spared-- <= 0 ? cut.exchange(None) : None;
            if (now == None || now == After)
                send(outward ? server : desk, bytes, size_t(size), MSG_NOSIGNAL);
            // Waiting for the answer makes sure that the server has replied to the message before
            // its connection closes. The answer is dropped.
            if (now == After)
                std::ignore = read(server, bytes, sizeof bytes);
            // Counted before carry() closes the sockets, so `down` is already in force when the
            // desk notices the break and tries again.
            if (now != None)
                return cuts++, now;
        }
        return None;
    }

    const int server_;
    std::thread thread_;
};

class BrokenConnection : public NetworkTest
{
protected:
    void SetUp() override
    {
        ASSERT_NO_FATAL_FAILURE(lend());
        ASSERT_EQ(other.connect(server.address), 0);
        // Only the port differs from the server's own address; the password stays as copied.
        through.port = line.port.number;
        ASSERT_EQ(sqlca.Transaction::connect(through), 0) << sqlca.sqlerrtext.toStdString();
    }
    // Runs while `line` still exists. The base class disconnects too, but only after the members
    // are gone, and the cable's join() would wait for that.
    ~BrokenConnection() override
    {
        Lifecycle::deleteall();
        sqlca.disconnect();
    }

    const QString undone = "数据库已经撤消了本次操作，请再试一次！";
    Cable line{server.address.port};
    ServerAddress through = server.address;
    Transaction other;
};
}

TEST_F(BrokenConnection, TheDeskLearnsWhatCameOfItsCommit)
{
    const struct {
        Cable::Cut cut;
        QString name, answer, stored;
    } cases[] = {
        {Cable::Before, "甲", undone, "一库 二库"},
        {Cable::During, "乙", undone, "一库 二库"},
        {Cable::After, "丙", "", "一库 二库 丙"},
    };
    // The server end of 乙's connection is still held open while 丙 is written, so the last case
    // also shows that interrupted work does not block new work.
    for (const auto &c : cases) {
        run("create temp table work as select * from p_stock"); // the previous one was dropped with its session
        run("insert into p_stock (ckmc) values (?)", {c.name});
        // Armed after both statements, so the message it hits comes from commit().
        line.cut = c.cut;
        EXPECT_EQ(sqlca.commit().text, c.answer);
        if (!c.answer.isEmpty()) {
            EXPECT_TRUE(sqlca.exec("delete from p_stock")) << "the rest of the work must not be stored alone";
            EXPECT_TRUE(sqlca.commit());
            // Until this rollback the lost transaction refuses everything, even a commit.
            sqlca.rollback();
        }
        EXPECT_EQ(warehouses(other), c.stored);
        EXPECT_EQ(warehouses(), c.stored);
    }
    EXPECT_EQ(line.cuts, 3);
}

TEST_F(BrokenConnection, ACommitIsOneWaitUpToItsOutcome)
{
    through.patience = 2500;
    ASSERT_EQ(sqlca.Transaction::connect(through), 0);
    run("insert into p_stock (ckmc) values ('三库')");
    // Since the desk cannot connect again, it has no way to ask whether its COMMIT arrived. The
    // fruitless attempts must belong to the same wait, with a single "over" at the end.
    line.down = true;
    line.cut = Cable::After;
    const Waits waits;
    EXPECT_EQ(sqlca.commit().code, Transaction::InDoubt);
    EXPECT_EQ(waits.seen.join(' '), "short long over");
}

TEST_F(BrokenConnection, WhatMayHaveBeenSavedIsNotSavedTwice)
{
    registermasterfile();
    run("insert into t_dict (dictid, val, display, theend) values ('SPDL', '01', '饮料', 1)");
    save("update p_spxxb set spdl = '01'; insert into pubsequence values (100, 1)");
    // save() ends with its COMMIT, so the size has to be taken before anything else is sent.
    line.only = line.latest.load(); // nothing else is as short as a COMMIT
    through.patience = 1;
    ASSERT_EQ(sqlca.Transaction::connect(through), 0);

    // Each fills a window and returns the button that stores it.
    const auto purchase = [](bool completed) -> u_tbbr & {
        Document &window = open("w_gys_wl_jhd");
        window.dw_main.setitem(1, "p_sprkd_khcode", 11);
        enter(window, "spdm=A ckcode=一库 sjsl=10 shtotal=10");
        return completed ? window.uo_lock : window.uo_save;
    };
    const auto expense = []() -> u_tbbr & {
        auto &window = *static_cast<w_frame_onedw_1 *>(opensheet("w_kx_other_fk", Another));
        window.dw_main.setitem(window.dw_main.insertrow(0), "je", 500);
        return window.uo_save;
    };
    const auto product = []() -> u_tbbr & {
        auto &window = *static_cast<w_frame_main_tree_and_detail_dw_1 *>(opensheet("w_spxx", Another));
        idle();
        window.dw_detail.setitem(window.dw_detail.insertrow(0), "spmc", "汽水");
        return window.uo_save;
    };
    const struct {
        QString table;
        std::function<u_tbbr &()> fill;
    } cases[] = {
        {"p_kclog", [&]() -> u_tbbr & { return purchase(true); }},
        {"p_sprkd", [&]() -> u_tbbr & { return purchase(false); }},
        {"p_paymentother", expense},
        {"p_spxxb", product},
    };
    for (const auto &c : cases)
        for (const Cable::Cut cut : {Cable::After, Cable::Before}) {
            const auto count = [&] { return ::rows(other, "select count(*) from " + c.table).toInt(); };
            const int before = count();
            u_tbbr &button = c.fill();
            const bool arrives = cut == Cable::After;
            // With After, the first click stores the row without the desk knowing, and both later
            // clicks are turned away: three messages. With Before, the second click stores it and
            // the third says nothing: one message. Either way exactly one row is added.
            const Answers told = arrives ? Answers{1, 1, 1} : Answers{1};
            // A count left from the previous round would let `down` refuse connections before any
            // COMMIT is cut.
            line.cuts = 0;
            line.down = true;
            line.cut = cut;
            click(button);
            line.down = false;
            click(button);
            click(button);
            const QString again = arrives ? "|单据状态已经改变，请重新打开本单据!" : "";
            EXPECT_EQ(told.texts.join('|'), "不能确定是否已经保存，请重新打开核对！" + again + again);
            EXPECT_EQ(count(), before + 1) << c.table.toStdString();
        }
}

// The connection breaks at each message of a completion in turn, up to its COMMIT.
TEST_F(BrokenConnection, ADocumentStaysOnTheScreenUntilItIsWhollyCompleted)
{
    Document &window = open("w_gys_wl_jhd");
    window.dw_main.setitem(1, "p_sprkd_khcode", 11);
    enter(window, "spdm=A ckcode=一库 sjsl=10 shtotal=10");
    const auto typed = [&] { return rows(window.dw_detail, "p_spxxb_spdm p_sprkddetail_shtotal").section('\n', 0, 0); };
    const QString stored = "select (select count(*) from p_sprkd), (select count(*) from p_sprkddetail),"
                           " (select count(*) from p_kclog), (select sum(sltotal) from p_spkcb)";
    int told = 0;
    setmessageboxhook([&](const MessageBoxCall &) { return told++, 1; });
    int sending = 0;
    for (; !window.of_islocked() && sending < 200; sending++) {
        // The query also does the reconnecting here, before the cut is armed, so that its messages
        // do not use up `spared`.
        ASSERT_EQ(warehouses(), "一库 二库"); // connected again
        told = 0;
        line.spared = sending;
        line.cut = Cable::After;
        click(window.uo_lock);
        // A completion that sends no more messages than were spared leaves the cut armed, and it
        // would hit the queries below.
        line.cut = Cable::None;
        // Loops over a copy, because closing a window changes the list.
        for (Window *open : QList(Lifecycle::windows()))
            if (open->classname() == "w_dberror")
                told += closewindow(open);
        EXPECT_EQ(typed(), "A 10") << sending;
        EXPECT_TRUE(window.of_islocked() || told > 0) << sending;
        // Either everything is stored or nothing is; the sum over no rows is null.
        ASSERT_EQ(::rows(other, stored), window.of_islocked() ? "1 1 1 10" : "0 0 0 null") << sending;
    }
    EXPECT_TRUE(window.of_islocked());
    // Shows that the loop really went through several messages and did not end at once.
    EXPECT_GT(sending, 5);
    setmessageboxhook(unexpectedbox);
}

TEST_F(BrokenConnection, TheDeskGoesOnOnlyWithTheSameCompany)
{
    const QString older = folder.filePath("older.vtd"), another = folder.filePath("another.vtd");
    const QString refusal = "服务器已经改用其他数据文件，请重新登录！";
    ASSERT_EQ(server.stop(), "");
    // Fails for want of a server, so `older` keeps both warehouses.
    EXPECT_TRUE(sqlca.exec("delete from p_stock"));
    copyfile(file, older);
    ASSERT_EQ(server.lend(file), "");
    save("insert into p_stock (ckmc) values ('三库')");

    ASSERT_EQ(server.stop(), "");
    copyfile(file, another);
    ASSERT_EQ(server.lend(another), "");
    // The contents are the same, but the server now lends a different file.
    EXPECT_EQ(warehouses(), refusal);

    ASSERT_EQ(server.stop(), "");
    copyfile(older, file);
    ASSERT_EQ(server.lend(file), "");
    // The path is right again, but the file lacks 三库, which sqlca has saved. `other` has not read
    // it since, and may go on.
    EXPECT_EQ(warehouses(), refusal);
    EXPECT_EQ(warehouses(other), "一库 二库") << "it has seen nothing that this file lacks";
}
