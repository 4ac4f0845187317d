#include "platform/ui/waittext.h"

#include "platform/ui/lifecycle.h"
#include "platform/ui/theme.h"

#include <QLabel>

namespace
{
QPointer<QLabel> label;
}

// It lies on the window instead of being one, since a new window shows nothing
// until the event loop works again.
void showwait(const QString &text)
{
    QWidget *front = Lifecycle::front();
    if (!front)
        return;
    if (!label || label->parentWidget() != front) {
        delete label;
        label = new QLabel(front);
        label->setTextFormat(Qt::PlainText);
        label->setAlignment(Qt::AlignCenter);
        label->setStyleSheet(QString("background: %1; color: %2; border: 1px solid %3; padding: 16px 28px")
                                 .arg(theme::base.name(), theme::ink.name(), theme::accent.name()));
    }
    label->setText(text);
    label->adjustSize();
    QRect place = label->rect();
    place.moveCenter(front->rect().center());
    label->move(place.topLeft());
    label->show();
    label->raise();
    label->repaint();
}

void closewait() { delete label; }
