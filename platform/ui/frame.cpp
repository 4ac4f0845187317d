#include "platform/ui/frame.h"

#include "platform/ui/application.h"
#include "platform/ui/surface.h"
#include "platform/ui/theme.h"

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

QMainWindow *mainof(const Window &window) { return static_cast<QMainWindow *>(window.widget()); }
}

Frame::Frame(const WindowDesign &design) : Frame(design, new Surface<QMainWindow>) { }

Frame::Frame(const WindowDesign &design, QMainWindow *widget) :
    Window(design, widget, centre(widget)), area_(new QMdiArea(surface()))
{
    setwindowtype(WindowType::Main);
    area_->setFrameShape(QFrame::NoFrame);
    area_->setBackground(theme::sunken);
    area_->setActivationOrder(QMdiArea::ActivationHistoryOrder);
    area_->lower();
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

void Frame::setstatusbar(Control *control)
{
    statusbar_ = control;
    arrange();
}

QList<Window *> Frame::sheets() const
{
    QList<Window *> sheets;
    for (const QMdiSubWindow *sheet : area_->subWindowList(QMdiArea::CreationOrder))
        sheets.append(Lifecycle::windowof(sheet->widget()));
    return sheets;
}

Window *Frame::activesheet() const
{
    const QMdiSubWindow *sheet = area_->currentSubWindow();
    return sheet ? Lifecycle::windowof(sheet->widget()) : nullptr;
}

void Frame::cascade()
{
    for (QMdiSubWindow *sheet : area_->subWindowList())
        sheet->showNormal();
    area_->cascadeSubWindows();
}

void Frame::tile() { area_->tileSubWindows(); }

void Frame::addsheet(Window &sheet)
{
    auto *around = new QMdiSubWindow;
    around->setWidget(sheet.widget());
    area_->addSubWindow(around,
                        Qt::SubWindow | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                            Qt::WindowMaximizeButtonHint | Qt::WindowCloseButtonHint);
    around->showMaximized();
}

void Frame::arrange()
{
    const QSize size = surface()->size();
    int below = 0;
    if (statusbar_ && statusbar_->widget()) {
        below = statusbar_->widget()->height();
        statusbar_->setpos(0, height() - statusbar_->height());
        statusbar_->setsize(width(), statusbar_->height());
    }
    area_->setGeometry(0, 0, size.width(), size.height() - below);
}

void Frame::noticesheet()
{
    Window *sheet = activesheet();
    if (sheet == front_)
        return;
    front_ = sheet;
    callevent([&] { return sheetchanged(sheet); });
}

bool Frame::closeothers()
{
    const QList<Window *> open = Lifecycle::windows();
    for (auto window = open.crbegin(); window != open.crend(); ++window)
        if (*window != this && !isinvalid(*window) && !Lifecycle::close(**window))
            return false;
    return true;
}

bool Frame::eventFilter(QObject *object, QEvent *event)
{
    const bool answer = Window::eventFilter(object, event); // the window knows its new size first
    if (event->type() == QEvent::Resize)
        arrange();
    return answer;
}
