/*
 * Covers staff records and the rights granted to them. Grants are stored in p_user_privilege under
 * a user's code, not under the key, so several tests change codes or staff in one window, or
 * directly in the database, and then check the tree, the stored grants and f_validate_privilege().
 * A window opened a second time comes forward, and that is when it shows changes made elsewhere.
 */
#include "masterfile/w_privilege.h"
#include "masterfile/w_yhxx.h"
#include "services/password.h"
#include "tests/masterfile/masterdata.h"

using Users = MasterData;

TEST_F(Users, MayDoWhatIsTicked)
{
    const QString warehouses = "m_jxc_main.m_系统管理.m_仓库设置", customers = "m_jxc_main.m_系统管理.m_客户信息录入";
    auto &window = open<w_privilege>("w_privilege");
    const auto tick = [&](const QString &user, const QString &item) {
        choose(window, user);
        QString id;
        // The tree finds an item by its itemid, so the id is looked up by the item's name first.
        EXPECT_FALSE(sqlca.read("select itemid from p_privilege where itemname = ?", {item}, {&id}));
        window.tv_detail.selectitem(window.tv_detail.of_getitem_by_data(id));
        press(window.tv_detail, SpaceKey);
    };
    tick("01", customers); // a department
    EXPECT_FALSE(window.of_need_save());
    tick("11", customers);
    EXPECT_TRUE(window.of_need_save());
    click(window.uo_rollback);
    EXPECT_FALSE(window.of_need_save());
    // The tick on customers was rolled back above, so user 11 must end with warehouses alone and
    // user 12 with customers alone.
    tick("11", warehouses);
    click(window.uo_save);
    tick("12", customers);
    click(window.uo_save);
    const struct {
        QString user, item;
        bool may;
    } cases[] = {
        {"11", warehouses, true}, {"11", customers, false}, {"12", warehouses, false}, {"12", customers, true}};
    for (const auto &c : cases)
        EXPECT_EQ(f_validate_privilege(mainroot, c.item, c.user, false), c.may) << (c.user + c.item).toStdString();
}

TEST_F(Users, CanBeGrantedRightsAsSoonAsTheyAreStored)
{
    auto &window = open<w_privilege>("w_privilege");
    const auto users = [&] { return rows(*window.tv_main.of_get_dw_main(), "#2"); };
    const QString before = users();
    open<w_frame>("w_yhxx");
    run("insert into p_yhxxb (yhcode, yhdm, yhmc, yhbm) values (43, '13', '赵', '01')");
    must(sqlca.commit());
    open<w_privilege>("w_privilege");
    EXPECT_EQ(users(), before + "\n赵");
    choose(window, "13");
    EXPECT_EQ(window.tv_main.of_getlabel(window.tv_main.of_currentitemhandle()), "赵");
}

TEST_F(Users, AreShownInTheTreeUnderTheirNewCode)
{
    auto &window = open<w_privilege>("w_privilege");
    choose(window, "11");
    open<w_frame>("w_yhxx");
    // While the window is behind another one, user 11 becomes 14, and a grant is stored for 14.
    // The selection was on 11, so the grants shown at the end must be those of 14, the same
    // person.
    run("update p_yhxxb set yhdm = '14' where yhdm = '11'; update p_yhxxb set yhmc = '黎' where yhdm = '12';"
        "insert into p_user_privilege (yhdm, itemid) values ('14', '01');"
        "delete from t_dict where dictid = 'YHBM' and val > '02'");
    must(sqlca.commit());
    open<w_privilege>("w_privilege");
    EXPECT_EQ(outline(window.tv_main), "01 销售部(14 王) 02 财务部(12 黎)");
    EXPECT_EQ(rows(window.dw_detail, "yhdm itemid"), "14 01");
}

TEST_F(Users, KeepTheirGrantsUnderANewCode)
{
    run("insert into p_user_privilege (yhdm, itemid) values ('11', '01'), ('12', '02')");
    must(sqlca.commit());
    auto &window = open<w_yhxx>("w_yhxx"); // everybody
    // The two users swap codes. Between the two entries both rows read 12, and grants moved one
    // user after the other would mix under that code.
    enter(window.dw_detail, 2, "yhdm", "12\r");
    enter(window.dw_detail, 3, "yhdm", "11\r");
    click(window.uo_save);
    EXPECT_EQ(rows("select yhmc, itemid from p_yhxxb u join p_user_privilege g on g.yhdm = u.yhdm order by yhcode"),
              "王 01\n李 02");
}

TEST_F(Users, GainNothingByTakingAColleaguesCodeWhileLoggedIn)
{
    const QString warehouses = "m_jxc_main.m_系统管理.m_仓库设置", customers = "m_jxc_main.m_系统管理.m_客户信息录入";
    // User 11 gets the right to warehouses, user 12 the right to customers.
    run("insert into p_user_privilege (yhdm, itemid) select case itemname when :own then '11' else '12' end, itemid"
        " from p_privilege where itemname in (:own, :other)",
        {warehouses, customers});
    must(sqlca.commit());
    gnv_logininf.of_setuser("11", "王");
    auto &window = open<w_yhxx>("w_yhxx");
    // User 11 becomes 19, then 12 becomes 11. A login that stayed with code 11 would gain the
    // colleague's right and lose its own.
    enter(window.dw_detail, 2, "yhdm", "19\r");
    enter(window.dw_detail, 3, "yhdm", "11\r");
    click(window.uo_save);
    EXPECT_TRUE(f_validate_privilege(mainroot, warehouses, gnv_logininf.of_getuserid(), false));
    EXPECT_FALSE(f_validate_privilege(mainroot, customers, gnv_logininf.of_getuserid(), false));
}

TEST_F(Users, BeginWithTheDefaultPassword)
{
    run("update p_basicarg set csz = 'welcome' where csmc = 'default_pwd'");
    must(sqlca.commit());
    auto &window = open<w_yhxx>("w_yhxx");
    {
        const Answers told{1};
        click(window.uo_add);
        EXPECT_TRUE(told.texts.join("").startsWith("增加职员必须指定部门"));
    }
    choose(window, "01");
    click(window.uo_add);
    type("\r赵"); // 12 is taken in another department
    click(window.uo_save);
    EXPECT_EQ(rows("select yhdm, yhbm from p_yhxxb where yhmc = '赵'"), "13 01");
    EXPECT_TRUE(checkpassword("welcome", rows("select yhmm from p_yhxxb where yhmc = '赵'")));
}

TEST_F(Users, AlwaysIncludeAnAdministrator)
{
    auto &window = open<w_yhxx>("w_yhxx");
    const Answers told{1, 1};
    enter(window.dw_detail, 1, "yhdm", "99\r");
    // Escape drops the refused code, so the deletion is tried on the unchanged row and nothing is
    // left to save.
    type(window.dw_detail, "\x1b");
    click(window.uo_delete_detail);
    EXPECT_EQ(told.texts.join(""), "系统管理员的编码不能修改！系统管理员不能删除！");
    EXPECT_FALSE(window.of_need_save());
}
