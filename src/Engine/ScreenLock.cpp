/*
 * Remembers the last ActiveChanged signal of a screen saver on the session bus. The first Holds
 * connects through Listen; each call then takes in the waiting messages without blocking, and
 * TellsOfLock picks those that count. Until one has come, the screen counts as unlocked.
 */
#include "Engine/ScreenLock.h"

#include <dbus/dbus.h>

#include <string_view>

namespace Engine {
namespace {

DBusConnection* Listen() {
    DBusConnection* desktop = dbus_bus_get_private(DBUS_BUS_SESSION, nullptr);
    if (!desktop) return nullptr;
    // libdbus would otherwise end the whole program when the bus goes away.
    dbus_connection_set_exit_on_disconnect(desktop, false);
    dbus_bus_add_match(desktop, "type='signal',member='ActiveChanged'", nullptr);
    return desktop;
}

// Each desktop has an interface of its own for it: org.gnome.ScreenSaver, org.freedesktop.ScreenSaver…
bool TellsOfLock(DBusMessage* message) {
    const char* interface = dbus_message_get_interface(message);
    return interface && std::string_view(interface).ends_with(".ScreenSaver") &&
           dbus_message_has_member(message, "ActiveChanged");
}

}  // namespace

bool ScreenLock::Holds() {
    static DBusConnection* const desktop = Listen();
    // Keeps libdbus's own type, as dbus_message_get_args writes one, which is wider than bool.
    static dbus_bool_t locked = false;
    if (!desktop) return false;
    dbus_connection_read_write(desktop, 0);
    while (DBusMessage* message = dbus_connection_pop_message(desktop)) {
        if (TellsOfLock(message))
            dbus_message_get_args(message, nullptr, DBUS_TYPE_BOOLEAN, &locked, DBUS_TYPE_INVALID);
        dbus_message_unref(message);
    }
    return locked;
}

}  // namespace Engine
