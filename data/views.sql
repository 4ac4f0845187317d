-- Permanent views. The totals count completed documents and payments only; an
-- empty price, quantity, discount or payment counts as 0.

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

create view v_xs_total as
select m.fplsh, round(sum(coalesce(d.price * d.shtotal, 0) - coalesce(d.zk, 0)), 4) xstotal, m.shsj
from p_spxs m join p_spxsdetail d on d.fplsh = m.fplsh
where m.stat = 100
group by m.fplsh, m.shsj;

create view v_jh_total as
select m.fplsh, round(sum(coalesce(d.spjj * d.shtotal, 0) - coalesce(d.zk, 0)), 4) jhtotal, m.dhrq
from p_sprkd m join p_sprkddetail d on d.fplsh = m.fplsh
where m.stat = 100
group by m.fplsh, m.dhrq;

create view v_kh_dj_kx_wj as
select m.khcode, m.saletype,
       (select round(sum(coalesce(d.price * d.shtotal, 0) - coalesce(d.zk, 0)), 4)
        from p_spxsdetail d where d.fplsh = m.fplsh) djje,
       (select round(sum(coalesce(l.bczk, 0)), 4)
        from p_paymentdetail l join p_payment y on y.fplsh = l.fplsh
        where l.ywfplsh = m.fplsh and y.stat = 100) zktotal,
       (select round(sum(coalesce(l.bck, 0)), 4)
        from p_paymentdetail l join p_payment y on y.fplsh = l.fplsh
        where l.ywfplsh = m.fplsh and y.stat = 100) ktotal
from p_spxs m
where m.stat = 100;
