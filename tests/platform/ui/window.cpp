#include "platform/ui/application.h"
#include "platform/ui/frame.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/testing.h"

#include <QLineEdit>
#include <QPushButton>

#include <gtest/gtest.h>

namespace
{
QStringList events;

std::string happened() { return std::exchange(events, {}).join(' ').toStdString(); }

// Tells its events by the name that it was given.
struct Field : Control {
    explicit Field(ControlOwner *owner, const Design &design = {.name = "late"}) :
        Control(owner, design, new QLineEdit, 400, 72)
    {
    }
    int told(const char *event) const { return events.append(classname() + "." + event), 0; }
    int constructor() override { return told("constructor"); }
    int destructor() override { return told("destructor"); }
    int other(int, int) override { return told("other"); }
    bool isentry() const override { return true; }
    QString text() const override { return static_cast<QLineEdit *>(widget())->text(); }
};

struct Button : Control {
    std::function<void()> clicked;
    Button(ControlOwner *owner, const Design &design, std::function<void()> function) :
        Control(owner, design, new QPushButton(design.text), 300, 84), clicked(std::move(function))
    {
        QObject::connect(static_cast<QPushButton *>(widget()), &QPushButton::clicked, this, [this] { clicked(); });
    }
};

struct Form : Window {
    Form(const WindowDesign &design = {}) : Window(design) { }
    std::function<void(Form &)> inopen;
    int question = 0;

    int open() override
    {
        events.append("open");
        post(this, [] { events.append("posted"); });
        if (inopen)
            inopen(*this);
        return 0;
    }
    int opened() override { return events.append("opened"), 0; }
    int closequestion() override { return events.append("question"), question; }
    int close() override { return events.append("close"), 0; }
    int resize(int sizetype, int, int) override { return events.append(QString("resize%1").arg(sizetype)), 0; }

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
};

TEST_F(Windows, RaiseTheirEventsInOrder)
{
    registerclass("sheet", [] { return new Form; });
    Window *sheet = opensheet("sheet");
    ASSERT_TRUE(sheet);
    EXPECT_EQ(happened(), "a.constructor b.constructor c.constructor open opened resize0 a.other b.other c.other");
    runposted();
    EXPECT_EQ(happened(), "posted");
    EXPECT_EQ(opensheet("sheet"), sheet);
    static_cast<Form *>(sheet)->question = 1;
    EXPECT_EQ(closewindow(sheet), -1);
    static_cast<Form *>(sheet)->question = 0;
    EXPECT_EQ(closewindow(sheet), 1);
    EXPECT_TRUE(isinvalid(sheet));
    EXPECT_EQ(happened(), "question question close a.destructor b.destructor c.destructor");
    EXPECT_EQ(opensheet("nothing"), nullptr);
}
}
