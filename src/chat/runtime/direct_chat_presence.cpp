/*
 * Finds one player's presence in JSON of several shapes and turns it into a line of text. TryRead
 * searches lists and wrapping objects recursively until an entry yields a state; Describe then
 * picks the text by the time since the player was last seen.
 */
#include "chat/runtime/direct_chat_presence.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"

namespace chat {

using engine::Json;

namespace {

// Takes a boolean or its text in any case; anything else, such as 1, is no answer rather than
// offline.
std::optional<bool> PresenceFlagOf(const Json& token) {
    const std::string text = engine::Lower(token.Or(token.Text()));
    if (text != "true" && text != "false") return {};
    return text == "true";
}

std::optional<DirectChatPresence::State> PresenceOfEntry(const Json& entry) {
    // "is_online" is read only when "online" is absent, and the status only when neither gave a
    // flag.
    auto online = PresenceFlagOf(entry.Has("online") ? entry["online"] : entry["is_online"]);
    const std::string status = entry.Get("status", "");
    if (!online && (status == "online" || status == "offline")) online = status == "online";
    if (!online) return {};
    return DirectChatPresence::State{*online, DirectChatPresence::ReadTime(entry["last_seen"])};
}

}  // namespace

std::optional<DirectChatPresence::State> DirectChatPresence::TryRead(const Json& payload, int playerId) {
    if (payload.IsList())
        for (const Json& item : payload.Items())
            if (auto state = TryRead(item, playerId)) return state;
    if (!payload.IsMap()) return {};

    if (ReadId(payload, {"player_id", "user_id", "id"}) == playerId)
        if (auto state = PresenceOfEntry(payload)) return state;
    // Here the player's id is the key: {"7": true} makes player 7 online, with no time of last
    // visit.
    if (const Json& entry = payload[std::to_string(playerId)]; entry.IsMap()) {
        if (auto state = PresenceOfEntry(entry)) return state;
    } else if (const auto online = PresenceFlagOf(entry)) {
        return State{*online};
    }
    for (const char* key : {"players", "presence", "data", "results"})
        if (auto state = TryRead(payload[key], playerId)) return state;
    return {};
}

std::optional<foundation::DateTime> DirectChatPresence::ReadTime(const Json& token) {
    return foundation::ParseDateTime(token.Or(std::string()));
}

int DirectChatPresence::ReadId(const Json& object, std::initializer_list<const char*> keys) {
    for (const char* key : keys) {
        if (object[key].IsNull()) continue;
        const std::string text = object[key].Or(object[key].Text());
        int id = 0;
        const char* end = text.data() + text.size();
        // The first key that isn't null decides, even if its value is unusable. The whole text
        // must be a number: "12a" gives 0, and so does one too large for an int.
        return std::from_chars(text.data(), end, id).ptr == end ? id : 0;
    }
    return 0;
}

std::string DirectChatPresence::Describe(const State& state, foundation::DateTime now) {
    using namespace std::chrono;
    const auto line = [](const std::string& key, long count = 0) {
        return engine::Texts::Get("direct_chat.presence." + key, {std::to_string(count)});
    };
    if (state.online) return line("online");
    if (!state.lastSeen) return line("offline");
    const auto absence = now - *state.lastSeen;
    if (absence < minutes(1)) return line("moments");
    // Whole units, rounded down: 90 minutes give "hours" with 1.
    if (absence < hours(1)) return line("minutes", absence / minutes(1));
    if (absence < days(1)) return line("hours", absence / hours(1));
    // Counted in elapsed time, not by the calendar: 47 hours are "yesterday", 48 are "days" with
    // 2.
    if (absence < days(2)) return line("yesterday");
    return line("days", absence / days(1));
}

}  // namespace chat
