#include "platform/controls/dropdownlistbox.h"

#include "platform/ui/clicks.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <QWindow>

namespace
{
class Box : public QComboBox
{
    DropDownListBox *control() const { return static_cast<DropDownListBox *>(Lifecycle::controlof(this)); }

    // The list is made when somebody first looks at it.
    void showPopup() override
    {
        control()->raise([this] { return control()->dropdown(); });
        if (!std::exchange(listed_, true)) {
            setItemDelegate(new QStyledItemDelegate(this)); // rows as lists have them, not those of a menu
            view()->installEventFilter(this);
            view()->window()->installEventFilter(this);
            view()->window()->setAttribute(Qt::WA_NoMouseReplay); // leave does it, on each desktop
        }
        moved_ = -1;
        const int bar = count() > maxVisibleItems() ? view()->verticalScrollBar()->sizeHint().width() : 0;
        view()->setMinimumWidth(view()->sizeHintForColumn(modelColumn()) + bar); // names are seen whole
        QComboBox::showPopup();
    }

    static bool isletter(const QKeyEvent &key)
    {
        return !key.text().isEmpty() && key.text().front().isPrint() && key.key() != Qt::Key_Space;
    }

    // What is typed leads to the first entry that begins so, else to one with these initials, as in the cells of grids.
    // The same letter again leads to the next one. -1 for none.
    int search(const QKeyEvent &letter, int from)
    {
        constexpr ulong pause = 1000; // in milliseconds; what comes later is another word
        const bool goeson = letter.timestamp() - std::exchange(typedat_, letter.timestamp()) < pause;
        const QString word = goeson ? typed_ + letter.text() : letter.text();
        const int row = entryfor(word, 0);
        if (typed_ == letter.text() && (row < 0 || !goeson))
            return entryfor(typed_, from + 1);
        typed_ = word;
        return row;
    }

    int entryfor(const QString &typed, int from) const
    {
        for (const bool byinitials : {false, true})
            for (int i = from; i < from + count(); i++) {
                const QString entry = itemText(i % count());
                if ((byinitials ? control()->initials(entry) : entry).startsWith(typed, Qt::CaseInsensitive))
                    return i % count();
            }
        return -1;
    }

    void focusInEvent(QFocusEvent *event) override
    {
        typed_.clear(); // whoever comes back begins anew
        QComboBox::focusInEvent(event);
    }

    void keyPressEvent(QKeyEvent *event) override
    {
        if (!isletter(*event))
            return QComboBox::keyPressEvent(event);
        if (const int row = search(*event, currentIndex()); row >= 0 && row != currentIndex()) {
            setCurrentIndex(row);
            emit activated(row);
        }
    }

    // Tab in the open list takes the entry, as Enter does, and goes on. So does a press elsewhere behind an arrow or a
    // letter.
    bool eventFilter(QObject *list, QEvent *event) override
    {
        if (list != view())
            return (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick) &&
                leave(*static_cast<QMouseEvent *>(event));
        if (event->type() == QEvent::InputMethodQuery) { // letters are for the search, not for pinyin
            static_cast<QInputMethodQueryEvent *>(event)->setValue(Qt::ImEnabled, false);
            return true;
        }
        const auto *pressed = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event) : nullptr;
        const int key = pressed ? pressed->key() : 0;
        if ((key == Qt::Key_Up || key == Qt::Key_Down) && !(pressed->modifiers() & Qt::AltModifier)) {
            list->event(event);
            moved_ = view()->currentIndex().row(); // which the mouse changes on its way, too
            return true;
        }
        if (pressed && isletter(*pressed)) { // one that leads nowhere leaves the choice, wherever the mouse rests
            const int chosen = moved_ < 0 ? currentIndex() : moved_, row = search(*pressed, chosen);
            if (row >= 0)
                moved_ = row;
            view()->setCurrentIndex(model()->index(row < 0 ? chosen : row, modelColumn()));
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
        if (isclickedagain()) // the first of several quick clicks has opened it
            return true;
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
    int moved_ = -1; // the entry that an arrow or a letter has led to in the open list
    QString typed_;
    ulong typedat_ = 0; // the last letter of it
};
}

DropDownListBox::DropDownListBox(ControlOwner *owner, const Design &design) : Control(owner, design, new Box, 677, 516)
{
    setleast(0, theme::lineheight);
    constexpr int shortlist = 10; // is seen whole: people take what they see for all there is
    box()->setMaxVisibleItems(qMax(shortlist, unittoypix(height() - shownheight()) / theme::textheight));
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
