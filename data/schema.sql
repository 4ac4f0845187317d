-- The tables of a company file, and what their names mean. Most are initials of pinyin: kh a
-- partner (客户), sp a product (商品), ck a warehouse (仓库), yh a user (用户), kc stock (库存),
-- xs selling (销售), jh buying (进货), dj a document (单据); dm a code, mc a name, lx a kind, rq a
-- date, sl a quantity, je an amount. p_ begins the tables of the business, t_ those of the
-- program, v_ the views (views.sql). The lines of a document stand in its table + "detail".
--
-- These columns mean the same wherever no comment says otherwise:
--
--   khcode, spcode   key of a partner (p_khxxb), of a product (p_spxxb)
--   ckcode           key of a warehouse (p_stock)
--   handler          who dealt with it, a key of p_yhxxb
--   pycode           pinyin initials of the name, by which it is found while typing
--   fplsh            number of a document: kind, yymmdd, count of that day, as XSD040210001
--   detailid         number of a line in its document, from 1
--   stat             100 completed, else open; only what is completed counts in stock and money
--   djtime           date of the document
--   opcode, opname   code (as a number) and whole name of the user who entered it
--   optime           the work date on which it was entered
--   fktj             payment term in days
--   payend           '1' when it is paid in full, else '0' or null
--   payendtime       date of the payment that settled it
--   zjsl, sjsl       whole packages, loose units
--   sltotal          the quantity in units; on a line zjsl * p_spxxb.spbzs + sjsl
--   shtotal          the quantity that really moved, which is the one posted and charged
--   zk               discount of a line, an amount: the line comes to price * shtotal - zk
--   cbj              cost of a unit
--   pjh              number of the voucher
--   zhcode           money account, a code of the list SFKFS
--   lxr              contact person
--
-- Keys of partners, products, warehouses, staff and promotions come from pubsequence, a key
-- called id from the database. Codes, numbers and kinds compare without regard to letter case.
-- Dates are texts, yyyy-mm-dd hh:mm:ss, of which only the day counts. decimal(4) has four places.

-- Master data -----------------------------------------------------------------

create table p_khxxb ( -- partners: customers and suppliers
    khcode integer primary key not null,
    khdm char(20) collate nocase, -- code that users see
    khmc char(100) not null, -- name
    khlx char(10) not null, -- '01' supplier, '02' customer
    pycode char(100),
    khdz char(100), -- address
    khlxr char(20), -- contact person
    khlxdh char(50), -- telephone
    khcz char(50), -- fax
    sktj integer, -- payment term in days, for new documents
    handler integer, -- salesperson
    reject_line decimal(4), -- arrears above which a sale is refused; 0 is no limit
    alert_line decimal(4) -- the same for a warning
);
create unique index p_khxxb_khdm on p_khxxb (khlx, khdm) where khdm <> '';

create table p_spxxb ( -- products
    spcode integer primary key not null,
    spdm char(20) not null collate nocase, -- code that users see
    spmc char(100) not null, -- name
    spgg char(100), -- specification
    spdw char(20), -- unit
    spbz char(10), -- name of a package
    spbzs decimal(4), -- units in a package
    dj decimal(4), -- purchase price
    cbj decimal(4), -- moving-average cost
    pfj decimal(4), -- wholesale price
    lsj decimal(4), -- retail price
    slv decimal(4), -- tax rate in percent
    txm char(20) collate nocase, -- barcode
    kcsx decimal(4), -- upper stock limit
    kcxx decimal(4), -- lower stock limit
    spdl char(20) collate nocase, -- category, a code of the list SPDL
    useit integer, -- 1 = in use
    pycode char(100)
);
create unique index p_spxxb_spdm on p_spxxb (spdm);
create index p_spxxb_spdl on p_spxxb (spdl);

create table p_khspxx ( -- a customer's own item list
    khcode integer not null,
    spcode integer not null,
    khspcode char(50), -- the customer's code for the product
    khsptxm char(50), -- the customer's barcode
    dj decimal(4), -- agreed price
    primary key (khcode, spcode)
);

create table p_cx_kh ( -- promotions for a customer
    fplsh integer primary key not null, -- key
    khcode integer,
    beginrq datetime, -- first day
    endrq datetime, -- last day
    stat integer -- has no effect
);
create index p_cx_kh_khcode on p_cx_kh (khcode);

create table p_cx_kh_detail ( -- their products
    fplsh integer not null,
    detailid integer not null,
    spcode integer,
    cxj decimal(4), -- promotion price
    primary key (fplsh, detailid)
);

create table p_stock ( -- warehouses
    ckcode integer primary key not null,
    ckmc char(50) not null, -- name
    ckdz char(100), -- address
    lxr char(8),
    lxdh char(20) -- telephone
);

create table p_dwxxb ( -- the own company, one row
    dwmc char(100) not null primary key, -- name
    addr char(100),
    tel char(50),
    fax char(50),
    yzbm char(10), -- postcode
    email char(50),
    lxr char(20)
);

-- Users -----------------------------------------------------------------------

create table p_yhxxb ( -- staff and users
    yhcode integer primary key not null, -- key
    yhdm char(10) not null collate nocase, -- code that users see; '00' is the administrator
    yhmc char(20) not null, -- name
    yhmm char(200), -- password as a hash
    yhbm char(20) collate nocase -- department, a code of the list YHBM
);
create unique index p_yhxxb_yhdm on p_yhxxb (yhdm);

create table p_privilege ( -- a row for each root, group and item of the menus
    itemid char(20) not null primary key, -- that of its group and two more digits
    rootitemid char(10) not null, -- 01 main menu, 02 reports
    itemname char(200) not null collate nocase, -- path of the menu item
    itemtext char(100) -- its caption
);
create unique index p_privilege_itemname on p_privilege (rootitemid, itemname);

create table p_user_privilege ( -- who may use which item
    yhdm char(10) not null collate nocase, -- of p_yhxxb
    itemid char(20) not null, -- of p_privilege
    primary key (yhdm, itemid)
);

-- System ----------------------------------------------------------------------

create table t_dict ( -- entries of the code lists
    dictid char(10) not null collate nocase, -- the list
    val char(20) not null collate nocase, -- code
    display char(30), -- text
    theend integer, -- 1 = no entries below it
    primary key (dictid, val)
);

create table t_dictlist ( -- the code lists; template.sql names them
    dictid char(10) not null collate nocase primary key, -- key
    cname char(20), -- caption
    levelcount integer, -- levels of its tree
    levellen char(10), -- digits of each level, one figure a level
    orderid integer, -- place among the lists
    fname char(50) collate nocase, -- grid columns of this name show the list
    allowedit integer -- 1 = users may type into such a column
);

create table t_user_paper ( -- paper of the documents, id 1
    id integer primary key not null,
    paperwidth decimal(4), -- both in millimetres
    paperheight decimal(4),
    rowsofpage integer, -- lines on a page
    useit char(1) -- '1' = print on this paper
);

create table t_sql_manage_field ( -- what users call a column, for error texts
    tname char(50) not null collate nocase, -- table
    fname char(50) not null collate nocase, -- column
    fcname char(50), -- caption
    primary key (tname, fname)
);

create table p_basicarg ( -- parameters; template.sql names them
    csmc char(50) not null collate nocase primary key, -- name
    csz char(200), -- value
    xym char(50) -- always empty
);

create table pubsequence ( -- each row is a key that was drawn
    sequence integer primary key autoincrement not null, -- the key
    val integer -- always 1
);

create table t_tmp (fplsh char(20) collate nocase); -- documents being purged

create table dummy (dummy_col integer); -- one row, for constant rows of lists

-- Sales, purchases ------------------------------------------------------------

create table p_spxs ( -- documents of customers
    fplsh char(20) not null collate nocase primary key,
    saletype char(10) not null collate nocase, -- XSD sale, XZP gift, XTH return, XOD other dealings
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
    spcode integer, -- on XOD also -1 opening balance, -2 prepayment
    ckcode integer,
    zjsl decimal(4),
    sjsl decimal(4),
    sltotal decimal(4),
    shtotal decimal(4),
    price decimal(4), -- of a unit
    zk decimal(4),
    costprice decimal(4), -- cost of a unit when it was completed, or the first that came later
    khflag integer, -- whence the price: 0 wholesale price, 1 customer's list, 2 promotion
    primary key (fplsh, detailid)
);
create index p_spxsdetail_spcode on p_spxsdetail (spcode, fplsh);

create table p_sprkd ( -- documents of suppliers
    fplsh char(20) not null collate nocase primary key,
    rkfplx char(10) not null collate nocase, -- JHD purchase, JZP gift, JTH return, JOD other dealings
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
    spcode integer, -- on JOD also -1 opening balance, -2 prepayment
    ckcode integer,
    zjsl decimal(4),
    sjsl decimal(4),
    sltotal decimal(4),
    shtotal decimal(4),
    spjj decimal(4), -- price of a unit
    zk decimal(4),
    primary key (fplsh, detailid)
);
create index p_sprkddetail_spcode on p_sprkddetail (spcode);

-- Payments, invoices ----------------------------------------------------------

create table p_payment ( -- money received or paid for documents
    fplsh char(20) not null collate nocase primary key,
    djtype char(10) not null collate nocase, -- XSK, XTK, XOK for XSD, XTH, XOD; JHK, JTK, JOK for JHD, JTH, JOD
    khcode integer,
    djtime datetime,
    pjh char(30),
    handler integer,
    zhcode char(20) collate nocase,
    remark char(200),
    opname char(20),
    stat integer not null default 0
);
create index p_payment_khcode on p_payment (khcode, djtype);

create table p_paymentdetail (
    fplsh char(20) not null collate nocase,
    detailid integer not null,
    ywfplsh char(20) collate nocase, -- the document that the line settles
    yg decimal(4), -- its amount
    needmoney decimal(4), -- what was outstanding on it, as last refreshed
    bck decimal(4), -- money of this payment
    bczk decimal(4), -- discount granted with it
    primary key (fplsh, detailid)
);
create index p_paymentdetail_ywfplsh on p_paymentdetail (ywfplsh);

create table p_paymentother ( -- income and expenses without a document
    id integer primary key autoincrement not null,
    djtype char(10) not null collate nocase, -- SK received, FK paid
    kxxm char(20) collate nocase, -- for what: a code of the list SRXM (income) or ZCXM (expenses)
    je decimal(4), -- amount
    pjh char(30),
    handler integer,
    djtime datetime,
    khcode integer, -- 0 or null for none
    zhcode char(20) collate nocase
);
create index p_paymentother_khcode on p_paymentother (khcode);

create table p_fp ( -- invoices, kind FAP
    fplsh char(20) not null collate nocase primary key,
    lb char(10) collate nocase, -- kind of the documents: XSD, XTH, JHD or JTH
    lx char(10) collate nocase, -- PTFP ordinary, ZZSFP with value-added tax
    khcode integer,
    kprq datetime, -- date
    yhmc char(20), -- name of the user who entered it
    slv decimal(4), -- tax rate in percent
    stat integer
);
create index p_fp_khcode on p_fp (khcode);

create table p_fpdetail (
    fplsh char(20) not null collate nocase,
    detailid integer not null,
    djfplsh char(20) collate nocase, -- the document that is invoiced
    djdetailid integer, -- and its line
    spcode integer,
    sltotal decimal(4), -- quantity invoiced
    dj decimal(4), -- price of a unit
    primary key (fplsh, detailid)
);
create index p_fpdetail_djfplsh on p_fpdetail (djfplsh, djdetailid);
create index p_fpdetail_spcode on p_fpdetail (spcode);

-- Warehouses ------------------------------------------------------------------

create table p_sppd ( -- stock-takings, kind PDD
    fplsh char(20) not null collate nocase primary key,
    ckcode integer,
    pdtime datetime, -- day of the count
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
    pdtotal decimal(4), -- quantity counted
    zctotal decimal(4), -- quantity in the books then; on an opening one 0 until it is completed
    cbj decimal(4),
    primary key (fplsh, detailid)
);
create index p_sppddetail_spcode on p_sppddetail (spcode, fplsh);

create table p_profitloss ( -- gains and losses of stock, kind SYD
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
    price decimal(4), -- of a unit
    primary key (fplsh, spcode)
);
create index p_profitlossdetail_spcode on p_profitlossdetail (spcode);

create table p_spdb ( -- transfers, kind DBD
    fplsh char(20) not null collate nocase primary key,
    dcckcode integer, -- the warehouse that gives
    drckcode integer, -- the one that receives
    dbtime datetime, -- day of the transfer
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

create table p_kclog ( -- stock ledger, a row for each movement; in order by day, then by id
    id integer primary key autoincrement not null,
    ckcode integer not null,
    spcode integer not null,
    sltotal decimal(4) not null, -- the stock after the movement
    logtime datetime not null, -- date of the document
    cb decimal(4), -- cost of a unit when it was posted, or the first that came later
    remark char(50) -- number of the document, or 建账 for an opening stock
);
create index p_kclog_ckcode on p_kclog (ckcode, spcode, date(logtime), id);

create table p_spqcb ( -- opening stock of a year
    id integer primary key autoincrement not null,
    synd integer not null, -- the year
    spcode integer not null,
    ckcode integer not null,
    qjxh integer not null, -- period, always 0
    zjsl decimal(4),
    sjsl decimal(4),
    sltotal decimal(4),
    qcjg decimal(4), -- price of a unit
    fhlsh char(20), -- this and the following are never filled
    detailid integer,
    opname char(20),
    opcode integer,
    optime datetime
);
create unique index p_spqcb_synd on p_spqcb (synd, spcode, ckcode, qjxh);
create index p_spqcb_ckcode on p_spqcb (ckcode, spcode);
