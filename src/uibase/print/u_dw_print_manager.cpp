/*
 * Prints or previews a grid through a copy that the engine lays out. Taking a grid fixes the print
 * id and loads the titles stored under it; of_makeprint then hands settings and titles to the
 * engine and runs its steps in their fixed order. Titles exist twice: here as the user typed them,
 * in the engine as expressions with keywords replaced. Changes made in the title window go to the
 * ini file, and what is not stored there falls back to the design of the window.
 */
#include "uibase/print/u_dw_print_manager.h"

#include "platform/system/profile.h"
#include "platform/ui/window.h"
#include "platform/value/convert.h"
#include "platform/value/units.h"
#include "services/messages.h"
#include "uibase/data/n_custom_message.h"

using namespace Qt::StringLiterals;

int u_dw_printcopy::constructor()
{
    sethscrollbar(false);
    setvscrollbar(false);
    return 0;
}

u_dw_print_manager::u_dw_print_manager(ControlOwner *owner) : u_base(owner, {.visible = false}) { }

void u_dw_print_manager::of_setinputdw(u_dw *grid)
{
    if (!grid || grid == printgridview)
        return;
    // True only for the first grid. The design must be saved before of_loadtitle overwrites the
    // texts, so that a later grid falls back to it and not to the titles of the grid before.
    if (i_s_dw_id.isEmpty()) {
        if (const QString name = parentwindow()->title(); maintitle.isEmpty() && !name.isEmpty())
            maintitle = quoted(name);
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

bool u_dw_print_manager::of_prepare(QString &aserr)
{
    // A descendant can cancel with -1 and leave its reason in stringparm.
    const bool ready = pfc_before_print() != -1;
    aserr = ready ? QString() : usemessage.stringparm;
    return ready;
}

bool u_dw_print_manager::of_print(QString &aserr)
{
    const bool printed = of_prepare(aserr) && of_makeprint(dw_output, aserr) && dw_output.print(aserr) == 1;
    dw_output.setdataobject({}); // releases the rows
    return printed;
}

bool u_dw_print_manager::of_preview(QString &aserr)
{
    if (!of_prepare(aserr))
        return false;
    usemessage.powerobjectparm = this;
    openwindow(u"w_dw_preview"_s);
    return true;
}

bool u_dw_print_manager::of_makeprint(u_dw &copy, QString &aserr)
{
    if (!printgridview) {
        aserr = u"无效的打印对象"_s;
        return false;
    }
    outputgridview = &copy;
    n_dw_print_manager &engine = i_nvo_print_manager;
    engine.i_s_dw_id = i_s_dw_id;
    engine.of_setinputgridview(printgridview);
    engine.of_setoutputgridview(&copy);
    if (i_b_orgprint || !printgridview->definition().isgridstyle()) {
        if (!engine.of_copyasitis(aserr))
            return false;
    } else {
        if (i_b_use_keyword) {
            of_calclevelcount();
            of_calcbandheight();
        }
        // Copies the settings part alone. It has to follow the level counts and precede
        // of_settitle, which replaces the raw texts in the engine by expressions; of_setbandheight
        // then looks at these to drop empty lines.
        static_cast<print_settings &>(engine) = *this;
        of_settitle();
        engine.i_i_detailheight_unit = of_getdetailheightunit();
        engine.of_setbandheight(titlebandheight, footerbandheight);
        if (!engine.of_gridtofree(i_b_autogroup, aserr))
            return false;
        // Needs the finished copy to evaluate against, and must come before of_settext turns the
        // texts into fields.
        of_trytitles(copy);
        engine.of_settext();
    }
    engine.of_init();
    engine.of_sharedddw();
    return true;
}

// --- titles -----------------------------------------------------------------------------

void u_dw_print_manager::of_calclevelcount()
{
    i_i_title_level_count = lastline(print_place::title);
    i_i_footer_level_count = lastline(print_place::footnote);
}

void u_dw_print_manager::of_calcbandheight()
{
    // Two title lines give 260 units. The engine needs at least 70 * 3.5 = 245 for them, so 260
    // stands.
    titlebandheight = i_i_title_level_count * 80 + 100;
    footerbandheight = i_i_footer_level_count * 80 + 100;
}

// The engine needs expressions. A text without quotes, such as 0571-5550100, becomes a literal.
void u_dw_print_manager::of_settitle()
{
    for (const print_place &place : print_places) {
        const QString &text = this->*place.text;
        const bool plain = !text.isEmpty() && !text.contains(u'"') && !text.contains(u'\'');
        i_nvo_print_manager.*place.text = of_replacekeywordtodata(plain ? quoted(text) : text);
    }
}

// A title that the finished copy cannot compute becomes a literal too.
void u_dw_print_manager::of_trytitles(const u_dw &copy)
{
    // Starts again from the typed text, as the engine's version already has its keywords replaced.
    for (const print_place &place : print_places)
        if (QString &title = i_nvo_print_manager.*place.text; !title.isEmpty() && !copy.computes(title, 1))
            title = of_replacekeywordtodata(quoted(this->*place.text));
}

// dwTitle.ini has a section for each print id. A double quote is stored as $%.
static const QString titlefile = u"dwTitle.ini"_s, storedquote = u"$%"_s, heightkey = u"DetailHeight"_s;

QString u_dw_print_manager::of_profilestring(const QString &key, const QString &standard) const
{
    QString text = profilestring(titlefile, i_s_dw_id, key, standard);
    // Only stored text is decoded; a default that contains $% itself stays as it is.
    return text == standard ? standard : text.replace(storedquote, "\""_L1);
}

int u_dw_print_manager::of_setprofilestring(const QString &key, QString text) const
{
    return setprofilestring(titlefile, i_s_dw_id, key, text.replace(u'"', storedquote));
}

void u_dw_print_manager::of_loadtitle()
{
    for (const print_place &place : print_places)
        this->*place.text = of_profilestring(place.key, i_design.*place.text);
    const int height = whole(of_profilestring(heightkey, {}));
    // A stored 2 becomes 4 and 1200 becomes 999; zero or less means the design height.
    detailheight = height > 0 ? std::clamp(height, 4, 999) : i_i_designheight;
}

// Stores only what the user has changed: the file belongs to the machine, while a window's own titles may name the
// company.
int u_dw_print_manager::of_savetitle(const print_texts &before, int heightbefore) const
{
    for (const print_place &place : print_places)
        if (this->*place.text != before.*place.text && of_setprofilestring(place.key, this->*place.text) != 1)
            return -1;
    return detailheight == heightbefore ? 1 : of_setprofilestring(heightkey, QString::number(detailheight));
}

int u_dw_print_manager::of_showsettitle()
{
    // Taken before the window opens, since the window gets this object itself to work on.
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
    const int millimetres = detailheight > 0 ? detailheight : 8;
    // Multiplies first to keep whole numbers exact: 8 mm give 7680 / 254 = 30 pixels.
    return ypixtounit(millimetres * 960 / 254); // 96 pixels per inch
}
