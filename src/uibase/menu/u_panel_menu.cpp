/*
 * Paints the top items of a menu as a column of titles and shows beside it the list control of the
 * open group. Clicks and keys lead to of_opengroup(), which calls the hook, swaps the lists
 * through showgroup() and then runs a title that is a command. Lists are opened on the parent
 * window when first needed and kept by group number in iuo_pmlv until the menu is replaced or the
 * panel goes. The open title, the one reached by keys and the one under the mouse are tracked
 * separately.
 */
#include "uibase/menu/u_panel_menu.h"

#include "platform/ui/application.h"
#include "platform/ui/colour.h"
#include "platform/ui/picture.h"
#include "platform/ui/theme.h"
#include "platform/ui/window.h"
#include "platform/value/units.h"
#include "services/globals.h"

namespace
{
constexpr int picturelead = 20, picturerise = 5; // how far left of and above a title its picture begins
}

u_panel_menu::u_panel_menu(ControlOwner *owner, const Design &design) : u_base(owner, design.orelse(3675, 2400, 10)) { }

int u_panel_menu::constructor()
{
    // The font comes first, because of_setmenu() measures the titles with it.
    settextsize(-ii_font_size);
    of_setmenu(is_menu);
    return 0;
}

// Otherwise the window keeps lists without widgets.
int u_panel_menu::destructor()
{
    closelists();
    return 0;
}

void u_panel_menu::closelists()
{
    for (u_panel_menu_lv *list : std::as_const(iuo_pmlv))
        parentwindow()->closeuserobject(list);
}

int u_panel_menu::of_setmenu(const QString &classname)
{
    if (classname.isEmpty())
        return -1;
    is_menu = classname;
    // Held as a plain object until the cast proves that it is a menu; anything else is deleted on
    // return.
    std::unique_ptr<QObject> made(createobject(classname));
    if (!qobject_cast<MenuItem *>(made.get()))
        return -1;
    // This deletes the previous menu made here while its lists still exist. They refer to its
    // items through QPointer, so they see null until of_setmenu() closes them. A menu passed in by
    // pointer never becomes owned.
    im_own.reset(static_cast<MenuItem *>(made.release()));
    return of_setmenu(im_own.get());
}

int u_panel_menu::of_setmenu(MenuItem *menu)
{
    if (!menu)
        return -1;
    // Must precede the refill of iuo_pmlv, which drops the only pointers to the old lists.
    closelists();
    is_menu = menu->classname();
    im_menu = {*menu, n_menuitems::WithSeparators};
    iuo_pmlv.fill(nullptr, im_menu.of_count());
    for (int group = 1; group <= im_menu.of_count(); ++group)
        connect(im_menu.of_item(group), &MenuItem::changed, widget(), qOverload<>(&QWidget::update));
    // A longest title of 95 pixels against ii_m_iw = 70 gives 25: titles and their pictures grow
    // by that much, and the lists move from 200 to 225.
    ii_extra = qMax(0, im_menu.of_widest(widget()->fontMetrics()) - ii_m_iw);
    ii_mouseover = 0;
    ii_cpg = 0;
    // Goes past of_opengroup() on purpose: the hook is not called, and a first title that is a
    // command is not run by merely showing the menu.
    showgroup(im_menu.of_isgroup(1) && im_menu.of_isenabled(1) ? 1 : 0);
    return of_setinit(true);
}

int u_panel_menu::of_setinit(bool inited)
{
    ib_inited = inited;
    return 1;
}

// Group 0 asks for position -1, for which value() returns null. A command has null too, as its
// place is never filled.
u_panel_menu_lv *u_panel_menu::of_getlist() const { return iuo_pmlv.value(ii_cpg - 1); }

int u_panel_menu::of_opengroup(int group)
{
    if (!im_menu.of_isenabled(group))
        return -1;
    if (group == ii_cpg)
        return 1;
    // ii_cpg still names the old group while the hook runs, and its result does not stop the
    // change.
    pfc_main_menu_clicked(group);
    showgroup(group);
    if (!im_menu.of_isgroup(group))
        im_menu.of_run(group);
    return 1;
}

void u_panel_menu::showgroup(int group)
{
    if (u_panel_menu_lv *left = of_getlist()) {
        // Hiding a widget that has the focus makes Qt pass it on to some other widget, so the
        // panel takes it first.
        if (left->widget()->hasFocus())
            setfocus();
        left->setvisible(false);
    }
    ii_keyed = ii_cpg = group;
    widget()->update();
    if (!im_menu.of_isgroup(group))
        return;
    // A reference into the array, so the assignment below stores the new list. A list destroyed
    // elsewhere reads as null and is made again.
    QPointer<u_panel_menu_lv> &list = iuo_pmlv[group - 1];
    if (!list) {
        list = qobject_cast<u_panel_menu_lv *>(parentwindow()->openuserobject(is_listclass, 0, 0));
        Q_ASSERT(list);
        gnv_ext_fun.of_setparent(list, this);
        list->of_setmenu(im_menu.of_item(group));
        connect(list, &u_panel_menu_lv::leftedge, this, &Control::setfocus);
    }
    of_placelist(*list);
    list->setvisible(true);
}

void u_panel_menu::of_placelist(u_panel_menu_lv &list)
{
    list.setpos(xpixtounit(ii_i_x + ii_extra), ypixtounit(ii_i_y));
}

QRect u_panel_menu::of_gethotarea(int group) const
{
    // With the defaults the pitch is 18 + 16 = 34. Group 1 covers 42 to 75 and group 2 begins at
    // 50 + 34 - 8 = 76, so the areas touch and no click falls between titles.
    const int pitch = ii_m_ih + ii_m_ili;
    return {ii_m_x, ii_m_y + pitch * (group - 1) - ii_m_ili / 2, ii_m_iw + ii_extra, pitch};
}

int u_panel_menu::groupat(int x, int y) const
{
    for (int group = 1; group <= im_menu.of_count(); ++group)
        if (of_gethotarea(group).contains(unittoxpix(x), unittoypix(y)))
            return group;
    return 0;
}

int u_panel_menu::mousedown(int, int x, int y)
{
    // Posted, as Qt gives the focus to the panel after this event, and a command may want it elsewhere.
    post(this, [this, group = groupat(x, y)] { of_opengroup(group); });
    return 0;
}

int u_panel_menu::mousemove(int, int x, int y)
{
    const int group = groupat(x, y);
    setpointer(im_menu.of_isenabled(group) ? "HyperLink!" : "Arrow!");
    const int before = ii_mouseover;
    // Off the titles, the mark goes only in the 20 pixels to their left, where the pictures stick
    // out. Leaving on another side, such as towards the list, keeps it.
    if (ib_displaymouseover && group > 0)
        ii_mouseover = group;
    else if (ib_displaymouseover && groupat(x + xpixtounit(picturelead), y) > 0)
        ii_mouseover = 0;
    if (ii_mouseover != before)
        widget()->update();
    return 0;
}

// Moves to the next title that is not grey, wrapping at the ends. A command waits for Enter.
void u_panel_menu::step(int by)
{
    const int count = im_menu.of_count();
    for (int tried = 0; tried < count; ++tried) {
        // With 4 titles, Down goes from 4 to 4 % 4 + 1 = 1, and Up from 1 or 0 to 4. The loop
        // makes at most `count` tries, so it ends even if every title is grey.
        ii_keyed = by > 0 ? ii_keyed % count + 1 : ii_keyed > 1 ? ii_keyed - 1 : count;
        if (im_menu.of_isenabled(ii_keyed))
            break;
    }
    if (im_menu.of_isgroup(ii_keyed))
        of_opengroup(ii_keyed);
    widget()->update();
}

int u_panel_menu::keydown(int key, int)
{
    if (key == UpKey || key == DownKey)
        step(key == DownKey ? 1 : -1);
    else if (key == EscapeKey && ib_supportescapekey)
        raiseevent(parentwindow(), "pfc_exit");
    else if ((key == EnterKey || key == SpaceKey || key == RightKey) && ii_keyed == ii_cpg && of_getlist())
        of_getlist()->setfocus();
    else if (key == EnterKey || key == SpaceKey)
        post(this, [this] { of_opengroup(ii_keyed); });
    else
        return 0;
    return 1;
}

int u_panel_menu::paint(QPainter &painter)
{
    of_paintground(painter);
    for (int group = 1; group <= im_menu.of_count(); ++group) {
        // The underline and colour of one title, or what an override sets, must not carry over to
        // the next.
        painter.save();
        of_painttitle(painter, group);
        painter.restore();
    }
    return 0;
}

void u_panel_menu::of_paintground(QPainter &painter) { painter.drawPixmap(0, 0, loadpicture("pic\\tatol.jpg")); }

void u_panel_menu::of_painttitle(QPainter &painter, int group)
{
    // Takes the half gap off again: the area of group 1 begins at 42, its title at 50.
    const QRect hot = of_gethotarea(group), title(hot.left(), hot.top() + ii_m_ili / 2, hot.width(), ii_m_ih);
    const bool open = group == ii_cpg;
    const bool marked = group == ii_mouseover || (group == ii_keyed && widget()->hasFocus());
    painter.drawPixmap(title.left() - picturelead, title.top() - picturerise, ii_fontbackpic_width + ii_extra,
                       ii_fontbackpic_height, loadpicture(open ? istr_mainpicfocus : istr_mainpicnormal));
    QFont font = painter.font();
    font.setUnderline(marked && im_menu.of_isenabled(group));
    painter.setFont(font);
    const int colour = open ? il_focus_color : marked ? il_mouseover_color : il_m_color;
    painter.setPen(im_menu.of_isenabled(group) ? textcolour(colour) : theme::faint);
    painter.drawText(title, Qt::AlignVCenter | Qt::TextDontClip, im_menu.of_text(group));
}
