/*
 * Kills either the keeper process or the database server while a company file is lent, and checks
 * that nothing saved is lost. Each entry of `crashes` becomes one run of the test: it lends the
 * file, saves a further warehouse unless the lending itself is cut short, causes the crash, and
 * then recovers with `--recover`. `saved` holds what has to be in the file at the end.
 */
#include "tests/network/network.h"

#include <csignal>

namespace
{
enum Phase { Lending, Working, Refreshing, Returning };
enum Victim { Keeper, Database };
struct Crash {
    Phase phase;
    const char *step; // the last one that the keeper has completed
    Victim victim;
};
void PrintTo(const Crash &crash, std::ostream *out)
{
    *out << (crash.victim == Keeper ? "keeper" : "server") << " in phase " << crash.phase << ", " << crash.step;
}

const Crash crashes[] = {
    {Lending, "made", Keeper},       {Lending, "started", Database},   {Lending, "loaded", Keeper},
    {Lending, "noted", Keeper},      {Lending, "marked", Keeper},      {Lending, "marked", Database},
    {Working, "", Keeper},           {Working, "", Database},          {Refreshing, "built", Keeper},
    {Refreshing, "built", Database}, {Refreshing, "replaced", Keeper}, {Returning, "closed", Keeper},
    {Returning, "closed", Database}, {Returning, "built", Keeper},     {Returning, "replaced", Keeper},
    {Returning, "returned", Keeper},
};

class Crashes : public NetworkTest, public testing::WithParamInterface<Crash>
{
protected:
    // Has to run before the file is lent, because it replaces the keeper's program and
    // environment. KILL_AT names the step, and KILL_SERVER is added only if the database is the
    // victim.
    void arm(const Crash &crash)
    {
        server.program = gnv_app.is_apppath() + "/dyingkeeper";
        server.environment.insert("KILL_AT", crash.step);
        if (crash.victim == Database)
            server.environment.insert("KILL_SERVER", server.folder.cluster());
    }
    // The first line of PostgreSQL's postmaster.pid is the server's process number. Without the
    // file the result is 0, which must not reach kill(), where 0 means the caller's whole process
    // group.
    pid_t database() const
    {
        QString text;
        readtext(server.folder.cluster() + "/postmaster.pid", text);
        return text.section('\n', 0, 0).toInt();
    }
};
}

TEST_P(Crashes, LoseNothingThatWasSaved)
{
    const Crash crash = GetParam();
    QString saved = "一库 二库";
    arm(crash);
    if (crash.phase == Lending) {
        EXPECT_NE(server.lend(file), "");
    } else {
        ASSERT_NO_FATAL_FAILURE(lend(crash.phase == Refreshing ? QStringList{"--refresh", "0"} : QStringList()));
        save("insert into p_stock (ckmc) values ('三库')");
        saved += " 三库";
    }
    if (crash.phase == Working) {
        run("delete from p_stock");
        const pid_t victim = crash.victim == Keeper ? server.keeper() : database();
        ASSERT_GT(victim, 0);
        kill(victim, SIGKILL);
        EXPECT_TRUE(eventually([] { return bool(sqlca.exec("delete from p_spxxb")); }));
        EXPECT_TRUE(sqlca.commit());
    } else if (crash.phase == Returning) {
        const pid_t keeper = server.keeper();
        ASSERT_GT(keeper, 0);
        kill(keeper, SIGTERM);
    }
    ASSERT_TRUE(server.ends());
    // A keeper that has lost its server cleans up by itself.
    EXPECT_EQ(QFileInfo::exists(server.folder.cluster()), crash.victim == Keeper);
    // Before the recovery the file may either open or be refused as lent, but if it opens, it has
    // to hold everything in `saved`.
    if (sqlca.connect(file) == 0)
        EXPECT_EQ(warehouses(), saved) << "a file without the mark is complete";
    else
        EXPECT_EQ(sqlca.sqldbcode, Transaction::Lent);

    server.environment.remove("KILL_AT");
    EXPECT_EQ(server.command({"--recover"}), "");
    EXPECT_EQ(server.printed, "");
    ASSERT_EQ(sqlca.connect(file), 0) << sqlca.sqlerrtext.toStdString();
    EXPECT_EQ(warehouses(), saved);
    EXPECT_EQ(sqlca.check(), 0);
    EXPECT_EQ(neighbours().join(' '), "company.vtd");
    EXPECT_FALSE(QFileInfo::exists(server.folder.cluster()));
}

INSTANTIATE_TEST_SUITE_P(Network, Crashes, testing::ValuesIn(crashes));
