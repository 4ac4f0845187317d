// Simulates stock-takings, and prints how many of 100 end right if the user does what the box of doubts says, and if
// the user ignores it. Compare the table before and after you change how depot/doubts.cpp finds the moment of a count.

#include "depot/doubts.h"
#include "platform/system/files.h"
#include "platform/value/clock.h"
#include "tests/must.h"
#include "vantor/n_cst_spec.h"

#include <QCoreApplication>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <random>

namespace
{
// The numbers in each row of `kinds` add up to this, so every product is counted once.
constexpr int goods = 20;
const QDate monday(2004, 2, 9);

// The order matters: a moment divided by 2 gives the days after Monday, and the simulation runs
// through the moments in this order.
enum moment { noon, evening, nextnoon, nextevening }; // of Monday and Tuesday

// Moments left out of `counted` are 0. Nothing may be counted after `completed`, where the
// simulation stops.
const struct kind {
    const char *name;
    int counted[4]; // goods at each moment
    moment completed;
    int dated = 0; // days after Monday
} kinds[] = {
    {"in the evening", {0, 20}, evening},
    {"in the evening, dated the next day", {0, 20}, nextnoon, 1},
    {"at noon, typed in the evening", {20}, evening},
    {"the next noon, dated the day before", {0, 0, 20}, nextnoon},
    {"10 at noon, 10 in the evening", {10, 10}, evening},
    {"15 in the evening, 5 the next noon", {0, 15, 5}, nextnoon},
    {"10 in the evening, 10 the next noon", {0, 10, 10}, nextnoon},
    {"15 in the evening, 5 the next evening", {0, 15, 0, 5}, nextevening},
};

// Seeded anew for each run, so every kind meets the same 100 seeds and the table is the same each
// time.
std::mt19937 dice;

int roll(int sides) { return int(dice() % sides); }

class Count
{
public:
    explicit Count(const kind &kind) : day_(monday.addDays(kind.dated))
    {
        // Every product starts with 100 in the books, logged well before Monday, so that the stock
        // of any simulated day can be found from the log.
        must(sqlca.immediate("delete from p_kclog; delete from p_spkcb;"
                             " insert into p_spkcb (ckcode, spcode, sltotal) select 1, spcode, 100 from p_spxxb;"
                             " insert into p_kclog (ckcode, spcode, sltotal, logtime, remark)"
                             " select 1, spcode, 100, '2004-01-01 00:00:00', '建账' from p_spxxb"));
        // One product in ten differs from the books by 1 to 3 pieces, up or down; the others
        // really have 100.
        for (Decimal &quantity : there_)
            quantity = 100 + (roll(10) ? 0 : roll(2) ? 1 + roll(3) : -1 - roll(3)); // a tenth was lost or found
        // At each moment the sales come first, then the count. With 10 at noon and 10 in the
        // evening, products 1 to 10 are counted before the evening's sales and 11 to 20 after
        // them, which no single date describes.
        for (int now = noon; now <= kind.completed; now++) {
            // Noon and evening get the same time, so the clock does not tell them apart.
            setclock(monday.addDays(now / 2).startOfDay());
            sell();
            for (int i = 0; i < kind.counted[now]; i++) {
                const int product = int(lines_.size()) + 1;
                lines_[product] = {product, QString::number(product), there_[product]};
            }
        }
    }

    // Changes the date or has the named goods counted again, as the box says. Returns whether there was one.
    bool follow()
    {
        bool isasked = false;
        // The second pass looks for doubts about the sheet as the first pass has changed it.
        for (int times = 0; times < 2; times++) {
            const auto doubts = finddoubts({1, day_, monday, false, false}, lines_);
            for (const doubt &each : *doubts) {
                if (each.names.isEmpty())
                    continue;
                isasked = true;
                static const QRegularExpression date("盘点日期改成(今天|(\\d+)月(\\d+)日)");
                // Without a date in the text, the named goods are to be counted again; their lines
                // are dropped, and isright() no longer looks at them. "2月9日" is captured as 2 and
                // 9 and gets Monday's year.
                if (const auto found = date.match(each.text); !found.hasMatch())
                    lines_.removeIf([&](const auto &line) { return each.names.contains(line->code); });
                else if (found.captured(1) == "今天")
                    day_ = today();
                else
                    day_ = QDate(monday.year(), found.captured(2).toInt(), found.captured(3).toInt());
            }
        }
        return isasked;
    }

    // Whether completing the sheet would make the stock equal to what is there.
    bool isright() const
    {
        // What the books moved between the sheet's day and today is added to the count. If 96 were
        // counted and the books went from 95 to 92, the stock would become 93, which must be what
        // is there. A sheet without lines is right.
        const QList<Value> products(lines_.keyBegin(), lines_.keyEnd());
        const auto then = gnv_spec.of_getbooked(1, products, day_), now = gnv_spec.of_getbooked(1, products, today());
        return std::ranges::all_of(lines_.keys(), [&](qint64 product) {
            const Decimal moved = now->value(product).quantity - then->value(product).quantity;
            return lines_[product].quantity.number() + moved == there_[product];
        });
    }

private:
    void sell()
    {
        // Books and shelves lose the same pieces, so they go on differing by just what was lost or
        // found at the start.
        QList<n_cst_spec::movement> sold;
        for (int i = 0; i < 5; i++) {
            const int product = 1 + roll(goods), quantity = 1 + roll(6);
            sold.append({1, product, -quantity});
            there_[product] -= quantity;
        }
        if (const QString error = gnv_spec.of_addkc(sold, false, today(), "XSD"); !error.isEmpty())
            qFatal("%s", qPrintable(error));
        must(sqlca.commit());
    }

    QDate day_; // of the sheet
    QHash<qint64, counted_line> lines_;
    // Element 0 is unused.
    Decimal there_[goods + 1]; // by product, from 1
};
}

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    const QTemporaryDir folder;
    copyfile(gnv_app.is_apppath() + "/" + g_s_tpl_file, folder.filePath("company.vtd"));
    sqlca.connect(folder.filePath("company.vtd"));
    must(sqlca.immediate("insert into p_stock (ckcode, ckmc) values (1, '一号仓库')"));
    for (int product = 1; product <= goods; product++)
        must(sqlca.exec("insert into p_spxxb (spcode, spdm, spmc) values (:no, :no, :no)", {product}));

    printf("%-40s%8s%8s%8s\n", "counted", "asked", "right", "ignored");
    for (const kind &each : kinds) {
        int asked = 0, right = 0, ignored = 0;
        for (int seed = 0; seed < 100; seed++) {
            dice.seed(seed);
            Count count(each);
            // Has to come before follow(), which changes the sheet.
            ignored += count.isright();
            asked += count.follow();
            right += count.isright();
        }
        printf("%-40s%8d%8d%8d\n", each.name, asked, right, ignored);
    }
    // Before the folder is removed at the end of main.
    sqlca.disconnect();
}
