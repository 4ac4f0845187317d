#pragma once

#include "platform/controls/userobject.h"

class QTabWidget;

// Pages, one shown at a time. They are TabPages placed on the tab and numbered from 1.
class Tab : public Control, public ControlOwner
{
    Q_OBJECT
public:
    explicit Tab(ControlOwner *owner, const Design &design = {});

    QWidget *surface() const override { return widget(); }
    Window *ownerwindow() const override { return parentwindow(); }

    int selecttab(int page); // -1 when there is no such page

private:
    friend class TabPage;
    QTabWidget *pages() const;
};

// A page with its own controls; its text is written on the tab.
class TabPage : public UserObject
{
    Q_OBJECT
public:
    explicit TabPage(Tab *tab, const Design &design = {});

    void settext(const QString &text) override;
};
