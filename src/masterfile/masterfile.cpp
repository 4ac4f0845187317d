/*
 * Ties window classes to texts equal to their class names, in one call. Code that opens one of
 * these windows by its name depends on that call having run. A new window needs both its header
 * above and its line below.
 */
#include "masterfile/masterfile.h"

#include "masterfile/w_ckxx.h"
#include "masterfile/w_cx_kh.h"
#include "masterfile/w_dict_jxc.h"
#include "masterfile/w_dwxx.h"
#include "masterfile/w_gysxx.h"
#include "masterfile/w_kh_xyed.h"
#include "masterfile/w_khxx.h"
#include "masterfile/w_privilege.h"
#include "masterfile/w_set_dj_paper.h"
#include "masterfile/w_spxx.h"
#include "masterfile/w_spxx_tree.h"
#include "masterfile/w_yhxx.h"

void registermasterfile()
{
    registerclass<w_ckxx>("w_ckxx");
    registerclass<w_cx_kh>("w_cx_kh");
    registerclass<w_dict_jxc>("w_dict_jxc");
    registerclass<w_dwxx>("w_dwxx");
    registerclass<w_gysxx>("w_gysxx");
    registerclass<w_kh_xyed>("w_kh_xyed");
    registerclass<w_khxx>("w_khxx");
    registerclass<w_privilege>("w_privilege");
    registerclass<w_set_dj_paper>("w_set_dj_paper");
    registerclass<w_spxx>("w_spxx");
    registerclass<w_spxx_tree>("w_spxx_tree");
    // This class and the next have no include of their own name; they come with the headers above.
    registerclass<w_spxx_tree_spec_customer>("w_spxx_tree_spec_customer");
    registerclass<w_spxx_tree_spec_ck>("w_spxx_tree_spec_ck");
    registerclass<w_yhxx>("w_yhxx");
}
