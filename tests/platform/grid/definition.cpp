#include "platform/grid/definition.h"
#include "tests/platform/print.h"

namespace
{
const QString warehouses = R"(
// the warehouses
grid(processing=1)
table(updatetable=p_stock select="select ckcode, ckmc from p_stock order by ckcode")
column(name=ckcode coltype=long key=yes visible=0)
column(name=ckmc coltype=char(50) title="仓库名称" width=600)
)";

class Definitions : public testing::Test
{
protected:
    static std::unique_ptr<Definition> read(const QString &text)
    {
        QString error;
        auto definition = Definition::read(text, error);
        EXPECT_EQ(error, "");
        return definition ? std::move(definition) : std::make_unique<Definition>();
    }
    static QString refusal(const QString &text)
    {
        QString error;
        EXPECT_EQ(Definition::read(text, error), nullptr) << text.toStdString();
        return error;
    }
};
}

TEST_F(Definitions, AreWrittenAsThePrintEngineExpectsThem)
{
    EXPECT_EQ(
        read(warehouses)->write(),
        uR"x(grid(processing=1 color="16777215" readonly="no" printer="" zoom="100" print.paper.size="0" print.orientation="0" print.margin.top="151" print.margin.bottom="151" print.margin.left="173" print.margin.right="173" )
header(height="76" )
detail(height="76" )
summary(height="0" )
footer(height="0" )
table(select="select ckcode, ckmc from p_stock order by ckcode" arguments="" updatetable="p_stock" updatewhere="0" updatekeyinplace="yes" )
text(band=header name=ckmc_t visible="1" x="5" y="8" width="600" height="60" color="33554432" background.color="536870912" background.mode="1" alignment="2" border="0" font.face="宋体" font.height="-9" font.weight="400" font.italic="0" font.underline="0" font.charset="134" font.family="0" font.pitch="2" text="仓库名称" )
column(band=detail name=ckcode visible="0" x="705" y="8" width="350" height="60" color="33554432" background.color="536870912" background.mode="1" alignment="1" border="0" font.face="宋体" font.height="-9" font.weight="400" font.italic="0" font.underline="0" font.charset="134" font.family="0" font.pitch="2" coltype="long" format="[general]" dbname="p_stock.ckcode" key="yes" update="yes" protect="0" tabsequence="0" edit.style="edit" )
column(band=detail name=ckmc visible="1" x="5" y="8" width="600" height="60" color="33554432" background.color="536870912" background.mode="1" alignment="0" border="0" font.face="宋体" font.height="-9" font.weight="400" font.italic="0" font.underline="0" font.charset="134" font.family="0" font.pitch="2" coltype="char(50)" format="[general]" dbname="p_stock.ckmc" key="no" update="yes" protect="0" tabsequence="20" edit.style="edit" )
)x");
}
