#pragma once

#include "tests/company.h"

#include "platform/controls/edit.h"
#include "platform/ui/window.h"

#include <QCryptographicHash>
#include <QRegularExpression>

#include <sqlite3.h>

// Makes statements on the company fail, beneath everything that is ours, and answers all
// boxes with OK. It connects anew, so what is to stay has to be committed.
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

    // Does it while the first statement with that part fails. Answers what the user has read.
    QString without(const QString &part, const std::function<void()> &action)
    {
        return sabotaged([&](const QString &sql) { return sql.contains(part); }, action);
    }

    // Does it again and again, and each time another of its statements fails, until none is
    // left and it succeeds. Answers how many there were.
    int persist(const std::function<void()> &action)
    {
        const QByteArray before = fingerprint();
        QHash<QString, int> tried; // of each text, how many of its runs have failed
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

    // All but the one that fills the line about the stock; its failure stands in that line.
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
    QString failed;                                  // the text of the statement that did
    QString told;
};
