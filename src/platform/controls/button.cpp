#include "platform/controls/button.h"

#include "platform/controls/shape.h"
#include "platform/ui/clicks.h"
#include "platform/ui/theme.h"

#include <QCheckBox>
#include <QPushButton>
#include <QRadioButton>

namespace
{
// Enter presses command buttons only, and arrow keys never move from one button to the next.
template <class Button> class Plain : public Button
{
public:
private:
    void keyPressEvent(QKeyEvent *event) override
    {
        switch (event->key()) {
        case Qt::Key_Left:
        case Qt::Key_Up:
        case Qt::Key_Right:
        case Qt::Key_Down:
            return event->ignore();
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (!std::is_same_v<Button, QPushButton>)
                return event->ignore();
            if (!event->isAutoRepeat())
                this->click();
            return;
        default:
            return Button::keyPressEvent(event);
        }
    }
    // A double click on a check box counts as one click; a calendar's arrow buttons are clicked quickly on purpose.
    void mousePressEvent(QMouseEvent *event) override
    {
        if (!std::is_same_v<Button, QCheckBox> || !isclickedagain())
            Button::mousePressEvent(event);
    }
    void nextCheckState() override
    {
        if constexpr (std::is_same_v<Button, QRadioButton>)
            this->setChecked(true); // a second click leaves it on
        else
            Button::nextCheckState();
    }
};

// Keeps a closing bracket or colon at the end of a caption that is left of the mark.
const QChar lefttoright(0x200e);
}

CommandButton::CommandButton(ControlOwner *owner, const Design &design) :
    Control(owner, design, new Plain<QPushButton>, 402, 84)
{
    setleast(0, theme::lineheight);
    connect(static_cast<QPushButton *>(widget()), &QPushButton::clicked, this,
            [this] { raise([this] { return clicked(); }); });
    settext(design.text);
}

void CommandButton::settext(const QString &text)
{
    Control::settext(text);
    static_cast<QPushButton *>(widget())->setText(text);
}

TickButton::TickButton(ControlOwner *owner, const Design &design, QAbstractButton *button) :
    Control(owner, design, button, 402, 72)
{
    setleast(0, theme::textheight);
    connect(button, &QAbstractButton::clicked, this, [this] { raise([this] { return clicked(); }); });
    setchecked(design.checked);
    setlefttext(design.lefttext);
    settext(design.text);
}

QAbstractButton *TickButton::button() const { return static_cast<QAbstractButton *>(widget()); }

void TickButton::settext(const QString &text)
{
    Control::settext(text);
    button()->setText(text.isEmpty() ? text : text + lefttoright);
}

bool TickButton::checked() const { return button()->isChecked(); }

void TickButton::setchecked(bool on) { button()->setChecked(on); }

bool TickButton::lefttext() const { return button()->layoutDirection() == Qt::RightToLeft; }

void TickButton::setlefttext(bool left) { button()->setLayoutDirection(left ? Qt::RightToLeft : Qt::LeftToRight); }

CheckBox::CheckBox(ControlOwner *owner, const Design &design) : TickButton(owner, design, new Plain<QCheckBox>) { }

RadioButton::RadioButton(ControlOwner *owner, const Design &design) : TickButton(owner, design, new Plain<QRadioButton>)
{
    button()->setAutoExclusive(false); // Qt groups them by parent, we by group box
    connect(button(), &QAbstractButton::toggled, this, [this](bool on) {
        for (Control *other : placedon()->controls())
            if (auto *radio = qobject_cast<RadioButton *>(other); on && radio && radio != this && radio->box() == box())
                radio->setchecked(false);
    });
}

const Control *RadioButton::box() const
{
    const QPoint centre(x() + width() / 2, y() + height() / 2);
    const Control *innermost = nullptr;
    for (const Control *other : placedon()->controls())
        if (qobject_cast<const GroupBox *>(other) &&
            QRect(other->x(), other->y(), other->width(), other->height()).contains(centre) &&
            (!innermost || other->width() < innermost->width()))
            innermost = other;
    return innermost;
}
