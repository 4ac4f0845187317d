/*
 * Runs the main window that holds the sheets. A QMdiArea lies behind the controls on its surface
 * and leaves a strip at the bottom for the status bar. addsheet wraps a sheet in a QMdiSubWindow;
 * from then on Qt's activation signal leads to noticesheet, which compares the sheet with front_
 * and raises sheetchanged. Resizes reach arrange through eventFilter. The questions before closing
 * and the closing itself share the order that others() gives.
 */
#include "platform/ui/frame.h"

#include "platform/ui/application.h"
#include "platform/ui/surface.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"

#include <QMainWindow>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenuBar>

namespace
{
QWidget *centre(QMainWindow *window)
{
    auto *surface = new QWidget;
    window->setCentralWidget(surface);
    return surface;
}

// The cast holds because the constructors take no widget but a QMainWindow.
QMainWindow *mainof(const Window &window) { return static_cast<QMainWindow *>(window.widget()); }
}

Frame::Frame(const WindowDesign &design) : Frame(design, new Surface<QMainWindow>) { }

Frame::Frame(const WindowDesign &design, QMainWindow *widget) :
    Window(design, widget, centre(widget)), area_(new QMdiArea(surface()))
{
    setwindowtype(WindowType::Main);
    area_->setFrameShape(QFrame::NoFrame);
    area_->setBackground(theme::sunken);
    area_->setOption(QMdiArea::DontMaximizeSubWindowOnActivation); // each keeps its own state
    area_->setActivationOrder(QMdiArea::ActivationHistoryOrder);
    area_->lower();
    // The menu bar takes its height from the window: a surface of 600 pixels under a bar of 22
    // needs 622.
    widget->resize(surface()->size() + QSize(0, widget->menuBar()->sizeHint().height()));
    QObject::connect(area_, &QMdiArea::subWindowActivated, this, &Frame::noticesheet);
    arrange();
}

Frame *Frame::current()
{
    for (Window *window : Lifecycle::windows())
        if (auto *frame = qobject_cast<Frame *>(window); !isinvalid(frame))
            return frame;
    return nullptr;
}

QMenuBar *Frame::menubar() const { return mainof(*this)->menuBar(); }

// Null is allowed and gives the strip back to the sheets.
void Frame::setstatusbar(Control *control)
{
    statusbar_ = control;
    arrange();
}

QList<Window *> Frame::sheets() const
{
    QList<Window *> sheets;
    for (Window *window : Lifecycle::windows())
        if (window->windowtype() == WindowType::Sheet && Lifecycle::isopen(*window) && !isinvalid(window))
            sheets.append(window);
    return sheets;
}

Window *Frame::activesheet() const
{
    const QMdiSubWindow *sheet = area_->currentSubWindow();
    return sheet ? Lifecycle::windowof(sheet->widget()) : nullptr;
}

void Frame::cascade()
{
    // Restores minimised sheets too, so that they take part in the cascade; tile() has no such
    // step.
    for (QMdiSubWindow *sheet : area_->subWindowList())
        sheet->showNormal();
    area_->cascadeSubWindows();
}

void Frame::tile() { area_->tileSubWindows(); }

void Frame::addsheet(Window &sheet)
{
    Qt::WindowFlags flags =
        Qt::SubWindow | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowMaximizeButtonHint;
    flags.setFlag(Qt::WindowCloseButtonHint, sheet.controlmenu());
    auto *around = new QMdiSubWindow(nullptr, flags);
    QWidget *focus = sheet.widget()->focusWidget(); // Qt forgets it in the next step
    around->setWidget(sheet.widget());
    area_->addSubWindow(around);
    // Connected before showMaximized below, so that the first maximising is noticed as well.
    QObject::connect(around, &QMdiSubWindow::windowStateChanged, this, &Frame::tidymenubar);
    Lifecycle::setfirstfocus(sheet, focus);
    around->showMaximized();
}

// A maximised sheet puts its buttons into the menu bar, and its icon, which says nothing there.
void Frame::tidymenubar()
{
    if (QWidget *icon = menubar()->cornerWidget(Qt::TopLeftCorner))
        icon->hide();
}

// Mixes two measures: the area is set in pixels, the status bar in layout units. With a surface of
// 800 by 600 pixels and a bar 20 pixels high, the area gets 800 by 580.
void Frame::arrange()
{
    const QSize size = surface()->size();
    int below = 0;
    if (statusbar_ && statusbar_->widget()) {
        below = statusbar_->widget()->height();
        statusbar_->setpos(0, ypixtounit(size.height()) - statusbar_->height());
        statusbar_->setsize(xpixtounit(size.width()), statusbar_->height());
    }
    area_->setGeometry(0, 0, size.width(), size.height() - below);
}

void Frame::noticesheet()
{
    tidymenubar();
    Window *sheet = activesheet();
    // Qt also signals when the whole program loses or regains activation; the current sheet stays
    // the same then, and no event is raised.
    if (sheet == front_)
        return;
    front_ = sheet;
    widget()->setWindowTitle(title()); // Qt adds the sheet's title, and would otherwise keep a closed one's
    callevent([&] { return sheetchanged(sheet); });
}

// The active sheet first, then the rest in reverse of Lifecycle's order: A, B, C with B active
// gives B, C, A.
QList<Window *> Frame::others() const
{
    QList<Window *> others;
    for (Window *window : Lifecycle::windows())
        if (window != this && !isinvalid(window))
            others.prepend(window);
    std::ranges::stable_partition(others, [front = activesheet()](const Window *each) { return each == front; });
    return others;
}

int Frame::closequestion()
{
    // Stops at the first window that refuses and returns 1; with no other windows it returns 0.
    return !std::ranges::all_of(others(), [](Window *each) { return Lifecycle::mayclose(*each); });
}

bool Frame::haspending() { return std::ranges::any_of(others(), &Window::haspending); }

int Frame::close()
{
    // The sheet in front closes last, so that no other comes forward in its place.
    const QList<Window *> open = others();
    for (auto window = open.crbegin(); window != open.crend(); ++window)
        Lifecycle::end(**window);
    return 0;
}

bool Frame::eventFilter(QObject *object, QEvent *event)
{
    const bool answer = Window::eventFilter(object, event); // the window learns its new size first
    if (event->type() == QEvent::Resize)
        arrange();
    return answer;
}
