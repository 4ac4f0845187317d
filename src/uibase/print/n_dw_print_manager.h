#pragma once

#include "uibase/grid/u_dw.h"
#include "uibase/print/print_settings.h"

// The engine of a print manager: copies a grid with columns side by side into free form, as a ruled table with titles
// and footnotes.
//
// The copy shares the rows of the grid, which is never changed. The owner sets both grids and the settings, whose texts
// must all be expressions here, and then takes the steps in the order below.
class n_dw_print_manager : public print_settings
{
public:
    QString i_s_dw_id;             // the key of printer and page settings
    int i_i_detailheight_unit = 0; // row height, in layout units
    bool i_b_newpage = true;       // for each group

    // Return -1 for null, and keep the previous grid.
    int of_setinputgridview(u_dw *grid);
    int of_setoutputgridview(u_dw *grid);
    u_dw *of_getinputdw() const { return i_dw_inputdw; }
    u_dw *of_getoutputdw() const { return i_dw_outputdw; }
    bool of_assigned() const { return i_dw_inputdw && i_dw_outputdw; }

    void of_setbandheight(int titleheight, int footerheight); // raised to what their texts need
    bool of_gridtofree(bool abgroup, QString &aserr);
    void of_settext(); // titles and footnotes
    void of_init();    // printer and page, as the user has set them
    void of_sharedddw();

    // Replaces the first three steps: the copy looks like the grid.
    bool of_copyasitis(QString &aserr);
    QString of_clonedw();         // makes the grid its own copy; returns "" or an error
    void of_refreshoutgridview(); // refreshes the preview of the copy

    // Returns the definition text with one more group around all others: by i_s_groupby, or of `rows` rows if that is
    // empty.
    QString of_dwgroup(QString syntax, int rows, bool newpage) const;
    // Changes the number of rows in a text that is grouped by rows; "" for any other text.
    static QString of_fixedpagerows(QString syntax, int rows, bool newpage);

    void of_getobjects(const GridCore &grid); // appends the names of its objects to i_s_objects
    QStringList i_s_objects;
    // For descendants that name the outermost objects of a grid; here both texts stay unchanged.
    void of_getlrobj(const GridCore & /*grid*/, QString & /*left*/, QString & /*right*/) const { }

private:
    // Steps while the copy is in grid style, where heading and totals follow their column.
    bool of_copy(QString &aserr);
    void of_hidecols();
    void of_hidecolifnull();
    void of_invisiblecoltozerowidth();
    void of_undress(); // already in free form
    void of_setpage();
    void of_fitcolumns();
    void of_sharewidth(int change, int excess);
    // Steps in free form.
    void of_movecoltitle();
    QString of_bandheights(bool abgroup) const;
    void of_drawline(bool abgroup);
    void of_recreateline(const QString &name);
    void of_coltitletocompute();
    QString of_texttocompute(const QString &name) const;

    const Definition &copy() const { return i_dw_outputdw->definition(); }
    QList<const GridObject *> printed(const QString &band) const; // from left to right
    QList<const GridObject *> cells() const;                      // columns and computed fields of a row
    int titlewidth() const;
    int contentwidth(const GridObject &cell) const;

    QPointer<u_dw> i_dw_inputdw, i_dw_outputdw;
    int i_i_titleheight = 0, i_i_footerheight = 0;
    int i_i_headheight = 0;   // titles and headings
    int i_i_totalsheight = 0; // at the top of the summary
    int i_i_dwwidth = 0;      // of the table
    int i_i_orientation = 0;  // of the sheet; set before long texts widen the table
};
