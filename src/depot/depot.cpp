/*
 * Registers this folder's windows by name. w_sppd goes under two names, which differ only in the
 * constant that its constructor gets.
 */
#include "depot/depot.h"

#include "depot/w_ckinit.h"
#include "depot/w_ckspqc.h"
#include "depot/w_spdb.h"
#include "depot/w_sppd.h"
#include "depot/w_sy.h"

#include "platform/ui/application.h"

void registerdepot()
{
    registerclass<w_ckinit>("w_ckinit");
    registerclass<w_ckspqc>("w_ckspqc");
    registerclass<w_spdb>("w_spdb");
    registerclass("w_sppd_sy", [] { return new w_sppd(w_sppd::i_s_zcpd); });
    registerclass("w_sppd_wsy", [] { return new w_sppd(w_sppd::i_s_qcpd); });
    registerclass<w_sy>("w_sy");
}
