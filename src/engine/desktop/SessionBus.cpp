/*
 * Asks the desktop over D-Bus to show a notification or to tell the location, and blocks the
 * calling thread meanwhile. Each request opens a Connection and closes it at its end. Notify is a
 * single call. Locate works by signals: it gives the thread a main context of its own, subscribes
 * before it asks, and then runs that context until a place, a refusal or the timer ends the wait.
 * Failures come out as std::runtime_error.
 */
#include "engine/desktop/SessionBus.h"

#include <gio/gio.h>

namespace engine::bus {

namespace {

// The first limits one call on the bus. The second limits the wait for a place, during which the
// user may have a dialog to answer.
constexpr int longestCall = 5'000, longestQuestion = 60'000;  ///< milliseconds

constexpr const char* portal = "org.freedesktop.portal.Desktop";
constexpr const char* portalPath = "/org/freedesktop/portal/desktop";
constexpr const char* location = "org.freedesktop.portal.Location";

using Variant = std::unique_ptr<GVariant, decltype(&g_variant_unref)>;

/// A connection of its own. It starts no bus where there is none, and what was begun through it ends with it.
class Connection {
public:
    Connection() {
        const char* named = std::getenv("DBUS_SESSION_BUS_ADDRESS");
        const std::string address = named ? named : fmt::format("unix:path={}/bus", g_get_user_runtime_dir());
        constexpr auto flags = GDBusConnectionFlags(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                                    G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION);
        g_autoptr(GError) error = nullptr;
        bus = g_dbus_connection_new_for_address_sync(address.c_str(), flags, nullptr, nullptr, &error);
        if (!bus) throw std::runtime_error("the desktop has no message bus");
    }
    Connection(const Connection&) = delete;
    ~Connection() {
        for (const guint listener : listeners) g_dbus_connection_signal_unsubscribe(bus, listener);
        g_dbus_connection_close_sync(bus, nullptr, nullptr);
        g_object_unref(bus);
    }

    Variant Call(const char* service, const char* path, const char* face, const char* method, GVariant* arguments,
                 const char* answerType) const {
        g_autoptr(GError) error = nullptr;
        // Takes over `arguments` where they are floating, as g_variant_new returns them. An answer
        // of another type than `answerType` is an error too, so callers can unpack it without a
        // check.
        GVariant* answer = g_dbus_connection_call_sync(bus, service, path, face, method, arguments,
                                                       G_VARIANT_TYPE(answerType), {}, longestCall, nullptr, &error);
        if (!answer) throw std::runtime_error(error->message);
        return {answer, g_variant_unref};
    }

    /// `heard` is called while the thread's main context runs.
    void Listen(const char* service, const char* face, const char* signal, std::function<void(GVariant*)>& heard) {
        // Capturing nothing, the lambda can serve as GLib's C callback, and the function to call
        // travels as its user data. Only the address of `heard` is kept, so it must outlive this
        // connection.
        const auto pass = [](GDBusConnection*, const char*, const char*, const char*, const char*, GVariant* values,
                             void* to) { (*static_cast<std::function<void(GVariant*)>*>(to))(values); };
        listeners.push_back(g_dbus_connection_signal_subscribe(bus, service, face, signal, nullptr, nullptr, {}, pass,
                                                               &heard, nullptr));
    }

private:
    GDBusConnection* bus = nullptr;
    std::vector<guint> listeners;
};

}  // namespace

void Notify(const std::string& title, const std::string& body) {
    const Connection bus;
    g_autofree char* summary = g_utf8_make_valid(title.c_str(), -1);
    // The body may hold markup, so its signs are escaped, the ampersand first: "a<b" becomes
    // "a&lt;b", where the other order would make "a&amp;lt;b" of it.
    g_autofree char* text = g_utf8_make_valid(Replace(Replace(body, "&", "&amp;"), "<", "&lt;").c_str(), -1);
    constexpr int usualTime = -1;
    // The 0 replaces no earlier notification, the two nulls are an empty list of actions and no
    // hints, and -1 leaves the time on screen to the service.
    bus.Call("org.freedesktop.Notifications", "/org/freedesktop/Notifications", "org.freedesktop.Notifications",
             "Notify", g_variant_new("(susssasa{sv}i)", "Zimbrel", 0, "", summary, text, nullptr, nullptr, usualTime),
             "(u)");
}

LatLng Locate() {
    g_autoptr(GMainContext) context = g_main_context_new();
    // Must come before the connection subscribes: signals are delivered to the context that is the
    // thread's default at that moment, and the loop below runs only this one.
    g_main_context_push_thread_default(context);
    // Declared before `bus`, and so run after the connection is closed, also when a call throws.
    // Only then is the context popped, and freed last.
    const Finally leave{[&] {
        while (g_main_context_iteration(context, false)) continue;  // what the connection has left to free
        g_main_context_pop_thread_default(context);
    }};

    std::optional<LatLng> place;
    bool isOver = false;
    std::function<void(GVariant*)> located = [&](GVariant* values) {
        if (!g_variant_is_of_type(values, G_VARIANT_TYPE("(oa{sv})"))) return;
        g_autoptr(GVariant) fields = g_variant_get_child_value(values, 1);
        LatLng at;
        if (g_variant_lookup(fields, "Latitude", "d", &at.lat) && g_variant_lookup(fields, "Longitude", "d", &at.lng))
            place = LatLng::Parse(at.ToString());
        // Ends the wait even where the coordinates are missing; `place` is then empty and the
        // function throws at its end.
        isOver = true;
    };
    std::function<void(GVariant*)> answered = [&](GVariant* values) {
        guint refusal = 0;
        if (g_variant_is_of_type(values, G_VARIANT_TYPE("(ua{sv})"))) g_variant_get_child(values, 0, "u", &refusal);
        // A response of 0 is no refusal, and the wait goes on for the place itself. Any other
        // number ends it without one.
        isOver |= refusal != 0;
    };
    Connection bus;
    // Both subscriptions stand before the session starts, so that an early answer is not lost.
    bus.Listen(portal, location, "LocationUpdated", located);
    bus.Listen(portal, "org.freedesktop.portal.Request", "Response", answered);

    const Variant made = bus.Call(portal, portalPath, location, "CreateSession",
                                  g_variant_new_parsed("({'session_handle_token': <'zimbrel'>},)"), "(o)");
    const char* session = nullptr;
    // "&o" borrows the text from `made`, which therefore has to live until Start is called.
    g_variant_get(made.get(), "(&o)", &session);
    bus.Call(portal, portalPath, location, "Start", g_variant_new("(osa{sv})", session, "", nullptr), "(o)");

    g_autoptr(GSource) timer = g_timeout_source_new(longestQuestion);
    // The callback sets the flag and returns its negation, false, by which GLib removes the timer
    // after one run.
    g_source_set_callback(
        timer, [](void* flag) -> gboolean { return !(*static_cast<bool*>(flag) = true); }, &isOver, nullptr);
    g_source_attach(timer, context);
    while (!isOver) g_main_context_iteration(context, true);
    g_source_destroy(timer);
    if (!place) throw std::runtime_error("the desktop has not told it");
    return *place;
}

}  // namespace engine::bus
