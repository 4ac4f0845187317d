/*
 * Gives the program a flat look of its own on top of Qt's Fusion style. apply() sets a proxy
 * style, palettes, fonts and an event filter on the application, which must exist by then. From
 * then on Qt calls the style's overrides when it measures or paints a widget. They hand the shapes
 * to the free functions, which build most of them from box() and stroke(), and pass the rest on to
 * Fusion. Some labels go to Fusion as changed copies of their option, with other colours or a
 * shorter text.
 */
#include "platform/ui/theme.h"

#include "platform/ui/application.h"
#include "platform/ui/font.h"
#include "platform/ui/picture.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QCheckBox>
#include <QProxyStyle>
#include <QRadioButton>
#include <QStyleFactory>
#include <QStyleOption>
#include <QToolTip>

namespace
{
using namespace theme;

// Flat shapes in place of Fusion's gradients. Only what looks different is drawn
// here; sizes, texts and behaviour stay Fusion's.
class Style : public QProxyStyle
{
public:
    Style() : QProxyStyle(QStyleFactory::create("Fusion")) { }

    int pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const override;
    QRect subElementRect(SubElement element, const QStyleOption *option, const QWidget *widget) const override;
    QIcon standardIcon(StandardPixmap icon, const QStyleOption *option, const QWidget *widget) const override;
    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
                  QStyleHintReturn *result) const override;
    void drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                       const QWidget *widget) const override;
    void drawControl(ControlElement element, const QStyleOption *option, QPainter *painter,
                     const QWidget *widget) const override;
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex *option, QPainter *painter,
                            const QWidget *widget) const override;
};

bool has(const QStyleOption *option, QStyle::StateFlag flag) { return option->state.testFlag(flag); }

// Whether the button is to be filled with the accent colour. False for an option that is not a
// button's, and for a disabled default button, which then looks like other disabled ones.
bool isdefault(const QStyleOption *option)
{
    const auto *button = qstyleoption_cast<const QStyleOptionButton *>(option);
    return button && has(option, QStyle::State_Enabled) && button->features.testFlag(QStyleOptionButton::DefaultButton);
}

// A box with a line of one pixel around it.
void box(QPainter *painter, const QRect &rect, const QColor &fill, const QColor &line, qreal radius = 3)
{
    radius = qMin(radius, qMin(rect.width(), rect.height()) / 2.0); // Qt makes an ellipse of a greater one
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(line);
    painter->setBrush(fill);
    // A pen of one pixel lies half on each side of its path. Moving the path in by 0.5 puts the
    // line on whole pixels: for a width of 20 it runs from 0.5 to 19.5 and covers pixels 0 and 19,
    // with no blur and nothing outside rect.
    painter->drawRoundedRect(QRectF(rect).adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
    painter->restore();
}

// A tick or an arrow: a line through points given for a square of 16, drawn in the middle of rect.
void stroke(QPainter *painter, const QRect &rect, const QColor &colour, std::initializer_list<QPointF> points,
            qreal width = 1.5)
{
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    // Moves the square of 16 without scaling it: in a rect of 30 by 20 at the origin the middle is
    // (15, 10), and the square starts at (7, 2).
    painter->translate(QRectF(rect).center() - QPointF(8, 8));
    painter->setPen(QPen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter->drawPolyline(QPolygonF(points));
    painter->restore();
}

void down(QPainter *painter, const QRect &rect, const QColor &colour)
{
    stroke(painter, rect, colour, {{4.5, 6.5}, {8, 10}, {11.5, 6.5}});
}

void up(QPainter *painter, const QRect &rect, const QColor &colour)
{
    stroke(painter, rect, colour, {{4.5, 9.5}, {8, 6}, {11.5, 9.5}});
}

// Two arrows to the right, for a menu bar that is too narrow for its menus.
QPixmap more()
{
    QPixmap picture(16, 16);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    stroke(&painter, picture.rect(), ink, {{4, 4.5}, {7.5, 8}, {4, 11.5}});
    stroke(&painter, picture.rect(), ink, {{8.5, 4.5}, {12, 8}, {8.5, 11.5}});
    return picture;
}

QColor frameof(const QStyleOption *option)
{
    // Tested first, so that a disabled control never gets the accent frame, even if its focus
    // state is set.
    if (!has(option, QStyle::State_Enabled))
        return rule;
    return has(option, QStyle::State_HasFocus) ? accent : frame;
}

void button(const QStyleOption *option, QPainter *painter)
{
    // State_On is a toggle button that is switched on. It looks like one that is held down, and
    // both win over hovering.
    const bool pressed = has(option, QStyle::State_Sunken) || has(option, QStyle::State_On);
    const bool hovered = has(option, QStyle::State_MouseOver);
    // An accent frame would hardly show on the accent fill, so here the focus makes the line
    // darker instead: 150 against 110.
    if (isdefault(option))
        return box(painter, option->rect,
                   pressed       ? accent.darker(120)
                       : hovered ? accent.lighter(112)
                                 : accent,
                   accent.darker(has(option, QStyle::State_HasFocus) ? 150 : 110));
    const bool enabled = has(option, QStyle::State_Enabled);
    box(painter, option->rect, !enabled ? surface : pressed ? rule : hovered ? sunken : base, frameof(option));
}

void checkbox(const QStyleOption *option, QPainter *painter)
{
    const bool enabled = has(option, QStyle::State_Enabled);
    const QColor full = enabled ? accent : faint;
    if (has(option, QStyle::State_On)) {
        box(painter, option->rect, full, full);
        stroke(painter, option->rect, base, {{4.7, 8.2}, {7.1, 10.6}, {11.5, 5.6}}, 1.8);
    } else {
        box(painter, option->rect, enabled ? base : surface, frameof(option));
    }
}

void radiobutton(const QStyleOption *option, QPainter *painter)
{
    const bool enabled = has(option, QStyle::State_Enabled), on = has(option, QStyle::State_On);
    const QColor full = enabled ? accent : faint;
    // box() cuts the radius of 99 down to half the side: a square of 14 becomes a circle of radius
    // 7, and the dot, 3 pixels further in on each side, one of radius 4.
    box(painter, option->rect, enabled ? base : surface, on ? full : frameof(option), 99);
    if (on)
        box(painter, option->rect.adjusted(3, 3, -3, -3), full, full, 99);
}

void scrollbar(const QStyleOptionSlider *option, QPainter *painter, const QStyle *style, const QWidget *widget)
{
    painter->fillRect(option->rect, base);
    QRect handle = style->subControlRect(QStyle::CC_ScrollBar, option, QStyle::SC_ScrollBarSlider, widget);
    if (option->maximum == option->minimum)
        return;
    // Leaves 2 pixels free around the handle: of the 12 that pixelMetric() gives the bar's
    // thickness, 8 are left, with ends rounded by a radius of 4.
    handle.adjust(2, 2, -2, -2);
    const bool active = has(option, QStyle::State_Sunken) || has(option, QStyle::State_MouseOver);
    const QColor colour = active ? faint : frame;
    box(painter, handle, colour, colour, 99);
}

void tab(const QStyleOptionTab *option, QPainter *painter)
{
    const bool selected = has(option, QStyle::State_Selected);
    if (!selected && has(option, QStyle::State_MouseOver))
        painter->fillRect(option->rect.adjusted(0, 0, 0, -1), sunken);
    // bottom() is the last row inside a QRect, so the line takes the two rows above it: 27 and 28
    // of rows 0 to 29. The fill for hovering leaves the last row free, too.
    if (selected)
        painter->fillRect(QRect(option->rect.left() + 4, option->rect.bottom() - 2, option->rect.width() - 8, 2),
                          accent);
}

// The title bar of a sheet that does not fill the frame.
void titlebar(const QStyleOptionTitleBar *option, QPainter *painter, const QStyle *style, const QWidget *widget)
{
    const auto part = [&](QStyle::SubControl control) {
        return style->subControlRect(QStyle::CC_TitleBar, option, control, widget);
    };
    painter->fillRect(option->rect, has(option, QStyle::State_Active) ? chosen : rule);
    painter->setPen(ink);
    painter->drawText(part(QStyle::SC_TitleBarLabel).adjusted(6, 0, 0, 0), Qt::AlignVCenter | Qt::TextSingleLine,
                      option->text);
    // Each sign is one line, drawn without lifting the pen: the x goes down one diagonal, back to
    // the middle at (8, 8), out to the lower left and across to the upper right.
    const struct {
        QStyle::SubControl control;
        std::initializer_list<QPointF> line;
    } buttons[] = {
        {QStyle::SC_TitleBarCloseButton, {{4.5, 4.5}, {11.5, 11.5}, {8, 8}, {4.5, 11.5}, {11.5, 4.5}}},
        {QStyle::SC_TitleBarMaxButton, {{4.5, 4.5}, {11.5, 4.5}, {11.5, 11.5}, {4.5, 11.5}, {4.5, 4.5}}},
        {QStyle::SC_TitleBarNormalButton, {{4.5, 6.5}, {9.5, 6.5}, {9.5, 11.5}, {4.5, 11.5}, {4.5, 6.5}}},
    };
    // A button that this title bar does not have gets an invalid rect and is left out.
    for (const auto &button : buttons)
        if (const QRect place = part(button.control); place.isValid())
            stroke(painter, place, ink, button.line, 1.2);
}

// The title interrupts the frame.
void groupbox(const QStyleOptionGroupBox *option, QPainter *painter)
{
    const QFontMetrics metrics(option->fontMetrics);
    const QRect title(option->rect.left() + 10, option->rect.top(), metrics.horizontalAdvance(option->text),
                      metrics.height());
    painter->save();
    // Keeps the frame out of the title and 5 pixels to either side of it, so that the line breaks
    // off there whatever the background is.
    if (!option->text.isEmpty())
        painter->setClipRegion(QRegion(option->rect) - title.adjusted(-5, 0, 5, 0));
    // Lowered by half the title's height, so that the upper line meets the middle of the text: 8
    // pixels for a height of 16.
    box(painter, option->rect.adjusted(0, title.height() / 2, 0, 0), Qt::transparent, frame);
    // Lifts the clip before the title is drawn, which would otherwise be cut out along with the
    // frame.
    painter->restore();
    painter->setPen(option->palette.color(QPalette::WindowText));
    painter->drawText(title, Qt::AlignCenter | Qt::TextSingleLine, option->text);
}

int Style::pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const
{
    switch (metric) {
    case PM_ButtonShiftHorizontal:
    case PM_ButtonShiftVertical:
        return 0;
    case PM_ScrollBarExtent:
        return 12;
    // Width and height must be the same, or a radio button would not come out round.
    case PM_IndicatorWidth:
    case PM_IndicatorHeight:
    case PM_ExclusiveIndicatorWidth:
    case PM_ExclusiveIndicatorHeight:
        return 14;
    case PM_TabBarTabVSpace:
        return 10;
    case PM_TabBarTabHSpace:
        return 28;
    default:
        return QProxyStyle::pixelMetric(metric, option, widget);
    }
}

QRect Style::subElementRect(SubElement element, const QStyleOption *option, const QWidget *widget) const
{
    const QRect rect = QProxyStyle::subElementRect(element, option, widget);
    const auto *panel = qstyleoption_cast<const QStyleOptionFrame *>(option);
    // Only for a field with a frame of its own; one without a frame keeps Fusion's rect.
    if (element == SE_LineEditContents && panel && panel->lineWidth > 0)
        return rect.adjusted(2, 0, -2, 0); // the text begins where a drop-down list's does
    return rect;
}

// The icons of message boxes.
QIcon Style::standardIcon(StandardPixmap icon, const QStyleOption *option, const QWidget *widget) const
{
    switch (icon) {
    case SP_MessageBoxInformation:
        return loadpicture("information.bmp");
    case SP_MessageBoxQuestion:
        return loadpicture("question.bmp");
    case SP_MessageBoxWarning:
        return loadpicture("exclamation.bmp");
    case SP_MessageBoxCritical:
        return loadpicture("stopsign.bmp");
    case SP_ToolBarHorizontalExtensionButton: // Qt would look through all icon themes for it
        return more();
    default:
        return QProxyStyle::standardIcon(icon, option, widget);
    }
}

int Style::styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget, QStyleHintReturn *result) const
{
    switch (hint) {
    // 0 switches these off, among them the light shadow below disabled texts, the icons on the
    // buttons of dialogs and the animations.
    case SH_EtchDisabledText:
    case SH_DitherDisabledText:
    case SH_ComboBox_Popup: // a plain list below, as high as its design says
    case SH_DialogButtonBox_ButtonsHaveIcons:
    case SH_Widget_Animation_Duration:
        return 0;
    case SH_ToolTipLabel_Opacity:
        return 255;
    default:
        return QProxyStyle::styleHint(hint, option, widget, result);
    }
}

void Style::drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                          const QWidget *widget) const
{
    switch (element) {
    case PE_PanelButtonCommand:
        return button(option, painter);
    case PE_IndicatorCheckBox:
        return checkbox(option, painter);
    case PE_IndicatorRadioButton:
        return radiobutton(option, painter);
    case PE_PanelLineEdit: {
        // A field that cannot be written in gets `surface`. Others take Base from the option, so
        // that a colour set on the widget itself shows.
        const bool writable = has(option, State_Enabled) && !has(option, State_ReadOnly);
        const auto *panel = qstyleoption_cast<const QStyleOptionFrame *>(option);
        // A field without a frame draws nothing here, so what lies behind it stays visible.
        if (panel && panel->lineWidth > 0)
            box(painter, option->rect, writable ? option->palette.color(QPalette::Base) : surface, frameof(option));
        return;
    }
    case PE_Frame:
        return box(painter, option->rect, Qt::transparent, frameof(option), 0);
    case PE_FrameWindow:
        return box(painter, option->rect, surface, frame, 0);
    case PE_FrameTabWidget:
        return box(painter, option->rect, Qt::transparent, rule, 0);
    case PE_FrameFocusRect: // elsewhere frames and colours show where the focus is
        // Just a line of one pixel along the bottom. For other widgets nothing is drawn, not even
        // Fusion's rectangle.
        if (qobject_cast<const QCheckBox *>(widget) || qobject_cast<const QRadioButton *>(widget))
            painter->fillRect(option->rect.adjusted(0, option->rect.height() - 1, 0, 0), accent);
        return;
    case PE_IndicatorArrowDown:
        return down(painter, option->rect, has(option, State_Enabled) ? ink : faint);
    case PE_IndicatorArrowUp:
        return up(painter, option->rect, has(option, State_Enabled) ? ink : faint);
    case PE_IndicatorBranch:
        // Rows without children get nothing, so a tree has no connecting lines. An open row points
        // down, a closed one to the right.
        if (has(option, State_Children)) {
            if (has(option, State_Open))
                down(painter, option->rect, ink);
            else
                stroke(painter, option->rect, faint, {{6.5, 4.5}, {10, 8}, {6.5, 11.5}});
        }
        return;
    default:
        return QProxyStyle::drawPrimitive(element, option, painter, widget);
    }
}

void Style::drawControl(ControlElement element, const QStyleOption *option, QPainter *painter,
                        const QWidget *widget) const
{
    switch (element) {
    case CE_PushButtonLabel: {
        // The option belongs to the caller and is const, so a copy is changed. The casts in this
        // function rely on Qt passing each element with its own type of option.
        QStyleOptionButton label = *qstyleoption_cast<const QStyleOptionButton *>(option);
        if (isdefault(option))
            label.palette.setColor(QPalette::ButtonText, base);
        return QProxyStyle::drawControl(element, &label, painter, widget);
    }
    case CE_ComboBoxLabel: {
        QStyleOptionComboBox label = *qstyleoption_cast<const QStyleOptionComboBox *>(option);
        // Measured by the same rect that holds the text, less 2 pixels, so that the text is cut
        // before it would run into the arrow.
        const int room = subControlRect(CC_ComboBox, &label, SC_ComboBoxEditField, widget).width() - 2;
        label.currentText = shortened(label.currentText, label.fontMetrics, room);
        return QProxyStyle::drawControl(element, &label, painter, widget);
    }
    case CE_ItemViewItem: {
        QStyleOptionViewItem item = *qstyleoption_cast<const QStyleOptionViewItem *>(option);
        // This rect may reach beyond what is visible: one from 50 to 400 in a viewport 300 wide is
        // cut at 300, so that the text is shortened to what the user can see.
        QRect place = subElementRect(SE_ItemViewItemText, option, widget);
        if (const auto *view = qobject_cast<const QAbstractItemView *>(widget)) // a tree scrolls sideways
            place.setRight(std::min(place.right(), view->viewport()->width()));
        // Qt leaves this margin at both ends of an item's text. With a metric of 2 it is 3, and a
        // place 100 wide has 94 for the text.
        const int margin = pixelMetric(PM_FocusFrameHMargin, option, widget) + 1;
        item.text = shortened(item.text, item.fontMetrics, place.width() - 2 * margin);
        return QProxyStyle::drawControl(element, &item, painter, widget);
    }
    case CE_MenuItem:
    case CE_MenuBarItem: {
        QStyleOptionMenuItem item = *qstyleoption_cast<const QStyleOptionMenuItem *>(option);
        if (!has(option, State_Selected) || !has(option, State_Enabled))
            return QProxyStyle::drawControl(element, option, painter, widget);
        painter->fillRect(item.rect, chosen);
        // Otherwise Fusion would paint its own highlight over this one. Without the state it draws
        // a plain entry, and where it fills the background with Window, it uses the same colour.
        item.state &= ~State_Selected;
        item.palette.setColor(QPalette::Window, chosen);
        return QProxyStyle::drawControl(element, &item, painter, widget);
    }
    case CE_TabBarTabShape:
        return tab(qstyleoption_cast<const QStyleOptionTab *>(option), painter);
    default:
        return QProxyStyle::drawControl(element, option, painter, widget);
    }
}

void Style::drawComplexControl(ComplexControl control, const QStyleOptionComplex *option, QPainter *painter,
                               const QWidget *widget) const
{
    // `this` goes along so that the places of the parts come from this style, with the sizes of
    // pixelMetric().
    if (control == CC_ScrollBar)
        return scrollbar(qstyleoption_cast<const QStyleOptionSlider *>(option), painter, this, widget);
    if (control == CC_TitleBar)
        return titlebar(qstyleoption_cast<const QStyleOptionTitleBar *>(option), painter, this, widget);
    if (control == CC_GroupBox)
        return groupbox(qstyleoption_cast<const QStyleOptionGroupBox *>(option), painter);
    // Only the box and the arrow; the text comes separately, as CE_ComboBoxLabel in drawControl().
    if (control == CC_ComboBox) {
        box(painter, option->rect, has(option, State_Enabled) ? base : surface, frameof(option));
        const QRect arrow = subControlRect(CC_ComboBox, option, SC_ComboBoxArrow, widget);
        return down(painter, arrow, has(option, State_Enabled) ? ink : faint);
    }
    QProxyStyle::drawComplexControl(control, option, painter, widget);
}

QPalette palette()
{
    // In Qt's order: window text, button, light, dark, mid, text, bright text, base and window.
    QPalette colours(ink, surface, base, frame, rule, ink, base, base, surface);
    colours.setColor(QPalette::AlternateBase, surface);
    colours.setColor(QPalette::Highlight, chosen);
    colours.setColor(QPalette::HighlightedText, ink);
    colours.setColor(QPalette::Link, accent);
    colours.setColor(QPalette::ToolTipBase, ink);
    colours.setColor(QPalette::ToolTipText, base);
    colours.setColor(QPalette::PlaceholderText, faint);
    // Has to follow the colours above: setColor() without a group sets the role for all groups,
    // and would undo what is set for the disabled one.
    for (QPalette::ColorRole role :
         {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::HighlightedText})
        colours.setColor(QPalette::Disabled, role, faint);
    colours.setColor(QPalette::Disabled, QPalette::Base, surface);
    return colours;
}

// When the user or nightfall changes the style and colours of the desktop, KDE and LXQt give them to running programs.
// Dark fields would then hold our dark texts, so their plug-ins for Qt are not told.
class KeepLook : public QObject
{
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject *object, QEvent *event) override
    {
        // The filter sits on the application and sees the events of all objects in its thread, so
        // the cheapest test comes first. MetaCall is a queued call of a slot, which is how signals
        // from D-Bus arrive.
        if (event->type() != QEvent::MetaCall)
            return false;
        const QByteArrayView type = object->metaObject()->className();
        // True drops the call before the object gets it. The name is that of the object's own
        // class, so a subclass with another name would still be told.
        return type == "KHintsSettings" || type == "KFontSettingsData" || type == "LXQtPlatformTheme";
    }
};
}

void theme::apply()
{
    QApplication::setStyle(new Style);
    // Comes before the palettes for single classes, since setting the one for all widgets discards
    // those.
    QApplication::setPalette(palette());
    QPalette texts = palette(); // selected text stands out from the chosen row around it
    texts.setColor(QPalette::Highlight, accent);
    texts.setColor(QPalette::HighlightedText, base);
    for (const char *edit : {"QLineEdit", "QPlainTextEdit", "QTextEdit"})
        QApplication::setPalette(texts, edit);
    QApplication::setFont(makefont());
    // Tool tips have a palette and a font of their own, so the application's are not enough.
    QToolTip::setPalette(palette());
    QToolTip::setFont(makefont());
    // The application is also the filter's parent, and deletes it at the end.
    qApp->installEventFilter(new KeepLook(qApp));
    post(qApp, [] { QApplication::setWindowIcon(loadpicture("program.bmp")); }); // before the first window
}
