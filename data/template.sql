-- What every new company starts with.

insert into dummy values (1);
insert into p_dwxxb (dwmc) values ('本公司');
insert into t_user_paper (id, paperwidth, paperheight, rowsofpage, useit) values (1, 241, 140, 8, '0');

-- The administrator; his password is hashed when the file is made.
insert into p_yhxxb (yhcode, yhdm, yhmc) values (1, '00', '系统管理员');
insert into pubsequence (sequence, val) values (1, 1);

insert into p_basicarg (csmc, csz, xym) values
    ('xs_price', 'true', ''), -- a sale may change prices
    ('xs_zk', 'true', ''), -- and discounts
    ('xt_price', 'true', ''), -- the same for a customer's return
    ('xt_zk', 'true', ''),
    ('kc_query_cbj', 'true', ''), -- the stock query shows costs to the administrator alone
    ('default_pwd', 'brevak', ''), -- password of new users
    ('DBVER', '20270102', ''); -- version of the company, with which upgrade files are compared

insert into t_dictlist (dictid, cname, levelcount, levellen, orderid, fname, allowedit) values
    ('SPDL', '商品分类', 3, '233', 1, 'spdl', 0), -- categories of products
    ('YHBM', '部门', 1, '2', 2, 'yhbm', 0), -- departments
    ('YHZW', '职务', 1, '2', 3, 'yhzw', 0), -- posts of the staff
    ('SFKFS', '收付款账户', 1, '2', 4, 'zhcode', 0), -- money accounts
    ('SRXM', '收入项目', 1, '2', 5, 'SRXM', 0), -- kinds of income
    ('ZCXM', '支出项目', 1, '2', 6, 'ZCXM', 0), -- kinds of expenses
    ('CKSYYY', '损溢原因', 1, '2', 7, 'cksyyy', 1); -- reasons of gains and losses

insert into t_dict (dictid, val, display, theend) values
    ('YHBM', '01', '销售部', 1),
    ('YHBM', '02', '财务部', 1),
    ('YHBM', '03', '仓储部', 1),
    ('YHBM', '04', '采购部', 1),
    ('YHZW', '01', '经理', 1),
    ('YHZW', '02', '主管', 1),
    ('YHZW', '03', '职员', 1),
    ('SFKFS', '01', '现金', 1),
    ('SFKFS', '02', '银行存款', 1),
    ('SRXM', '01', '其他业务收入', 1),
    ('SRXM', '02', '利息收入', 1),
    ('SRXM', '03', '废品收入', 1),
    ('SRXM', '04', '预付款', 1),
    ('ZCXM', '01', '房租', 1),
    ('ZCXM', '02', '工资', 1),
    ('ZCXM', '03', '水电费', 1),
    ('ZCXM', '04', '运费', 1),
    ('ZCXM', '05', '办公费', 1),
    ('ZCXM', '06', '预付款', 1),
    ('CKSYYY', '01', '盘点差异', 1),
    ('CKSYYY', '02', '破损', 1),
    ('CKSYYY', '03', '过期', 1);

-- What users call the columns that must have a value.
insert into t_sql_manage_field (tname, fname, fcname) values
    ('p_khxxb', 'khmc', '名称'),
    ('p_spxxb', 'spdm', '商品编码'),
    ('p_spxxb', 'spmc', '商品名称'),
    ('p_stock', 'ckmc', '仓库名称'),
    ('p_dwxxb', 'dwmc', '公司名称'),
    ('p_yhxxb', 'yhdm', '编码'),
    ('p_yhxxb', 'yhmc', '姓名'),
    ('t_dict', 'val', '编码'),
    ('p_spxs', 'fplsh', '单号'),
    ('p_sprkd', 'fplsh', '单号'),
    ('p_payment', 'fplsh', '单号'),
    ('p_fp', 'fplsh', '发票号'),
    ('p_sppd', 'fplsh', '单号'),
    ('p_spdb', 'fplsh', '调拨单号'),
    ('p_profitloss', 'fplsh', '单号'),
    ('p_profitlossdetail', 'spcode', '商品'),
    ('p_spdbdetail', 'spcode', '商品');
