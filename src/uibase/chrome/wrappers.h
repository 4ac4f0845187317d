#pragma once

// Plain controls in the program's sizes. Those in which the user types or chooses are tab stops.

#include "platform/controls/edit.h"
#include "platform/controls/listview.h"
#include "platform/controls/picturelistbox.h"
#include "platform/controls/richtextedit.h"
#include "platform/controls/scrollbar.h"
#include "uibase/chrome/u_base.h"

class u_mle : public MultiLineEdit
{
    Q_OBJECT
public:
    explicit u_mle(ControlOwner *owner, const Design &design = {}) : MultiLineEdit(owner, design.orelse(1239, 872, 10))
    {
    }
};

class u_rte : public RichTextEdit
{
    Q_OBJECT
public:
    explicit u_rte(ControlOwner *owner, const Design &design = {}) : RichTextEdit(owner, design.orelse(1111, 784, 10))
    {
    }
};

// Its first small picture is a folder.
class u_lv : public ListView
{
    Q_OBJECT
public:
    explicit u_lv(ControlOwner *owner, const Design &design = {}) : ListView(owner, design.orelse(937, 584, 10))
    {
        addsmallpicture("Custom039!");
    }
};

// Its first picture is a folder.
class u_ddplb : public DropDownPictureListBox
{
    Q_OBJECT
public:
    explicit u_ddplb(ControlOwner *owner, const Design &design = {}) :
        DropDownPictureListBox(owner, design.orelse(695, 500, 10))
    {
        addpicture("Custom039!");
    }
};

// Moves its thumb by itself.
class u_hsb : public HScrollBar
{
    Q_OBJECT
public:
    explicit u_hsb(ControlOwner *owner, const Design &design = {}) : HScrollBar(owner, design.orelse(2350, 72, 0)) { }

    int oi_lineincrease = 1, oi_pageincrease = 10;

    int lineleft() override { return move(-oi_lineincrease); }
    int lineright() override { return move(oi_lineincrease); }
    int pageleft() override { return move(-oi_pageincrease); }
    int pageright() override { return move(oi_pageincrease); }

private:
    int move(int by) { return setposition(position() + by), 0; }
};

// Leaves moving its thumb to the window.
class u_vsb : public VScrollBar
{
    Q_OBJECT
public:
    explicit u_vsb(ControlOwner *owner, const Design &design = {}) : VScrollBar(owner, design.orelse(82, 1484, 0)) { }
};

// An object to which a window can send the commands of a grid; descendants carry them out.
class u_embed : public u_base
{
    Q_OBJECT
public:
    using u_base::u_base;

    virtual int pfc_accepttext() { return 0; }
    virtual int pfc_append() { return 0; }
    virtual int pfc_delete() { return 0; }
    virtual int pfc_fillcol() { return 0; }
    virtual int pfc_filter() { return 0; }
    virtual int pfc_find() { return 0; }
    virtual int pfc_insert() { return 0; }
    virtual int pfc_update() { return 0; }
};
