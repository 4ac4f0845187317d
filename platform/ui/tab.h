#pragma once

#include "platform/ui/userobject.h"

class QTabWidget;

// Pages one over the other. They are TabPages placed on it and count from 1.
class Tab : public Control, public ControlOwner
{
    Q_OBJECT
public:
    explicit Tab(ControlOwner *owner, const Design &design = {});

    QWidget *surface() const override { return widget(); }
    Window *ownerwindow() const override { return parentwindow(); }

    int selectedtab() const; // 0 without pages
    int selecttab(int page); // raises selectionchanged when it is another one; -1 when there is no such page

    virtual int selectionchanged(int /*oldpage*/, int /*newpage*/) { return 0; }

private:
    friend class TabPage;
    QTabWidget *pages() const;

    int shown_ = 0;
};

// A page with its own controls; its text is written on the tab.
class TabPage : public UserObject
{
    Q_OBJECT
public:
    explicit TabPage(Tab *tab, const Design &design = {});

    void settext(const QString &text) override;
};
