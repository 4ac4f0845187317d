/*
 * Edits the company's own record; after a successful write the login data is refreshed before the
 * main window shows it again.
 */
#include "masterfile/w_dwxx.h"

#include "templates/w_mismdimain.h"

w_dwxx::w_dwxx()
{
    settitle("单位信息");
    i_b_onlysave = true;
    dw_main.setdataobject("d_dwxx");
    dw_main.setborder(0);
}

int w_dwxx::of_write()
{
    const int answer = w_frame_onedw_onlysave::of_write();
    if (answer == 1) {
        gnv_logininf.of_refresh();
        static_cast<w_mismdimain *>(Frame::current())->wf_showlogin();
    }
    return answer;
}
