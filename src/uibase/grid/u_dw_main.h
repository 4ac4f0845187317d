#pragma once

#include "uibase/grid/u_dw_custom.h"

class u_dw_detail;

// The header grid, which controls its details: the grids with the lines.
//
// Registered details show what belongs to the current row. Before another row becomes current the user is asked about
// unsaved lines. Header and lines are saved, and deleted, in one transaction; if it fails, the tables and the screen
// stay as they were.
class u_dw_main : public u_dw_custom
{
    Q_OBJECT
public:
    explicit u_dw_main(ControlOwner *owner, const Design &design = {});

    // --- settings, made in constructors -------------------------------------------

    bool i_b_neededit = false;                     // the user may type
    bool i_b_needupdate = false;                   // its own rows are saved too, not only the lines
    bool i_b_allow_main_modified_changerow = true; // a changed header is left without a question if no line changed
    bool i_b_auto_restore = true;                  // answering No also drops the header's changes
    bool i_b_prompt_before_delete = true;
    QString i_s_name_col;                   // by which that question names the row, if it has lines
    QString i_s_line_button;                // the caption of the button that deletes only a line
    bool i_b_detail_must_have_data = false; // for the window; the grid ignores it

    void of_register(u_dw_detail *detail); // called by the detail's of_register, which also links the columns
    void of_unregister(u_dw_detail *detail) { i_dw_detail.removeOne(detail); } // when it closes

    // --- unsaved changes -------------------------------------------------------------

    int of_all_accept_text(); // -1 when a grid refuses what is typed
    bool of_all_need_update() const;
    bool of_all_child_need_update() const; // of the lines only
    // Asks about unsaved changes before a row is left: 0 go on, 1 stay. Yes saves with the window's pfc_full_update, or
    // with of_all_update if it has none; after No the screen shows again what is stored.
    int of_all_changed_data_no_save(int row);
    void of_restore_row_data(int row); // as last read or saved; a new row is removed
    void of_rollback();                // drops all changes and reads again

    // --- rows and lines --------------------------------------------------------------

    // Accepts what is typed, writes header and lines, commits. -1 after a message box if anything is refused.
    int of_all_update();
    void of_full_all_update() { }                      // of_all_update leaves nothing to do
    int retrieve(const Arguments &args = {}) override; // drops unsaved changes without a question
    int insertrow(int before) override;                // current at once, without lines; first asks about unsaved ones
    int deleterow(int row) override;                   // asks, deletes with all lines, commits; writes nothing else
    int setitem(int row, Col column, const Value &value) override;
    void of_reset_detail_dw(); // removes the lines from the screen
    void of_addrow_if_need();  // into an empty grid with i_b_if_zerorow_then_addrow

    // For one detail, counted from 1 in the order of registration.
    void of_dw_detail_retrieve(int index, int row); // does nothing for more than five linked columns
    // Copies the value of a header's column to a line; 0 if that column is in no pair. A message box reports a value
    // that the line's column cannot hold.
    int of_refresh_data_to_detail(int row, int detailrow, int index, int column, const Value &value);

    // For code that moves the current row. Questions are asked again after the next retrieval, insertion or deletion.
    void of_set_nocheck_option(bool nocheck) { i_b_nocheck = nocheck; } // without questions
    void of_set_reset_option(bool reset) { i_b_reset = reset; }         // and without showing lines

    // --- copies ------------------------------------------------------------------------

    // With details only the current row, since no other lines are loaded; each detail with i_b_can_copy copies its own.
    void of_copy() override;
    void of_copywithdetail() { } // of_copy leaves nothing to do
    void of_pastewithdetail(const GridCore &rows);
    Q_INVOKABLE int pfc_pastewithdetail(); // what pfc_copy has copied

    // --- events ------------------------------------------------------------------------

    virtual int pfc_retrieve() { return retrieve(); } // reads the headers
    // The user has agreed to delete the row. Overrides delete what else belongs to it, in the same transaction. To keep
    // everything, they show the reason and return anything but 0.
    virtual int pfc_deleting(int /*row*/) { return 0; }

    int constructor() override;
    int pfc_pastefromexcel() override;
    int itemchanged(int row, const Item &dwo, const QString &data) override;
    int rowfocuschanging(int oldrow, int newrow) override;
    int rowfocuschanged(int row) override;

protected:
    void preparepopup() override;

    QList<u_dw_detail *> i_dw_detail;
    bool i_b_nocheck = false; // code moves the current row, without questions about unsaved lines
    bool i_b_reset = false;   // rows become current without showing lines

private:
    using States = std::vector<FullState>; // of this grid and its details
    enum class Leave { Go, Dropped, Stay };

    void handdown(int row, int column);
    void beginlines(int row);
    Leave leave(int row);
    QString linesdeletedwith(int row) const;
    int takeout(int row);
    bool deletelines();
    bool writeall();
    bool committed();
    States states() const;

    bool i_b_saving = false;
};
