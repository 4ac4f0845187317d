#pragma once

#include "templates/w_master.h"
#include "uibase/chrome/u_st_splitbar.h"
#include "uibase/chrome/u_tb.h"
#include "uibase/grid/u_dw_custom.h"
#include "uibase/print/u_dw_print_manager.h"
#include "uipublic/controls.h"

#include <functional>

// How a window template makes a control whose events the derived window handles. The window passes make<T> with its own
// small class T; the control lives as long as the window.
template <class T> using maker = std::function<T &(ControlOwner *, const Design &)>;
template <class T> T &make(ControlOwner *owner, const Design &design) { return *new T(owner, design); }

// A window that people work in, with a toolbar along its upper edge.
//
// A window template adds buttons and grids; the window's constructor changes captions and hides buttons. A click on a
// button leaves the focus and the typed text in the grid, so an action that needs the text calls of_accept first.
class w_frame : public w_master
{
    Q_OBJECT
public:
    explicit w_frame(const WindowDesign &design = {});

    // --- saving -----------------------------------------------------------------------

    bool of_accept();                             // stores what is being typed; false when a grid refuses it
    virtual bool wf_catchup() { return true; }    // finishes what the last edit has begun; false after a message box
    virtual bool of_need_save() { return false; } // there are unsaved changes
    virtual bool of_mustask() { return of_need_save(); } // the window may not leave what it shows without a question
    virtual QString of_leavequestion(const QString &text) { return text; } // `text` asks whether to save the changes
    virtual bool of_confirmed() { return pfc_full_update() != -1; } // 是: false after a message box
    virtual void of_declined() { }                                  // 否
    // Asks whether to save the changes: true = go on, false after 取消 or a failed save. After 否 the same click asks
    // again only if something has been edited since.
    bool of_ask_save(const QString &title = "提示:", const QString &text = "数据是否需要保存?");

    // Asks about what looks wrong, before a list is saved or a document completed; false stops that.
    virtual bool wf_agreed() { return true; }
    // 0, or -1 with the reason in usemessage.stringparm: then nothing is saved.
    virtual int pfc_validate() { return 0; }
    // Called next, under the write lock: returns why the stored data no longer allow the save, or "". It must not show
    // a message box. What it reads stays true until the COMMIT.
    virtual QString pfc_recheck() { return {}; }
    // Validates, writes and commits: 1, or -1 when nothing was saved; the user has then been told.
    Q_INVOKABLE virtual int pfc_full_update();
    virtual int pfc_rollback() { return 0; } // drops unsaved changes and reads again

    // --- toolbar ----------------------------------------------------------------------

    // Adds a button to the left of `before`. Its picture is the one of that name in pic\32.
    u_tbbr &of_addbutton(const u_tbb &before, const QString &name, const QString &caption, const QString &picture,
                         std::function<void()> action);
    int pfc_setinformation(const QString &text); // shown to the right of the buttons

    virtual int pfc_btn_new_click() { return 0; }
    virtual int pfc_btn_add_click() { return 0; }
    virtual int pfc_btn_query_click() { return 0; }
    virtual int pfc_after_new() { return 0; }
    virtual int pfc_lookup(const QStringList & /*asparams*/) { return 0; } // the opener passes what to show
    virtual int pfc_before_print() { return 0; } // sets the titles of uo_print_manager, also for a preview

    int open() override;
    // Called when the window comes to the front: refreshes its lists and trees. Pending input stays.
    virtual void of_activated();
    int closequestion() override; // brings the window forward first, so that the user sees what the question is about
    bool haspending() override;   // unsaved changes, or a text that is being typed
    int resize(int, int, int) override { return of_arrange(); }

protected:
    bool of_readlists(); // reads the lists that could not be read with their grid; false after a message box
    // Called when the window comes to the front and something has been stored since the last time. A window without a
    // button that rereads its rows does so here, with of_reread. Below 0 the read has failed and will be repeated.
    virtual int of_rereadrows() { return 0; }

    // The toolbar shows the buttons in the order of these groups, with a line between groups.
    enum group { making = 1, saving, lines, finding, printing, completing, leaving };
    class button : public u_tbbr
    {
    public:
        button(w_frame *window, group place, const QString &caption, const QString &picture,
               std::function<void()> action, const QString &keys = {});
        button(w_frame *window, const u_tbb &before, const Design &design, std::function<void()> action);
        int clicked() override;

    private:
        std::function<void()> i_action;
    };
    struct information : u_st {
        using u_st::u_st;
        int other(int width, int height) override; // fills the toolbar up to the window's edge
    };

    struct splitter : u_st_splitbar {
        using u_st_splitbar::u_st_splitbar;
        int mouseup(int flags, int x, int y) override; // arranges the window again
        int other(int width, int height) override;     // likewise, when a new window size has moved the bar
    };

    struct print_manager : u_dw_print_manager {
        using u_dw_print_manager::u_dw_print_manager;
        int pfc_before_print() override
        {
            u_dw_print_manager::pfc_before_print();
            return owner<w_frame>().pfc_before_print();
        }
    };

    virtual int of_write() { return 1; } // 1 committed, -1 rolled back
    // 恢复: asks first if more than a few changes would be lost; false after 取消.
    virtual bool of_mayrestore();
    virtual bool of_prefersyes() { return true; } // otherwise 否 is preselected when the user is asked to save
    // Places the controls, for each new size of the window and after the user has moved a splitter.
    virtual int of_arrange() { return 0; }
    // Places a tree on the left, below the toolbar, and its splitter; returns where the rest begins.
    int of_arrangetree(Control &tree, Control &bar);
    int of_enter(u_dw &grid, int row); // moves the cursor to the row's first editable cell
    // Moves the cursor to the cell that has to be corrected, and returns `text`, which says why.
    virtual QString of_refuse(u_dw &grid, int row, const QString &column, const QString &text);
    void of_deletecurrent(u_dw &grid); // the table follows with the next save
    virtual int of_print(bool preview);

public:
    u_tb uo_toolbar{this};
    button uo_save{this, saving, "保存", "save", [this] { pfc_full_update(); }, "Ctrl+S"};
    button uo_rollback{this, saving, "恢复", "undo", [this] { of_mayrestore() && pfc_rollback(); }};
    button uo_print{this, printing, "打印", "print", [this] { of_print(false); }, "Ctrl+P"};
    button uo_preview{this, printing, "预览", "preview", [this] { of_print(true); }};
    button uo_exit{this, leaving, "退出", "exit", [this] { pfc_exit(); }};
    information st_inf{this, {.y = 48}};
    print_manager uo_print_manager{this}; // a template sets its grid in open

private:
    QList<quint64> revisions() const;
    quint32 i_l_version = 0;   // of the company file, when the lists were read
    QList<quint64> i_declined; // revisions of the grids when the user answered 否
};
