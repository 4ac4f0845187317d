#include "platform/ui/application.h"
#include "platform/ui/desktop.h"
#include "platform/ui/frame.h"
#include "platform/ui/lifecycle.h"

#include <QApplication>
#include <QEventLoop>
#include <QScreen>
#include <QTimer>
#include <QWindow>

namespace
{
std::function<void(Window &)> dialoghook;

Window *createwindow(const QString &classname)
{
    if (Lifecycle::ending)
        return nullptr;
    QObject *object = createobject(classname);
    auto *window = qobject_cast<Window *>(object);
    if (!window)
        delete object;
    return window;
}

// Centres the widget on the window in front, or on the screen if there is none.
void centre(QWidget &widget, const QWidget *front)
{
    const QRect screen = (front ? front : &widget)->screen()->availableGeometry();
    QRect place = widget.rect();
    // A window that opens maximised has that size only once the desktop has answered.
    place.moveCenter((front && !front->isMaximized() ? front->frameGeometry() : screen).center());
    widget.move(qMax(screen.left(), qMin(place.left(), screen.right() - place.width())),
                qMax(screen.top(), qMin(place.top(), screen.bottom() - place.height())));
}
}

// Runs a test's hook once the dialog is on the screen and no box is in front of it.
static void callhook(Window &window)
{
    QTimer::singleShot(0, &window, [&] {
        const QWidget *dialog = window.widget();
        if (QApplication::activeModalWidget() == dialog && dialog->windowHandle()->isExposed())
            dialoghook(window);
        else
            callhook(window);
    });
}

void setdialoghook(std::function<void(Window &)> hook) { dialoghook = std::move(hook); }

// Shows it as a window of its own, in the middle of the one that the user works in.
void Window::show(QWidget *front)
{
    const bool dialog = windowtype_ == WindowType::Response || windowtype_ == WindowType::Popup;
    Qt::WindowFlags flags = (dialog ? Qt::Dialog : Qt::Window) | Qt::CustomizeWindowHint | Qt::WindowTitleHint;
    flags.setFlag(Qt::WindowSystemMenuHint, controlmenu_).setFlag(Qt::WindowCloseButtonHint, controlmenu_);
    flags.setFlag(Qt::WindowMinimizeButtonHint, !dialog).setFlag(Qt::WindowMaximizeButtonHint, !dialog && resizable_);
    widget_->setParent(dialog ? front : nullptr, flags);
    if (windowtype_ == WindowType::Response)
        widget_->setWindowModality(Qt::ApplicationModal);
    if (!resizable_)
        widget_->setFixedSize(widget_->size());
    // Leaves room for the frame that the desktop puts around it.
    const QSize room = (front ? front : widget_.data())->screen()->availableGeometry().size() - QSize(16, 48);
    if (resizable_)
        widget_->resize(widget_->size().boundedTo(room));
    if (windowtype_ != WindowType::Main)
        centre(*widget_, front);
    Lifecycle::setfirstfocus(*this, widget_->focusWidget());
    // A notice does not wait for a user who is away, as it may come within a transaction.
    const bool quietly = front && windowtype_ != WindowType::Response && istypedelsewhere();
    widget_->setAttribute(Qt::WA_ShowWithoutActivating, quietly);
    if (maximized_)
        widget_->showMaximized();
    else
        widget_->show();
    if (quietly)
        QApplication::alert(front);
    else
        widget_->activateWindow();
}

Window *findwindow(const QString &classname)
{
    for (Window *window : Lifecycle::windows())
        if (window->classname() == classname && Lifecycle::isopen(*window) && !isinvalid(window))
            return window;
    return nullptr;
}

Window *opensheet(const QString &classname, SheetChoice choice)
{
    Frame *frame = Frame::current();
    if (Window *existing = choice == Existing ? findwindow(classname) : nullptr) {
        const bool infront = frame && frame->activesheet() == existing;
        existing->bringtotop();
        existing->chosen();
        if (infront) // a user who chooses it again wants to see what is stored now
            callevent([&] { return frame->sheetchanged(existing); });
        return existing;
    }
    Window *window = createwindow(classname);
    if (!window)
        return nullptr;
    window->classname_ = classname;
    if (!Lifecycle::open(*window))
        return nullptr;
    if (frame)
        frame->addsheet(*window);
    else
        window->show(nullptr);
    Lifecycle::shown(*window);
    return isinvalid(window) ? nullptr : window;
}

int openwindow(const QString &classname, QObject *parameter)
{
    message.powerobjectparm = parameter;
    Window *window = createwindow(classname);
    if (!window)
        return -1;
    window->classname_ = classname;
    return openwindow(*window, parameter);
}

int openwindow(Window &window, QObject *parameter)
{
    const bool modal = window.windowtype_ == WindowType::Response;
    message.powerobjectparm = parameter;
    const QPointer<QWidget> front = Lifecycle::leave();
    if (!Lifecycle::open(window)) {
        if (modal)
            message.stringparm = window.returned_;
        return 1;
    }
    QEventLoop loop;
    if (modal) {
        window.modal_ = &loop;
        Lifecycle::awaituser();
    }
    if (window.windowtype_ != WindowType::Main || !Lifecycle::holdframe)
        window.show(front);
    if (modal)
        Lifecycle::bringnotices(window);
    Lifecycle::shown(window);
    if (!modal)
        return 1;
    if (dialoghook)
        callhook(window);
    if (!isinvalid(&window))
        loop.exec(QEventLoop::DialogExec);
    window.modal_ = nullptr;
    message.stringparm = window.returned_;
    Lifecycle::comeback(front);
    return 1;
}

int closewindow(Window *window) { return window && Lifecycle::close(*window) ? 1 : -1; }

int closewithreturn(Window *window, const QString &text)
{
    if (!window)
        return -1;
    window->returned_ = text;
    if (Lifecycle::close(*window))
        return 1;
    window->returned_.clear();
    return -1;
}
