/*
 * Logs what happens to a window and its controls as short strings in one shared list, so that a
 * test can compare a whole course of events with a single line of text. Handlers add to the list
 * through told(), and happened() joins it with spaces and empties it. The fixture clears the list
 * before a test and deletes the remaining windows after it, so form() may hand out a bare
 * reference.
 */
#pragma once

#include "platform/ui/application.h"
#include "platform/ui/lifecycle.h"
#include "tests/user.h"

#include <QLineEdit>
#include <QPushButton>

#include <utility>

// A window with three fields and two buttons that records its events, and the fixture of the tests that use it.

inline QStringList events;

// The comma lets a handler record its event and return 0 in one expression.
inline int told(const QString &event) { return events.append(event), 0; }

struct Field : Control {
    explicit Field(ControlOwner *owner, const Design &design) : Control(owner, design, new QLineEdit, 400, 72) { }

    // A result of 1 keeps the key from the line edit, 0 lets it through.
    std::function<int(int, int)> onkey; // if set, handles keydown

    int constructor() override { return told("+" + classname()); }
    int destructor() override { return told("-" + classname()); }
    int other(int, int) override { return told(classname() + QString(":%1").arg(message.number)); }
    int getfocus() override { return told(">" + classname()); }
    int losefocus() override { return told("<" + classname()); }
    int keydown(int key, int flags) override { return onkey ? onkey(key, flags) : 0; }
    bool isentry() const override { return true; }
    QString text() const override { return static_cast<QLineEdit *>(widget())->text(); }
};

struct Button : Control {
    Button(ControlOwner *owner, const Design &design, std::function<void()> function) :
        Control(owner, design, new QPushButton(design.text), 300, 84), onclick(std::move(function))
    {
        // Reads onclick at the time of the click, so a test may replace it after the window is
        // built.
        QObject::connect(static_cast<QPushButton *>(widget()), &QPushButton::clicked, this, [this] { onclick(); });
    }

    std::function<void()> onclick;
};

struct Form : Window {
    explicit Form(const WindowDesign &design = {}, std::function<void(Form &)> inopen = {}) :
        Window(design), onopen(std::move(inopen))
    {
        // The buttons are members, so they are already built when the constructor body runs.
        setdefaultbutton(&ok);
        setcancelbutton(&cancel);
    }

    std::function<void(Form &)> onopen;
    int question = 0;

    int open() override
    {
        // Recorded before the hook runs, so whatever the hook records comes after "open".
        told("open");
        if (onopen)
            onopen(*this);
        return 0;
    }
    int opened() override { return told("opened"); }
    // With question at 1 the window refuses to close.
    int closequestion() override { return told("question"), question; }
    int close() override { return told("close"); }
    int scanned(const QString &code) override
    {
        told('[' + code + ']');
        // "0012" gives 0 and is typed as well, "9200" gives UnknownCode and comes back through
        // unknownscanned(), "6901234" gives 1 and is used up.
        return code.startsWith("00") ? 0 : code.startsWith('9') ? UnknownCode : 1;
    }
    int unknownscanned(const QString &code) override { return told(code + '?'); }
    int resize(int sizetype, int, int) override { return told(QString("resize%1").arg(sizetype)); }

    // The order of Tab differs from the order of creation: b with 10 comes before a with 20 and
    // has the focus first. c has no number and Tab passes it by.
    Field a{this, {.name = "a", .x = 10, .y = 10, .taborder = 20}};
    Field b{this, {.name = "b", .x = 10, .y = 110, .taborder = 10}};
    Field c{this, {.name = "c", .x = 10, .y = 210}};
    Button ok{this, {.x = 10, .y = 310, .taborder = 30, .text = "确定"}, [this] { closewithreturn(this, "OK"); }};
    Button cancel{this, {.x = 410, .y = 310, .taborder = 40, .text = "取消"}, [this] { closewindow(this); }};
};

class Windows : public testing::Test
{
protected:
    void SetUp() override { events.clear(); }
    void TearDown() override { Lifecycle::deleteall(); }

    // The events since the last call, without focus events unless asked for.
    static std::string happened(bool focus = false)
    {
        // Focus events are removed from the shared list itself, so a later call cannot ask for
        // them.
        if (!focus)
            events.removeIf([](const QString &event) { return event.startsWith('<') || event.startsWith('>'); });
        return std::exchange(events, {}).join(' ').toStdString();
    }

    // An open window, deleted at the end of the test at the latest.
    static Form &form(const WindowDesign &design = {.windowtype = WindowType::Popup},
                      std::function<void(Form &)> inopen = {})
    {
        auto *form = new Form(design, std::move(inopen));
        openwindow(*form);
        idle(); // until it has the focus
        return *form;
    }

    static std::string focused()
    {
        // The buttons have no name in their design and come out as "Control".
        const Control *control = Lifecycle::controlof(QApplication::focusWidget());
        return control ? control->classname().toStdString() : "";
    }
};
