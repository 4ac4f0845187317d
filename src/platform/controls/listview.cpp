/*
 * Presents entries as large icons, a list or cards on top of a QListWidget. Widget lays out the
 * places and handles the mouse, Delegate paints, and ListView holds the picture names and
 * translates between its numbers from 1 and Qt's rows from 0. An entry stores its picture as a
 * number that is looked up at each painting, so changing the picture lists changes what existing
 * entries show. A new view or width goes through arrange, whose grid size in turn gives the
 * delegate the place to paint in.
 */
#include "platform/controls/listview.h"

#include "platform/ui/colour.h"
#include "platform/ui/picture.h"
#include "platform/ui/theme.h"

#include <QListWidget>
#include <QStyledItemDelegate>

namespace
{
// An entry without GreyRole reads as false, so new entries start enabled.
enum Role { PictureRole = Qt::UserRole, NoteRole, GreyRole };

// Pixels. A card's place includes the gap around it.
constexpr int narrowestcard = 240, widestcard = 400, mostcards = 4, cardgap = 8;
constexpr QSize iconplace(112, 96);

void drawpicture(QPainter &painter, const QRect &place, const QString &name)
{
    painter.drawPixmap(place.topLeft(), loadpicture(name, place.size()));
}

QRect centred(const QRect &in, int side)
{
    return {in.left() + (in.width() - side) / 2, in.top() + (in.height() - side) / 2, side, side};
}
}

class ListView::Widget : public QListWidget
{
public:
    explicit Widget(ListView &view) : view_(view)
    {
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setVerticalScrollMode(ScrollPerPixel);
        viewport()->setAttribute(Qt::WA_Hover);
    }

    View view = LargeIcon; // here, as the widget is resized before its control is constructed

    void arrange()
    {
        setViewMode(view == SmallIcon ? ListMode : IconMode);
        // Icon mode on its own would let the user drag the entries to other places.
        setMovement(Static);
        setResizeMode(Adjust);
        setSelectionRectVisible(false);
        const int room = width() - verticalScrollBar()->sizeHint().width() - 4; // Qt keeps that much free
        // A room of 700 gives 700 / 240 = 2 cards of 350 pixels; 2000 gives 4, held to 400 each.
        // Below 240, the lower bound of 1 prevents a division by zero.
        const int card = qMin(widestcard, room / qBound(1, room / narrowestcard, mostcards));
        // A card 350 wide is 175 high. Without a grid size, sizeHint falls back to rows of one
        // line.
        setGridSize(view == Cards ? QSize(card, 70 + card * 3 / 10) : view == LargeIcon ? iconplace : QSize());
    }

private:
    // No entry gives row -1 and therefore 0.
    int entryat(const QMouseEvent *event) const { return indexAt(event->position().toPoint()).row() + 1; }

    void resizeEvent(QResizeEvent *event) override
    {
        // Before the base class, so that it lays out with the new grid.
        arrange();
        QListWidget::resizeEvent(event);
    }

    void mousePressEvent(QMouseEvent *event) override
    {
        // -1 matches no entry, so a release after another button's press raises nothing; 0
        // remembers a press outside the entries.
        pressed_ = event->button() == Qt::LeftButton ? entryat(event) : -1;
        if (pressed_ > 0)
            setCurrentRow(pressed_ - 1);
    }

    // A double click's second press comes here and leaves pressed_ at -1, so the second release
    // finds no match.
    void mouseDoubleClickEvent(QMouseEvent *) override { } // counts as one click

    void mouseMoveEvent(QMouseEvent *event) override
    {
        if (view_.underlinehot_)
            viewport()->setCursor(entryat(event) > 0 ? Qt::PointingHandCursor : Qt::ArrowCursor);
    }

    void mouseReleaseEvent(QMouseEvent *event) override
    {
        // Pressing entry 3 and releasing on 4 raises nothing, and the exchange forgets the press
        // in either case.
        if (const int entry = entryat(event); entry == std::exchange(pressed_, -1))
            view_.raise([&] { return view_.clicked(entry); });
    }

    ListView &view_;
    int pressed_ = -1;
};

class ListView::Delegate : public QStyledItemDelegate
{
public:
    // Owned by the list through its parent, as setItemDelegate does not take ownership.
    explicit Delegate(ListView &view) : QStyledItemDelegate(view.list()), view_(view) { }

private:
    QSize sizeHint(const QStyleOptionViewItem &, const QModelIndex &) const override
    {
        const QSize place = view_.list()->gridSize();
        return place.isValid() ? place : QSize(0, theme::lineheight);
    }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const bool grey = index.data(GreyRole).toBool() || !view_.enabled();
        const bool hot = option.state.testFlag(QStyle::State_MouseOver) && !grey;
        QFont font = option.font;
        font.setUnderline(hot && view_.underlinehot_ && view_.view() != Cards); // a card lights up instead
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setFont(font);
        painter->setOpacity(grey ? 0.45 : 1);
        if (view_.view() == Cards)
            card(*painter, option, index, hot);
        else
            plain(*painter, option, index);
        painter->restore();
    }

    void plain(QPainter &painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
    {
        const QRect all = option.rect;
        // Numbered from 1; 0 asks value for -1, which yields an empty name instead of failing.
        const int picture = index.data(PictureRole).toInt();
        if (option.state.testFlag(QStyle::State_Selected))
            painter.fillRect(all, theme::chosen);
        painter.setPen(textcolour(view_.textcolor()));
        if (view_.view() == SmallIcon) {
            drawpicture(painter, centred({all.topLeft(), QSize(24, all.height())}, 16),
                        view_.smallpictures_.value(picture - 1));
            painter.drawText(all.adjusted(26, 0, 0, 0), Qt::AlignVCenter, index.data().toString());
        } else {
            // The picture takes pixels 6 to 38 of the place, and the caption starts 4 below it.
            drawpicture(painter, centred({all.topLeft(), QSize(all.width(), 44)}, 32),
                        view_.largepictures_.value(picture - 1));
            painter.drawText(all.adjusted(4, 42, -4, 0), Qt::AlignHCenter | Qt::TextWordWrap, index.data().toString());
        }
    }

    // Everything on a card scales with its height.
    void card(QPainter &painter, const QStyleOptionViewItem &option, const QModelIndex &index, bool hot) const
    {
        // A place of 250 × 145 leaves a card of 234 × 129, and neighbours stand 16 pixels apart.
        const QRect all = option.rect.adjusted(cardgap, cardgap, -cardgap, -cardgap);
        // Set while the list has the focus, so the thick frame vanishes when another control takes
        // it.
        const bool current = option.state.testFlag(QStyle::State_HasFocus);
        const auto part = [&all](int percent) { return all.height() * percent / 100; };
        painter.setPen(Qt::NoPen);
        painter.setBrush(hot ? theme::rule : theme::sunken);
        painter.drawRoundedRect(all.translated(0, hot ? 4 : 2), 10, 10);
        painter.setPen(QPen(current || hot ? theme::accent : theme::rule, current ? 2 : 1));
        painter.setBrush(theme::base);
        // Half the pen's width, which keeps the line inside the card.
        const qreal inset = current ? 1 : 0.5;
        painter.drawRoundedRect(QRectF(all).adjusted(inset, inset, -inset, -inset), 10, 10);

        const QRect plate(all.left() + part(14), all.top() + part(13), part(40), part(40));
        painter.setPen(Qt::NoPen);
        QColor tint = theme::chosen;
        tint.setAlpha(current || hot ? 255 : 140);
        painter.setBrush(tint);
        painter.drawRoundedRect(plate, part(9), part(9));
        // Rounded down to a multiple of 4: a card 129 high gives 30, then 28.
        drawpicture(painter, centred(plate, part(24) / 4 * 4), view_.largepicture(index.row() + 1));

        const auto line = [&](const QString &text, const QColor &colour, int top, int pixels) {
            QFont font = painter.font();
            font.setPixelSize(pixels);
            const QRect place(plate.left(), all.top() + top, all.width() - 2 * part(14), part(20));
            painter.setFont(font);
            painter.setPen(colour);
            painter.drawText(place, Qt::AlignVCenter,
                             QFontMetrics(font).elidedText(text, Qt::ElideRight, place.width()));
        };
        line(index.data().toString(), textcolour(view_.textcolor()), part(59), 8 + part(6));
        line(index.data(NoteRole).toString(), theme::faint, part(76), 7 + part(4));
    }

    ListView &view_;
};

ListView::ListView(ControlOwner *owner, const Design &design) : Control(owner, design, new Widget(*this), 937, 584)
{
    list()->setItemDelegate(new Delegate(*this));
    list()->viewport()->setAutoFillBackground(design.backcolor != Transparent);
    list()->arrange();
    setborder(design.border == Design::OfClass ? 5 : design.border);
}

ListView::Widget *ListView::list() const { return static_cast<Widget *>(widget()); }

ListView::View ListView::view() const { return list()->view; }

void ListView::setview(View view)
{
    list()->view = view;
    list()->arrange();
}

void ListView::setborder(int border)
{
    Control::setborder(border);
    list()->setFrameShape(border > 0 ? QFrame::StyledPanel : QFrame::NoFrame);
}

int ListView::addlargepicture(const QString &name)
{
    largepictures_.append(name);
    return int(largepictures_.size());
}

int ListView::addsmallpicture(const QString &name)
{
    smallpictures_.append(name);
    return int(smallpictures_.size());
}

int ListView::deletelargepictures()
{
    largepictures_.clear();
    // The entries keep their numbers and show pictures again once new ones are added under them.
    list()->viewport()->update();
    return 1;
}

int ListView::additem(const QString &label, int picture, const QString &note)
{
    // The item appends itself to the list, so the count is its number.
    auto *item = new QListWidgetItem(label, list());
    item->setData(PictureRole, picture);
    item->setData(NoteRole, note);
    return totalitems();
}

int ListView::deleteitems()
{
    list()->clear();
    return 1;
}

int ListView::totalitems() const { return list()->count(); }

QString ListView::label(int index) const { return list()->model()->index(index - 1, 0).data().toString(); }

QString ListView::largepicture(int index) const
{
    return largepictures_.value(list()->model()->index(index - 1, 0).data(PictureRole).toInt() - 1);
}

int ListView::setitemenabled(int index, bool enabled)
{
    // An index out of range gives an invalid model index, for which setData fails. Grey changes
    // the painting; the entry can still be clicked and selected.
    return list()->model()->setData(list()->model()->index(index - 1, 0), !enabled, GreyRole) ? 1 : -1;
}

int ListView::selectedindex() const { return list()->currentRow() + 1; }

int ListView::selectitem(int index)
{
    if (index < 0 || index > totalitems())
        return -1;
    list()->setCurrentRow(index - 1);
    return 1;
}

QRect ListView::itemrect(int index) const
{
    // visualItemRect counts from the viewport, which lies inside the frame.
    return list()->visualItemRect(list()->item(index - 1)).translated(list()->viewport()->pos());
}
