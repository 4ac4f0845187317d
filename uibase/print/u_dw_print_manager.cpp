/*
 * Keeps a grid's print titles and detail height in an ini file, with a section for each pair of
 * window class and data object. of_setinputdw attaches the grid and loads the stored values over
 * the designed ones. of_showsettitle remembers the current values, opens the dialog and has
 * of_savetitle write only what differs.
 */
#include "uibase/print/u_dw_print_manager.h"

#include "platform/system/profile.h"
#include "platform/ui/window.h"
#include "platform/value/convert.h"
#include "platform/value/units.h"
#include "services/messages.h"
#include "uibase/data/n_custom_message.h"

using namespace Qt::StringLiterals;

u_dw_print_manager::u_dw_print_manager(ControlOwner *owner) : u_base(owner, {.visible = false}) { }

void u_dw_print_manager::of_setinputdw(u_dw *grid)
{
    if (!grid || grid == printgridview)
        return;
    // An empty id marks the first grid. The designed values must be saved before of_loadtitle
    // overwrites them, so that a later grid starts from them and not from its predecessor's
    // titles.
    if (i_s_dw_id.isEmpty()) {
        i_design = *this;
        i_i_designheight = detailheight;
    }
    printgridview = grid;
    grid->i_u_dw_pm = this;
    i_s_dw_id = parentwindow()->classname() + grid->dataobject();
    of_loadtitle();
}

int u_dw_print_manager::pfc_before_print()
{
    if (i_dw_keyword)
        of_getkeyworddatafromdw(*i_dw_keyword);
    return 0;
}

// --- titles -----------------------------------------------------------------------------

// A section for each print id. A double quote is stored as $%.
static const QString titlefile = u"dwTitle.ini"_s, storedquote = u"$%"_s, heightkey = u"DetailHeight"_s;

void u_dw_print_manager::of_loadtitle()
{
    for (const print_place &place : print_places) {
        const QString design = i_design.*place.text;
        QString text = profilestring(titlefile, i_s_dw_id, place.key, design);
        // A text equal to the design is taken unchanged, so a $% in the design itself does not
        // turn into a quote.
        this->*place.text = text == design ? design : text.replace(storedquote, "\""_L1);
    }
    const int height = whole(profilestring(titlefile, i_s_dw_id, heightkey));
    // A missing or zero height falls back to the design, and others are held between 4 and 999, so
    // a stored 2 becomes 4.
    detailheight = height > 0 ? std::clamp(height, 4, 999) : i_i_designheight;
}

// The file belongs to the machine, while a window's own titles may name the company.
// So these are never stored.
int u_dw_print_manager::of_savetitle(const print_texts &before, int heightbefore) const
{
    QList<std::pair<QString, QString>> changed;
    for (const print_place &place : print_places)
        if (QString text = this->*place.text; text != before.*place.text)
            changed.append({place.key, text.replace(u'"', storedquote)});
    if (detailheight != heightbefore)
        changed.append({heightkey, QString::number(detailheight)});
    // Having nothing to write counts as success, so the caller shows no message.
    return changed.isEmpty() ? 1 : setprofilestrings(titlefile, i_s_dw_id, changed);
}

int u_dw_print_manager::of_showsettitle()
{
    // The copies must be made before the dialog opens, as this object is handed to it and they are
    // what the result is compared with.
    const print_texts before = *this;
    const int heightbefore = detailheight;
    usemessage.powerobjectparm = this;
    openwindow(u"w_dw_settitle"_s);
    if (of_savetitle(before, heightbefore) != 1)
        f_msgerr(u"打印标题无法保存，只在本窗口关闭前有效！"_s);
    return 0;
}

int u_dw_print_manager::of_getdetailheightunit() const
{
    // An unset height counts as 8 millimetres: 8 * 960 / 254 gives 30 pixels in whole numbers,
    // which are then converted to units.
    const int millimetres = detailheight > 0 ? detailheight : 8;
    return ypixtounit(millimetres * 960 / 254); // 96 pixels an inch
}
