#include "platform/ui/messagebox.h"

#include "platform/grid/messageboxes.h"
#include "platform/ui/input.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/keyqueue.h"
#include "platform/ui/lifecycle.h"

#include <QKeyEvent>
#include <QLabel>
#include <QLayout>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScreen>
#include <QScrollBar>
#include <QShortcut>
#include <QTimer>

namespace
{
std::function<int(const MessageBoxCall &)> hook;

// In milliseconds, longer than between two letters of a word, and than a look at the paper between two cells.
constexpr int pause = 400, look = 2000;

// What a box does for each Reader.
constexpr struct {
    int deaf;             // milliseconds from its opening, in which it ignores keys
    bool forgets = false; // drops what was typed before it was open, and ignores Esc too
} readers[] = {
    {0}, {pause}, {look, true}, // until a sleeping screen shows it; many people wake one with Esc
};

struct Caption {
    QString text;
    QMessageBox::ButtonRole role;
    Qt::Key key;
};

QList<Caption> captions(Buttons buttons)
{
    const Caption ok{"确定", QMessageBox::AcceptRole, Qt::Key_O}, cancel{"取消", QMessageBox::RejectRole, Qt::Key_C},
        yes{"是", QMessageBox::YesRole, Qt::Key_Y}, no{"否", QMessageBox::NoRole, Qt::Key_N};
    switch (buttons) {
    case OK:
        return {ok};
    case OKCancel:
        return {ok, cancel};
    case YesNo:
        return {yes, no};
    case YesNoCancel:
        return {yes, no, cancel};
    }
    Q_UNREACHABLE();
}

// A letter alone presses its button, as users expect. But a user who copies from paper types on while a box opens, and
// the "n" in a name would throw away what the box asks about. So a key close to others does nothing, except Esc, and
// keys that only documents use, such as Down and Ctrl+Enter, never do anything. After such keys, or what is typed into
// cells, Enter does nothing until the user has paused for longer: otherwise the next sale would press 取消 and end in
// the one that is asked about. The box then says that this was not entered.
class Letters : public QObject
{
public:
    Letters(QMessageBox *box, Reader reader) : QObject(box), box_(*box), takesesc_(readers[reader].forgets)
    {
        pause_.setSingleShot(true);
        connect(&pause_, &QTimer::timeout, this, [this] {
            if (meant_)
                meant_->click();
        });
        if (readers[reader].deaf)
            pause_.start(readers[reader].deaf);
    }

    void add(Qt::Key letter, QPushButton *button)
    {
        buttons_.insert(letter, button);
        button->installEventFilter(this); // one of them has the keyboard
    }

private:
    void add(const QString &paragraph)
    {
        if (box_.text().endsWith(paragraph))
            return;
        box_.findChild<QLabel *>("qt_msgbox_label")->setMinimumHeight(0); // lets it grow
        box_.setText(box_.text() + "\r\n\r\n" + paragraph);
    }

    bool eventFilter(QObject *, QEvent *event) override
    {
        return event->type() == QEvent::KeyPress && takes(*static_cast<QKeyEvent *>(event));
    }

    bool takes(const QKeyEvent &key)
    {
        const int code = keycode(key.key());
        if (code == ShiftKey || code == CtrlKey || code == AltKey || (code == EscapeKey && !takesesc_) ||
            key.matches(QKeySequence::Copy)) // copies the text
            return false;
        if (key.isAutoRepeat())
            return true;
        const bool alone =
            !pause_.isActive() && !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
        static const QSet<int> pressing{EnterKey, SpaceKey, EscapeKey}, moving{TabKey, LeftKey, RightKey};
        if (alone && pressing.contains(code))
            return false;
        const bool isfirst = alone && !istypedon(key, pause);
        if (isfirst && moving.contains(code))
            return false;
        if (meant_)
            meant_->setDown(false);
        meant_ = isfirst ? buttons_.value(key.key()) : nullptr;
        if (meant_)
            meant_->setDown(true); // shows at once that the letter has been heard
        if (!meant_ && !pressing.contains(code) && !moving.contains(code)) {
            typeson_ = true;
            if (!key.text().isEmpty() && key.text().front().isPrint())
                add("刚才输入的没有录进去。");
        }
        pause_.start(std::max(typeson_ ? look : pause, pause_.remainingTime()));
        return true;
    }

    QMessageBox &box_;
    const bool takesesc_;
    bool typeson_ = false; // the keys are meant for a document
    QHash<int, QPushButton *> buttons_;
    QPushButton *meant_ = nullptr;
    QTimer pause_;
};

// A text that would push the buttons off the screen gets a scroll bar, which PageUp and PageDown move as well. The
// keyboard stays with the buttons. False for a short text, which stays in its label.
bool scrolllongtext(QMessageBox &box, QLabel *label)
{
    constexpr int wrapped = 400; // pixels, at which Qt wraps the label
    const QString text = label->text();
    const int sign = label->fontMetrics().horizontalAdvance(u'汉'),
              room = box.screen()->availableGeometry().height() * 6 / 10;
    qsizetype lines = 0; // at most
    for (const QStringView line : QStringView(text).split(u'\n'))
        lines += 1 + line.size() * sign / wrapped;
    if (lines * label->fontMetrics().lineSpacing() < room)
        return false;
    auto *scrolled = new QPlainTextEdit(text, &box);
    scrolled->setReadOnly(true);
    scrolled->setFocusPolicy(Qt::NoFocus);
    scrolled->setFixedSize(50 * sign, room);
    delete box.layout()->replaceWidget(label, scrolled);
    label->hide();
    for (const auto &[key, step] : {std::pair(Qt::Key_PageDown, QScrollBar::SliderPageStepAdd),
                                    std::pair(Qt::Key_PageUp, QScrollBar::SliderPageStepSub)})
        QObject::connect(new QShortcut(key, &box), &QShortcut::activated, scrolled,
                         [scrolled, step] { scrolled->verticalScrollBar()->triggerAction(step); });
    return true;
}
}

void setmessageboxhook(std::function<int(const MessageBoxCall &)> answer) { hook = std::move(answer); }

int messagebox(const QString &title, const QString &text, Icon icon, Buttons buttons, int defaultbutton, Reader reader)
{
    if (Lifecycle::ending)
        return 0;
    ++messageboxes;
    watchinput();
    Lifecycle::awaituser();
    const QPointer<QWidget> front = Lifecycle::leave();
    constexpr QMessageBox::Icon icons[] = {QMessageBox::Information, QMessageBox::Question, QMessageBox::Warning,
                                           QMessageBox::Critical};
    QMessageBox box(icons[icon], title, text, QMessageBox::NoButton, front);
    // MATE and Cinnamon show at once what holds up the logout, and that would cover the question.
    box.setWindowFlag(Qt::WindowStaysOnTopHint, qApp->isSavingSession());
    box.setTextFormat(Qt::PlainText);
    box.layout()->setContentsMargins(20, 18, 20, 14);
    // A single line is centred beside the icon.
    if (auto *label = box.findChild<QLabel *>("qt_msgbox_label"); !scrolllongtext(box, label))
        label->setMinimumHeight(
            qMax(label->sizeHint().height(), int(box.iconPixmap().deviceIndependentSize().height())));
    QList<QPushButton *> shown;
    auto *letters = new Letters(&box, reader);
    for (const Caption &caption : captions(buttons)) {
        QPushButton *button = box.addButton(caption.text, caption.role);
        letters->add(caption.key, button);
        shown.append(button);
    }
    box.setDefaultButton(shown.value(defaultbutton - 1, shown.first()));
    box.setEscapeButton(shown.last());
    if (hook)
        QTimer::singleShot(0, &box, [&] {
            if (QPushButton *button = shown.value(hook({title, text, icon, buttons, defaultbutton}) - 1))
                button->click();
        });
    if (readers[reader].forgets) // before the window behind gets those keys
        QObject::connect(&box, &QDialog::finished, [&box] { forgetbehind(box.windowHandle()); });
    box.exec();
    Lifecycle::outlive(box);
    Lifecycle::comeback(front);
    return int(shown.indexOf(box.clickedButton())) + 1;
}
