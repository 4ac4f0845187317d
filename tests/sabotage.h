#pragma once

#include "tests/company.h"

#include "platform/controls/edit.h"
#include "platform/ui/window.h"

#include <QCryptographicHash>
#include <QRegularExpression>

#include <sqlite3.h>

// Makes statements on the company fail within SQLite, below all our code, and answers all boxes with OK. It connects
// again, so changes that are to stay have to be committed before.
class Sabotage
{
public:
    static inline const QString interrupted = "操作已经中断！"; // the text of such a failure

    Sabotage()
    {
        present = this;
        const auto extension = reinterpret_cast<void (*)()>(attach);
        sqlite3_auto_extension(extension);
        EXPECT_EQ(sqlca.connect(gnv_app.i_s_dbfile), 0);
        sqlite3_cancel_auto_extension(extension);
        setmessageboxhook([this](const MessageBoxCall &call) {
            EXPECT_FALSE(sqlca.ischanging()) << "everybody waits for the box " << call.text.toStdString();
            told += call.text;
            return 1;
        });
    }
    Sabotage(const Sabotage &) = delete;
    ~Sabotage()
    {
        present = nullptr;
        setmessageboxhook(unexpectedbox);
    }

    // Runs the action while the first statement that contains `part` fails. Returns what the user was shown.
    QString without(const QString &part, const std::function<void()> &action)
    {
        return sabotaged([&](const QString &sql) { return sql.contains(part); }, action);
    }

    // Runs the action again and again, with a different statement failing each time, until none is left and it
    // succeeds. Returns the number of failures.
    int persist(const std::function<void()> &action)
    {
        const QByteArray before = fingerprint();
        QHash<QString, int> tried; // for each text, how many of its runs have failed
        for (int failures = 0;; failures++) {
            QHash<QString, int> runs;
            bool committed = false;
            const auto untried = [&](const QString &sql) {
                committed = committed || sql == "commit";
                return !committed && decides(sql) && ++runs[sql] > tried[sql];
            };
            const QString read = sabotaged(untried, action);
            if (failed.isEmpty())
                return failures;
            tried[failed]++;
            EXPECT_TRUE(read.contains(interrupted)) << read.toStdString();
            EXPECT_EQ(fingerprint(), before);
            EXPECT_FALSE(sqlca.ischanging());
            if (testing::Test::HasFailure()) {
                ADD_FAILURE() << "after the failure of " << failed.toStdString();
                return failures;
            }
        }
    }

private:
    QString sabotaged(std::function<bool(const QString &)> victim, const std::function<void()> &action)
    {
        told.clear();
        failed.clear();
        chooses = std::move(victim);
        action();
        chooses = {};
        if (Window *details = findwindow("w_dberror")) {
            for (Control *control : details->controls())
                if (const auto *text = qobject_cast<MultiLineEdit *>(control))
                    told += text->text();
            closewindow(details);
        }
        idle();
        return told;
    }

    // False for the query that fills the window's stock line: its failure appears there, not in a box.
    static bool decides(const QString &sql)
    {
        static const QRegularExpression statement("^\\s*(select|insert|update|delete)"),
            shown("^select c.ckcode, c.ckmc, k.sltotal");
        return sql.contains(statement) && !sql.contains(shown);
    }

    QByteArray fingerprint() const
    {
        QFile company(gnv_app.i_s_dbfile);
        EXPECT_TRUE(company.open(QIODevice::ReadOnly));
        return QCryptographicHash::hash(company.readAll(), QCryptographicHash::Md5).toHex();
    }

    static int attach(sqlite3 *database, char **, const sqlite3_api_routines *)
    {
        return sqlite3_trace_v2(database, SQLITE_TRACE_STMT, starts, database);
    }
    static int starts(unsigned, void *database, void *statement, void *)
    {
        const QString sql = sqlite3_sql(static_cast<sqlite3_stmt *>(statement));
        if (present && present->failed.isEmpty() && present->chooses && present->chooses(sql)) {
            present->failed = sql;
            sqlite3_interrupt(static_cast<sqlite3 *>(database));
        }
        return 0;
    }

    static inline Sabotage *present = nullptr;
    std::function<bool(const QString &sql)> chooses; // nothing fails without it
    QString failed;                                  // the text of the statement that failed
    QString told;
};
