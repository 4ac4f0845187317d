#pragma once

// The program's global objects and constants. The objects exist before main begins;
// the start-up and the login fill them.

#include "services/n_cst_appmanager.h"
#include "services/n_cst_bmpsrv.h"
#include "services/n_cst_external_function.h"
#include "services/n_cst_filesrv.h"
#include "services/n_cst_logininf.h"
#include "services/n_tr.h"

#include <functional>

extern n_tr sqlca; // the connection to the company file in use
extern n_cst_appmanager gnv_app;
extern n_cst_logininf gnv_logininf;
extern n_cst_bmpsrv gnv_bmpsrv;
inline constexpr n_cst_external_function gnv_ext_fun;
inline constexpr n_cst_filesrv gnv_filesrv;

// From higher folders. Code that uses one includes the header of its class.
class n_custom_message;
class n_cst_spec;
class Frame;
class Menu;
extern n_custom_message usemessage;
extern n_cst_spec gnv_spec;
extern Frame *gw_sysmdi;                // null until the frame is open
extern Menu *m_jxc_main, *m_jxc_report; // made before the frame opens

// Whether a user may use a menu item, given the menu's root and the item's path. If not,
// and showmessage is true, a box says why. Set by the folder that holds the privileges.
extern std::function<bool(const QString &root, const QString &item, const QString &user, bool showmessage)>
    f_validate_privilege;

// Where users add entries to a drop-down list, given the name of its definition: 基础数据 → 商品基础信息. Empty for
// other lists. Set by the folder that holds the menus.
extern std::function<QString(const QString &list)> f_wherenew;

inline const QString mainroot = QStringLiteral("01"), reportroot = QStringLiteral("02"); // of the menus

inline const QString gci_provider = QStringLiteral("01"), gci_client = QStringLiteral("02"); // p_khxxb.khlx
constexpr int ptshd = 1;             // t_user_paper.id of the documents' paper
constexpr int custompapersize = 256; // paper.size for a width and height that the user has set
constexpr int completed = 100;       // stat of a document

constexpr int gci_windowindex = 0;
// Results of functions, and of events.
constexpr int gci_success = 1, gci_user_canceled = 2, gci_failure = -1;
constexpr int gci_no_action = 0, gci_continue_action = 0, gci_prevent_action = 1, gci_wait_action = 2;
constexpr int gci_dbms_eas = 1, gci_dbms_mss = 2, gci_dbms_ora = 3; // kinds of databases

// Places in the list of texts that describes an entry of a code list.
enum { paparent = 1, paval, pavallimit, padisplay, padisplaylimit, padefaultvalue, patheend };

constexpr int gci_grid_currentrow_color = 16777215, gci_grid_title_color = 16777215, gci_dw_modified_color = 16711680;
constexpr int gcl_splitbar_color = 14608367, gcl_tbb_mouseover_color = -1;
constexpr int color_btnface = 15; // for of_getsyscolor
constexpr int sm_cxhscroll = 21;  // for of_getsystemmetrics

// Values of message.number.
constexpr int wm_lbuttondown = 513, wm_lbuttonup = 514, wm_capturechanged = 533;
constexpr int em_setmargins = 211, ec_rightmargin = 2;
constexpr int wm_usermsg = 2000;
constexpr int wm_parentresize = 2001;  // the window's size has changed
constexpr int wm_elipsis_click = 2002; // the button inside an edit

inline bool g_b_debug = false;  // for developers; nothing sets it
inline bool g_b_server = false; // this machine serves the company to others; set by the start-up

// The classes of the two menus.
inline const QString g_s_main_menu = QStringLiteral("m_jxc_main"), g_s_report_menu = QStringLiteral("m_jxc_report");

// In the application folder: the template of new companies, and the demo company as it was
// built. Both are only ever copied.
inline const QString g_s_tpl_file = QStringLiteral("dbsupport/vantortpl");
inline const QString g_s_demo_file = QStringLiteral("dbsupport/demo");

// Keys of the settings.
inline const QString rootpos = QStringLiteral("HKEY_LOCAL_MACHINE\\Software\\Quendra\\Vantorel");
inline const QString historypos = rootpos + QStringLiteral("\\Option\\History");
inline const QString splitbarsavepos = rootpos + QStringLiteral("\\Option\\Splitbar");
inline const QString dwprinter = rootpos + QStringLiteral("\\Option\\DWPrinter");
inline const QString dwpapersize = rootpos + QStringLiteral("\\Option\\DWPaperSize");
inline const QString dworientation = rootpos + QStringLiteral("\\Option\\DWOrientation");
inline const QString dwzoompos = rootpos + QStringLiteral("\\Option\\DWZOOMPOS");
inline const QString dwmargin = rootpos + QStringLiteral("\\Option\\DWMargin");
inline const QString dwcolwidthsavepos = QStringLiteral("DWCol"); // the name of the file of column widths
