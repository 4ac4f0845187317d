#pragma once

#include "depot/depot.h"
#include "depot/w_depot.h"
#include "masterfile/masterfile.h"
#include "tests/business/trade.h"

// A trading firm with warehouses. The cost of each product is 10 times its price, and 1 is the default warehouse.
class DepotTest : public TradeTest
{
protected:
    DepotTest()
    {
        registermasterfile();
        registerdepot();
        gnv_spec.of_setini("Local", "Depot", "1");
        run("insert into t_dict (dictid, val, display) values"
            " ('SPDL', '01', '饮料'), ('SPDL', '01001', '汽水'), ('SPDL', '02', '食品')");
        run("update p_spxxb set cbj = 10 * dj, spdl = '01'");
        must(sqlca.commit());
    }

    // Posts a movement on that day in February, as another window does.
    static void move(int warehouse, int product, int quantity, int day = 1)
    {
        EXPECT_EQ(gnv_spec.of_addkc(warehouse, product, quantity, QDate(2004, 2, day), "XSD"), "");
        must(sqlca.commit());
    }

    // Deletes all stock and stock-takings.
    static void empty()
    {
        for (const char *table : {"p_kclog", "p_spkcb", "p_sppd", "p_sppddetail"})
            run(QString("delete from ") + table);
        must(sqlca.commit());
    }

    // A new document with these lines, "spdm=A sjsl=1; spdm=B". A transfer goes from 1 to 2; the partner is always 21.
    static Document &write(const QString &window, const QString &lines)
    {
        Document &w = open(window);
        if (window == "w_spdb")
            w.dw_main.setitem(1, "drckcode", 2);
        if (const QString partner = w.dw_main.of_getcolnamebyfieldname("khcode"); !partner.isEmpty())
            w.dw_main.setitem(1, partner, 21);
        for (const QString &line : lines.split(';')) {
            if (line.startsWith(' '))
                w.dw_detail.insertrow(0);
            enter(w, line);
        }
        return w;
    }
    // The product code and these columns of each line, named as in the lines' table.
    static QString lines(const Document &w, const QString &columns)
    {
        QStringList names{"p_spxxb_spdm"};
        for (const QString &column : columns.split(' '))
            names.append(static_cast<const w_depot &>(w).of_linecol(column));
        return rows(w.dw_detail, names.join(' ')).replace('\n', ", ");
    }
    static QString refusal(u_tbbr &button)
    {
        Answers answers{1};
        click(button);
        return answers.texts.join('|');
    }
    static QString ledger()
    {
        return rows("select ckcode, spcode, substr(date(logtime), 6), sltotal from p_kclog"
                    " order by ckcode, spcode, date(logtime), id")
            .replace('\n', ", ");
    }
};
