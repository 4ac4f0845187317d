#include "querybook/w_report_kh_test_row_selection.h"

#include "services/n_cst_external_function.h"

#include "platform/ui/application.h"
#include "platform/ui/keyboard.h"
#include "platform/value/convert.h"

using window = w_report_kh_test_row_selection;

constexpr int pressed = 0, released = 2;

window::w_report_kh_test_row_selection() : w_frame_onedw_query_no_query(make<rows>)
{
    settitle("客户资料");
    dw_main.setdataobject("d_khxx");
    uo_print_manager.maintitle = quoted(title());
    uo_print_manager.titlebandheight = 150;
    uo_print_manager.i_i_title_level_count = uo_print_manager.i_i_footer_level_count = 0;
}

int window::attach::clicked()
{
    auto &w = owner<window>();
    if (w.inv_rowselect)
        return 0;
    w.inv_rowselect = std::make_unique<n_cst_dwsrv_rowselection>();
    w.inv_rowselect->of_setrequestor(&w.dw_main);
    w.inv_rowselect->of_setstyle(n_cst_dwsrv_rowselection::extended);
    return 1;
}

n_cst_dwsrv_rowselection *window::rows::service() const { return owner<window>().inv_rowselect.get(); }

int window::rows::mousedown(int flags, int x, int y)
{
    if (service())
        service()->pfc_lbuttondown(flags, x, y);
    gnv_ext_fun.of_sendkey(ShiftKey, pressed);
    runposted(); // the click event follows within this press, and has to find the key down
    return 0;
}

int window::rows::mouseup(int flags, int x, int y)
{
    if (service())
        service()->pfc_lbuttonup(flags, x, y);
    gnv_ext_fun.of_sendkey(ShiftKey, released);
    return 0;
}

int window::rows::wm_dwnmousemove(int, int, int row, const Item &)
{
    if (service() && row > 0 && iskeydown(LeftButtonKey))
        scrolltorow(row);
    return 0;
}

int window::rows::clicked(int x, int y, int row, const Item &dwo)
{
    report_rows::clicked(x, y, row, dwo);
    if (service())
        service()->pfc_clicked(x, y, row, dwo);
    return 0;
}

int window::rows::rowfocuschanged(int row)
{
    report_rows::rowfocuschanged(row);
    if (service())
        service()->pfc_rowfocuschanged(row);
    return 0;
}

int window::rows::rbuttondown(int x, int y, int row, const Item &dwo)
{
    report_rows::rbuttondown(x, y, row, dwo);
    if (service())
        service()->pfc_rbuttondown(x, y, row, dwo);
    return 0;
}

int window::rows::rbuttonup(int x, int y, int row, const Item &dwo)
{
    const int answer = report_rows::rbuttonup(x, y, row, dwo);
    if (service())
        service()->pfc_rbuttonup(x, y, row, dwo);
    return answer;
}
