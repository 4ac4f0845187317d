/*
 * Registers the invoice windows by name: one w_fp for each entry of invoice_kinds, and the
 * selection window.
 */
#include "invoicing/invoicing.h"

#include "invoicing/w_fp.h"
#include "invoicing/w_fp_sel.h"

#include "platform/ui/application.h"

void registerinvoicing()
{
    // Each lambda keeps a reference to its entry, which stays valid because invoice_kinds is a
    // global array.
    for (const invoice_kind &kind : invoice_kinds)
        registerclass(kind.window, [&kind] { return new w_fp(kind); });
    registerclass<w_fp_sel>("w_fp_sel");
}
