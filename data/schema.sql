-- The tables of a company file.
--
-- Keys of partners, products, warehouses, staff and promotions come from
-- pubsequence, all other generated keys from SQLite. Codes, numbers and kinds
-- compare without regard to letter case. Dates are texts, yyyy-mm-dd hh:mm:ss,
-- of which only the day counts. stat 100 marks a completed document, payend '1'
-- a settled one.

-- Master data -----------------------------------------------------------------

create table p_khxxb ( -- customers (khlx '02') and suppliers ('01')
    khcode integer primary key not null,
    khdm char(20) collate nocase,
    khmc char(100) not null,
    khlx char(10) not null,
    pycode char(100), -- pinyin initials of the name
    khdz char(100),
    khlxr char(20), -- contact, telephone, fax
    khlxdh char(50),
    khcz char(50),
    sktj integer, -- payment term in days
    handler integer, -- salesperson
    reject_line decimal(4), -- credit limits; 0 is none
    alert_line decimal(4)
);
create unique index p_khxxb_khdm on p_khxxb (khlx, khdm) where khdm <> '';

create table p_spxxb ( -- products
    spcode integer primary key not null,
    spdm char(20) not null collate nocase,
    spmc char(100) not null,
    spgg char(100), -- specification
    spdw char(20), -- unit
    spbz char(10), -- package, and the units in one
    spbzs decimal(4),
    dj decimal(4), -- purchase price
    cbj decimal(4), -- moving-average cost
    pfj decimal(4), -- wholesale price
    lsj decimal(4), -- retail price
    slv decimal(4), -- tax rate in percent
    txm char(20) collate nocase, -- barcode
    kcsx decimal(4), -- upper and lower stock limit
    kcxx decimal(4),
    spdl char(20) collate nocase, -- category, a code of the list SPDL
    useit integer,
    pycode char(100)
);
create unique index p_spxxb_spdm on p_spxxb (spdm);
create index p_spxxb_spdl on p_spxxb (spdl);

create table p_khspxx ( -- a customer's own item list
    khcode integer not null,
    spcode integer not null,
    khspcode char(50), -- the customer's code and barcode for the product
    khsptxm char(50),
    dj decimal(4), -- agreed price
    primary key (khcode, spcode)
);

create table p_cx_kh ( -- promotions
    fplsh integer primary key not null,
    khcode integer,
    beginrq datetime, -- first and last day
    endrq datetime,
    stat integer
);
create index p_cx_kh_khcode on p_cx_kh (khcode);

create table p_cx_kh_detail (
    fplsh integer not null,
    detailid integer not null,
    spcode integer,
    cxj decimal(4), -- promotion price
    primary key (fplsh, detailid)
);

create table p_stock ( -- warehouses
    ckcode integer primary key not null,
    ckmc char(50) not null,
    ckdz char(100),
    lxr char(8),
    lxdh char(20)
);

create table p_dwxxb ( -- the own company, one row
    dwmc char(100) not null primary key,
    addr char(100),
    tel char(50),
    fax char(50),
    yzbm char(10),
    email char(50),
    lxr char(20)
);

-- Users -----------------------------------------------------------------------

create table p_yhxxb ( -- staff and users
    yhcode integer primary key not null,
    yhdm char(10) not null collate nocase, -- '00' is the administrator
    yhmc char(20) not null,
    yhmm char(200), -- password as a hash
    yhbm char(20) collate nocase -- department, a code of the list YHBM
);
create unique index p_yhxxb_yhdm on p_yhxxb (yhdm);

create table p_privilege ( -- a row for each root, group and item of the menus
    itemid char(20) not null primary key,
    rootitemid char(10) not null, -- 01 main menu, 02 reports
    itemname char(200) not null collate nocase, -- path of the menu item
    itemtext char(100)
);
create unique index p_privilege_itemname on p_privilege (rootitemid, itemname);

create table p_user_privilege (
    yhdm char(10) not null collate nocase,
    itemid char(20) not null,
    primary key (yhdm, itemid)
);

-- System ----------------------------------------------------------------------

create table t_dict ( -- entries of the code lists
    dictid char(10) not null collate nocase,
    val char(20) not null collate nocase,
    display char(30),
    theend integer, -- 1 = no entries below it
    primary key (dictid, val)
);

create table t_dictlist ( -- the code lists
    dictid char(10) not null collate nocase primary key,
    cname char(20),
    levelcount integer,
    levellen char(10), -- digits of each level, one figure a level
    orderid integer,
    fname char(50) collate nocase, -- grid columns of this name show the list
    allowedit integer
);

create table t_user_paper ( -- paper of the documents, id 1
    id integer primary key not null,
    paperwidth decimal(4), -- millimetres
    paperheight decimal(4),
    rowsofpage integer,
    useit char(1)
);

create table t_sql_manage_field ( -- what users call a column, for error texts
    tname char(50) not null collate nocase,
    fname char(50) not null collate nocase,
    fcname char(50),
    primary key (tname, fname)
);

create table p_basicarg ( -- parameters
    csmc char(50) not null collate nocase primary key,
    csz char(200),
    xym char(50)
);

create table pubsequence ( -- each row is a key that was drawn
    sequence integer primary key autoincrement not null,
    val integer
);

create table t_tmp (fplsh char(20) collate nocase); -- documents being purged

create table dummy (dummy_col integer); -- one row, for constant rows of lists

-- Sales, purchases ------------------------------------------------------------

create table p_spxs ( -- XSD, XZP, XTH, XOD
    fplsh char(20) not null collate nocase primary key,
    saletype char(10) not null collate nocase,
    khcode integer,
    shsj datetime, -- day of delivery
    orderform char(20), -- the customer's number
    handler integer,
    fktj integer, -- payment term in days
    optime datetime,
    stat integer,
    payend char(1),
    payendtime datetime
);
create index p_spxs_khcode on p_spxs (khcode, saletype, fplsh);
create index p_spxs_stat on p_spxs (stat);

create table p_spxsdetail (
    fplsh char(20) not null collate nocase,
    detailid integer not null,
    spcode integer, -- -1 opening balance, -2 prepayment
    ckcode integer,
    zjsl decimal(4), -- whole packages, loose units, together, delivered
    sjsl decimal(4),
    sltotal decimal(4),
    shtotal decimal(4),
    price decimal(4),
    zk decimal(4), -- discount, an amount
    costprice decimal(4), -- cost when it was completed
    khflag integer, -- 0 wholesale price, 1 customer's list, 2 promotion
    primary key (fplsh, detailid)
);
create index p_spxsdetail_spcode on p_spxsdetail (spcode, fplsh);

create table p_sprkd ( -- JHD, JZP, JTH, JOD
    fplsh char(20) not null collate nocase primary key,
    rkfplx char(10) not null collate nocase,
    khcode integer,
    dhrq datetime, -- day of arrival
    lhfph char(30), -- the supplier's number
    fktj integer,
    opcode integer,
    opname char(20),
    optime datetime,
    stat integer,
    payend char(1),
    payendtime datetime
);
create index p_sprkd_khcode on p_sprkd (khcode, rkfplx);
create index p_sprkd_stat on p_sprkd (stat);

create table p_sprkddetail (
    fplsh char(20) not null collate nocase,
    detailid integer not null,
    spcode integer,
    ckcode integer,
    zjsl decimal(4),
    sjsl decimal(4),
    sltotal decimal(4),
    shtotal decimal(4),
    spjj decimal(4), -- purchase price
    zk decimal(4),
    primary key (fplsh, detailid)
);
create index p_sprkddetail_spcode on p_sprkddetail (spcode);

-- Payments, invoices ----------------------------------------------------------

create table p_payment ( -- XSK, XTK, XOK, JHK, JTK, JOK
    fplsh char(20) not null collate nocase primary key,
    djtype char(10) not null collate nocase,
    khcode integer,
    djtime datetime,
    pjh char(30), -- voucher
    handler integer,
    zhcode char(20) collate nocase, -- money account, a code of the list SFKFS
    remark char(200),
    opname char(20),
    stat integer not null default 0
);
create index p_payment_khcode on p_payment (khcode, djtype);

create table p_paymentdetail (
    fplsh char(20) not null collate nocase,
    detailid integer not null,
    ywfplsh char(20) collate nocase, -- the document that the line settles
    yg decimal(4), -- its amount, and what was outstanding, as last refreshed
    needmoney decimal(4),
    bck decimal(4), -- money, and discount granted
    bczk decimal(4),
    primary key (fplsh, detailid)
);
create index p_paymentdetail_ywfplsh on p_paymentdetail (ywfplsh);

create table p_paymentother ( -- other receipts (SK) and payments (FK)
    id integer primary key autoincrement not null,
    djtype char(10) not null collate nocase,
    kxxm char(20) collate nocase, -- a code of the list SRXM or ZCXM
    je decimal(4),
    pjh char(30),
    handler integer,
    djtime datetime,
    khcode integer,
    zhcode char(20) collate nocase
);
create index p_paymentother_khcode on p_paymentother (khcode);

create table p_fp ( -- invoices
    fplsh char(20) not null collate nocase primary key,
    lb char(10) collate nocase, -- kind of the documents: XSD, XTH, JHD or JTH
    lx char(10) collate nocase, -- PTFP, or ZZSFP with a tax rate
    khcode integer,
    kprq datetime,
    yhmc char(20),
    slv decimal(4),
    stat integer
);
create index p_fp_khcode on p_fp (khcode);

create table p_fpdetail (
    fplsh char(20) not null collate nocase,
    detailid integer not null,
    djfplsh char(20) collate nocase, -- the line that is invoiced
    djdetailid integer,
    spcode integer,
    sltotal decimal(4),
    dj decimal(4),
    primary key (fplsh, detailid)
);
create index p_fpdetail_djfplsh on p_fpdetail (djfplsh, djdetailid);
create index p_fpdetail_spcode on p_fpdetail (spcode);

-- Warehouses ------------------------------------------------------------------

create table p_sppd ( -- stock-takings
    fplsh char(20) not null collate nocase primary key,
    ckcode integer,
    pdtime datetime,
    pdtype char(2), -- 01 opening, 02 normal
    opname char(20),
    optime datetime,
    remark char(100),
    stat integer
);
create index p_sppd_pdtype on p_sppd (pdtype, ckcode);

create table p_sppddetail (
    fplsh char(20) not null collate nocase,
    detailid integer not null,
    spcode integer,
    zjsl decimal(4),
    sjsl decimal(4),
    pdtotal decimal(4), -- counted, and in the books then
    zctotal decimal(4),
    cbj decimal(4),
    primary key (fplsh, detailid)
);
create index p_sppddetail_spcode on p_sppddetail (spcode, fplsh);

create table p_profitloss ( -- gains and losses
    fplsh char(20) not null collate nocase primary key,
    ckcode integer,
    djtime datetime,
    remark char(100),
    opname char(20),
    optime datetime,
    stat integer
);

create table p_profitlossdetail (
    fplsh char(20) not null collate nocase,
    spcode integer not null,
    detailid integer,
    zjsl decimal(4),
    sjsl decimal(4),
    sltotal decimal(4), -- below 0 a loss
    price decimal(4),
    primary key (fplsh, spcode)
);
create index p_profitlossdetail_spcode on p_profitlossdetail (spcode);

create table p_spdb ( -- transfers
    fplsh char(20) not null collate nocase primary key,
    dcckcode integer, -- the warehouse that gives, the one that receives
    drckcode integer,
    dbtime datetime,
    opcode integer,
    opname char(20),
    optime datetime,
    remark char(200),
    stat integer
);

create table p_spdbdetail (
    fplsh char(20) not null collate nocase,
    spcode integer not null,
    detailid integer,
    zjsl decimal(4),
    sjsl decimal(4),
    sltotal decimal(4),
    shtotal decimal(4),
    cbj decimal(4),
    primary key (fplsh, spcode)
);
create index p_spdbdetail_spcode on p_spdbdetail (spcode);

create table p_spkcb ( -- current stock
    ckcode integer not null,
    spcode integer not null,
    sltotal decimal(4),
    primary key (ckcode, spcode)
);
create index p_spkcb_spcode on p_spkcb (spcode);

create table p_kclog ( -- stock ledger; in order by day and, within a day, by id
    id integer primary key autoincrement not null,
    ckcode integer not null,
    spcode integer not null,
    sltotal decimal(4) not null, -- the stock after the movement
    logtime datetime not null,
    cb decimal(4), -- cost when it was posted
    remark char(50) -- document
);
create index p_kclog_ckcode on p_kclog (ckcode, spcode, date(logtime), id);

create table p_spqcb ( -- opening stock of a year
    id integer primary key autoincrement not null,
    synd integer not null,
    spcode integer not null,
    ckcode integer not null,
    qjxh integer not null, -- always 0
    zjsl decimal(4),
    sjsl decimal(4),
    sltotal decimal(4),
    qcjg decimal(4), -- price
    fhlsh char(20),
    detailid integer,
    opname char(20),
    opcode integer,
    optime datetime
);
create unique index p_spqcb_synd on p_spqcb (synd, spcode, ckcode, qjxh);
create index p_spqcb_ckcode on p_spqcb (ckcode, spcode);
