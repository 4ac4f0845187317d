-- Permanent views; their columns are those of schema.sql unless a comment explains them. The
-- totals count completed documents and payments only; an empty price, quantity, discount or
-- payment counts as 0.

-- Lines with their headers, open ones included: documents of customers, documents of suppliers, payments.

create view v_spxsmd as
select m.fplsh, m.khcode, m.saletype, m.shsj, m.stat, m.payend, m.payendtime, m.handler, m.fktj, m.orderform,
       d.detailid, d.spcode, d.ckcode, d.shtotal, d.price, d.zk, d.costprice
from p_spxs m join p_spxsdetail d on d.fplsh = m.fplsh;

create view v_spjhmd as
select m.fplsh, m.khcode, m.rkfplx, m.dhrq, m.stat, m.payend, m.payendtime, m.fktj, m.lhfph,
       d.detailid, d.spcode, d.ckcode, d.shtotal, d.spjj, d.zk
from p_sprkd m join p_sprkddetail d on d.fplsh = m.fplsh;

create view v_paymentmd as
select d.ywfplsh, m.fplsh, m.khcode, m.djtype, m.djtime, m.stat, d.bck, d.bczk
from p_payment m join p_paymentdetail d on d.fplsh = m.fplsh;

-- For each document of customers (xs) or suppliers (jh) that payments name: the money kx and
-- the discount zk so far.

create view v_xsk as
select d.ywfplsh, round(sum(coalesce(d.bck, 0)), 4) kx, round(sum(coalesce(d.bczk, 0)), 4) zk
from p_payment m join p_paymentdetail d on d.fplsh = m.fplsh
where m.stat = 100 and m.djtype in ('XSK', 'XTK', 'XOK')
group by d.ywfplsh;

create view v_jhk as
select d.ywfplsh, round(sum(coalesce(d.bck, 0)), 4) kx, round(sum(coalesce(d.bczk, 0)), 4) zk
from p_payment m join p_paymentdetail d on d.fplsh = m.fplsh
where m.stat = 100 and m.djtype in ('JHK', 'JTK', 'JOK')
group by d.ywfplsh;

-- The amount of each document of customers, xstotal, and of suppliers, jhtotal.

create view v_xs_total as
select m.fplsh, sum(round(coalesce(d.price * d.shtotal, 0) - coalesce(d.zk, 0), 2)) xstotal, m.shsj
from p_spxs m join p_spxsdetail d on d.fplsh = m.fplsh
where m.stat = 100
group by m.fplsh, m.shsj;

create view v_jh_total as
select m.fplsh, sum(round(coalesce(d.spjj * d.shtotal, 0) - coalesce(d.zk, 0), 2)) jhtotal, m.dhrq
from p_sprkd m join p_sprkddetail d on d.fplsh = m.fplsh
where m.stat = 100
group by m.fplsh, m.dhrq;

-- Documents of customers that are not settled; nothing is owed on the others. djje is the
-- amount, zktotal the discount and ktotal the money so far.

create view v_kh_dj_kx_wj as
select m.khcode, m.saletype,
       (select sum(round(coalesce(d.price * d.shtotal, 0) - coalesce(d.zk, 0), 2))
        from p_spxsdetail d where d.fplsh = m.fplsh) djje,
       (select round(sum(coalesce(l.bczk, 0)), 4)
        from p_paymentdetail l join p_payment y on y.fplsh = l.fplsh
        where l.ywfplsh = m.fplsh and y.stat = 100) zktotal,
       (select round(sum(coalesce(l.bck, 0)), 4)
        from p_paymentdetail l join p_payment y on y.fplsh = l.fplsh
        where l.ywfplsh = m.fplsh and y.stat = 100) ktotal
from p_spxs m
where m.stat = 100 and coalesce(m.payend, '0') = '0';

-- Lines of completed documents of customers and of suppliers, with the names that reports show:
-- yhmc is the salesperson, sl the quantity, je its amount and cb its cost. Returns are below 0.
-- Opening balances and prepayments are left out, since they are not products.

create view v_spxs_report as
select v.saletype, v.fplsh, v.detailid, v.shsj, v.khcode, k.khdm, k.khmc, v.handler, y.yhmc, v.ckcode, c.ckmc,
       v.spcode, p.spdm, p.spmc, p.spgg, p.spdw, p.spbz, p.spbzs, v.price,
       v.s * v.shtotal sl, v.s * round(coalesce(v.price * v.shtotal, 0) - coalesce(v.zk, 0), 2) je,
       v.s * coalesce(v.costprice * v.shtotal, 0) cb
from (select m.*, case m.saletype when 'XTH' then -1 else 1 end s from v_spxsmd m) v
left join p_khxxb k on k.khcode = v.khcode
left join p_spxxb p on p.spcode = v.spcode
left join p_yhxxb y on y.yhcode = v.handler
left join p_stock c on c.ckcode = v.ckcode
where v.stat = 100 and v.spcode > 0;

create view v_spjh_report as
select v.rkfplx, v.fplsh, v.detailid, v.dhrq, v.khcode, k.khdm, k.khmc, v.ckcode, c.ckmc,
       v.spcode, p.spdm, p.spmc, p.spgg, p.spdw, p.spbz, p.spbzs, v.spjj,
       v.s * v.shtotal sl, v.s * round(coalesce(v.spjj * v.shtotal, 0) - coalesce(v.zk, 0), 2) je
from (select m.*, case m.rkfplx when 'JTH' then -1 else 1 end s from v_spjhmd m) v
left join p_khxxb k on k.khcode = v.khcode
left join p_spxxb p on p.spcode = v.spcode
left join p_stock c on c.ckcode = v.ckcode
where v.stat = 100 and v.spcode > 0;

-- Work tables of reports ------------------------------------------------------
--
-- n_cst_spec makes these as TEMP tables of one connection; they are never in the file. Stock
-- and cost are those before the period or, with a 1 in the name, those at its end.
--
-- v_tmp_kcid, v_tmp_cbid   maxid, the last row of p_kclog: for each product in each warehouse,
--                          for each product in any of them
-- v_tmp_kc, v_tmp_cb       the stock slsum of each product; its cost cb
-- v_tmp_kccb               both
--
-- v_tmp_wl_total           the flow of goods, a row for each product. Quantities have sl in
--                          their names, their amounts at the closing cost je:
--     qcslsum, bqslsum                opening and closing stock
--     jh_jh_sl, jh_zp_sl, jh_th_sl    bought, gifts received, returned to suppliers
--     xs_xs_sl, xs_zp_sl, xs_th_sl    sold, gifts given, returned by customers
--     bysl, bssl                      gained, lost
--     brsl, bcsl                      transferred in, out
--
-- v_tmp_wl_detail          the same, a row for each movement: lx its kind in words, rq its day,
--                          khmc the other side, shtotal below 0 for what leaves. orderflag is
--                          1 for the opening stock, 2 for a movement, 3 for the closing stock.
--
-- v_tmp_kh_ys,             what each customer owes us, and what we owe each supplier: qcje before
-- v_tmp_gys_yf             the period; in it bqys or bqyf for documents, bqzk discounts, bqk money
--
-- tmp_report_sp            figures of each product:
--     kccb_slsum, kccb_cb             stock and cost
--     v_bqfh, v_bqjq, v_bqwj          delivered in the period, paid in it, unpaid at its end
--     …_total_…                       the movements of v_tmp_wl_total, see n_cst_spec_goodsflow.cpp
