/*
 * Shows texts, links and pictures in labels that react to clicks. Changes of text, font or
 * alignment end in fit, which picks one line or wrapping from the height and sets the least size
 * needed. Until the window is open, fit only posts itself, so the steps of construction share one
 * measurement. Hyperlink adds an underline and opens its address when clicked, while Picture puts
 * a pixmap in the label without scaling it there.
 */
#include "platform/controls/label.h"

#include "platform/controls/pressable.h"
#include "platform/ui/application.h"
#include "platform/ui/colour.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/picture.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"

#include <QDesktopServices>
#include <QLabel>
#include <QUrl>

namespace
{
void frame(QLabel *label, int border) { label->setFrameShape(border > 0 ? QFrame::Box : QFrame::NoFrame); }
}

StaticText::StaticText(ControlOwner *owner, const Design &design) :
    Control(owner, design, new Pressable<QLabel, StaticText>(this), 247, 60)
{
    // Otherwise Qt would guess the format and take text with tags in it for rich text.
    label()->setTextFormat(Qt::PlainText);
    frame(label(), border());
    colourchanged();
    setalignment(design.alignment == Design::OfClass ? 0 : design.alignment);
    settext(design.text);
}

QLabel *StaticText::label() const { return static_cast<QLabel *>(widget()); }

void StaticText::settext(const QString &text)
{
    Control::settext(text);
    label()->setText(text);
    fit();
}

void StaticText::setalignment(int alignment)
{
    alignment_ = alignment;
    fit();
}

void StaticText::setborder(int border)
{
    Control::setborder(border);
    frame(label(), border);
}

void StaticText::fontchanged()
{
    Control::fontchanged();
    fit();
}

// The first measurement loads a font, which takes as long as the desktop needs to show a window. Posting it lets both
// happen at the same time.
void StaticText::fit()
{
    // The one posted call reads the text, font and height of that moment, so changes made
    // meanwhile need no posting of their own.
    if (!Lifecycle::isopen(*parentwindow())) {
        if (!std::exchange(fitslater_, true))
            post(this, [this] { fit(); });
        return;
    }
    const QFontMetrics metrics = label()->fontMetrics();
    // With a font 16 pixels high, a control of 31 pixels holds one line and one of 32 wraps.
    const bool oneline = unittoypix(height()) < 2 * metrics.height();
    const Qt::Alignment sides[] = {Qt::AlignLeft, Qt::AlignRight, Qt::AlignHCenter};
    label()->setWordWrap(!oneline);
    label()->setAlignment(sides[qBound(0, alignment_, 2)] | (oneline ? Qt::AlignVCenter : Qt::AlignTop));
    setleast(oneline ? metrics.horizontalAdvance(text()) : 0, metrics.height());
}

// A paper-coloured background is not painted, since it would show as a patch on other colours.
void StaticText::colourchanged()
{
    Control::colourchanged();
    label()->setAutoFillBackground(!ispaper(backcolor()));
}

Hyperlink::Hyperlink(ControlOwner *owner, const Design &design) : StaticText(owner, design), url_(design.url)
{
    if (design.textcolor == Design::OfClass)
        settextcolor(colournumber(theme::accent));
    if (design.pointer.isEmpty())
        setpointer("HyperLink!");
    // During the base constructor a virtual call cannot reach the override below, so the underline
    // is added here.
    fontchanged();
}

void Hyperlink::fontchanged()
{
    StaticText::fontchanged();
    QFont font = widget()->font();
    font.setUnderline(true);
    widget()->setFont(font);
}

int Hyperlink::clicked()
{
    // While url_ is empty, the text is read at the time of the click, so a later settext changes
    // the target, too.
    QDesktopServices::openUrl(QUrl::fromUserInput(url_.isEmpty() ? text() : url_));
    return 0;
}

Picture::Picture(ControlOwner *owner, const Design &design) :
    Control(owner, design, new Pressable<QLabel, Picture>(this), 400, 200)
{
    auto *label = static_cast<QLabel *>(widget());
    label->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    frame(label, border());
    setpicturename(design.picturename);
}

void Picture::setpicturename(const QString &name)
{
    picturename_ = name;
    static_cast<QLabel *>(widget())->setPixmap(loadpicture(name));
}

int Picture::setpicture(const QByteArray &bytes)
{
    const QPixmap picture = readpicture(bytes);
    // Bytes that are no picture clear the label, and picturename_ keeps its old name either way.
    static_cast<QLabel *>(widget())->setPixmap(picture);
    return picture.isNull() ? -1 : 1;
}

void Picture::setborder(int border)
{
    Control::setborder(border);
    frame(static_cast<QLabel *>(widget()), border);
}
