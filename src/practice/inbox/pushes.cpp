#include "practice/inbox/inbox.h"

namespace practice {
namespace {

// Records of the server itself.
constexpr auto kPushDevices = "push devices";  // the player by device token
constexpr auto kPushOutbox = "push outbox";    // the undelivered pushes by device token
constexpr auto kPushSwitches = "notification settings";
constexpr std::size_t kMostQueuedPushes = 20;
constexpr std::size_t kLongestPushToken = 256, kMostDevices = 20;  // of a player

/// The player's switch for each type of push. Invitations have none.
const std::map<std::string, std::string> kSwitchOfPush{{"chat_message", "direct_chat"},
                                                       {"clan_chat", "clan_chat"},
                                                       {"friend_request", "friend_request"},
                                                       {"inbox_message", "inbox"},
                                                       {"clan_join_request", "clan_join_request"}};

Json PushRecord(Store& store, const char* key) {
    const Json record = store.Get(0, key);
    return record.IsMap() ? record : Json::Object();
}

Json PushSwitchesOf(Store& store, std::int64_t player) {
    const Json stored = store.Get(player, kPushSwitches);
    Json switches = Json::Object();
    for (auto& [type, name] : kSwitchOfPush)
        switches.Set(name, stored.Get(name, true));
    return switches;
}

Json ChangePushSwitches(Call& call) {
    Json switches = PushSwitchesOf(call.store, call.player);
    if (!call.body.IsMap()) throw Refusal(400, "invalid", "the body is no object");
    for (auto& [name, value] : call.body.Members()) {
        if (!switches.Has(name) || !value.IsBool()) throw Refusal(400, "invalid", name + " is no switch");
        switches.Set(name, value);
    }
    call.store.Set(call.player, kPushSwitches, switches);
    return switches;
}

Answer RegisterPushDevice(Call& call) {
    const std::string token = call.Text("registration_id");
    if (token.empty() || token.size() > kLongestPushToken) throw Refusal(400, "invalid", "no device token");
    Json devices = PushRecord(call.store, kPushDevices);
    if (devices.Get(token, call.player) != call.player)
        return {Json{{"registration_id", Json::Array({"This field must be unique."})}}, 400};
    const bool active = call.body.Get("active", true);
    if (active) {
        std::vector<std::string> others;
        for (auto& [other, player] : devices.Members())
            if (other != token && player == Json(call.player)) others.push_back(other);
        if (others.size() >= kMostDevices) devices.Remove(others.front());
        devices.Set(token, call.player);
    } else {
        devices.Remove(token);
    }
    call.store.Set(0, kPushDevices, devices);
    return Json{{"active", active}};
}

/// The devices that are connected. The outbox is in the database, so that only committed pushes are delivered.
class PushSockets {
public:
    explicit PushSockets(Server& server) : server_(server) {}

    int Connect(const WebRequest& request, const std::shared_ptr<WebSocket>& socket) {
        const std::string token = request.Header("push-token");
        if (token.empty()) return 401;
        sockets_[token] = socket;
        socket->closed = [this, token, closed = socket.get()] {
            if (sockets_.contains(token) && sockets_[token].get() == closed) sockets_.erase(token);
        };
        Deliver();
        return 101;
    }

    void DeliverForEver() {
        constexpr double kIntervalSeconds = 0.5;
        if (!sockets_.empty()) Deliver();
        server_.After(kIntervalSeconds, [this] { DeliverForEver(); });
    }

private:
    void Deliver() {
        Json outbox = PushRecord(server_.store, kPushOutbox);
        const std::size_t waiting = outbox.Size();
        for (auto& [token, socket] : std::map(sockets_)) {
            if (!outbox.Has(token)) continue;
            for (const Json& push : outbox[token].Items())
                socket->Send(push.Text());
            outbox.Remove(token);
        }
        if (outbox.Size() != waiting) server_.store.Set(0, kPushOutbox, outbox);
    }

    Server& server_;
    std::map<std::string, std::shared_ptr<WebSocket>> sockets_;
};

}  // namespace

void SendPush(Server& server, std::int64_t player, const PushNotice& notice) {
    Store& store = server.store;
    const auto name = kSwitchOfPush.find(notice.type);
    if (name != kSwitchOfPush.end() && !PushSwitchesOf(store, player)[name->second].Bool()) return;

    const Json devices = PushRecord(store, kPushDevices);
    for (auto& [token, owner] : devices.Members()) {
        if (owner.Int() != player) continue;
        const auto number = store.Get(0, "push number").Or<std::int64_t>(0) + 1;
        store.Set(0, "push number", number);
        Json data = notice.data;
        data.Set("type", notice.type);
        Json outbox = PushRecord(store, kPushOutbox);
        Json queue = outbox[token];
        queue.Add({{"id", fmt::format("{}-{}", server.Now(), number)},
                   {"title", notice.title},
                   {"body", notice.body},
                   {"data", data}});
        if (queue.Size() > kMostQueuedPushes) queue.MutableItems().erase(queue.MutableItems().begin());
        outbox.Set(token, queue);
        store.Set(0, kPushOutbox, outbox);
    }
}

void PushRoutes(Server& on) {
    on.Post("/api/fcm/", RegisterPushDevice);
    on.Get("/api/notification-settings/", [](Call& call) { return PushSwitchesOf(call.store, call.player); });
    on.Post("/api/notification-settings/", ChangePushSwitches);

    const auto sockets = std::make_shared<PushSockets>(on);
    on.Keep(sockets);
    on.Socket("/push/", [&all = *sockets](auto& request, auto& socket) { return all.Connect(request, socket); });
    sockets->DeliverForEver();
}

}  // namespace practice
