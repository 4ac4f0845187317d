#include "platform/ui/messagebox.h"

#include "platform/grid/messageboxes.h"
#include "platform/ui/input.h"
#include "platform/ui/lifecycle.h"

#include <QLabel>
#include <QLayout>
#include <QMessageBox>
#include <QPushButton>
#include <QShortcut>
#include <QTimer>

namespace
{
std::function<int(const MessageBoxCall &)> hook;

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
}

void setmessageboxhook(std::function<int(const MessageBoxCall &)> answer) { hook = std::move(answer); }

int messagebox(const QString &title, const QString &text, Icon icon, Buttons buttons, int defaultbutton)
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
    // A single line stands beside the middle of the sign.
    auto *label = box.findChild<QLabel *>("qt_msgbox_label");
    label->setMinimumHeight(qMax(label->sizeHint().height(), int(box.iconPixmap().deviceIndependentSize().height())));
    QList<QPushButton *> shown;
    for (const Caption &caption : captions(buttons)) {
        QPushButton *button = box.addButton(caption.text, caption.role);
        // The letter alone presses it, as people are used to.
        QObject::connect(new QShortcut(caption.key, &box), &QShortcut::activated, button,
                         [button] { button->click(); });
        shown.append(button);
    }
    box.setDefaultButton(shown.value(defaultbutton - 1, shown.first()));
    box.setEscapeButton(shown.last());
    if (hook)
        QTimer::singleShot(0, &box, [&] {
            if (QPushButton *button = shown.value(hook({title, text, icon, buttons, defaultbutton}) - 1))
                button->click();
        });
    box.exec();
    Lifecycle::outlive(box);
    Lifecycle::comeback(front);
    return int(shown.indexOf(box.clickedButton())) + 1;
}
