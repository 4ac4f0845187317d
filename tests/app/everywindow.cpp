/*
 * Clicks through the frame's whole menu tree, paints each window that opens and closes it again. A
 * sheet is found by name after the click; a dialog is handled through InDialogs while the click is
 * still running. Message boxes get their default answer and leave their text in `said`, which the
 * tests compare along with the names of windows that did not appear.
 */
#include "app/folders.h"
#include "services/m_window.h"
#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"
#include "templates/w_mismdimain.h"
#include "tests/company.h"

#include "platform/ui/lifecycle.h"

// Every item of the menu bar opens its window, which closes again without a question.
class EveryWindow : public CompanyTest
{
protected:
    EveryWindow()
    {
        registerfolders();
        m_jxc_main = menus[0].get();
        m_jxc_report = menus[1].get();
        setmessageboxhook([this](const MessageBoxCall &box) { return said.append(box.text), box.defaultbutton; });
    }
    ~EveryWindow() override
    {
        // The windows go first, while the menus, which are members, still exist.
        Lifecycle::deleteall();
        setmessageboxhook(unexpectedbox);
        m_jxc_main = m_jxc_report = nullptr;
    }

    // Returns the windows that did not open.
    QStringList visitall()
    {
        openwindow("w_mismdimain");
        auto &frame = *static_cast<w_mismdimain *>(Frame::current());
        frame.wf_opensysmenu();
        visit(frame.m_mdimain);
        EXPECT_EQ(frame.sheets().size(), 1) << "the navigation alone";
        // Keeps the test from passing on a walk that found few items.
        EXPECT_GT(visited, 90);
        return missing;
    }

    QStringList said;          // in boxes
    bool hasdocuments = false; // of each kind; then each window shows its first one and its print preview

private:
    void visit(MenuItem &item)
    {
        for (MenuItem *below : item.item())
            visit(*below);
        const auto *opener = qobject_cast<m_window *>(&item);
        if (!opener)
            return;
        const QString name = opener->opens().window;
        SCOPED_TRACE(name.toStdString());
        // Stays false if neither way below leads to a window.
        bool stood = false;
        const auto look = [&](Window &window) {
            stood = !window.widget()->grab().isNull(); // paints it
            closewindow(&window);
        };
        const InDialogs dialogs(look);
        item.clicked();
        idle();
        if (Window *window = findwindow(name)) {
            auto *document = qobject_cast<w_frame_twodw_md_3_inf_dj_with_check *>(window);
            // Next comes first, so that the preview is of a stored document.
            if (document && hasdocuments)
                click(document->uo_next), click(document->uo_preview);
            look(*window);
        }
        idle();
        EXPECT_EQ(findwindow(name), nullptr);
        visited++;
        if (!stood)
            missing.append(name);
    }

    const std::unique_ptr<Menu> menus[2] = {makemainmenu(), makereportmenu()};
    QStringList missing;
    int visited = 0;
};

TEST_F(EveryWindow, OpensOnTheDemoCompany)
{
    usedemo();
    hasdocuments = true;
    EXPECT_EQ(visitall().join(' '), "");
    EXPECT_EQ(said.join(' '), "");
}

TEST_F(EveryWindow, OpensOnAnEmptyCompanyOrSaysWhatItNeeds)
{
    // The box that asks for a warehouse comes in place of this window.
    EXPECT_EQ(visitall().join(' '), "w_ckspqc");
    EXPECT_EQ(said.join(' '), "请先填“仓库基础信息”！");
}
