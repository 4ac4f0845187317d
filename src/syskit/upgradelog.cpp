/*
 * Splits the file's text into statements and runs them in order, logging the outcome of each. A
 * failed statement does not stop the ones after it. Unless isharmless() excuses the error, it sets
 * the flag that withholds the version and decides the closing line. The commit comes after the
 * version is set, so its own failure can still turn the result.
 */
#include "syskit/upgradelog.h"

namespace
{
// Every semicolon ends a statement, even inside quotes.
QStringList statementsof(const upgrade_file &file)
{
    // isharmless() relies on the upper case, since its search is case-sensitive.
    QStringList statements = file.statements.toUpper().split(';');
    // "A;B;" splits into A, B and an empty rest, which is dropped here. An empty text still yields
    // one entry, the empty one, because the size has to exceed 1.
    if (statements.size() > 1 && statements.last().trimmed().isEmpty())
        statements.removeLast();
    return statements;
}

// Whether what the statement creates existed already, or what it drops did not exist.
bool isharmless(const SqlError &error, const QString &statement)
{
    const bool drops = statement.contains("DROP VIEW") || statement.contains("DROP TABLE");
    // A missing table excuses only a drop; an UPDATE of a missing table still counts as a failure.
    return error.code == Transaction::ObjectExists || (error.code == Transaction::NoSuchTable && drops);
}
}

QString runupgrade(const upgrade_file &file)
{
    QString log;
    int lines = 0;
    bool failed = false;
    const auto write = [&](const QString &text) {
        // Pads the number to two digits, so 1 becomes 01, while 100 keeps its three.
        log += QString("%1 %2\r\n").arg(++lines, 2, 10, QChar('0')).arg(text);
    };
    const auto fail = [&](const SqlError &error) {
        write("错误，错误信息为：" + QString::number(error.code) + error.text);
        failed = true;
    };

    for (const QString &statement : statementsof(file)) {
        const SqlError error = sqlca.upgrade(statement);
        if (!error)
            write("升级成功!");
        else if (isharmless(error, statement))
            write("出现错误，但是并不会影响升级效果!");
        else
            fail(error);
    }
    // A file whose version is upgrade_file::any leaves DBVER as it is.
    if (!failed && file.version != upgrade_file::any)
        if (const SqlError error = gnv_spec.of_setparm("DBVER", file.version))
            fail(error);
    if (const SqlError error = sqlca.commit()) {
        fail(error);
        sqlca.rollback();
    }
    return log + (failed ? "升级结束 ， 升级没有成功！" : "升级结束 ， 恭喜升级成功！");
}
