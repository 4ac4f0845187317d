/*
 * Runs an upgrade file statement by statement and returns a numbered log for the user. An error
 * does not stop the run; isharmless decides whether it counts as a failure.
 */
#include "syskit/upgradelog.h"

namespace
{
// Every semicolon ends one, also inside quotes.
QStringList statementsof(const upgrade_file &file)
{
    // Upper case lets isharmless find DROP VIEW however the file spells it.
    QStringList statements = file.statements.toUpper().split(';');
    // "A;B;" splits into A, B and an empty rest, which is no statement.
    if (statements.size() > 1 && statements.last().trimmed().isEmpty())
        statements.removeLast();
    return statements;
}

// What the statement was to make is there already, or what it was to drop is gone.
bool isharmless(const QString &statement)
{
    const bool drops = statement.contains("DROP VIEW") || statement.contains("DROP TABLE");
    // Reads the code that the last statement left in sqlca, so nothing may run in between.
    return sqlca.sqldbcode == Transaction::ObjectExists || (sqlca.sqldbcode == Transaction::NoSuchTable && drops);
}
}

QString runupgrade(const upgrade_file &file)
{
    QString log;
    int lines = 0;
    bool failed = false;
    const auto write = [&](const QString &text) {
        log += QString("%1 %2\r\n").arg(++lines, 2, 10, QChar('0')).arg(text);
    };
    const auto fail = [&] {
        write("错误，错误信息为：" + QString::number(sqlca.sqldbcode) + sqlca.sqlerrtext);
        failed = true;
    };

    for (const QString &statement : statementsof(file)) {
        if (sqlca.upgrade(statement) == 0)
            write("升级成功!");
        else if (isharmless(statement))
            write("出现错误，但是并不会影响升级效果!");
        else
            fail();
    }
    // After a failure the stored version stays, so the same file can be chosen again.
    if (!failed && file.version != upgrade_file::any && !gnv_spec.of_setparm("DBVER", file.version))
        fail();
    if (sqlca.commit() != 0) {
        // Logged before the rollback, which may overwrite the error in sqlca.
        fail();
        sqlca.rollback();
    }
    return log + (failed ? "升级结束 ， 升级没有成功！" : "升级结束 ， 恭喜升级成功！");
}
