#include "platform/ui/desktop.h"

#include <QGuiApplication>
#include <QWindow>

#include <cstdlib>
#include <memory>

#include <private/qtx11extras_p.h>
#include <xcb/xcb.h>

namespace
{
xcb_connection_t *x11()
{
    const auto *desktop = qApp->nativeInterface<QNativeInterface::QX11Application>();
    return desktop ? desktop->connection() : nullptr;
}

template <class T> std::unique_ptr<T, decltype(&std::free)> owned(T *reply) { return {reply, std::free}; }

xcb_atom_t atom(xcb_connection_t *x, const char *name)
{
    const auto reply =
        owned(xcb_intern_atom_reply(x, xcb_intern_atom(x, false, uint16_t(qstrlen(name)), name), nullptr));
    return reply ? reply->atom : xcb_atom_t(XCB_ATOM_NONE);
}

// The ids that the window's property lists.
QList<uint32_t> listed(xcb_connection_t *x, xcb_window_t window, const char *property, xcb_atom_t type)
{
    const auto cookie = xcb_get_property(x, false, window, atom(x, property), type, 0, 64);
    const auto reply = owned(xcb_get_property_reply(x, cookie, nullptr));
    if (!reply || reply->format != 32)
        return {};
    const auto *ids = static_cast<const uint32_t *>(xcb_get_property_value(reply.get()));
    return {ids, ids + reply->value_len};
}

xcb_timestamp_t calledat = 0; // when the user last asked the desktop to close a window
}

void promisenoanswer(QWindow &window)
{
    xcb_connection_t *x = x11();
    if (!x)
        return;
    const auto id = xcb_window_t(window.winId());
    QList<uint32_t> promised = listed(x, id, "WM_PROTOCOLS", XCB_ATOM_ATOM);
    if (promised.removeAll(atom(x, "_NET_WM_PING")))
        xcb_change_property(x, XCB_PROP_MODE_REPLACE, id, atom(x, "WM_PROTOCOLS"), XCB_ATOM_ATOM, 32,
                            uint32_t(promised.size()), promised.constData());
}

bool istypedelsewhere()
{
    xcb_connection_t *x = x11();
    const auto keyboard = owned(x ? xcb_get_input_focus_reply(x, xcb_get_input_focus(x), nullptr) : nullptr);
    if (!keyboard || keyboard->focus == XCB_INPUT_FOCUS_POINTER_ROOT)
        return false;
    // All ids that one program makes begin alike, those of the screen itself with 0.
    const xcb_setup_t *own = xcb_get_setup(x);
    const auto maker = [own](xcb_window_t id) { return id & ~own->resource_id_mask; };
    const uint32_t typedin = maker(keyboard->focus);
    if (typedin == own->resource_id_base)
        return false;
    const xcb_window_t screen = xcb_setup_roots_iterator(own).data->root;
    const uint32_t manager = maker(listed(x, screen, "_NET_SUPPORTING_WM_CHECK", XCB_ATOM_WINDOW).value(0));
    // If the desktop itself has the keyboard, the user types nowhere, or in a program that does not use X11.
    return (typedin && typedin != manager) || qEnvironmentVariableIsSet("WAYLAND_DISPLAY");
}

// Desktops keep a window in the background if the user has pressed a key or clicked elsewhere since it was asked for.
void comeforward()
{
    if (x11())
        QX11Info::setAppTime(QX11Info::getTimestamp());
}

void notecall(const void *event)
{
    xcb_connection_t *x = x11();
    const auto *message = static_cast<const xcb_client_message_event_t *>(event);
    if (x && (message->response_type & 0x7f) == XCB_CLIENT_MESSAGE &&
        message->data.data32[0] == atom(x, "WM_DELETE_WINDOW"))
        calledat = message->data.data32[1];
}

bool iscalled()
{
    constexpr xcb_timestamp_t patience = 500; // in milliseconds; after a longer wait the user may be typing again
    if (!calledat || xcb_timestamp_t(QX11Info::getTimestamp()) - calledat > patience)
        return false;
    comeforward();
    return true;
}
