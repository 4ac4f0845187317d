// The controls that windows use, arranged as in the panel of a report, and all small dialogs.
#include "gallery/pages.h"

#include "platform/ui/application.h"
#include "services/messages.h"
#include "templates/w_master.h"
#include "uibase/data/n_custom_message.h"
#include "uipublic/controls.h"

namespace
{
class Panel : public w_master
{
public:
    Panel() : w_master({.title = "控件", .width = 4200, .height = 1600})
    {
        // Names the column of the query in pfc_open that the list shows, so it has to match that
        // select.
        ddlb_ck.i_s_display_col_name = "ckmc";
        // The body runs after all members are built, so every control is there to be visited. The
        // cast passes over those without anchors. Only the query row, at 1396 to 1408, lies below
        // 1300; it lets go of the top edge and holds to the bottom one instead.
        for (Control *control : controls())
            if (auto *edges = dynamic_cast<anchor_edges *>(control); edges && control->y() > 1300) {
                edges->aktop = false;
                edges->akbottom = true;
            }
        // Giving up the left edge for the right one makes the button move with the window's right
        // side.
        cb_corner.akleft = false;
        cb_corner.akright = true;
        // The left anchor is not touched here, unlike for cb_corner, so the text can widen instead
        // of moving.
        st_inf.akright = true;
    }

    int pfc_open() override
    {
        // The union adds a row with a null code, so that all depots can be chosen like a single
        // one. A failure shows its message, but the window opens all the same.
        if (const SqlError failed =
                ddlb_ck.of_getitemfromsql("select ckcode, ckmc from p_stock union select null, '<所有>'"))
            f_msgerr(failed.text);
        return 0;
    }

private:
    void tell(const QString &text) { st_inf.settext(text); }

    struct range : u_ddlb_date_range {
        using u_ddlb_date_range::u_ddlb_date_range;
        int pfc_date_range_changed(QDate begin, QDate end) override
        {
            owner<Panel>().tell(Value(begin).text() + " 至 " + Value(end).text());
            return 0;
        }
    };
    struct largerange : u_ddlb_date_range_large {
        using u_ddlb_date_range_large::u_ddlb_date_range_large;
        int pfc_date_range_changed(QDate begin, QDate end) override
        {
            owner<Panel>().tell(Value(begin).text() + " 至 " + Value(end).text());
            return 0;
        }
    };
    struct opener : u_cb {
        // Only the pointer is kept, so the text must outlive the button, as the string literals
        // passed below do.
        opener(ControlOwner *owner, const Design &design, const char *dialog) : u_cb(owner, design), name(dialog) { }
        int clicked() override
        {
            // The shared message object carries values both ways. Both fields are set again for
            // each click because a dialog may have written over them. The answer is read right
            // after openwindow, which counts on the dialog having closed by then.
            usemessage.longparm = 2004;
            usemessage.longparmex = 2;
            openwindow(name);
            // The two input fields are listed last. If the dialog leaves them alone, the line ends
            // in 2004 | 2.
            const QStringList answer = {usemessage.stringaction,
                                        usemessage.stringparm,
                                        usemessage.doubleparm.text(),
                                        usemessage.doubleparmex.text(),
                                        QString::number(usemessage.longparm),
                                        QString::number(usemessage.longparmex)};
            owner<Panel>().tell(answer.join(" | "));
            return 0;
        }
        const char *name;
    };

    u_st st_inf{this, {.x = 37, .y = 40, .width = 3000, .backcolor = 16777215, .border = 2}};
    u_cb cb_corner{this, {.x = 3900, .y = 32, .text = "右上"}};

    opener cb_money{this, {.x = 37, .y = 200, .width = 500, .text = "款项"}, "w_input_money"};
    opener cb_no{this, {.x = 587, .y = 200, .width = 500, .text = "单据号码"}, "w_term_no"};
    opener cb_month{this, {.x = 1137, .y = 200, .width = 500, .text = "月份"}, "w_term_yyyymm"};

    u_gb gb_1{this, {.x = 37, .y = 400, .width = 1600, .height = 300, .text = "显示"}};
    u_rb rb_1{this, {.x = 100, .y = 500, .width = 500, .text = "指定时间", .checked = true}};
    u_rb rb_2{this, {.x = 100, .y = 590, .width = 700, .text = "显示未完成单据"}};
    u_cbx cbx_1{this, {.x = 900, .y = 500, .width = 600, .text = "已经结款"}};
    u_cbx cbx_2{this, {.x = 900, .y = 590, .width = 600, .text = "已经作废"}};

    u_st st_1{this, {.x = 37, .y = 1408, .width = 420, .text = "商品编号从："}};
    u_sle sle_b{this, {.x = 430, .y = 1400, .width = 400}};
    u_st st_2{this, {.x = 850, .y = 1408, .width = 100, .text = "到："}};
    u_sle sle_e{this, {.x = 950, .y = 1400, .width = 400}};
    u_st st_3{this, {.x = 1390, .y = 1408, .width = 320, .text = "时间范围："}};
    range ddlb_1{this, {.x = 1710, .y = 1396}};
    largerange ddlb_2{this, {.x = 2410, .y = 1396}};
    u_ddlb_sql ddlb_ck{this, {.x = 3110, .y = 1396}};
    u_cb cb_query{this, {.x = 3820, .y = 1396, .width = 340, .text = "开始统计"}};
};
}

Window *makecontrols() { return new Panel; }
