/*
 * Gives a user object a widget that paints in layers: a valid back colour first, then a frame if
 * the border is above 0, then what the object's own paint() draws.
 */
#include "platform/controls/userobject.h"

#include "platform/ui/colour.h"
#include "platform/ui/theme.h"

namespace
{
class Panel : public QWidget
{
public:
    UserObject *object = nullptr;

private:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        if (const QColor fill = fillcolour(object->backcolor()); fill.isValid())
            painter.fillRect(rect(), fill);
        if (object->border() > 0) {
            painter.setPen(theme::rule);
            painter.drawRect(rect().adjusted(0, 0, -1, -1));
        }
        object->paint(painter);
    }
};
}

UserObject::UserObject(ControlOwner *owner, const Design &design) : Control(owner, design, new Panel, 500, 400)
{
    // The panel is created before the object it belongs to, so it gets its pointer here; painting
    // uses it without a check.
    static_cast<Panel *>(widget())->object = this;
}
