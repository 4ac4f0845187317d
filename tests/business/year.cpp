/*
 * Recalculates stock, costs and debts of the demo company through Books and compares them with the
 * stored figures, then checks with plain queries that some rows exist and others do not. A query
 * that finds nothing gives an empty text, so comparing with "" decides both ways.
 */
#include "tests/business/books.h"

// The demo company has a year of documents; its figures are recalculated from them.
class DemoCompany : public CompanyTest
{
protected:
    // The base constructor has already connected the fresh company, which usedemo() closes and
    // overwrites.
    DemoCompany() { usedemo(); }
};

TEST_F(DemoCompany, HasTheStockThatItsDocumentsLeave) { Books().expectstock(); }

// Other tests rely on these rows, and so do users who try the program.
TEST_F(DemoCompany, HasSomethingOfEverything)
{
    // Each text follows "from", so it may group as well: limit 1 offset 3 finds a row only if
    // there are at least four groups.
    for (const char *some : {
             "p_spqcb where sltotal > 0",
             "p_sppd where pdtype = '01' and stat = 100",
             "p_sppd where pdtime < optime",
             "p_sppddetail where pdtotal < zctotal",
             "p_sppddetail where pdtotal > zctotal and zctotal > 0",
             "p_sppddetail where pdtotal is null",
             "p_spdbdetail where shtotal < sltotal",
             "p_profitlossdetail group by sltotal > 0 limit 1 offset 1",
             "p_fp where stat = 100 group by lb limit 1 offset 3",
             "p_spxs where payend is null and fplsh in (select ywfplsh from p_paymentdetail)",
             "p_sprkd where payend is null and fplsh in (select ywfplsh from p_paymentdetail)",
             "p_kclog group by spcode having count(distinct cb) > 3",
         })
        EXPECT_NE(rows(QString("select 1 from ") + some), "") << some;
    // The inner min(ckcode) picks the first warehouse, so stock left in another one does not
    // count.
    EXPECT_EQ(rows("select spdm from p_spxxb where spcode not in (select spcode from p_spkcb"
                   " where sltotal > 0 and ckcode = (select min(ckcode) from p_stock))"),
              "")
        << "has run out in the first warehouse";
    EXPECT_EQ(rows("select spcode from p_spkcb where sltotal < 0"), "");
}

TEST_F(DemoCompany, HasTheAverageCostOfItsPurchases)
{
    Books().expectcosts(1000);
    EXPECT_EQ(rows("select distinct saletype from v_spxsmd where stat = 100 and spcode > 0 and costprice is null"), "")
        << "was sold without a cost";
}

TEST_F(DemoCompany, OwesAndIsOwedWhatIsNotPaid) { Books().expectdebts(); }
