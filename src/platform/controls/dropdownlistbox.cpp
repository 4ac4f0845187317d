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

    // The list is set up when it is first opened.
    void showPopup() override
    {
        control()->raise([this] { return control()->dropdown(); });
        if (!std::exchange(listed_, true)) {
            setItemDelegate(new QStyledItemDelegate(this)); // rows as in a list, not as in a menu
            view()->installEventFilter(this);
            view()->window()->installEventFilter(this);
            view()->window()->setAttribute(Qt::WA_NoMouseReplay); // leave() forwards the click, on every desktop
        }
        moved_ = -1;
        const int bar = count() > maxVisibleItems() ? view()->verticalScrollBar()->sizeHint().width() : 0;
        view()->setMinimumWidth(view()->sizeHintForColumn(modelColumn()) + bar); // so that no name is cut off
        QComboBox::showPopup();
    }

    static bool isletter(const QKeyEvent &key)
    {
        return !key.text().isEmpty() && key.text().front().isPrint() && key.key() != Qt::Key_Space;
    }

    // Returns the first entry that begins with what is typed, otherwise the first with these initials, as in the cells
    // of grids. The same letter again finds the next one. Returns -1 for none.
    int search(const QKeyEvent &letter, int from)
    {
        constexpr ulong pause = 1000; // in milliseconds; a later letter begins a new word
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
        typed_.clear(); // each visit starts a new search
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

    // In the open list Tab chooses the entry, as Enter does, and moves on. A click elsewhere chooses the entry only
    // after an arrow key or a letter.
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
            moved_ = view()->currentIndex().row(); // the mouse changes the current index, too
            return true;
        }
        if (pressed && isletter(*pressed)) { // without a match the choice stays, wherever the mouse is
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

    // A press outside the list closes it and also acts where it lands. By default, Qt on X11 only closes the list.
    bool leave(const QMouseEvent &press)
    {
        if (view()->window()->rect().contains(press.position().toPoint()))
            return false;
        if (isclickedagain()) // the first of these quick clicks opened the list
            return true;
        hidePopup();
        if (moved_ >= 0) {
            setCurrentIndex(moved_);
            emit activated(moved_);
        }
        const QPointF at = press.globalPosition(), here = window()->mapFromGlobal(at);
        QMouseEvent again(press.type(), here, at, press.button(), press.buttons(), press.modifiers());
        // Sent at once, as the release may already be queued, but not to a window behind a box that the choice opened.
        if (isActiveWindow() && !rect().contains(mapFromGlobal(at).toPoint()))
            QCoreApplication::sendEvent(window()->windowHandle(), &again);
        return true;
    }

    // Without the focus, the wheel is meant to scroll the surroundings and must not change the choice.
    void wheelEvent(QWheelEvent *event) override
    {
        if (hasFocus())
            QComboBox::wheelEvent(event);
        else
            event->ignore();
    }

    bool listed_ = false;
    int moved_ = -1; // entry reached with an arrow key or a letter in the open list
    QString typed_;
    ulong typedat_ = 0; // time of its last letter
};
}

DropDownListBox::DropDownListBox(ControlOwner *owner, const Design &design) : Control(owner, design, new Box, 677, 516)
{
    setleast(0, theme::lineheight);
    constexpr int shortlist = 10; // never scrolls: users take what they see for all there is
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
    box()->setCurrentIndex(shown); // by default Qt shows the first entry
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
