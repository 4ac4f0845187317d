/*
 * Registers a window for every kind of supplier_kinds, all of them made by w_gys_wl.
 */
#include "business/business.h"

#include "business/w_gys_wl.h"

#include "platform/ui/application.h"

void registerbusiness()
{
    // The factory keeps a reference to the kind, so supplier_kinds must live as long as windows
    // can be opened.
    for (const wl_kind &kind : supplier_kinds)
        registerclass(kind.window, [&kind] { return new w_gys_wl(kind); });
}
