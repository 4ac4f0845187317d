/*
 * Works out the order in which Tab visits the controls of a window and moves the focus along it.
 * collectstops() builds the list anew for each call, so controls hidden or disabled meanwhile drop
 * out. press() triggers a button from code.
 */
#include "platform/ui/application.h"
#include "platform/ui/lifecycle.h"

#include <QAbstractButton>

namespace
{
// The stops of Tab in their order. A container without an order of its own comes
// behind those that have one.
void collectstops(const ControlOwner &owner, QList<Control *> &stops)
{
    QList<Control *> controls = owner.controls();
    // A control without a positive taborder sorts behind all numbered ones, then by height.
    const auto order = [](const Control *c) { return std::pair(c->taborder() > 0 ? c->taborder() : INT_MAX, c->y()); };
    std::ranges::stable_sort(controls, {}, order);
    // What stands on one line is seldom exactly as high: an edit begins a little below
    // the list beside it.
    constexpr int halfaline = 40;
    for (auto line = controls.begin(); line != controls.end();) {
        const auto [number, y] = order(*line);
        // The line is measured from its first control: with y at 100, one at 139 with the same
        // number still belongs to it and one at 140 begins the next. Within the line x decides.
        const auto next = std::ranges::lower_bound(line, controls.end(), std::pair(number, y + halfaline), {}, order);
        std::ranges::stable_sort(line, next, {}, &Control::x);
        line = next;
    }
    for (Control *control : controls) {
        // Asks whether the widget would show inside its owner, which also works before the window
        // itself is on screen.
        if (!control->widget() || !control->widget()->isVisibleTo(owner.surface()) || !control->widget()->isEnabled())
            continue;
        const auto *container = dynamic_cast<const ControlOwner *>(control);
        const auto before = stops.size();
        if (container)
            collectstops(*container, stops);
        // A container that yielded stops is not one itself; an empty one counts like a plain
        // control, if it has a positive taborder.
        if (stops.size() == before && control->taborder() > 0)
            stops.append(control);
    }
}
}

void Lifecycle::setfirstfocus(Window &window, QWidget *chosen)
{
    QList<Control *> stops;
    collectstops(window, stops);
    if (chosen)
        chosen->setFocus();
    else if (!stops.isEmpty())
        stops.first()->widget()->setFocus(Qt::TabFocusReason);
}

bool Lifecycle::movefocus(Window &window, bool forward)
{
    QList<Control *> stops;
    collectstops(window, stops);
    if (stops.isEmpty() || window.state_ == Window::Closed)
        return false;
    const Control *current = controlof(window.widget_->focusWidget());
    // The focus may sit in something that is no stop, so its owners are searched outwards.
    while (current && !stops.contains(current))
        current = dynamic_cast<const Control *>(current->owner_);
    const auto count = stops.size(), at = stops.indexOf(current);
    // Wraps at both ends. With 3 stops, going back from 0 gives 2. When no stop has the focus, at
    // is -1: forward gives 0, backward 2.
    const auto next = forward ? (at + 1) % count : (at <= 0 ? count : at) - 1;
    stops[next]->widget()->setFocus(forward ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    return true;
}

void Lifecycle::press(Control &button)
{
    if (!button.visible_ || !button.enabled_ || button.destructed_)
        return;
    // click() takes the same way as a user's click; controls without a Qt button get the event
    // directly.
    if (auto *widget = qobject_cast<QAbstractButton *>(button.widget()))
        widget->click();
    else
        raiseevent(&button, "clicked");
}
