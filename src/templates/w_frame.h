#pragma once

#include "templates/w_master.h"
#include "uibase/chrome/u_st_splitbar.h"
#include "uibase/chrome/u_tb.h"
#include "uibase/grid/u_dw_custom.h"
#include "uibase/print/u_dw_print_manager.h"
#include "uipublic/controls.h"

#include <functional>

// How a template makes a control whose events its windows answer. A window hands over
// make<T> with its own small class T; the control lives as long as its window.
template <class T> using maker = std::function<T &(ControlOwner *, const Design &)>;
template <class T> T &make(ControlOwner *owner, const Design &design) { return *new T(owner, design); }

// A window that people work in, with a toolbar along its upper edge.
//
// A template adds its buttons and grids; a window changes captions and what is visible
// in its constructor. A click leaves the focus and the typed text in the grid, so an
// action that needs it calls of_accept first.
class w_frame : public w_master
{
    Q_OBJECT
public:
    explicit w_frame(const WindowDesign &design = {});

    // --- saving -----------------------------------------------------------------------

    bool of_accept();                             // what is being typed; false when a grid refuses it
    virtual bool wf_catchup() { return true; }    // does now what the last edit has posted; false after a message
    virtual bool of_need_save() { return false; } // there are unsaved changes
    virtual void of_declined() { }                // the user has answered 否 to the question below
    // Asks whether to save them: true = go on. A failed save and 取消 stop; 否 holds until the
    // next edit, so that nobody is asked twice, but not beyond the button that has asked.
    // It is preselected where a save can no longer succeed.
    bool of_ask_save(const QString &title = "提示:", const QString &text = "数据是否需要保存?");

    // 0, or -1 with the reason in usemessage.stringparm: then nothing is saved.
    virtual int pfc_validate() { return 0; }
    // Then, behind the write lock: why what the window has read no longer allows the save, or "".
    // It shows no box. What it reads stays true until the COMMIT.
    virtual QString pfc_recheck() { return {}; }
    // Validates, writes, commits: 1, or -1 when nothing was saved, which the user has read.
    Q_INVOKABLE virtual int pfc_full_update();
    virtual int pfc_rollback() { return 0; } // drops unsaved changes and reads again

    // --- toolbar ----------------------------------------------------------------------

    // One more button, before another one: its picture is that of pic\32.
    u_tbbr &of_addbutton(const u_tbb &before, const QString &name, const QString &caption, const QString &picture,
                         std::function<void()> action);
    int pfc_setinformation(const QString &text); // beside the buttons

    virtual int pfc_btn_new_click() { return 0; }
    virtual int pfc_btn_add_click() { return 0; }
    virtual int pfc_btn_query_click() { return 0; }
    virtual int pfc_after_new() { return 0; }
    virtual int pfc_lookup(const QStringList & /*asparams*/) { return 0; } // opened to show something
    virtual int pfc_before_print() { return 0; } // or a preview: the window sets the titles of uo_print_manager

    int open() override;
    // It comes to the front: its lists and trees show what is stored now. Pending input stays.
    virtual void of_activated();
    int closequestion() override; // in front, where the user sees what he is asked about
    bool haspending() override;   // unsaved changes, or a text that is being typed
    int resize(int, int, int) override { return of_arrange(); }

protected:
    bool of_readlists(); // those that could not be read with their grid; false after a message
    // Something has been stored since the window came forward last. One without a button that reads its
    // rows anew does so now, by of_reread. Below 0 they could not be read, and will be the next time.
    virtual int of_rereadrows() { return 0; }

    // Buttons stand in the order of these groups, with a line between.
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
        int other(int width, int height) override; // ends at the window's edge
    };

    struct splitter : u_st_splitbar {
        using u_st_splitbar::u_st_splitbar;
        int mouseup(int flags, int x, int y) override; // lays the window out anew
        int other(int width, int height) override;     // likewise, when it has given way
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
    virtual bool of_cansave() const { return true; } // false once others have changed what the window shows
    // Gives the controls their places, in each new size of the window and after the user
    // has moved a splitter.
    virtual int of_arrange() { return 0; }
    // A tree on the left, below the toolbar, and its splitter; answers where the rest begins.
    int of_arrangetree(Control &tree, Control &bar);
    int of_enter(u_dw &grid, int row); // the focus into its first editable cell
    // The focus into the cell that has to be mended; answers the text that says why.
    virtual QString of_refuse(u_dw &grid, int row, const QString &column, const QString &text);
    void of_deletecurrent(u_dw &grid); // the row, with the next save
    virtual int of_print(bool preview);

public:
    u_tb uo_toolbar{this};
    button uo_save{this, saving, "保存", "save", [this] { pfc_full_update(); }, "Ctrl+S"};
    button uo_rollback{this, saving, "恢复", "undo", [this] { pfc_rollback(); }};
    button uo_print{this, printing, "打印", "print", [this] { of_print(false); }, "Ctrl+P"};
    button uo_preview{this, printing, "预览", "preview", [this] { of_print(true); }};
    button uo_exit{this, leaving, "退出", "exit", [this] { pfc_exit(); }};
    information st_inf{this, {.y = 48}};
    print_manager uo_print_manager{this}; // a template names its grid in open

private:
    QList<quint64> revisions() const;
    quint32 i_l_version = 0;   // of the company file, when the lists were read
    QList<quint64> i_declined; // the rows as they were when the user did not want to save them
};
