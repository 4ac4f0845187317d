#include "services/globals.h"

#include "platform/ui/colour.h"
#include "platform/ui/picture.h"

#include <QApplication>
#include <QPainter>
#include <QStyle>
#include <QStyleOption>

n_cst_bmpsrv gnv_bmpsrv;

bool n_cst_bmpsrv::of_setbmp(const QString &file)
{
    i_picture = loadpicture(file).toImage();
    i_l_color = -1;
    return !i_picture.isNull();
}

void n_cst_bmpsrv::of_changecolor()
{
    settransparent(i_picture);
    // The colour of a button's face is not painted, as it already shows through.
    const QColor colour = i_l_color == getsyscolor(15) ? QColor() : fillcolour(i_l_color);
    if (i_picture.isNull() || !colour.isValid())
        return;
    QPainter painter(&i_picture);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationOver);
    painter.fillRect(QRectF(QPointF(), i_picture.deviceIndependentSize()), colour);
}

QByteArray n_cst_bmpsrv::of_getbmp() const { return picturebytes(i_picture); }

QByteArray n_cst_bmpsrv::of_getdisabledbmp() const
{
    QImage clear = i_picture;
    settransparent(clear);
    QStyleOption option;
    option.palette = QApplication::palette();
    return picturebytes(
        QApplication::style()->generatedIconPixmap(QIcon::Disabled, QPixmap::fromImage(clear), &option).toImage());
}
