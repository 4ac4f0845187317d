// Prints a list of 5,000 rows, compared with a loop that only draws the same texts and rules.

#include "platform/print/printout.h"
#include "platform/system/files.h"
#include "platform/ui/font.h"
#include "platform/ui/window.h"
#include "uibase/print/u_dw_print_manager.h"

#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace
{
// A window with a filled grid and a print manager that takes the grid as its input. The
// constructor body runs after all members exist, so it can point the settings at the temporary
// folder first and fill the grid next.
struct Sales : Window {
    Sales()
    {
        setsettingsfolder(settings.path());
        QString reason;
        dw.create(R"d(grid(processing=1)
            column(name=number title="单据号" width=420)
            column(name=day coltype=date title="日期" width=450 format="yyyy年mm月dd日")
            column(name=code title="商品编码" width=330)
            column(name=name title="商品名称" width=560)
            column(name=unit title="单位" width=170)
            column(name=pieces coltype=decimal(4) title="数量" width=290 format="#########0.####")
            column(name=price coltype=decimal(4) title="单价" width=300 format="#########0.00##")
            compute(name=amount title="金额" width=350 format="#########0.00##" expression="pieces * price")
            compute(name=total band=summary under=amount expression="sum(amount)"))d",
                  reason);
        // The loop relies on insertrow(0) appending, so that the row number is that of the new
        // line. Row 37 gets 37 pieces at 37 / 20 = 1.85, which makes an amount of 68.45. Five rows
        // share a document number and twenty share a day.
        for (int row = 1; row <= 5000; row++) {
            dw.insertrow(0);
            int column = 0;
            // The values must stand in the order of the columns above, because they are stored by
            // a running number. The amount is computed and gets none.
            for (const Value &value :
                 QList<Value>{QString("XSD%1").arg(260100000 + row / 5), QDate(2026, 1, 1).addDays(row / 20),
                              QString::number(100000 + row % 800), QString("清源天然水%1号").arg(row % 800), "瓶",
                              row % 97, Decimal(row % 800) / 20})
                dw.setcell(row, ++column, value);
        }
        manager.maintitle = "商品销售明细表";
        manager.of_setinputdw(&dw);
    }
    // Each call lays the whole list out again into the manager's output, so whoever times this
    // method times the layout too.
    Printout printout()
    {
        QString reason;
        manager.of_makeprint(manager.dw_output, reason);
        return Printout(manager.dw_output);
    }

    QTemporaryDir settings;
    u_dw dw{this};
    u_dw_print_manager manager{this};
};

// Times the layout and the writing of the PDF together, since every pass asks for a new printout.
void printtopdf(benchmark::State &state)
{
    Sales sales;
    for (auto _ : state)
        state.counters["bytes"] = double(sales.printout().pdf({}).size());
}
BENCHMARK(printtopdf)->Unit(benchmark::kMillisecond)->MinTime(3);

// Lays the list out once, before the timing starts, and takes the finished positions from it. The
// timed part only draws them into a PDF, which gives the least that printtopdf could take.
void printbyplainloop(benchmark::State &state)
{
    Sales sales;
    const Printout printout = sales.printout();
    struct Sheet {
        QList<QLineF> rules;
        QList<std::pair<QPointF, QString>> texts;
    };
    QList<Sheet> sheets(printout.pagecount());
    for (int page = 1; page <= printout.pagecount(); page++) {
        const Printout::Content content = printout.content(page);
        // The rules come in several lists per page and are joined into one, so that a single
        // drawLines() call draws them all.
        for (const QList<QLineF> &rules : content.rules)
            sheets[page - 1].rules += rules;
        // drawText() wants the start of the baseline; the lower left corner of the box serves for
        // it.
        for (const Printout::Text &text : content.texts)
            sheets[page - 1].texts.append({text.box.bottomLeft(), text.fit.text()});
    }
    for (auto _ : state) {
        QBuffer bytes;
        bytes.open(QIODevice::WriteOnly);
        QPdfWriter writer(&bytes);
        // The positions are drawn unscaled, 96 to the inch. At the writer's default of 1200 they
        // would shrink to 8 percent of their length.
        writer.setResolution(96);
        QPainter painter(&writer);
        QFont font = makefont("宋体", -9, 400);
        font.setHintingPreference(QFont::PreferNoHinting);
        painter.setFont(font);
        painter.setPen(QPen(Qt::black, 1, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
        for (const Sheet &sheet : std::as_const(sheets)) {
            // The writer starts with a page of its own, so only later sheets ask for one. The
            // comparison of addresses needs the loop to run over references, not copies.
            if (&sheet != sheets.constData())
                writer.newPage();
            painter.drawLines(sheet.rules);
            for (const auto &[place, text] : sheet.texts)
                painter.drawText(place, text);
        }
        // Ending the painter completes the document; before that, the buffer's size would be too
        // small.
        painter.end();
        state.counters["bytes"] = double(bytes.size());
    }
}
BENCHMARK(printbyplainloop)->Unit(benchmark::kMillisecond)->MinTime(3);

// What the preview does before it shows anything.
void printfirstpage(benchmark::State &state)
{
    Sales sales;
    QImage screen(794, 1123, QImage::Format_RGB32);
    // Only page 1 is painted, but printout() still lays out all 5,000 rows in every pass.
    for (auto _ : state) {
        QPainter painter(&screen);
        painter.setRenderHint(QPainter::Antialiasing);
        sales.printout().paint(painter, 1);
    }
}
BENCHMARK(printfirstpage)->Unit(benchmark::kMillisecond);
}
