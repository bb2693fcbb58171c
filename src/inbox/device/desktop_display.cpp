#include <gio/gio.h>

#include "foundation/util/log.h"
#include "inbox/device/notification_tray.h"

namespace inbox {
namespace {

/// Talks to the desktop's notification daemon over D-Bus. No call waits for it: replies and signals are queued in a
/// GLib context of our own, which TakeClicks empties.
class DesktopDisplay final : public TrayDisplay {
public:
    DesktopDisplay(GDBusConnection* bus, std::string applicationName)
        : bus_(bus), applicationName_(std::move(applicationName)) {
        const OwnContext scope(context_);
        g_dbus_connection_set_exit_on_close(bus_, false);
        subscription_ = g_dbus_connection_signal_subscribe(bus_, kService, kService, "ActionInvoked", kObject, nullptr,
                                                           G_DBUS_SIGNAL_FLAGS_NONE, OnActionInvoked, this, nullptr);
    }

    ~DesktopDisplay() override {
        Clear();  // nobody would answer a click
        g_dbus_connection_flush_sync(bus_, nullptr, nullptr);
        g_dbus_connection_signal_unsubscribe(bus_, subscription_);
        g_cancellable_cancel(cancel_);
        while (pendingCalls_ > 0)
            g_main_context_iteration(context_, true);
        g_object_unref(cancel_);
        g_object_unref(bus_);
        g_main_context_unref(context_);
    }

    void Show(const TrayNotification& notification) override {
        const OwnContext scope(context_);
        g_autofree char* title = g_utf8_make_valid(notification.title.c_str(), -1);
        g_autofree char* text = g_utf8_make_valid(notification.text.c_str(), -1);
        g_autofree char* body = g_markup_escape_text(text, -1);  // other players write it
        const char* actions[] = {"default", applicationName_.c_str(), nullptr};
        GVariant* arguments = g_variant_new("(susss^asa{sv}i)", applicationName_.c_str(), 0u, kIcon, title, body,
                                            actions, nullptr, kDefaultTimeout);
        ++pendingCalls_;
        g_dbus_connection_call(bus_, kService, kObject, kService, "Notify", arguments, G_VARIANT_TYPE("(u)"),
                               G_DBUS_CALL_FLAGS_NONE, kDefaultTimeout, cancel_, OnShown,
                               new PendingCall{this, notification.id});
    }

    void Clear() override {
        for (const guint32 number : std::exchange(open_, {}))
            g_dbus_connection_call(bus_, kService, kObject, kService, "CloseNotification", g_variant_new("(u)", number),
                                   nullptr, G_DBUS_CALL_FLAGS_NONE, kDefaultTimeout, nullptr, nullptr, nullptr);
    }

    std::vector<std::string> TakeClicks() override {
        while (g_main_context_iteration(context_, false)) {}
        return std::exchange(clicks_, {});
    }

private:
    static constexpr auto kService = "org.freedesktop.Notifications";
    static constexpr auto kObject = "/org/freedesktop/Notifications";
    static constexpr auto kIcon = "applications-games";
    static constexpr int kDefaultTimeout = -1;

    struct OwnContext {
        explicit OwnContext(GMainContext* context) : context(context) { g_main_context_push_thread_default(context); }
        ~OwnContext() { g_main_context_pop_thread_default(context); }
        GMainContext* context;
    };
    struct PendingCall {
        DesktopDisplay* display;
        std::string id;
    };

    static void OnShown(GObject* bus, GAsyncResult* result, gpointer data) {
        const std::unique_ptr<PendingCall> call(static_cast<PendingCall*>(data));
        --call->display->pendingCalls_;
        g_autoptr(GError) error = nullptr;
        g_autoptr(GVariant) reply = g_dbus_connection_call_finish(G_DBUS_CONNECTION(bus), result, &error);
        if (!reply) return foundation::LogWarning("The desktop shows no notification: {}", error->message);
        guint32 number = 0;
        g_variant_get(reply, "(u)", &number);
        call->display->ids_[number] = call->id;
        call->display->open_.push_back(number);
    }

    static void OnActionInvoked(GDBusConnection*, const char*, const char*, const char*, const char*,
                                GVariant* arguments, gpointer data) {
        if (!g_variant_is_of_type(arguments, G_VARIANT_TYPE("(us)"))) return;
        auto& display = *static_cast<DesktopDisplay*>(data);
        guint32 number = 0;
        g_variant_get_child(arguments, 0, "u", &number);
        if (auto clicked = display.ids_.extract(number)) display.clicks_.push_back(clicked.mapped());
    }

    GDBusConnection* bus_;
    std::string applicationName_;
    GMainContext* context_ = g_main_context_new();
    GCancellable* cancel_ = g_cancellable_new();
    guint subscription_ = 0;
    int pendingCalls_ = 0;
    std::map<guint32, std::string> ids_;  // ours, by the daemon's numbers
    std::vector<guint32> open_;
    std::vector<std::string> clicks_;
};

}  // namespace

std::unique_ptr<TrayDisplay> MakeDesktopDisplay(std::string applicationName) {
    if (!g_getenv("DBUS_SESSION_BUS_ADDRESS")) return nullptr;
    GDBusConnection* bus = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
    if (!bus) return nullptr;
    return std::make_unique<DesktopDisplay>(bus, std::move(applicationName));
}

}  // namespace inbox
