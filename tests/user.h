#pragma once

// What the user does with boxes and dialogs in a test. An unexpected one fails the test.

#include "platform/ui/application.h"
#include "platform/ui/testing.h"
#include "tests/platform/print.h"

#include <QStringList>

#include <gtest/gtest.h>

#include <initializer_list>

inline int unexpectedbox(const MessageBoxCall &call)
{
    ADD_FAILURE() << "unexpected message box: " << call.text.toStdString();
    return call.defaultbutton;
}

inline QString unexpectedfiledialog(const FileDialogCall &call)
{
    ADD_FAILURE() << "unexpected file dialog: " << call.title.toStdString();
    return {};
}

inline void unexpecteddialog(Window &window)
{
    ADD_FAILURE() << "unexpected dialog: " << window.title().toStdString();
    closewindow(&window);
}

// Presses these buttons, one for each message box to come: Answers answers{2, 1};
class Answers
{
public:
    Answers(std::initializer_list<int> buttons) : buttons_(buttons)
    {
        setmessageboxhook([this](const MessageBoxCall &call) {
            texts.append(call.text);
            return buttons_.isEmpty() ? unexpectedbox(call) : buttons_.takeFirst();
        });
    }
    Answers(const Answers &) = delete;
    ~Answers()
    {
        EXPECT_TRUE(buttons_.isEmpty()) << "fewer message boxes than expected";
        setmessageboxhook(unexpectedbox);
    }

    QStringList texts; // of the boxes shown

private:
    QList<int> buttons_;
};

// Runs `work` in every dialog that opens; it has to close the dialog.
class InDialogs
{
public:
    explicit InDialogs(std::function<void(Window &)> work)
    {
        setdialoghook([work](Window &window) {
            work(window);
            if (!isinvalid(&window))
                unexpecteddialog(window);
        });
    }
    InDialogs(const InDialogs &) = delete;
    ~InDialogs() { setdialoghook(unexpecteddialog); }
};
