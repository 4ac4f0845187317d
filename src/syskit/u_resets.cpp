/*
 * Asks for consent and deletes remembered settings from the registry store.
 */
#include "syskit/u_resets.h"

#include "services/colwidth.h"
#include "services/messages.h"

#include "platform/system/profile.h"

// With i_b_ask off, || stops at its first operand and no question appears; otherwise only the
// answer 1 counts as consent.
bool u_resets::confirmed() const { return !i_b_ask || f_msgokcancel("确认要恢复吗?") == 1; }

void u_resets::forgetprinting()
{
    for (const QString &key : {dwprinter, dwpapersize, dworientation, dwzoompos, dwmargin})
        registrydelete(key, "");
}

void u_resets::forgetwidths() { f_resetcolwidths(); }

void u_resets::forgetlayout() { registrydelete(splitbarsavepos, ""); }
