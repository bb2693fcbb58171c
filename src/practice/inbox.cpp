#include "practice/features.h"
#include "practice/server.h"

namespace practice {
namespace {

/// The messages of resources/practice/inbox.json with what this player has done with them.
Json Messages(Call& call) {
    Json messages = call.server.Data("inbox.json"), seen = call.store.Get(call.player, "inbox");
    for (auto& message : messages.MutableItems()) {
        const Json& state = seen[std::to_string(message["id"].Int())];
        message.Set("is_read", state.Get("read", false));
        if (!message["reward"].IsMap()) continue;
        Json reward = message["reward"];
        reward.Set("claimed", state.Get("claimed", false));
        message.Set("reward", reward);
    }
    return messages;
}

Json InboxEntry(Call& call) {
    Json messages = Messages(call);
    for (auto& message : messages.Items())
        if (message["id"].Int() == call.Id()) return message;
    throw Refusal(404, "", "چنین پیامی نیست");
}

void Mark(Call& call, const std::string& what) {
    Json seen = call.store.Get(call.player, "inbox");
    std::string id = std::to_string(call.Id());
    Json state = seen[id];
    state.Set(what, true);
    seen.Set(id, state);
    call.store.Set(call.player, "inbox", seen);
}

std::int64_t Unread(const Json& messages) {
    return std::ranges::count_if(messages.Items(), [](auto& message) { return !message["is_read"].Bool(); });
}

Json Page(const Json& messages) {
    return {{"count", messages.Size()},
            {"next", nullptr},
            {"previous", nullptr},
            {"results", messages},
            {"unread_count", Unread(messages)}};
}

}  // namespace

void Inbox(Server& on) {
    on.Get("/api/advanced-inbox/", [](Call& call) { return Page(Messages(call)); });

    on.Get("/api/advanced-inbox/popups/", [](Call& call) {
        Json messages = Messages(call);
        std::erase_if(messages.MutableItems(),
                      [](auto& message) { return !message.Get("popup", false) || message["is_read"].Bool(); });
        return Page(messages);
    });

    on.Get("/api/advanced-inbox/unread-count/",
           [](Call& call) { return Json{{"unread_count", Unread(Messages(call))}}; });

    on.Post("/api/advanced-inbox/{source}/{id}/confirm/", [](Call& call) {
        InboxEntry(call);
        Mark(call, "read");
        return Json{{"is_read", true}};
    });

    on.Post("/api/advanced-inbox/{source}/{id}/claim/", [](Call& call) {
        Json reward = InboxEntry(call)["reward"];
        if (!reward.IsMap()) throw Refusal(409, "no_reward", "این پیام جایزه‌ای ندارد");
        if (reward["claimed"].Bool())
            throw Refusal(409, "already_claimed", "این جایزه را گرفته‌اید");
        call.players.Reward(call.player, reward["package"]);
        Mark(call, "claimed");
        return Json{{"claimed", true}};
    });
}

}  // namespace practice
