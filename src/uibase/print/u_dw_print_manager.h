#pragma once

#include "uibase/chrome/u_base.h"
#include "uibase/print/n_dw_print_manager.h"

// A grid for the printable copy of another: it has no menu and no colours of its own, and nothing about it is stored.
class u_dw_printcopy : public u_dw
{
public:
    using u_dw::u_dw;
    int constructor() override; // without scroll bars, since its pages have their own
    int destructor() override { return 0; }
    int other(int, int) override { return 0; }
    int resize(int, int, int) override { return 0; }
    // What cannot be computed prints empty; no box may open while a page is painted.
    int error(int, const QString &, const QString &, const QString &, int, int) override { return 0; }
};

// Prints one grid of its window, as a ruled table with titles and footnotes. Invisible.
//
// The window assigns the settings and the fixed titles in its constructor, and titles that depend on the data in
// pfc_before_print. What the user sets in 打印标题设置 is stored in dwTitle.ini and replaces the fixed titles, but not
// those of pfc_before_print. A print without a main title gets the title of its window.
//
// With i_b_use_keyword the user may open 打印标题设置, titles may name the cells of another grid's current row, as in
// "单号：" + [单号], and lines and band heights follow the texts.
class u_dw_print_manager : public u_base, public print_settings, public print_titles
{
    Q_OBJECT
public:
    explicit u_dw_print_manager(ControlOwner *owner);

    bool i_b_orgprint = false; // the grid as it is, without titles
    int detailheight = 8;      // of a row, in millimetres

    // Each grid has titles of its own. Null and the current grid change nothing.
    void of_setinputdw(u_dw *grid);
    QString i_s_dw_id; // window class and grid definition: the key of all that is stored about the print

    // Reads the values of the keywords. -1 cancels the print; the reason is in usemessage.stringparm.
    virtual int pfc_before_print();
    // Both begin with pfc_before_print. They return false with the reason, but true if the user cancels.
    bool of_print(QString &aserr);
    bool of_preview(QString &aserr);
    virtual bool of_makeprint(u_dw &copy, QString &aserr); // only builds the copy
    n_dw_print_manager &of_getnprintmanager() { return i_nvo_print_manager; }

    u_dw_printcopy dw_output{this, {.name = "dw_output", .visible = false}};
    QPointer<u_dw> outputgridview; // the last copy that of_makeprint has built, for descendants that add to it

    // --- titles ---------------------------------------------------------------------

    int of_showsettitle() override; // opens 打印标题设置 and stores the user's changes
    int of_getdetailheightunit() const;

    // --- keywords -------------------------------------------------------------------

    void of_setkeyworddw(u_dw *grid) { i_dw_keyword = grid; } // its current row has the values
    // Adds a keyword for each column with a heading, [客户], and for the further columns of its list, [客户*电话].
    void of_decodekeywordfromdw(const GridCore &grid);
    void of_getkeyworddatafromdw(const u_dw &grid);
    void of_addkeyword(const QString &name, const QString &display);
    void of_setkeyworddata(const QString &name, const QString &value);
    QStringList of_getkeyword() const { return i_s_keyword; }
    QStringList of_getkeyworddata() const { return i_s_keyworddata; }
    // Returns the expression with each keyword replaced by its value.
    QString of_replacekeywordtodata(const QString &expression) const;

    QStringList i_s_keyworddisplay;

private:
    bool of_prepare(QString &aserr);
    void of_calclevelcount();
    void of_calcbandheight();
    void of_settitle();
    void of_trytitles(const u_dw &copy);
    QString of_profilestring(const QString &key, const QString &standard) const;
    int of_setprofilestring(const QString &key, QString text) const;
    void of_loadtitle();
    int of_savetitle(const print_texts &before, int heightbefore) const;

    n_dw_print_manager i_nvo_print_manager;
    QPointer<u_dw> printgridview, i_dw_keyword;
    QStringList i_s_keyword, i_s_keyworddata; // in the order of i_s_keyworddisplay
    print_texts i_design;                     // the window's own titles, saved by the first of_setinputdw
    int i_i_designheight = 0;
};
