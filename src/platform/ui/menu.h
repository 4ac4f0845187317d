#pragma once

#include <QList>
#include <QObject>
#include <QPoint>
#include <QString>

#include <functional>
#include <optional>

class Control;
class QMenuBar;

struct MenuDesign {
    QString name = {};
    QString text = {}; // "&" marks the key, "-" alone is a separator
    char key = 0;      // a letter that a menu shows after the text; with Alt it opens a group of the bar
    QString microhelp = {}, tag = {};
    QString toolbaritemname = {}, toolbaritemdownname = {}; // pictures
    bool visible = true, enabled = true;
    bool group = false; // opens a list even if that is empty
};

// A command, or a group that opens further items. A hidden item is left out, a disabled one is grey.
class MenuItem : public QObject
{
    Q_OBJECT
public:
    explicit MenuItem(const MenuDesign &design = {}) : design_(design) { }

    QString classname() const; // its path, such as m_main.m_goods.m_stock
    MenuItem *parent() const { return qobject_cast<MenuItem *>(QObject::parent()); }
    const QList<MenuItem *> &item() const { return items_; }
    // Takes ownership of the item, and adds it at the end or before another. An item that already belongs to a
    // different menu is shown in both, and keeps its parent and its path.
    void additem(MenuItem *item, MenuItem *before = nullptr);

    QString name() const { return design_.name; }
    QString text() const { return design_.text; }
    void settext(const QString &text);
    char key() const { return design_.key; }
    QString microhelp() const { return design_.microhelp; }
    QString tag() const { return design_.tag; }
    QString toolbaritemname() const { return design_.toolbaritemname; }
    QString toolbaritemdownname() const { return design_.toolbaritemdownname; }
    bool visible() const { return design_.visible; }
    void setvisible(bool visible);
    bool enabled() const { return design_.enabled; }
    void setenabled(bool enabled);
    bool isgroup() const { return design_.group || !items_.isEmpty(); }

    virtual int clicked() { return 0; }
    virtual int opening() { return 0; } // the items below it are about to be shown

    // Shows the items below it at the mouse pointer, or at a place on the screen with the first one selected, for the
    // keyboard. Returns 1 once the chosen item has run, 0 if none was chosen.
    int popmenu(std::optional<QPoint> place = {});

signals:
    void changed();        // its text, or whether it is enabled
    void visiblechanged(); // whether it shows at all
    void listchanged();    // which items show below it

private:
    MenuDesign design_;
    QList<MenuItem *> items_;
};

// A whole menu, created by its class name. The paths of its items begin with the name in its design.
class Menu : public MenuItem
{
    Q_OBJECT
public:
    using MenuItem::MenuItem;
};

// Shows the menu in a bar, and updates the bar when the menu changes.
void showmenu(MenuItem &menu, QMenuBar &bar);

// Raises the event when the user presses the menu key in a control, or Shift+F10 where such a key is missing. A menu
// that the event pops up shows at the current item or cell, not at the mouse pointer.
void onmenukey(Control &control, const std::function<int()> &event);
