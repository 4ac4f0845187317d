#include "platform/ui/application.h"
#include "platform/ui/lifecycle.h"

#include <QAbstractButton>

namespace
{
bool canhavefocus(const Control &control)
{
    const QWidget *widget = control.widget();
    return widget && widget->isEnabled() && widget->isVisibleTo(control.parentwindow()->widget());
}

// Collects the stops of Tab in their order, also those hidden or disabled now: if that happens to the control with the
// focus, the focus moves on from there. A container without a tab order of its own comes after those that have one.
void collectstops(const ControlOwner &owner, QList<Control *> &stops)
{
    QList<Control *> controls = owner.controls();
    const auto order = [](const Control *c) { return std::pair(c->taborder() > 0 ? c->taborder() : INT_MAX, c->y()); };
    std::ranges::stable_sort(controls, {}, order);
    // Controls on one line seldom begin at exactly the same height: an edit is a little below the list beside it.
    constexpr int halfaline = 40;
    for (auto line = controls.begin(); line != controls.end();) {
        const auto [number, y] = order(*line);
        const auto next = std::ranges::lower_bound(line, controls.end(), std::pair(number, y + halfaline), {}, order);
        std::ranges::stable_sort(line, next, {}, &Control::x);
        line = next;
    }
    for (Control *control : controls) {
        const auto *container = dynamic_cast<const ControlOwner *>(control);
        const auto before = stops.size();
        if (container)
            collectstops(*container, stops);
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
    else if (const auto first = std::ranges::find_if(stops, [](Control *stop) { return canhavefocus(*stop); });
             first != stops.end())
        (*first)->widget()->setFocus(Qt::TabFocusReason);
}

bool Lifecycle::movefocus(Window &window, bool forward, const Control *from)
{
    if (window.state_ == Window::Closed)
        return false;
    QList<Control *> stops;
    collectstops(window, stops);
    const Control *current = from ? from : controlof(window.widget_->focusWidget());
    while (current && !stops.contains(current))
        current = dynamic_cast<const Control *>(current->owner_);
    const auto count = stops.size();
    auto at = stops.indexOf(current);
    for (auto left = count; left > 0; --left) {
        at = forward ? (at + 1) % count : (at <= 0 ? count : at) - 1;
        if (!canhavefocus(*stops[at]))
            continue;
        stops[at]->widget()->setFocus(forward ? Qt::TabFocusReason : Qt::BacktabFocusReason);
        return true;
    }
    return false;
}

void Lifecycle::press(Control &button)
{
    if (!button.visible_ || !button.enabled_ || button.destructed_)
        return;
    if (auto *widget = qobject_cast<QAbstractButton *>(button.widget()))
        widget->click();
    else
        raiseevent(&button, "clicked");
}
