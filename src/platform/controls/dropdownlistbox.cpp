#include "platform/controls/dropdownlistbox.h"

#include "platform/ui/lifecycle.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QStyledItemDelegate>
#include <QWindow>

namespace
{
class Box : public QComboBox
{
    // The list is made when somebody first looks at it.
    void showPopup() override
    {
        auto *list = static_cast<DropDownListBox *>(Lifecycle::controlof(this));
        list->raise([list] { return list->dropdown(); });
        if (!std::exchange(listed_, true)) {
            setItemDelegate(new QStyledItemDelegate(this)); // rows as lists have them, not those of a menu
            view()->installEventFilter(this);
            view()->window()->installEventFilter(this);
            view()->window()->setAttribute(Qt::WA_NoMouseReplay); // leave does it, on each desktop
        }
        moved_ = -1;
        QComboBox::showPopup();
    }

    // Tab in the open list takes the entry, as Enter does, and goes on. So does a press elsewhere behind an arrow.
    bool eventFilter(QObject *list, QEvent *event) override
    {
        if (list != view())
            return event->type() == QEvent::MouseButtonPress && leave(*static_cast<QMouseEvent *>(event));
        const auto *pressed = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event) : nullptr;
        const int key = pressed ? pressed->key() : 0;
        if ((key == Qt::Key_Up || key == Qt::Key_Down) && !(pressed->modifiers() & Qt::AltModifier)) {
            list->event(event);
            moved_ = view()->currentIndex().row(); // which the mouse changes on its way, too
            return true;
        }
        if (key != Qt::Key_Tab && key != Qt::Key_Backtab)
            return QComboBox::eventFilter(list, event);
        QKeyEvent enter(QEvent::ShortcutOverride, Qt::Key_Return, {});
        QCoreApplication::sendEvent(list, &enter);
        return Lifecycle::movefocus(*Lifecycle::windowof(this), key == Qt::Key_Tab);
    }

    // A press outside of the list also does what it does elsewhere. On X11 Qt would only close the list.
    bool leave(const QMouseEvent &press)
    {
        if (view()->window()->rect().contains(press.position().toPoint()))
            return false;
        hidePopup();
        if (moved_ >= 0) {
            setCurrentIndex(moved_);
            emit activated(moved_);
        }
        const QPointF at = press.globalPosition(), here = window()->mapFromGlobal(at);
        QMouseEvent again(press.type(), here, at, press.button(), press.buttons(), press.modifiers());
        // At once, since the release may be waiting; but not beneath a box that has come with the choice.
        if (isActiveWindow() && !rect().contains(mapFromGlobal(at).toPoint()))
            QCoreApplication::sendEvent(window()->windowHandle(), &again);
        return true;
    }

    // Whoever scrolls what lies beside it chooses nothing by that.
    void wheelEvent(QWheelEvent *event) override
    {
        if (hasFocus())
            QComboBox::wheelEvent(event);
        else
            event->ignore();
    }

    bool listed_ = false;
    int moved_ = -1; // the entry that an arrow has led to in the open list
};
}

DropDownListBox::DropDownListBox(ControlOwner *owner, const Design &design) : Control(owner, design, new Box, 677, 516)
{
    setleast(0, theme::lineheight);
    box()->setMaxVisibleItems(qMax(3, unittoypix(height() - shownheight()) / theme::textheight));
    box()->addItems(design.items);
    settext(design.text);
    connect(box(), &QComboBox::activated, this,
            [this](int index) { raise([this, index] { return selectionchanged(index + 1); }); });
}

QComboBox *DropDownListBox::box() const { return static_cast<QComboBox *>(widget()); }

QString DropDownListBox::text() const { return box()->currentText(); }

void DropDownListBox::settext(const QString &text)
{
    box()->setCurrentIndex(box()->findText(text, Qt::MatchExactly | Qt::MatchCaseSensitive));
}

QString DropDownListBox::text(int entry) const { return box()->itemText(entry - 1); }

int DropDownListBox::totalitems() const { return box()->count(); }

int DropDownListBox::additem(const QString &text)
{
    const int shown = box()->currentIndex();
    box()->addItem(text);
    box()->setCurrentIndex(shown); // Qt shows the first one by itself
    return box()->count();
}

int DropDownListBox::reset()
{
    box()->clear();
    return 1;
}

int DropDownListBox::selectitem(int entry)
{
    if (entry < 0 || entry > box()->count())
        return -1;
    box()->setCurrentIndex(entry - 1);
    return entry;
}
