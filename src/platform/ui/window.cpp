/*
 * Keeps a window's own state beside the Qt widgets that show it. The window is no widget itself:
 * controls stand on the surface, which may lie inside the widget, and a sheet has a further frame
 * around that, found by shell(). Sizes come and go in layout units and are turned into pixels only
 * for Qt. Lifecycle hears of a window's birth, its resizing and its end, and raises the
 * constructor of controls added later.
 */
#include "platform/ui/window.h"

#include "platform/ui/application.h"
#include "platform/ui/colour.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/surface.h"
#include "platform/value/units.h"

#include <QMdiArea>
#include <QMdiSubWindow>
#include <QPushButton>

Window::Window(const WindowDesign &design) : Window(design, new Surface<QWidget>, nullptr) { }

// Without a separate surface the widget serves as both, which is how the public constructor builds
// a plain window.
Window::Window(const WindowDesign &design, QWidget *widget, QWidget *surface) :
    title_(design.title), widget_(widget), surface_(surface ? surface : widget), width_(design.width),
    height_(design.height), windowtype_(design.windowtype), controlmenu_(design.controlmenu),
    resizable_(design.resizable), maximized_(design.maximized)
{
    Lifecycle::born(*this);
    widget->setProperty("window", QVariant::fromValue<QObject *>(this));
    widget->setWindowTitle(title_);
    // The filter sits on the surface, not on the widget, so resize events report the room that the
    // controls have.
    surface_->installEventFilter(this);
    surface_->resize(unittoxpix(width_), unittoypix(height_));
    surface_->setBaseSize(surface_->size());
    setbackcolor(design.backcolor == Design::OfClass ? ButtonFace : design.backcolor);
}

Window::~Window()
{
    Lifecycle::died(*this);
    deletecontrols(); // first, or an edit that loses the focus would look for a window that is half gone
    // The shell takes the widget inside it along. If Qt has already deleted the widget, shell() is
    // null and nothing happens here.
    delete shell();
}

bool Window::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        Lifecycle::sized(*this);
    return false;
}

QWidget *Window::shell() const
{
    auto *around = widget_ ? qobject_cast<QMdiSubWindow *>(widget_->parentWidget()) : nullptr;
    return around ? around : widget_.data();
}

void Window::settitle(const QString &title)
{
    title_ = title;
    widget_->setWindowTitle(title);
}

void Window::setbackcolor(int colour)
{
    backcolor_ = colour;
    // A number without a valid colour is painted as ButtonFace, but backcolor() still returns the
    // number that was set.
    const QColor fill = fillcolour(colour);
    QPalette palette = surface_->palette();
    palette.setColor(QPalette::Window, fill.isValid() ? fill : fillcolour(ButtonFace));
    surface_->setPalette(palette);
    surface_->setAutoFillBackground(true);
}

void Window::setdefaultbutton(Control *button)
{
    // The old button is visited first and loses its mark, then the new one gets it. Either may be
    // null or something other than a push button.
    for (Control *each : {defaultbutton_.data(), button})
        if (auto *push = each ? qobject_cast<QPushButton *>(each->widget()) : nullptr)
            push->setDefault(each == button);
    defaultbutton_ = button;
}

void Window::setsize(int width, int height)
{
    width_ = width;
    height_ = height;
    const QSize size(unittoxpix(width), unittoypix(height));
    QWidget *outer = shell();
    // A maximised window only remembers the new size.
    if (outer->isMaximized())
        return;
    // This must come before the resize below, as the old fixed size would hold the window back.
    if (!resizable_ && widget_->isWindow())
        widget_->setFixedSize(size);
    // Adds the difference, so that what lies around the surface keeps its thickness: an outer
    // width of 620 around a surface of 600 becomes 720 for a wanted 700.
    outer->resize(outer->size() + size - surface_->size());
}

int Window::workspacewidth() const { return width_; }

int Window::workspaceheight() const { return height_; }

int Window::pointerx() const { return xpixtounit(surface_->mapFromGlobal(QCursor::pos()).x()); }

int Window::pointery() const { return ypixtounit(surface_->mapFromGlobal(QCursor::pos()).y()); }

void Window::setredraw(bool on) { surface_->setUpdatesEnabled(on); }

Control *Window::openuserobject(const QString &classname, int x, int y)
{
    Control *control = createcontrol(classname, this, {.x = x, .y = y});
    if (!control)
        return nullptr;
    Lifecycle::construct(*control);
    control->setvisible(control->visible()); // on a window that is shown, Qt adds widgets hidden
    return control;
}

int Window::closeuserobject(Control *object)
{
    if (isinvalid(object) || object->parentwindow() != this)
        return -1;
    Lifecycle::closecontrol(*object);
    return 1;
}

int Window::setparent(Control *child, Control *control)
{
    if (isinvalid(child) || isinvalid(control) || !child->widget() || !control->widget())
        return -1;
    child->widget()->setParent(control->widget());
    // Qt hides a widget that gets a new parent, so the control's own setting is applied again.
    child->setvisible(child->visible());
    return 1;
}

void Window::bringtotop()
{
    if (auto *sheet = qobject_cast<QMdiSubWindow *>(shell()); sheet && sheet->mdiArea())
        sheet->mdiArea()->setActiveSubWindow(sheet);
    QWidget *outermost = widget_->window();
    if (!outermost->isVisible() || Lifecycle::isaway())
        return;
    // Clears this one bit, so a window that was maximised before comes back maximised.
    if (outermost->isMinimized())
        outermost->setWindowState(outermost->windowState() & ~Qt::WindowMinimized);
    outermost->raise();
    outermost->activateWindow();
}
