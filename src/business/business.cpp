/*
 * Registers this folder's windows by name, each with a factory that creates one on request. The
 * kind tables give one class several names, and w_xsd_sel serves three, told apart by its
 * argument.
 */
#include "business/business.h"

#include "business/w_gys_wl.h"
#include "business/w_kh_wl.h"
#include "business/w_kx.h"
#include "business/w_kx_other.h"
#include "business/w_thd.h"
#include "business/w_xsd_sel.h"

#include "platform/ui/application.h"

void registerbusiness()
{
    // The factory may run long after this loop: its reference is to the global table's row.
    for (const wl_kind &kind : customer_kinds)
        registerclass(kind.window, [&kind] { return new w_kh_wl(kind); });
    for (const wl_kind &kind : supplier_kinds)
        registerclass(kind.window, [&kind] { return new w_gys_wl(kind); });
    for (const payment_kind &kind : payment_kinds)
        registerclass(kind.window, [&kind] { return new w_kx(kind); });
    for (const other_kind &kind : other_kinds)
        registerclass(kind.window, [&kind] { return new w_kx_other(kind); });
    registerclass("w_xsd_sel", [] { return new w_xsd_sel("d_xsd_sel"); });
    registerclass("w_jhd_sel", [] { return new w_xsd_sel("d_jhd_sel"); });
    registerclass("w_kx_sel", [] { return new w_xsd_sel("d_kx_sel"); });
    registerclass<w_thd>("w_thd");
}
