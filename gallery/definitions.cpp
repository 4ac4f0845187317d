// Every grid definition of the program, with rows.
#include "gallery/pages.h"

#include "vantor/n_cst_spec.h"

#include "platform/controls/treeview.h"
#include "platform/gridview/grid.h"
#include "platform/ui/application.h"
#include "platform/ui/window.h"

#include <QDirIterator>

namespace
{
// One document of each kind, all with the same number, so that every definition finds its own.
const QString documents = R"(
    insert into p_spxs (fplsh, saletype, khcode, shsj, orderform, handler, fktj, optime, stat)
        select substr('XSDXTHXZPXOD', 3 * n - 2, 3) || '040210001', substr('XSDXTHXZPXOD', 3 * n - 2, 3), 22 + n,
               '2004-02-0' || n, 'PO-2004-0117', 5, 30, '2004-02-01 08:30:00', 100
        from (select 1 n union select 2 union select 3 union select 4);
    insert into p_spxsdetail (fplsh, detailid, spcode, ckcode, zjsl, sjsl, sltotal, shtotal, price, zk, costprice, khflag)
        select m.fplsh, p.spcode - 62, case m.saletype when 'XOD' then -1 else p.spcode end, 2, 10, 5, 10 * p.spbzs + 5,
               case m.saletype when 'XTH' then 5 else 10 * p.spbzs + 5 end, case p.spcode when 63 then 12345.67 else p.pfj end, p.spcode % 3 * 1.5, p.cbj, 0
        from p_spxs m join p_spxxb p on p.spcode between 63 and 80;
    insert into p_sprkd (fplsh, rkfplx, khcode, lhfph, dhrq, fktj, opname, optime, stat)
        select replace(replace(replace(fplsh, 'XOD', 'JOD'), 'XSD', 'JHD'), 'XTH', 'JTH'),
               replace(replace(replace(saletype, 'XOD', 'JOD'), 'XSD', 'JHD'), 'XTH', 'JTH'),
               khcode - 12, 'QY20040201-15', shsj, 30, '系统管理员', optime, stat from p_spxs where saletype <> 'XZP';
    insert into p_sprkd (fplsh, rkfplx, khcode, lhfph, dhrq, fktj, opname, optime, stat)
        select 'XSD040210001', 'JZP', 11, lhfph, dhrq, fktj, opname, optime, 0 from p_sprkd where rkfplx = 'JHD';
    insert into p_sprkddetail (fplsh, detailid, spcode, ckcode, zjsl, sjsl, sltotal, shtotal, spjj, zk)
        select m.fplsh, d.detailid, case m.rkfplx when 'JOD' then -1 else d.spcode end, d.ckcode, d.zjsl, d.sjsl, d.sltotal,
               d.shtotal, d.price, d.zk
        from p_sprkd m join p_spxsdetail d on d.fplsh = 'XSD040210001';
    insert into p_payment (fplsh, djtype, khcode, djtime, pjh, handler, zhcode, remark, opname, stat)
        values ('XSD040210001', 'XSK', 23, '2004-02-09', '支票00817265', 5, '02', '二月份第一次收款', '系统管理员', 100);
    insert into p_paymentdetail (fplsh, detailid, ywfplsh, yg, needmoney, bck, bczk)
        select 'XSD040210001', 1, fplsh, 2562345.67, 1262345.67, 1250000, 345.67 from p_spxs where saletype = 'XSD';
    insert into p_paymentother (djtype, kxxm, je, pjh, handler, djtime, khcode, zhcode)
        values ('SK', '02', 312.5, '回单0093', 8, '2004-02-05', 23, '02'), ('FK', '01', 12000, '', 8, '2004-02-06', null, '01'),
               ('FK', '04', 180, '', 9, '2004-02-07', 12, '01');
    insert into p_fp (fplsh, lb, lx, khcode, kprq, yhmc, slv, stat)
        values ('XSD040210001', 'XSD', 'ZZSFP', 23, '2004-02-09', '系统管理员', 13, 0);
    insert into p_fpdetail (fplsh, detailid, djfplsh, djdetailid, spcode, sltotal, dj)
        select 'XSD040210001', detailid, fplsh, detailid, spcode, sltotal, price from p_spxsdetail
        where fplsh = 'XSD040210001' and detailid < 9;
    insert into p_sppd (fplsh, ckcode, pdtime, pdtype, opname, optime, remark, stat)
        values ('XSD040210001', 2, '2004-02-08 18:15:00', '02', '系统管理员', '2004-02-08 18:00:00', '月中盘点', 100);
    insert into p_sppddetail (fplsh, detailid, spcode, zjsl, sjsl, pdtotal, zctotal, cbj)
        select fplsh, detailid, spcode, zjsl, sjsl, sltotal, sltotal - detailid + 3, costprice from p_spxsdetail
        where fplsh = 'XSD040210001';
    insert into p_spdb (fplsh, dcckcode, drckcode, dbtime, opname, optime, remark, stat)
        values ('XSD040210001', 2, 4, '2004-02-08', '系统管理员', '2004-02-08 18:00:00', '门市部补货', 100);
    insert into p_spdbdetail (fplsh, spcode, detailid, zjsl, sjsl, sltotal, shtotal)
        select fplsh, spcode, detailid, zjsl, sjsl, sltotal, shtotal from p_spxsdetail where fplsh = 'XSD040210001';
    insert into p_profitloss (fplsh, ckcode, djtime, remark, opname, optime, stat)
        values ('XSD040210001', 2, '2004-02-08', '运输破损', '系统管理员', '2004-02-08 18:00:00', 100);
    insert into p_profitlossdetail (fplsh, spcode, detailid, zjsl, sjsl, sltotal, price)
        select fplsh, spcode, detailid, 0, -detailid, -detailid, costprice from p_spxsdetail where fplsh = 'XSD040210001';
    insert into p_spkcb select 2, spcode, sltotal from p_spxsdetail where fplsh = 'XSD040210001';
    insert into p_spqcb (synd, spcode, ckcode, qjxh, zjsl, sjsl, sltotal, qcjg)
        select 2004, spcode, 2, 0, zjsl, sjsl, sltotal, costprice from p_spxsdetail where fplsh = 'XSD040210001';
    insert into p_khspxx select 23, spcode, 'LS-' || (1000 + spcode), txm, pfj from p_spxxb where spcode between 63 and 70;
    insert into p_cx_kh values (1, 23, '2004-02-01', '2004-02-29', 0);
    insert into p_cx_kh_detail select 1, spcode - 62, spcode, pfj * 0.9 from p_spxxb where spcode between 63 and 70;)";

Argument argument(const QString &definition, const QString &name)
{
    const bool purchases = definition.contains("jh") || definition.contains("gys");
    const bool payments = definition == "d_kx_sel";
    const QHash<QString, Argument> known{
        {"fplsh",
         definition.startsWith("d_cx_kh")  ? Argument(1)
             : definition == "d_xsd_other" ? "XOD040210001"
             : definition == "d_jhd_other" ? "JOD040210001"
                                           : "XSD040210001"},
        {"asfplsh", "XSD040210001"},
        {"asno", "XSD040210001"},
        {"numbers", QStringList{"XSD040210001", "XZP040210001"}},
        {"kind",
         definition == "d_kx_other" ? "FK"
             : payments             ? "XSK"
             : purchases            ? "JHD"
                                    : "XSD"},
        {"astype", purchases ? "JHD" : "XSD"},
        {"khcode", 23},
        {"party", purchases ? 11 : 23},
        {"alkhcode", purchases ? 11 : 23},
        {"khlx", "02"},
        {"yhbm", "%"},
        {"yhdm", "00"},
        {"category", "%"},
        {"asspdl", "01001"},
        {"ckcode", 2},
        {"asckcode", 2},
        {"aiyear", 2004},
        {"aixh", 0},
        {"year", 2004},
        {"month", 2},
        {"dictid", "YHBM"},
        {"spcode", 64},
        {"lb", "XSD"},
        {"a", 1},
        {"all", 1},
        {"open", 0},
        {"b", "2004年02月01日"},
        {"begin", "2004年02月01日"},
        {"e", "2004年02月29日"},
        {"end", "2004年02月29日"},
    };
    return known.value(name, Argument(Value()));
}

QStringList names()
{
    QStringList names;
    for (QDirIterator files(":/grids"); files.hasNext();)
        names.append(QFileInfo(files.next()).completeBaseName());
    names.sort();
    return names;
}

void fill()
{
    if (sqlca.immediate(documents) != 0 || sqlca.commit() != 0)
        qFatal("%s", qPrintable(sqlca.sqlerrtext));
    const QDate first(2004, 2, 1), last(2004, 2, 29);
    gnv_spec.of_makekc(first, {});
    gnv_spec.of_makekc1(last, {});
    gnv_spec.of_total(first, last, {});
    gnv_spec.of_total_detail(first, last, {});
    gnv_spec.of_kh_ys(first, last, {});
    gnv_spec.of_gys_yf(first, last, {});
    gnv_spec.of_khdjjqtj({}, "20040201", "20040229");
}

class Viewer : public Window
{
public:
    Viewer() : Window({.title = "表格", .width = 6400, .height = 3200}) { }

    void show(const QString &name)
    {
        dw_1.setdataobject(name);
        dw_1.settransobject(sqlca);
        Arguments arguments;
        for (const QString &each : dw_1.definition().arguments())
            arguments.append(argument(name, each));
        if (dw_1.retrieve(arguments) < 1)
            dw_1.insertrow(0);
    }

    // A document has the size that its window gives it; a list is shown whole.
    QPixmap picture(const QString &name)
    {
        show(name);
        int right = 4480;
        for (const auto &object : dw_1.definition().objects())
            if (!object->isbehind() && object->type != GridObject::Line)
                right = std::max(right, int((object->number(Prop::X) + object->number(Prop::Width)).whole()));
        dw_1.setsize(right + 120, dw_1.definition().isgridstyle() ? 1500 : 460);
        return dw_1.widget()->grab();
    }

private:
    struct list : TreeView {
        using TreeView::TreeView;
        int selectionchanged(int, int now) override
        {
            TreeViewItem item;
            getitem(now, item);
            owner<Viewer>().show(item.label);
            return 0;
        }
    };
    list tv_1{this, {.x = 0, .y = 0, .width = 1300, .height = 3100, .taborder = 10}};
    Grid dw_1{this,
              {.name = "dw_1",
               .x = 1320,
               .y = 0,
               .width = 5060,
               .height = 3100,
               .taborder = 20,
               .hscrollbar = true,
               .vscrollbar = true}};

    int open() override
    {
        for (const QString &name : names())
            tv_1.insertitemlast(0, {.label = name});
        return 0;
    }
};
}

Window *makedefinitions()
{
    [[maybe_unused]] static const bool filled = (fill(), true);
    return new Viewer;
}

void writedefinitions(const QString &folder)
{
    auto *viewer = static_cast<Viewer *>(opensheet("definitions"));
    for (const QString &name : names())
        viewer->picture(name).save(folder + '/' + name + ".png");
}
