/*
 * Paints a warning strip and works out how high it has to be. Measuring and painting share
 * noticefont and margins, so the height from of_heightfor fits what paint draws.
 */
#include "uibase/chrome/u_notice.h"

#include "platform/ui/font.h"
#include "platform/ui/picture.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"

#include <QPainter>

namespace
{
constexpr int sign = 20;
constexpr QMargins margins(sign + 16, 6, 8, 6);

QFont noticefont() { return makefont({}, -10, 700); }
}

void u_notice::settext(const QString &text)
{
    UserObject::settext(text);
    setvisible(!text.isEmpty());
    widget()->update();
}

int u_notice::of_heightfor(int width) const
{
    // The height of 100 does not limit the result: the text wraps at the width and the measured
    // rectangle grows downwards.
    const QRect room = QRect(0, 0, unittoxpix(width), 100) - margins;
    // A space stands in for an empty text, so that there is a line to measure.
    const QString written = text().isEmpty() ? QString(" ") : text();
    return ypixtounit((QFontMetrics(noticefont()).boundingRect(room, Qt::TextWordWrap, written) + margins).height());
}

int u_notice::paint(QPainter &painter)
{
    painter.fillRect(widget()->rect(), theme::warning);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(QRect(8, margins.top(), sign, sign), loadpicture("exclamation.bmp"));
    painter.setFont(noticefont());
    painter.setPen(theme::ink);
    painter.drawText(widget()->rect() - margins, Qt::TextWordWrap, text());
    return 0;
}
