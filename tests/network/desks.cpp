#include "tests/network/network.h"

#include "tests/business/books.h"

class FourDesks : public NetworkTest
{
};

// A fifth is killed in the middle of its work.
TEST_F(FourDesks, KeepOneSetOfBooks)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    QProcess desks[5], &killed = desks[4];
    const auto line = [](QProcess &desk) {
        while (!desk.canReadLine() && desk.waitForReadyRead(120000)) { }
        return QString::fromUtf8(desk.readLine()).trimmed();
    };
    for (int number = 0; QProcess & desk : desks) {
        QProcessEnvironment own = QProcessEnvironment::systemEnvironment();
        own.insert("XDG_CONFIG_HOME", folder.filePath(QString::number(++number)));
        desk.setProcessEnvironment(own);
        desk.setStandardErrorFile(folder.filePath("complaints"), QIODevice::Append);
        desk.start(gnv_app.is_apppath() + "/busydesk", {server.address.text(), QString::number(number), "5"});
    }
    for (QProcess &desk : desks)
        ASSERT_EQ(line(desk), "ready");
    for (QProcess &desk : desks) {
        desk.write(server.address.password.toUtf8() + '\n');
        desk.waitForBytesWritten();
    }

    QStringList reported{line(killed)};
    killed.kill();
    for (QProcess &desk : desks) {
        desk.waitForFinished(-1);
        reported += QString::fromUtf8(desk.readAllStandardOutput()).split('\n');
        QString complaints;
        readtext(folder.filePath("complaints"), complaints);
        ASSERT_TRUE(&desk == &killed || (desk.exitStatus() == QProcess::NormalExit && desk.exitCode() == 0))
            << complaints.right(2000).toStdString();
    }
    reported.removeAll("");
    EXPECT_EQ(reported.removeDuplicates(), 0);
    ASSERT_NO_FATAL_FAILURE(giveback());

    QStringList unreported;
    for (const QString table : {"p_sprkd", "p_spxs", "p_sppd", "p_payment", "p_fp"}) {
        const QString numbers = rows("select fplsh from " + table + " where stat = 100");
        EXPECT_NE(numbers, "") << table.toStdString();
        unreported += numbers.split('\n');
    }
    for (const QString &number : reported)
        EXPECT_TRUE(unreported.removeOne(number)) << number.toStdString();
    EXPECT_LE(unreported.size(), 1) << "only the killed desk's last one";

    const Books books;
    books.expectstock();
    books.expectcosts(20);
    books.expectdebts();
    EXPECT_EQ(rows("select fplsh from debts where due < 0"), "") << "paid twice";
    EXPECT_EQ(rows("select d.fplsh from p_spxsdetail d where d.shtotal < (select sum(i.sltotal) from p_fpdetail i"
                   " where i.djfplsh = d.fplsh and i.djdetailid = d.detailid)"),
              "")
        << "invoiced twice";
}
