#include <set>

#include "engine/kernel/strings.h"
#include "practice/addresses.h"
#include "practice/inbox/inbox.h"
#include "practice/paging.h"
#include "practice/social/friends.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

constexpr std::int64_t kInboxHourMillis = 3'600'000;
constexpr std::int64_t kFirstPostedMessageId = 1000;
constexpr std::size_t kMostPostedMessages = 100;
constexpr auto kPostedMessages = "inbox posted";

/// One player's messages: those of resources/practice/inbox.json, dated back from the player's first look, and those
/// that were posted since.
class PlayerInbox {
public:
    explicit PlayerInbox(Call& call) : call_(call), marks_(call.store.Get(call.player, "inbox")) {
        AddShipped();
        AddPosted();
        std::ranges::stable_sort(messages_, std::greater(),
                                 [](auto& message) { return std::pair(message["time"].Int(), message["id"].Int()); });
    }

    const Json::List& Messages() const { return messages_; }

    /// Friend requests that were answered elsewhere leave when the list begins anew: until then its further pages go
    /// on from those that the player has.
    void DropAnsweredRequests() {
        std::set<std::int64_t> asked;
        std::erase_if(messages_, [&](const Json& message) {
            if (!IsAnsweredRequest(message, asked)) return false;
            Mark(message, "dropped");
            return true;
        });
    }

    std::int64_t FirstLook() const { return call_.store.Get(call_.player, "inbox since").Or(call_.server.Now()); }

    /// The message that the request's path names.
    const Json& Named() const {
        for (auto& message : messages_)
            if (message["id"].Int() == call_.Id() &&
                engine::EqualsIgnoringCase(message["source"].String(), call_.path.at("source")))
                return message;
        throw Refusal(404, "", "چنین پیامی نیست");
    }

    /// A mark is "read", "confirmed", "claimed" or "dropped".
    bool Has(const Json& message, const std::string& mark) const { return marks_[KeyOf(message)].Get(mark, false); }

    void Mark(const Json& message, const std::string& mark) {
        Json marks = marks_[KeyOf(message)];
        marks.Set(mark, true);
        marks_.Set(KeyOf(message), marks);
        call_.store.Set(call_.player, "inbox", marks_);
    }

    std::int64_t UnreadCount() const {
        return std::ranges::count_if(messages_, [&](auto& message) { return !Has(message, "read"); });
    }

    static std::optional<std::int64_t> ExpiryOf(const Json& message) {
        if (!message.Has("life_hours")) return std::nullopt;
        return message["time"].Int() + message["life_hours"].Int() * kInboxHourMillis;
    }

    bool HasExpired(const Json& message) const {
        const auto expiry = ExpiryOf(message);
        return expiry && *expiry <= call_.server.Now();
    }

    Json Package(const Json& message) const {
        Json items = Json::Array();
        for (auto& [currency, amount] : message["prize"].Members())
            items.Add({{"amount", amount}, {"currency", CurrencyNamed(call_.server, currency)}});
        return {{"id", message["id"]}, {"name", message["title"]}, {"type", 1}, {"items", items}};
    }

    /// As the client reads it.
    Json Describe(const Json& message) const {
        Json wire = Json::Object();
        for (const char* key : {"id", "source", "type", "title", "body", "payload", "client_config"})
            wire.Set(key, message[key]);
        wire = WithAddresses(wire, call_.server);
        wire.Set("popup", message.Get("popup", false));
        wire.Set("is_read", Has(message, "read"));
        wire.Set("created_at", Timestamp(message["time"].Int()));
        if (const auto expiry = ExpiryOf(message)) wire.Set("expires_at", Timestamp(*expiry));
        if (message.Has("sender")) wire.Set("sender", call_.players.Card(message["sender"].Int()));
        const bool isSettled = Has(message, "claimed") || HasExpired(message);  // the client lists no such prize
        if (message.Has("prize")) wire.Set("reward", {{"package", Package(message)}, {"claimed", isSettled}});
        return wire;
    }

private:
    static std::string KeyOf(const Json& message) { return std::to_string(message["id"].Int()); }

    void AddShipped() {
        const auto since = FirstLook();
        call_.store.Set(call_.player, "inbox since", since);
        for (Json message : call_.server.Data("inbox.json")["messages"].Items()) {
            message.Set("time", since - std::llround(message.Get("age_hours", 0.0) * kInboxHourMillis));
            messages_.push_back(std::move(message));
        }
    }

    /// An answered friend request that was never listed leaves at once.
    void AddPosted() {
        const Json posted = call_.store.Get(call_.player, kPostedMessages);
        std::set<std::int64_t> asked;
        for (std::size_t index = posted.Size(); index-- > 0;) {
            const Json& message = posted[index];
            if (Has(message, "dropped")) continue;
            if (Has(message, "read") || !IsAnsweredRequest(message, asked)) messages_.push_back(message);
        }
    }

    /// The newest request of each sender is open until it is answered. `asked` collects these senders.
    bool IsAnsweredRequest(const Json& message, std::set<std::int64_t>& asked) const {
        if (message["type"] != Json("FRIEND_REQUEST")) return false;
        const std::int64_t sender = message.Get<std::int64_t>("sender", 0);
        return !HasRequestedFriendship(call_.server, sender, call_.player) || !asked.insert(sender).second;
    }

    Call& call_;
    Json marks_;
    Json::List messages_;
};

/// What is listed counts as read from then on.
Json ListInboxPage(Call& call) {
    PlayerInbox inbox(call);
    if (call.Number("page", 1) <= 1) inbox.DropAnsweredRequests();
    const auto size = std::size_t(call.server.Data("inbox.json")["page_size"].Int());
    const auto describeAndMarkRead = [&](std::size_t index) {
        const Json& message = inbox.Messages()[index];
        Json described = inbox.Describe(message);
        inbox.Mark(message, "read");
        return described;
    };
    Json page = RequestedPage(call, {inbox.Messages().size(), size, describeAndMarkRead});
    page.Set("unread_count", inbox.UnreadCount());
    return page;
}

Json ListInboxPopups(Call& call) {
    const PlayerInbox inbox(call);
    Json results = Json::Array();
    const Json& settings = call.server.Data("inbox.json");
    const auto quietMillis = settings.Get("popups_after_hours", 0) * kInboxHourMillis;  // spares a first evening
    if (settings["popups"].Bool() && call.server.Now() >= inbox.FirstLook() + quietMillis)
        for (auto& message : inbox.Messages())
            if (message.Get("popup", false) && !inbox.Has(message, "confirmed")) results.Add(inbox.Describe(message));
    return {{"count", results.Size()}, {"next", nullptr}, {"results", results}, {"unread_count", inbox.UnreadCount()}};
}

Json ConfirmInboxMessage(Call& call) {
    PlayerInbox inbox(call);
    inbox.Mark(inbox.Named(), "read");
    inbox.Mark(inbox.Named(), "confirmed");
    return {{"is_read", true}};
}

Json ClaimInboxReward(Call& call) {
    PlayerInbox inbox(call);
    const Json& message = inbox.Named();
    if (!message.Has("prize")) throw Refusal(409, "no_reward", "این پیام جایزه‌ای ندارد");
    if (inbox.Has(message, "claimed"))
        throw Refusal(409, "already_claimed", "این جایزه را گرفته‌ای");
    if (inbox.HasExpired(message)) throw Refusal(410, "message_expired", "زمان این پیام گذشته است");
    call.players.Reward(call.player, inbox.Package(message));
    inbox.Mark(message, "claimed");
    return {{"claimed", true}};
}

/// For trying things by hand: the caller gets this message and a push about it, some seconds later.
Json PostPracticeMessage(Call& call) {
    const Json message{{"type", "GENERIC"}, {"title", call.Text("title")}, {"body", call.body.Get("body", "")}};
    call.server.After(call.body.Get("after_seconds", 0.0), [&server = call.server, player = call.player, message] {
        PostToInbox(server, player, message);
        SendPush(server, player, {"inbox_message", message["title"].String(), message["body"].String()});
    });
    return Json::Object();
}

}  // namespace

std::int64_t PostToInbox(Server& server, std::int64_t player, Json message) {
    Json posted = server.store.Get(player, kPostedMessages);
    const std::int64_t id = posted.Size() == 0 ? kFirstPostedMessageId : posted.Items().back()["id"].Int() + 1;
    message.Set("id", id);
    message.Set("source", "DIRECT");
    message.Set("time", server.Now());
    posted.Add(std::move(message));
    if (posted.Size() > kMostPostedMessages) posted.MutableItems().erase(posted.MutableItems().begin());
    server.store.Set(player, kPostedMessages, posted);
    return id;
}

void InboxMessageRoutes(Server& on) {
    on.Get("/api/advanced-inbox/", ListInboxPage);
    on.Get("/api/advanced-inbox/popups/", ListInboxPopups);
    on.Get("/api/advanced-inbox/unread-count/",
           [](Call& call) { return Json{{"unread_count", PlayerInbox(call).UnreadCount()}}; });
    on.Post("/api/advanced-inbox/{source}/{id}/confirm/", ConfirmInboxMessage);
    on.Post("/api/advanced-inbox/{source}/{id}/claim/", ClaimInboxReward);
    on.Post("/practice/inbox/", PostPracticeMessage);
}

}  // namespace practice
