#include "services/globals.h"

Frame *gw_sysmdi = nullptr;
Menu *m_jxc_main = nullptr, *m_jxc_report = nullptr;

std::function<bool(const QString &root, const QString &item, const QString &user, bool showmessage)>
    f_validate_privilege;
std::function<QString(const QString &list)> f_wherenew = [](const QString &) { return QString(); };
