#pragma once

#include "uibase/grid/u_dw_custom.h"

class u_dw_detail;

// The header that drives its lines.
//
// Registered details show what belongs to the current row. Before another one is
// current the user is asked about unsaved lines. Header and lines are saved, and
// deleted, in one transaction; a refusal leaves the table, and what the screen shows,
// as they were.
class u_dw_main : public u_dw_custom
{
    Q_OBJECT
public:
    explicit u_dw_main(ControlOwner *owner, const Design &design = {});

    // --- settings, made in constructors -------------------------------------------

    bool i_b_neededit = false;                     // the user may type
    bool i_b_needupdate = false;                   // its own rows are saved too, not only the lines
    bool i_b_allow_main_modified_changerow = true; // without a question, as long as no line has changed
    bool i_b_auto_restore = true;                  // whoever does not want to save loses the header's changes too
    bool i_b_prompt_before_delete = true;
    bool i_b_detail_must_have_data = false; // a note for the window; the grid does not look at it

    void of_register(u_dw_detail *detail); // half of the detail's of_register: it links no columns
    void of_unregister(u_dw_detail *detail) { i_dw_detail.removeOne(detail); } // it closes

    // --- unsaved changes -------------------------------------------------------------

    int of_all_accept_text(); // -1 when a grid refuses what is typed
    bool of_all_need_update() const;
    bool of_all_child_need_update() const; // in the lines
    // Asks before a row is left: 0 go on, 1 stay. Yes saves as the window does it, by
    // its pfc_full_update; on No the screen shows again what is stored.
    int of_all_changed_data_no_save(int row);
    void of_restore_row_data(int row); // as last read or saved; a new row goes
    void of_rollback();                // drops everything and reads again

    // --- rows and lines --------------------------------------------------------------

    // Accepts what is typed, writes header and lines, commits. -1 when anything is
    // refused, which the user has then read.
    int of_all_update();
    void of_full_all_update() { }                      // of_all_update leaves nothing to do
    int retrieve(const Arguments &args = {}) override; // drops unsaved changes without a question
    int insertrow(int before) override; // current at once, without lines; asks about those of the row before
    int deleterow(int row) override;    // asks, deletes with all lines, commits; writes nothing else
    int setitem(int row, Col column, const Value &value) override;
    void of_reset_detail_dw(); // takes the lines off the screen
    void of_addrow_if_need();  // into an empty grid with i_b_if_zerorow_then_addrow

    // For one detail, counted from 1 in the order of registration.
    void of_dw_detail_retrieve(int index, int row); // nothing for more than five linked columns
    // Writes the value of a header's column into a line; 0 when that column is in no pair.
    // The user is told when the line's column cannot hold it.
    int of_refresh_data_to_detail(int row, int detailrow, int index, int column, const Value &value);

    // For whoever moves the current row by code. The questions are on again behind the next
    // retrieval, and when a row has been inserted or deleted.
    void of_set_nocheck_option(bool nocheck) { i_b_nocheck = nocheck; } // without questions
    void of_set_reset_option(bool reset) { i_b_reset = reset; }         // and without lines

    // --- copies ------------------------------------------------------------------------

    // With details the current row alone, since only its lines are at hand; they go into
    // the clipboards of those details that may copy.
    void of_copy() override;
    void of_copywithdetail() { } // of_copy leaves nothing to do
    void of_pastewithdetail(const GridCore &rows);
    Q_INVOKABLE int pfc_pastewithdetail(); // what pfc_copy has copied

    // --- events ------------------------------------------------------------------------

    virtual int pfc_retrieve() { return retrieve(); } // reads the headers
    // The user has agreed to delete the row. Whatever else has to go is deleted here, in
    // the same transaction; not 0 keeps everything, and the user has read why.
    virtual int pfc_deleting(int /*row*/) { return 0; }

    int constructor() override;
    int pfc_pastefromexcel() override;
    int itemchanged(int row, const Item &dwo, const QString &data) override;
    int rowfocuschanging(int oldrow, int newrow) override;
    int rowfocuschanged(int row) override;

protected:
    void preparepopup() override;

    QList<u_dw_detail *> i_dw_detail;
    bool i_b_nocheck = false; // the row is changed by code, which asks nobody about unsaved lines
    bool i_b_reset = false;   // the next row gets no lines, whatever is stored

private:
    using States = std::vector<FullState>; // of this grid and its details
    enum class Leave { Go, Dropped, Stay };

    void handdown(int row, int column);
    void beginlines(int row);
    Leave leave(int row);
    int takeout(int row);
    bool deletelines();
    bool writeall();
    bool committed();
    States states() const;

    bool i_b_saving = false; // the save may lead to the row that it refuses, but drops no typed lines
};
